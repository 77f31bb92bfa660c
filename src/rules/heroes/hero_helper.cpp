#include "rules/heroes/hero_helper.h"

#include "rules/charts/chart_manager.h"
#include "rules/stats/stat_helper.h"
#include "rules/text/format.h"
#include "rules/units/unit_helper.h"

namespace {

// 0 where the chart lacks the column.
float UnionCell(UnitType hero, const std::string& column)
{
    const ChartRow& row = ChartManager::GetChart(Chart::Chart_Unit).Row(static_cast<int>(hero));
    return row.HasKey(column) ? row.Float(column) : 0;
}

std::vector<Stat> SkinStats(int skinID, std::initializer_list<const char*> columns)
{
    std::vector<Stat> stats;
    if (skinID > 0)
        for (const char* column : columns) {
            Stat stat = StatHelper::GetStatGlobal(ChartManager::GetData(Chart::Chart_Skin, skinID, column));
            if (stat.statType != StatType::None)
                stats.push_back(std::move(stat));
        }
    return stats;
}

} // namespace

int HeroHelper::GetUnionGrade(int lv)
{
    int grade = 0;
    while (grade + 1 < UNION_MAX && lv >= UNION_HERO_LV_GRADE[grade + 1])
        ++grade;
    return grade;
}

StatType HeroHelper::GetUnionStatType(UnitType hero)
{
    return static_cast<StatType>(static_cast<int>(UnionCell(hero, "Union_StatType")));
}

std::vector<float> HeroHelper::GetUnionValueList(UnitType hero, int unionGrade)
{
    const std::string column = Format("Union_V{0}", unionGrade);
    std::vector<float> values = {UnionCell(hero, column)};
    if (const float second = UnionCell(hero, column + "_2"); second > 0)
        values.push_back(second);
    return values;
}

StatType HeroHelper::GetUnionSSBonusStatType(UnitType hero)
{
    return static_cast<StatType>(static_cast<int>(UnionCell(hero, "Union_SSBonus_StatType")));
}

float HeroHelper::GetUnionSSBonusValue(UnitType hero)
{
    return UnionCell(hero, "Union_SSBonus_Value");
}

std::vector<Stat> HeroHelper::GetSkinEquippedStats(int skinID)
{
    return SkinStats(skinID, {"Stat_Equip_1", "Stat_Equip_2"});
}

std::vector<Stat> HeroHelper::GetSkinPossessStats(int skinID)
{
    return SkinStats(skinID, {"Stat_Possess_1"});
}

std::vector<UnitType> HeroHelper::GetAllHeroes()
{
    return UnitHelper::GetAllUnitsBySort(UnitSort::Hero, false);
}

std::vector<UnitType> HeroHelper::GetGradeHeroes(HeroGrade grade)
{
    std::vector<UnitType> heroes = GetAllHeroes();
    std::erase_if(heroes, [grade](UnitType t) { return static_cast<HeroGrade>(UnitHelper::GetUnitGrade(t)) != grade; });
    return heroes;
}
