// Which way a text runs. Arabic and Hebrew are read from right to left, and the numbers and foreign words between them
// from left to right, so letters stand on their line in another order than they are read.
#pragma once

#include "engine/text/shaping.h"

// For each byte how often the direction has changed there: an even number runs to the right, an odd one to the left.
// Empty when the whole text runs to the right.
std::vector<uint8_t> DirectionsOf(std::string_view text);

// Whether its lines begin at the right, as its first letter runs.
bool BeginsAtRight(std::string_view text);

// The glyphs of a line as they stand on it.
std::vector<int> FromLeftToRight(const ShapedText& text, int first, int end);
