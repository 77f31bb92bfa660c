// Awakening raises a main weapon of the highest grade through five more levels. Client and service compute with these
// rules alike.
#pragma once

namespace Shared {

struct WeaponAwakeningRule
{
    static constexpr int MaxLevel = 5;
    static constexpr int RequiredGrade = 8;
    static constexpr int MainWeaponSort = 1;
    static constexpr int FirstScrollCost = 2500;

    static bool IsEligible(int grade, int sort) { return grade == RequiredGrade && sort == MainWeaponSort; }
    static bool CanAdvance(int level) { return level >= 0 && level < MaxLevel; }
    // For the step from `level` to the next; 0 when there is none.
    static int MaterialCount(int level) { return CanAdvance(level) ? 1 << level : 0; }
    static int ScrollCost(int level) { return FirstScrollCost * MaterialCount(level); }
    static float Multiplier(int level); // of the weapon's attack
};

struct WeaponAwakeningEffectRule
{
    // What awakening makes of a value. Stat -1 holds the weapon's own effect values. The value follows its curve up or
    // down as far as its bound, and never moves the other way.
    static float GetValue(int item, int stat, int parameter, float baseline, int level);
};

} // namespace Shared
