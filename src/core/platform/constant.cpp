/*
 * Holds the formations in one flat table and hands out views of it. The arrays are constant and
 * last as long as the program, so the returned spans need no owner.
 */
#include "core/platform/constant.h"

namespace {

// The formations of 1, 2, 3 … things, a line or two each.
// clang-format off
constexpr Vec2 kFormations[] = {
    {0, 0},
    {-0.5f, 0}, {0.5f, 0},
    {-0.25f, 0.4330127f}, {-0.25f, -0.4330127f}, {0.5f, 0},
    {-0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, -0.5f}, {-0.5f, -0.5f},
    {-0.5f, 0.5f}, {0.5f, 0.5f}, {0, 0}, {0.5f, -0.5f}, {-0.5f, -0.5f},
    {-0.5f, 0.5f}, {0, 0.5f}, {0.5f, 0.5f}, {-0.5f, -0.5f}, {0, -0.5f}, {0.5f, -0.5f},
    {-1.5f, 0.5f}, {-0.5f, 0.5f}, {0.5f, 0.5f}, {1.5f, 0.5f}, {-1, -0.5f}, {0, -0.5f}, {1, -0.5f},
    {-1.5f, 0.5f}, {-0.5f, 0.5f}, {0.5f, 0.5f}, {1.5f, 0.5f},
        {-1.5f, -0.5f}, {-0.5f, -0.5f}, {0.5f, -0.5f}, {1.5f, -0.5f},
    {-0.5f, 0.5f}, {0, 0.5f}, {0.5f, 0.5f}, {-0.5f, 0}, {0, 0}, {0.5f, 0}, {-0.5f, -0.5f}, {0, -0.5f}, {0.5f, -0.5f},
    {-2, 0.5f}, {-1, 0.5f}, {0, 0.5f}, {1, 0.5f}, {2, 0.5f},
        {-2, -0.5f}, {-1, -0.5f}, {0, -0.5f}, {1, -0.5f}, {2, -0.5f},
};
// clang-format on
constexpr int kMost = 10;
// Catches a wrong total, but not an offset that slipped into a neighbouring formation.
static_assert(std::size(kFormations) == kMost * (kMost + 1) / 2);

constexpr Vec2 kThreeUnits[] = {{-1, -0.5f}, {1, -0.5f}, {0, 0.5f}};

} // namespace

std::span<const Vec2> Constant::dropPos(int count)
{
    if (count < 1 || count > kMost)
        return {};
    const auto size = static_cast<size_t>(count);
    // Formation n follows 1 + 2 + … + (n - 1) offsets. For 4 it starts at 4 * 3 / 2 = 6 and takes
    // entries 6 to 9.
    return std::span(kFormations).subspan(size * (size - 1) / 2, size);
}

std::span<const Vec2> Constant::summonPos(int count)
{
    // Three units stand wider apart than three dropped things: two below, one above.
    return count == 3 ? kThreeUnits : dropPos(count);
}
