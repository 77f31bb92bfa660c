/*
 * Works out what awakening a weapon costs and how much it raises or lowers the weapon's effects.
 * An effect is found by item, stat and parameter in a sorted table, which points to a curve with
 * one value per level. The curve's change since level 0 is added to the caller's baseline and held
 * within the effect's bound. Combinations that the table lacks keep their baseline. The functions
 * keep no state, so the level always comes from the caller.
 */
#include "rules/shared/weapon_awakening.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <tuple>

namespace {

struct Effect
{
    int item;
    int stat;
    int parameter;
    int curve; // counted from 1
    // Only one of the two applies to a change: highest caps a curve that rises, lowest stops one
    // that falls.
    float lowest, highest;

    // The order of these three is the sort order of kEffects, and the search relies on both being
    // the same.
    auto Key() const { return std::tuple(item, stat, parameter); }
};

// clang-format off

// One value per awakening level from 0. Only the distance to level 0 counts.
constexpr float kCurves[][6] = {
    {0.3f, 0.3f, 0.3f, 0.3f, 0.5f, 0.5f},
    {0.5f, 0.6f, 0.72f, 0.88f, 1.08f, 1.3f},
    {1, 1, 1, 1, 3, 3},
    {1, 1, 1, 3, 3, 3},
    {1.5f, 1.5f, 1.7f, 1.9f, 2.1f, 2.3f},
    {1.5f, 1.6f, 1.72f, 1.86f, 2.04f, 2.26f},
    {2, 1.8f, 1.8f, 1.6f, 1.2f, 1},
    {2, 2, 2, 2, 2, 4},
    {2, 2, 2, 4, 4, 4},
    {2, 2.2f, 2.2f, 2.4f, 2.8f, 3},
    {3, 2.8f, 2.6f, 2.2f, 2, 1.6f},
    {3, 3, 5, 5, 7, 7},
    {3, 3.2f, 3.4f, 3.8f, 4, 4.6f},
    {4, 4, 6, 6, 8, 8},
    {5, 5.4f, 5.8f, 6.2f, 6.8f, 7.6f},
    {5, 7, 7, 9, 9, 11},
    {6, 8, 8, 10, 10, 12},
    {7, 7, 9, 11, 13, 15},
    {8, 8, 10, 12, 14, 16},
    {10, 10.6f, 11.4f, 12.4f, 13.6f, 15},
    {10, 11.4f, 13.4f, 15.8f, 18.6f, 22},
    {10, 12, 12, 14, 18, 20},
    {10, 12, 14, 18, 20, 26},
    {15, 17, 19, 23, 25, 31},
    {20, 22, 26, 30, 34, 35},
    {20, 24, 28, 34, 42, 50},
    {25, 25, 25, 25, 25, 25},
    {25, 29, 33, 37, 43, 50},
    {25, 29, 33, 37, 43, 51},
    {25, 29, 35, 43, 53, 63},
    {30, 30, 30, 30, 30, 30},
    {30, 32, 32, 34, 35, 35},
    {30, 34, 38, 44, 52, 60},
    {30, 36, 42, 52, 62, 76},
    {35, 39, 45, 51, 60, 60},
    {40, 44, 52, 60, 68, 80},
    {50, 50, 50, 50, 50, 50},
    {50, 56, 64, 74, 80, 80},
    {50, 56, 64, 74, 86, 100},
    {60, 68, 76, 88, 104, 120},
    {100, 112, 128, 148, 172, 200},
    {200, 224, 256, 296, 344, 400},
    {300, 336, 384, 444, 516, 600},
};

// Stands for no upper bound, yet is an ordinary number, so the same clamping serves every row.
constexpr float kNoEnd = 1e9f;

// Sorted by item, stat and parameter.
constexpr Effect kEffects[] = {
    {112, 520, 0, 10, 0, kNoEnd},
    {113, 504, 0, 28, 0, 50},
    {114, 510, 0, 27, 0, 25},
    {115, 606, 0, 39, 0, kNoEnd},
    {116, 505, 0, 41, 0, kNoEnd}, {116, 520, 0, 10, 0, kNoEnd},
    {117, 520, 0, 10, 0, kNoEnd},
    {118, 503, 0, 14, 0, kNoEnd},
    {119, 201, 0, 3, 0, 100},
    {122, 505, 0, 29, 0, kNoEnd},
    {123, 520, 0, 5, 0, kNoEnd},
    {124, 521, 0, 24, 0, 35}, {124, 521, 1, 10, 0, 3}, {124, 523, 0, 36, 0, kNoEnd},
    {125, 522, 0, 38, 0, 80}, {125, 522, 1, 15, 0, kNoEnd}, {125, 522, 2, 33, 0, 60},
    {126, 201, 0, 2, 0, 100}, {126, 520, 0, 5, 0, kNoEnd},
    {127, 1060, 0, 42, 0, kNoEnd},
    {128, 603, 0, 22, 0, 50}, {128, 1041, 0, 41, 0, kNoEnd},
    {132, 521, 0, 24, 0, 35}, {132, 521, 1, 10, 0, 3},
    {133, 522, 0, 38, 0, 80}, {133, 522, 1, 15, 0, kNoEnd}, {133, 522, 2, 29, 0, 60},
    {134, 524, 0, 8, 0, kNoEnd},
    {135, 525, 0, 4, 0, kNoEnd}, {135, 525, 1, 16, 0, kNoEnd},
    {136, 526, 0, 26, 0, 80}, {136, 526, 1, 42, 0, kNoEnd},
    {141, 503, 0, 9, 0, kNoEnd},
    {142, 503, 0, 9, 0, kNoEnd}, {142, 522, 0, 38, 0, 80}, {142, 522, 1, 15, 0, kNoEnd}, {142, 522, 2, 29, 0, 60},
    {143, 503, 0, 14, 0, kNoEnd}, {143, 1041, 0, 40, 0, kNoEnd}, {143, 1042, 0, 40, 0, kNoEnd},
    {144, 503, 0, 19, 0, kNoEnd}, {144, 1042, 0, 41, 0, kNoEnd},
    {145, 503, 0, 14, 0, kNoEnd}, {145, 541, 0, 30, 0, 80}, {145, 541, 1, 42, 0, kNoEnd}, {145, 541, 2, 37, 0, 35},
    {145, 541, 3, 10, 0, 3}, {145, 1041, 0, 41, 0, kNoEnd}, {145, 1042, 0, 41, 0, kNoEnd},
    {152, 505, 0, 29, 0, kNoEnd},
    {153, 521, 0, 24, 0, 35}, {153, 521, 1, 10, 0, 3}, {153, 523, 0, 36, 0, kNoEnd},
    {154, 1604, 0, 12, 0, 100},
    {155, 510, 0, 31, 0, 25}, {155, 603, 0, 22, 0, 50},
    {156, 522, 0, 38, 0, 80}, {156, 522, 1, 15, 0, kNoEnd}, {156, 522, 2, 33, 0, 60},
    {157, 527, 0, 34, 0, 80}, {157, 527, 1, 23, 0, 80},
    {158, 510, 0, 27, 0, 25}, {158, 1605, 0, 43, 0, kNoEnd}, {158, 1605, 1, 15, 0, kNoEnd}, {158, 1605, 2, 24, 0, 60},
    {158, 1605, 3, 17, 0, kNoEnd},
    {162, 510, 0, 27, 0, 25},
    {163, 503, 0, 9, 0, kNoEnd},
    {164, 510, 0, 27, 0, 25}, {164, 603, 0, 22, 0, 50},
    {165, 128, 0, 38, 0, 80}, {165, 503, 0, 9, 0, kNoEnd},
    {166, 522, 0, 38, 0, 80}, {166, 522, 1, 15, 0, kNoEnd}, {166, 522, 2, 22, 0, 60}, {166, 1041, 0, 41, 0, kNoEnd},
    {172, 504, 0, 28, 0, 50},
    {173, 503, 0, 9, 0, kNoEnd}, {173, 535, 0, 34, 0, 80},
    {174, 522, 0, 38, 0, 80}, {174, 522, 1, 15, 0, kNoEnd}, {174, 522, 2, 35, 0, 60},
    {175, 503, 0, 9, 0, kNoEnd}, {175, 521, 0, 24, 0, 35}, {175, 521, 1, 10, 0, 3},
    {181, -1, 0, 22, 0, 35}, {181, -1, 1, 10, 0, 3}, {181, -1, 2, 18, 0, kNoEnd}, {181, -1, 3, 11, 1, kNoEnd},
    {182, -1, 0, 25, 0, 35}, {182, -1, 1, 10, 0, 3}, {182, -1, 2, 18, 0, kNoEnd}, {182, -1, 3, 11, 1, kNoEnd},
    {182, 505, 0, 41, 0, kNoEnd},
    {183, -1, 0, 32, 0, 35}, {183, -1, 1, 10, 0, 3}, {183, -1, 2, 18, 0, kNoEnd}, {183, -1, 3, 11, 1, kNoEnd},
    {183, 537, 0, 23, 0, 80}, {183, 537, 1, 15, 0, kNoEnd}, {183, 537, 2, 1, 0, 3},
    {184, -1, 0, 32, 0, 35}, {184, -1, 1, 10, 0, 3}, {184, -1, 2, 22, 0, kNoEnd}, {184, -1, 3, 11, 1, kNoEnd},
    {184, 504, 0, 24, 0, 50}, {184, 510, 0, 21, 0, 25}, {184, 524, 0, 6, 0, kNoEnd},
    {185, -1, 0, 32, 0, 35}, {185, -1, 1, 10, 0, 3}, {185, -1, 2, 20, 0, kNoEnd}, {185, -1, 3, 7, 1, kNoEnd},
    {185, 504, 0, 24, 0, 50},
    {1111, 520, 0, 13, 0, kNoEnd}, {1111, 522, 0, 38, 0, 80}, {1111, 522, 1, 15, 0, kNoEnd},
    {1111, 522, 2, 22, 0, 60}, {1111, 603, 0, 22, 0, 50},
    {1112, 503, 0, 12, 0, kNoEnd}, {1112, 603, 0, 22, 0, 50},
};

// clang-format on

constexpr float kMultipliers[] = {1, 1.5f, 2.2f, 3, 4, 5};

} // namespace

namespace Shared {

bool WeaponAwakeningRule::IsEligible(int grade, int sort)
{
    return grade == RequiredGrade && sort == MainWeaponSort;
}

bool WeaponAwakeningRule::CanAdvance(int level)
{
    // At MaxLevel there is no further step, so the material count and the scroll cost are 0 there,
    // as they are for a negative level.
    return level >= 0 && level < MaxLevel;
}

int WeaponAwakeningRule::MaterialCount(int level)
{
    // Doubles with each level: 1 at level 0, 2 at level 1, 4 at level 2. The check comes first
    // because shifting by a negative or too large number is undefined.
    return CanAdvance(level) ? 1 << level : 0;
}

int WeaponAwakeningRule::ScrollCost(int level)
{
    return FirstScrollCost * MaterialCount(level);
}

float WeaponAwakeningRule::Multiplier(int level)
{
    // A level out of range gives the neutral 1, whereas GetValue treats one above MaxLevel as
    // MaxLevel. The array has six entries, so MaxLevel can't go beyond 5 without more of them.
    return level >= 0 && level <= MaxLevel ? kMultipliers[level] : 1;
}

float WeaponAwakeningEffectRule::GetValue(int item, int stat, int parameter, float baseline, int level)
{
    // Level 0 is the baseline itself. NaN and infinity go back untouched, since the clamping below
    // has no sensible result for them.
    if (level <= 0 || !std::isfinite(baseline))
        return baseline;
    const std::tuple key(item, stat, parameter);
    // A binary search, so a row put in the wrong place may not be found, and its effect would
    // silently stay at the baseline. Rows with stat -1 therefore come first within their item.
    const auto effect = std::ranges::lower_bound(kEffects, key, {}, &Effect::Key);
    if (effect == std::end(kEffects) || effect->Key() != key)
        return baseline;
    const auto& curve = kCurves[effect->curve - 1];
    // For item 113, stat 504, parameter 0, curve 28 goes from 25 at level 0 to 37 at level 3, so a
    // baseline of 25 gains 12 and becomes 37.
    const float delta = curve[std::min(level, WeaponAwakeningRule::MaxLevel)] - curve[0];
    // The outer max keeps a baseline that is already above the cap. With a cap of 50 and a gain of
    // 25, a baseline of 30 ends at 50, while one of 60 stays 60 instead of dropping.
    if (delta >= 0)
        return std::max(baseline, std::min(effect->highest, baseline + delta));
    // The mirror case for falling curves. Item 185, stat -1, parameter 3 loses 1 by level 5 and
    // stops at 1: a baseline of 1.5 ends at 1, and one of 0.5 stays 0.5.
    return std::min(baseline, std::max(effect->lowest, baseline + delta));
}

} // namespace Shared
