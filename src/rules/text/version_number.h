// "1.7.0": two to four numbers. A missing one ranks below 0, so 1.7 < 1.7.0.
#pragma once

#include <array>
#include <compare>
#include <optional>
#include <string_view>

struct VersionNumber
{
    std::array<int, 4> parts = {0, 0, -1, -1};

    static std::optional<VersionNumber> Parse(std::string_view text);
    auto operator<=>(const VersionNumber&) const = default;
};
