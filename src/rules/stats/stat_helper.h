// Stats as charts write them: type|value/value…, and after an "e" integer extras: 106|5/10e3.
#pragma once

#include "rules/stats/stat.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

struct StatText
{
    StatType statType{};
    std::vector<float> values;
    std::vector<int> etc;
};

class StatHelper
{
public:
    static StatText GetStat(std::string_view text); // an empty text is no stat; a malformed one throws
    static Stat GetStatGlobal(std::string_view text);

    static std::string GetStatExplain(StatType statType, std::span<const float> values, std::span<const int> etc);
    static std::string GetStatExplain(const Stat& stat);
};
