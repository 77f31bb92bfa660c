#include "rules/units/unit_helper.h"

#include "rules/charts/chart_manager.h"
#include "rules/text/lan.h"

#include <iterator>

namespace {

struct GradeLook
{
    const char* name;
    const char* color;
};
constexpr GradeLook kGrades[] = {
    {"InGrade_Normal", "#777070"}, {"InGrade_Rare", "#5E7A50"},   {"InGrade_Unique", "#5184B1"},
    {"InGrade_Legend", "#F1834A"}, {"InGrade_Mystic", "#FDEEDD"},
};
constexpr GradeLook kNoGrade = {"InGrade_Normal", "#FFFFFF"};

const GradeLook& Look(UnitGrade grade)
{
    const auto index = static_cast<size_t>(grade);
    return index < std::size(kGrades) ? kGrades[index] : kNoGrade;
}

const ChartRow& Row(UnitType t)
{
    return ChartManager::GetChart(Chart::Chart_Unit).Row(static_cast<int>(t));
}

template <class Condition>
std::vector<UnitType> Units(UnitSort sort, bool inclusive, Condition condition)
{
    std::vector<UnitType> units;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Unit))
        if (row.Int("Sort") == static_cast<int>(sort) && (inclusive || row.Int("Available") == 1) && condition(row))
            units.push_back(static_cast<UnitType>(row.id));
    return units;
}

} // namespace

std::vector<UnitType> UnitHelper::GetBasicUnits()
{
    std::vector<UnitType> units;
    for (int t = 201; t <= 207; ++t)
        units.push_back(static_cast<UnitType>(t));
    return units;
}

int UnitHelper::GetEquippedUnitCount(UnitType hero)
{
    return hero == UnitType::Hero_205 ? 7 : 6;
}

UnitSort UnitHelper::GetUnitSort(UnitType t)
{
    return static_cast<UnitSort>(Row(t).Int("Sort"));
}

UnitGrade UnitHelper::GetUnitGrade(UnitType t)
{
    return static_cast<UnitGrade>(Row(t).Int("InGrade"));
}

bool UnitHelper::IsFirst(UnitType t)
{
    return Row(t).Int("First") == 1;
}

std::vector<UnitType> UnitHelper::GetAllUnitsBySort(UnitSort sort, bool inclusive)
{
    return Units(sort, inclusive, [](const ChartRow&) { return true; });
}

std::vector<UnitType> UnitHelper::GetGradeUnits(UnitGrade grade)
{
    return Units(UnitSort::Unit, false,
                 [grade](const ChartRow& row) { return row.Int("InGrade") == static_cast<int>(grade); });
}

std::vector<UnitType> UnitHelper::GetFirstGetUnits()
{
    return Units(UnitSort::Unit, false, [](const ChartRow& row) { return row.Int("First") == 1; });
}

std::string UnitHelper::GetUnitName(UnitType t)
{
    return Lan::Get(Row(t).Text("Name"));
}

std::string UnitHelper::GetUnitInGradeName(UnitGrade grade)
{
    return Lan::Get(Look(grade).name);
}

std::string UnitHelper::GetInGradeColorString(UnitGrade grade)
{
    return Look(grade).color;
}
