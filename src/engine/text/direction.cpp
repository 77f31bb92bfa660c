#include "engine/text/direction.h"

#include "engine/text/strings.h"

#include <fribidi/fribidi.h>

#include <algorithm>
#include <numeric>

namespace {

bool RunsLeft(char32_t c)
{
    constexpr std::pair<char32_t, char32_t> kRanges[] = {
        {0x590, 0x8FF}, {0xFB1D, 0xFDFF}, {0xFE70, 0xFEFE}, {0x10800, 0x10FFF}, {0x1E800, 0x1EFFF}};
    return std::ranges::any_of(kRanges, [c](const auto& range) { return c >= range.first && c <= range.second; });
}

// Characters that turn round all that follows them: with one in his name, a player could change the text beside it.
bool IsCommand(char32_t c)
{
    return (c >= 0x202A && c <= 0x202E) || (c >= 0x2066 && c <= 0x2069);
}

} // namespace

std::vector<uint8_t> DirectionsOf(std::string_view text)
{
    constexpr FriBidiChar kNothing = 0x200B;
    // The bytes with which such letters begin, or every text of Korean and Japanese would be taken apart.
    const auto mayRunLeft = [](unsigned char byte) { return (byte >= 0xD6 && byte <= 0xE0) || byte >= 0xEF; };
    if (std::ranges::none_of(text, mayRunLeft))
        return {};
    std::vector<FriBidiChar> codes;
    std::vector<size_t> ends;
    bool isNeeded = false;
    for (std::string_view rest = text; !rest.empty();) {
        const char32_t code = TakeCharacter(rest);
        isNeeded |= RunsLeft(code);
        codes.push_back(IsCommand(code) ? kNothing : code);
        ends.push_back(text.size() - rest.size());
    }
    if (!isNeeded)
        return {};
    const auto count = static_cast<FriBidiStrIndex>(codes.size());
    std::vector<FriBidiCharType> types(codes.size());
    std::vector<FriBidiBracketType> brackets(codes.size());
    std::vector<FriBidiLevel> levels(codes.size());
    FriBidiParType whole = FRIBIDI_PAR_ON; // as its first letter
    fribidi_get_bidi_types(codes.data(), count, types.data());
    fribidi_get_bracket_types(codes.data(), count, types.data(), brackets.data());
    if (!fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), count, &whole, levels.data()))
        return {};
    std::vector<uint8_t> directions;
    for (size_t i = 0; i < levels.size(); ++i)
        directions.resize(ends[i], static_cast<uint8_t>(levels[i]));
    return directions;
}

bool BeginsAtRight(std::string_view text)
{
    const std::vector<uint8_t> directions = DirectionsOf(text);
    return !directions.empty() && std::ranges::min(directions) == 1;
}

// What runs the other way is turned round, the innermost part first.
std::vector<int> FromLeftToRight(const ShapedText& text, int first, int end)
{
    std::vector<int> order(static_cast<size_t>(end - first));
    std::iota(order.begin(), order.end(), first);
    const std::vector<uint8_t> directions = DirectionsOf(text.marked.text);
    if (directions.empty())
        return order;
    auto last = order.end(); // blanks stay at the end of the line, where they take no room
    while (last != order.begin() && (text.glyphs[last[-1]].isBlank || text.glyphs[last[-1]].endsLine))
        --last;
    for (int depth = std::ranges::max(directions); depth > 0; --depth) {
        const auto isInside = [&](int glyph) { return directions[text.glyphs[glyph].start] >= depth; };
        for (auto from = std::find_if(order.begin(), last, isInside); from != last;) {
            const auto to = std::find_if_not(from, last, isInside);
            std::reverse(from, to);
            from = std::find_if(to, last, isInside);
        }
    }
    return order;
}
