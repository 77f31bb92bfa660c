// The tags of rich texts:
//   <color=#RRGGBB> <color=#RRGGBBAA> <color=red>   <size=30> <size=70%>   <b> <i> <u>   <nobr>   <link="id">   <br>
// Each kind nests on its own. A tag left open ends with the text, a stray end tag vanishes, and whatever else stands in
// angle brackets is text.
#pragma once

#include "engine/math/color.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// How a stretch of text differs from the style of its label.
struct TextSpan
{
    size_t start = 0; // first byte in MarkedText::text; it reaches to the next span
    std::optional<Color> color;
    float size = 1; // a factor of the label's size, or letters of this size
    bool absoluteSize = false;
    bool bold = false;
    bool italic = false;
    bool underlined = false;
    bool unbroken = false; // lines break inside only when it is wider than a whole line
    int link = -1;         // in MarkedText::links

    bool operator==(const TextSpan&) const = default;
};

struct MarkedText
{
    std::string text; // without tags
    std::vector<TextSpan> spans;
    std::vector<std::string> links;
};

MarkedText ParseMarkup(std::string_view markup);

// Makes a player's text safe to put into a rich one: it is shown letter by letter.
std::string EscapeMarkup(std::string_view text);
