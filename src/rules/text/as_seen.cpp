#include "rules/text/as_seen.h"

#include "engine/text/compose.h"
#include "engine/text/strings.h"

#include <algorithm>

namespace {

struct Range
{
    char32_t first, last;
};
constexpr Range kUnseen[] = {{0x7F, 0x9F},     {0xAD, 0xAD},     {0x34F, 0x34F},   {0x61C, 0x61C},
                             {0x115F, 0x1160}, {0x17B4, 0x17B5}, {0x180B, 0x180F}, {0x200B, 0x200F},
                             {0x2028, 0x202E}, {0x2060, 0x206F}, {0x3164, 0x3164}, {0xFE00, 0xFE0F},
                             {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0}, {0xFFF0, 0xFFFB}, {0xE0000, 0xE0FFF}};
constexpr Range kBlank[] = {{0xA0, 0xA0},     {0x1680, 0x1680}, {0x2000, 0x200A}, {0x202F, 0x202F},
                            {0x205F, 0x205F}, {0x2800, 0x2800}, {0x3000, 0x3000}};

std::string TakeOutUnseen(std::string_view text)
{
    std::string seen;
    while (!text.empty()) {
        const char32_t c = TakeCharacter(text);
        const auto holds = [c](const Range& range) { return c >= range.first && c <= range.last; };
        if (std::ranges::any_of(kUnseen, holds))
            continue;
        const bool isBlank = c == U' ' || std::ranges::any_of(kBlank, holds);
        if (!isBlank)
            AppendCharacter(seen, c);
        else if (!seen.ends_with(' '))
            seen += ' ';
    }
    return seen;
}

} // namespace

std::string AsSeen(std::string_view text)
{
    constexpr size_t kLongest = 1024; // bytes; to put accents in order takes the square of their number
    return text.size() > kLongest ? std::string() : Compose(TakeOutUnseen(text));
}

bool IsBlank(std::string_view text)
{
    return std::ranges::all_of(TakeOutUnseen(text), [](unsigned char c) { return c <= ' '; });
}
