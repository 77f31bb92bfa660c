#include "rules/stats/stat.h"

#include "rules/stats/stat_type.h"

#include <algorithm>

Stat::Stat(StatType type, int whom, std::vector<float> value, std::vector<int> etc)
    : statType(type), id(IsInGradeUnitStat(type) && !etc.empty() ? etc[0] : whom), l_value(std::move(value)),
      l_etc(std::move(etc))
{
}

void Stat::AddValue(const std::vector<float>& value)
{
    l_value.resize(std::max(l_value.size(), value.size()));
    for (size_t i = 0; i < value.size(); ++i)
        l_value[i] += value[i];
    ++cnt;
}
