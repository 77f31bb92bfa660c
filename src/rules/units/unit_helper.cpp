#include "rules/units/unit_helper.h"

#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/text/lan.h"

#include <algorithm>
#include <iterator>
#include <memory>
#include <unordered_map>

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

// A line starts at the first row of its chain that the chart lists and holds at most three units. One that would share
// a unit with an earlier line is none.
auto MergeLines()
{
    constexpr size_t kLongest = 3;
    std::unordered_map<UnitType, std::shared_ptr<const std::vector<UnitType>>> lines;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Unit)) {
        std::vector<UnitType> line = {static_cast<UnitType>(row.id)};
        while (line.size() < kLongest && UnitHelper::GetNextMergeUnit(line.back()) != UnitType::None)
            line.push_back(UnitHelper::GetNextMergeUnit(line.back()));
        if (std::ranges::any_of(line, [&lines](UnitType t) { return lines.contains(t); }))
            continue;
        const auto shared = std::make_shared<const std::vector<UnitType>>(std::move(line));
        for (const UnitType t : *shared)
            lines[t] = shared;
    }
    return lines;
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

std::vector<UnitType> UnitHelper::GetAllUnitsByGrade(std::span<const UnitGrade> grades, bool inclusive)
{
    return Units(UnitSort::Unit, inclusive, [grades](const ChartRow& row) {
        return std::ranges::find(grades, static_cast<UnitGrade>(row.Int("InGrade"))) != grades.end();
    });
}

std::vector<UnitType> UnitHelper::GetFirstGetUnits()
{
    return Units(UnitSort::Unit, false, [](const ChartRow& row) { return row.Int("First") == 1; });
}

UnitType UnitHelper::GetRandUnitInGrade(UnitGrade grade)
{
    const std::vector<UnitType> units = GetAllUnitsByGrade({&grade, 1}, true);
    return units.empty() ? UnitType::None : units[MainUiHelper::GetRandom(0, static_cast<int>(units.size()))];
}

UnitType UnitHelper::GetNextMergeUnit(UnitType t)
{
    return static_cast<UnitType>(Row(t).Int("Merge"));
}

const std::vector<UnitType>& UnitHelper::GetAllNormalMergeUnits(UnitType t)
{
    static std::unordered_map<UnitType, std::shared_ptr<const std::vector<UnitType>>> lines;
    static int revision = -1;
    if (revision != ChartManager::Revision()) {
        lines = MergeLines();
        revision = ChartManager::Revision();
    }
    static const std::vector<UnitType> kNone;
    const auto line = lines.find(t);
    return line == lines.end() ? kNone : *line->second;
}

bool UnitHelper::IsHero308SkullToken(UnitType t)
{
    constexpr UnitType kSkulls[] = {UnitType::Token_Hero308, UnitType::Token_Hero308_Skin1,
                                    UnitType::Token_Hero308_Skin2, UnitType::Token_Hero308_Skin3,
                                    UnitType::Token_Hero308_Skin4};
    return std::ranges::find(kSkulls, t) != std::end(kSkulls);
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
