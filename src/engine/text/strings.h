// Texts are UTF-8. Lengths and limits count UTF-16 units, because stored limits and other clients do.
// "White space" is Unicode's; everything that ignores case does so for ASCII letters only.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Takes the first character off `text`; a broken sequence gives U+FFFD and goes on at the next byte that can start one.
char32_t TakeCharacter(std::string_view& text);
void AppendCharacter(std::string& text, char32_t character);
char32_t PlainDigit(char32_t character); // for the wide digits of Japanese keyboards; others stay

size_t Length16(std::string_view text);
std::string_view Cut16(std::string_view text, size_t units); // never splits a character
uint32_t Fnv1a16(std::string_view text);                     // over UTF-16 units

std::string_view Trim(std::string_view text);
std::string_view TrimStart(std::string_view text);
std::string_view TrimEnd(std::string_view text);
bool EqualsIgnoreCase(std::string_view a, std::string_view b);
std::string ToLower(std::string_view text);

std::vector<std::string_view> Split(std::string_view text, char separator); // empty parts count; "" has one
std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to);

// White space around and a sign are allowed; floats also take a point and an exponent. Nothing else, no grouping.
std::optional<int> ParseInt(std::string_view text);
std::optional<int64_t> ParseLong(std::string_view text);
std::optional<float> ParseFloat(std::string_view text);
std::optional<double> ParseDouble(std::string_view text);

// The shortest text that reads back as the same number; exponents only from 1e15 up and below 1e-5.
std::string ShortestText(float value);
std::string ShortestText(double value);
