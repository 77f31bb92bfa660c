/*
 * Handles UTF-8 text, mostly by decoding it character by character. Lengths, cuts, hashes and
 * trimming walk a shrinking view with TakeCharacter, which takes at least one byte per call, so
 * these loops end even on broken input. The functions for case, splitting and replacing work on
 * plain bytes instead. The number parsers strip the text, hand it to from_chars and accept it only
 * if nothing is left over.
 */
#include "engine/text/strings.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace {

constexpr char32_t kBroken = 0xFFFD;

constexpr size_t Units16(char32_t character)
{
    return character > 0xFFFF ? 2 : 1;
}

constexpr bool IsSpace(char32_t c)
{
    return c == ' ' || (c >= 0x09 && c <= 0x0D) || c == 0x85 || c == 0xA0 || c == 0x1680 ||
           (c >= 0x2000 && c <= 0x200A) || c == 0x2028 || c == 0x2029 || c == 0x202F || c == 0x205F || c == 0x3000;
}

constexpr char Lower(char c)
{
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 'a' - 'A') : c;
}

// from_chars knows neither white space nor '+', but takes "inf" and "nan".
std::string_view NumberText(std::string_view text)
{
    constexpr std::string_view kSpaces = " \t\n\v\f\r";
    const size_t first = text.find_first_not_of(kSpaces);
    if (first == std::string_view::npos)
        return {};
    text = text.substr(first, text.find_last_not_of(kSpaces) - first + 1);
    // "+-5" keeps its plus, so from_chars refuses it instead of reading -5. A lone "+" is refused
    // as well.
    if (text.size() > 1 && text[0] == '+' && text[1] != '-')
        text.remove_prefix(1);
    return text;
}

template <class T>
std::optional<T> ParseWhole(std::string_view text)
{
    text = NumberText(text);
    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size())
        return std::nullopt;
    return value;
}

template <class T>
std::optional<T> ParseReal(std::string_view text)
{
    text = NumberText(text);
    // Of all letters only e and E pass, which keeps out "inf" and "nan".
    if (text.find_first_not_of("0123456789.eE+-") != std::string_view::npos)
        return std::nullopt;
    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (end != text.data() + text.size() || error == std::errc::invalid_argument)
        return std::nullopt;
    // from_chars reports too large and too small alike, so the sign of the exponent decides:
    // "1e-999" becomes 0, while "1e999" gives nothing.
    if (error == std::errc::result_out_of_range) {
        const bool tiny = text.find("e-") != std::string_view::npos || text.find("E-") != std::string_view::npos;
        return tiny ? std::optional<T>(0) : std::nullopt;
    }
    return value;
}

template <class T>
std::string Shortest(T value)
{
    const T size = std::abs(value);
    // Zero needs its own test: it lies below 1e-5 and would otherwise come out as "0e+00". Within
    // these bounds the fixed form stays far shorter than the buffer.
    const bool plain = size == 0 || (size >= static_cast<T>(1e-5) && size < static_cast<T>(1e15));
    char buffer[64];
    const auto result = std::to_chars(buffer, buffer + sizeof buffer, value,
                                      plain ? std::chars_format::fixed : std::chars_format::scientific);
    return std::string(buffer, result.ptr);
}

} // namespace

// The text must not be empty, as its first byte is read unchecked.
char32_t TakeCharacter(std::string_view& text)
{
    const auto lead = static_cast<unsigned char>(text[0]);
    // The first byte tells the length. 0 marks those that cannot start a character, among them
    // 0xC0 and 0xC1, which could only begin needlessly long forms.
    const size_t length = lead < 0x80 ? 1 : lead < 0xC2 ? 0 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : lead < 0xF5 ? 4 : 0;
    // The mask keeps the value bits of the first byte. For E2 82 AC that is 2, and the loop makes
    // it 0x82 and then 0x20AC, the euro sign.
    char32_t character = length < 2 ? lead : lead & (0x7F >> length);
    size_t read = 1;
    for (; read < length && read < text.size(); ++read) {
        const auto next = static_cast<unsigned char>(text[read]);
        // The byte that breaks the sequence is not taken, so the next call starts with it.
        if ((next & 0xC0) != 0x80)
            break;
        character = character << 6 | (next & 0x3F);
    }
    text.remove_prefix(read);
    constexpr char32_t kLowest[] = {0, 0, 0x80, 0x800, 0x10000}; // longer forms than needed are not valid
    if (length == 0 || read < length || character < kLowest[length] || character > 0x10FFFF ||
        (character >= 0xD800 && character < 0xE000))
        return kBroken;
    return character;
}

void AppendCharacter(std::string& text, char32_t c)
{
    // Each further byte carries six bits, the highest first. `c` must be a valid character, for
    // nothing is checked here.
    const auto tail = [&](int shift) { text += static_cast<char>(0x80 | (c >> shift & 0x3F)); };
    if (c < 0x80) {
        text += static_cast<char>(c);
    } else if (c < 0x800) {
        text += static_cast<char>(0xC0 | c >> 6);
        tail(0);
    } else if (c < 0x10000) {
        text += static_cast<char>(0xE0 | c >> 12);
        tail(6);
        tail(0);
    } else {
        text += static_cast<char>(0xF0 | c >> 18);
        tail(12);
        tail(6);
        tail(0);
    }
}

char32_t PlainDigit(char32_t character)
{
    return character >= U'０' && character <= U'９' ? character - U'０' + U'0' : character;
}

size_t Length16(std::string_view text)
{
    size_t units = 0;
    while (!text.empty())
        units += Units16(TakeCharacter(text));
    return units;
}

std::string_view Cut16(std::string_view text, size_t units)
{
    std::string_view rest = text;
    while (!rest.empty()) {
        const size_t kept = text.size() - rest.size();
        const size_t size = Units16(TakeCharacter(rest));
        // A character that would fit only by half ends the cut: "a😀b" cut to 2 units gives "a".
        if (size > units)
            return text.substr(0, kept);
        units -= size;
    }
    return text;
}

uint32_t Fnv1a16(std::string_view text)
{
    uint32_t hash = 2166136261;
    // Mixes in a whole 16-bit unit at a time, so the hash differs from the usual FNV-1a over
    // bytes.
    const auto add = [&hash](char32_t unit) { hash = (hash ^ static_cast<uint32_t>(unit)) * 16777619; };
    while (!text.empty()) {
        const char32_t character = TakeCharacter(text);
        if (Units16(character) == 1) {
            add(character);
        } else {
            // U+1F600 goes in as D83D and DE00, the pair that UTF-16 writes for it.
            add(0xD800 + ((character - 0x10000) >> 10));
            add(0xDC00 + ((character - 0x10000) & 0x3FF));
        }
    }
    return hash;
}

std::string_view TrimStart(std::string_view text)
{
    // `rest` runs one character ahead, so at the break `text` still begins with the character that
    // is no space.
    for (std::string_view rest = text; !text.empty(); text = rest)
        if (!IsSpace(TakeCharacter(rest)))
            break;
    return text;
}

std::string_view TrimEnd(std::string_view text)
{
    // Decoding only goes forwards, so the scan notes the end of each character that is no space:
    // for "a b " first 1, then 3.
    size_t end = 0;
    for (std::string_view rest = text; !rest.empty();)
        if (!IsSpace(TakeCharacter(rest)))
            end = text.size() - rest.size();
    return text.substr(0, end);
}

std::string_view Trim(std::string_view text)
{
    return TrimEnd(TrimStart(text));
}

bool EqualsIgnoreCase(std::string_view a, std::string_view b)
{
    return std::ranges::equal(a, b, {}, Lower, Lower);
}

std::string ToLower(std::string_view text)
{
    std::string lower(text);
    std::ranges::transform(lower, lower.begin(), Lower);
    return lower;
}

std::vector<std::string_view> Split(std::string_view text, char separator)
{
    // The parts are views into `text`, whose characters must outlive them.
    std::vector<std::string_view> parts;
    for (size_t end; (end = text.find(separator)) != std::string_view::npos; text.remove_prefix(end + 1))
        parts.push_back(text.substr(0, end));
    parts.push_back(text);
    return parts;
}

std::string ReplaceAll(std::string_view text, std::string_view from, std::string_view to)
{
    std::string result;
    // `from` must not be empty, or the loop would not end. What is put in is not searched again,
    // so `to` may contain `from`, as it does in EscapeMarkup.
    for (size_t found; (found = text.find(from)) != std::string_view::npos; text.remove_prefix(found + from.size()))
        result.append(text.substr(0, found)).append(to);
    return result.append(text);
}

std::optional<int> ParseInt(std::string_view text)
{
    return ParseWhole<int>(text);
}

std::optional<int64_t> ParseLong(std::string_view text)
{
    return ParseWhole<int64_t>(text);
}

std::optional<float> ParseFloat(std::string_view text)
{
    return ParseReal<float>(text);
}

std::optional<double> ParseDouble(std::string_view text)
{
    return ParseReal<double>(text);
}

std::string ShortestText(float value)
{
    return Shortest(value);
}

std::string ShortestText(double value)
{
    return Shortest(value);
}
