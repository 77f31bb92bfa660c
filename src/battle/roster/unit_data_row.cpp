/*
 * Reads the rows of the unit chart into UnitDataRow objects and keeps them in a map by unit type.
 * The map is filled at the first lookup and again when the chart's revision differs from the one
 * it was built from.
 */
#include "battle/roster/unit_data_row.h"

#include "battle/roster/unit_manager.h"
#include "rules/charts/chart_manager.h"
#include "rules/stats/stat_helper.h"
#include "rules/text/format.h"

UnitDataRow::UnitDataRow(const ChartRow& row)
    : t(static_cast<UnitType>(row.id)), Sort(static_cast<UnitSort>(row.Int("Sort"))), InGrade(row.Int("InGrade")),
      Grade(static_cast<UnitGrade>(InGrade)), First(row.Int("First") == 1), Available(row.Int("Available") == 1),
      ExtraLife(row.Int("ExtraLife")), UnitCount(row.Int("UnitCount")),
      distType(static_cast<DistType>(row.Int("DistType"))), ShieldType(row.Int("ShieldType")),
      StunImmune(row.Int("Tmp_3") == 1), MoveSpeed(row.Float("MoveSpeed")), AttackSpeed(row.Float("AttackSpeed")),
      Range(row.Float("Range")), Cri(row.Float("Cri")), Hp(row.Float("Hp")), Atk(row.Float("Atk")),
      MonProjectTileCnt(row.Int("MonProjectTileCnt")), sounds{std::string(row.Text("Sound_Attack")),
                                                              std::string(row.Text("Sound_Etc_1")),
                                                              std::string(row.Text("Sound_Etc_2")),
                                                              std::string(row.Text("Sound_Etc_3"))},
      Resource(row.Text("Resource"))
{
    ValueText<ProjectTileType>::Read(row.Text("MonProjectTile"), MonProjectTile);
    // The columns count from 1: values[0] comes from Value_1 and values[6] from Value_7.
    for (size_t i = 0; i < values.size(); ++i)
        values[i] = row.Float(Format("Value_{0}", static_cast<int>(i) + 1));
    // Each column adds an entry, so l_Abilities[0] belongs to ExtraAbility_1 whatever the other
    // columns hold.
    for (int i = 1; i <= 4; ++i) {
        StatText ability = StatHelper::GetStat(row.Text(Format("ExtraAbility_{0}", i)));
        l_Abilities.emplace_back(ability.statType, 0, std::move(ability.values), std::move(ability.etc));
    }
}

namespace {

std::unordered_map<UnitType, UnitDataRow> rows;
int revision = -1;

} // namespace

const UnitManager::Data& UnitManager::GetData(UnitType type)
{
    // Clearing the map ends the life of its rows, so a returned reference must not be kept across
    // a change of the chart.
    if (revision != ChartManager::Revision()) {
        rows.clear();
        for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Unit))
            rows.emplace(static_cast<UnitType>(row.id), UnitDataRow(row));
        revision = ChartManager::Revision();
    }
    // Throws std::out_of_range for a type that has no row.
    return rows.at(type);
}

void UnitManager::ResetData()
{
    // Only the revision is forgotten; the rows stay until the next lookup replaces them.
    revision = -1;
}
