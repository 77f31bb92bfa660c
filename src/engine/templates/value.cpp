/*
 * Reads the values that are more than one number or word: vectors, rectangles, insets and colours.
 * SplitValue cuts a text into trimmed parts, ReadNumbers makes a fixed count of floats of them,
 * and each Read arranges these in its type. The readers here write to the value only once the
 * whole text has proved readable.
 */
#include "engine/templates/value.h"

#include "engine/lists.h"

#include <array>

namespace {

struct NamedColor
{
    std::string_view name;
    uint32_t rgb;
};

constexpr NamedColor kColors[] = {
    {"aqua", 0x00FFFF},     {"black", 0x000000},   {"blue", 0x0000FF},   {"brown", 0xA52A2A}, {"cyan", 0x00FFFF},
    {"darkblue", 0x0000A0}, {"fuchsia", 0xFF00FF}, {"green", 0x008000},  {"grey", 0x808080},  {"lightblue", 0xADD8E6},
    {"lime", 0x00FF00},     {"magenta", 0xFF00FF}, {"maroon", 0x800000}, {"navy", 0x000080},  {"olive", 0x808000},
    {"purple", 0x800080},   {"red", 0xFF0000},     {"silver", 0xC0C0C0}, {"teal", 0x008080},  {"white", 0xFFFFFF},
    {"yellow", 0xFFFF00},
};

std::string_view TrimBlanks(std::string_view text)
{
    const size_t first = text.find_first_not_of(" \t\r\n");
    if (first == std::string_view::npos)
        return {};
    // For " a b " the first is 1 and the last 3, which gives 3 characters: "a b".
    return text.substr(first, text.find_last_not_of(" \t\r\n") - first + 1);
}

// Reads exactly N numbers, or one that counts for all.
template <size_t N>
bool ReadNumbers(std::string_view text, std::array<float, N>& numbers)
{
    const auto parts = SplitValue(text, ',');
    if (parts.size() != N && parts.size() != 1)
        return false;
    // "5" fills all N places with 5. An empty part, as in "1,,2,3", is no number and fails.
    for (size_t i = 0; i < N; ++i)
        if (!ValueText<float>::Read(parts[parts.size() == 1 ? 0 : i], numbers[i]))
            return false;
    return true;
}

} // namespace

// The parts are views into the text, so it must outlive them.
std::vector<std::string_view> SplitValue(std::string_view text, char separator)
{
    std::vector<std::string_view> parts;
    if (TrimBlanks(text).empty())
        return parts;
    // The end itself is a valid start, so "a;" gives "a" and an empty part.
    for (size_t start = 0; start <= text.size();) {
        const size_t end = std::min(text.find(separator, start), text.size());
        parts.push_back(TrimBlanks(text.substr(start, end - start)));
        start = end + 1;
    }
    return parts;
}

bool ValueText<Vec2>::Read(std::string_view text, Vec2& value)
{
    std::array<float, 2> n;
    if (!ReadNumbers(text, n))
        return false;
    value = {n[0], n[1]};
    return true;
}

bool ValueText<Rect>::Read(std::string_view text, Rect& value)
{
    std::array<float, 4> n;
    if (!ReadNumbers(text, n))
        return false;
    // Width and height become the far corner: "10,20,30,40" gives {10, 20} and {40, 60}.
    value = {{n[0], n[1]}, {n[0] + n[2], n[1] + n[3]}};
    return true;
}

bool ValueText<Insets>::Read(std::string_view text, Insets& value)
{
    std::array<float, 4> n;
    if (!ReadNumbers(text, n))
        return false;
    value = {n[0], n[1], n[2], n[3]};
    return true;
}

bool ValueText<Color>::Read(std::string_view text, Color& value)
{
    uint32_t bits = 0;
    if (text.starts_with('#')) {
        const std::string_view digits = text.substr(1);
        if (digits.size() != 6 && digits.size() != 8)
            return false;
        const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), bits, 16);
        // Parsing stops at the first character that isn't a hexadecimal digit, so the end must be
        // checked too.
        if (error != std::errc() || end != digits.data() + digits.size())
            return false;
        if (digits.size() == 6)
            bits = bits << 8 | 0xFF;
    } else {
        const auto* named = FindEntry(kColors, text, &NamedColor::name);
        if (!named)
            return false;
        bits = named->rgb << 8 | 0xFF;
    }
    // "#FF8000" has become 0xFF8000FF by now, which gives 1, about 0.5, 0 and alpha 1.
    const auto part = [bits](int shift) { return static_cast<float>(bits >> shift & 0xFF) / 255.0f; };
    value = {part(24), part(16), part(8), part(0)};
    return true;
}
