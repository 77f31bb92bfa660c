#include "rules/stats/stat_helper.h"

#include "engine/text/strings.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

#include <optional>
#include <stdexcept>

namespace {

template <class T>
T Need(std::optional<T> number, std::string_view text)
{
    if (!number)
        throw std::invalid_argument("bad stat text \"" + std::string(text) + "\"");
    return *number;
}

} // namespace

StatText StatHelper::GetStat(std::string_view text)
{
    StatText stat;
    if (text.empty())
        return stat;
    const auto parts = Split(text, '|');
    stat.statType = static_cast<StatType>(Need(ParseInt(parts[0]), text));
    const auto lists = Split(parts.size() > 1 ? parts[1] : std::string_view(), 'e');
    for (const std::string_view value : Split(lists[0], '/'))
        stat.values.push_back(Need(ParseFloat(value), text));
    if (lists.size() > 1)
        for (const std::string_view extra : Split(lists[1], '/'))
            if (const auto number = ParseInt(extra))
                stat.etc.push_back(*number);
    return stat;
}

Stat StatHelper::GetStatGlobal(std::string_view text)
{
    StatText stat = GetStat(text);
    return {stat.statType, Stat::STAT_GLOBAL, std::move(stat.values), std::move(stat.etc)};
}

std::string StatHelper::GetStatExplain(StatType statType, std::span<const float> values, std::span<const int> etc)
{
    const std::string key = Format("Stat_Explain_{0:D4}", static_cast<int>(statType));
    // A stat by grade that is for all of them has no grade to name.
    const bool isForAll = IsInGradeUnitStat(statType) && etc.empty() && Lan::Has(key + "_All");
    const std::string form = Lan::Get(isForAll ? key + "_All" : key);
    if (statType == StatType::Selectable_Unit_Without_Equip && !values.empty())
        return Format(form, UnitHelper::GetUnitName(static_cast<UnitType>(static_cast<int>(values[0]))));

    std::string grade;
    std::vector<FormatArgument> arguments;
    if (IsInGradeUnitStat(statType) && !etc.empty()) {
        const auto g = static_cast<UnitGrade>(etc[0]);
        grade = "<color=" + UnitHelper::GetInGradeColorString(g) + ">" + UnitHelper::GetUnitInGradeName(g) + "</color>";
        arguments.emplace_back(grade);
    }
    arguments.insert(arguments.end(), values.begin(), values.end());
    return FormatList(form, arguments);
}

std::string StatHelper::GetStatExplain(const Stat& stat)
{
    return GetStatExplain(stat.statType, stat.l_value, stat.l_etc);
}
