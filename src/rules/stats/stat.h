#pragma once

#include <cstdint>
#include <vector>

enum class StatType : int32_t;

// One bonus and whom it applies to.
struct Stat
{
    static constexpr int STAT_GLOBAL = 999999; // every fighter of the side
    static constexpr int CURSE = 9999;         // the same, until the red room is won

    Stat(StatType statType, int id, std::vector<float> value, std::vector<int> etc = {});
    void AddValue(const std::vector<float>& value);

    StatType statType;
    int id; // STAT_GLOBAL, CURSE, a unit type, an item type, or for the in-grade stats the in-battle grade
    std::vector<float> l_value;
    std::vector<int> l_etc;
    int cnt = 1; // how many stats were merged into this one
};
