// Fighters, synergies, battle offers, equipment, parts and the level tables behind them.
#include "engine/text/strings.h"
#include "rules/checks/data_report.h"
#include "rules/heroes/hero_helper.h"
#include "rules/kelmir/kelmir_types.h"
#include "rules/pick.h"
#include "rules/stats/stat_helper.h"
#include "rules/units/unit_helper.h"

#include <algorithm>
#include <array>
#include <map>
#include <set>

namespace {

// Columns of the level table that count up to a level.
constexpr struct
{
    const char* column;
    // The last level that CheckLevels looks at, counted from 1. {"Mana", 25} asks for a Mana above
    // 0 in rows 1 to 25 of Chart_Lv; rows after that are not looked at, so this number has to grow
    // with the levels in use.
    int last;
} kLevels[] = {
    {"OutGame_Exp", 1000}, {"Unit_Piece_0", 25}, {"Unit_Piece_1", 25}, {"Unit_Piece_2", 25},  {"Unit_Piece_3", 25},
    {"Unit_Piece_4", 25},  {"Mana", 25},         {"Hero_Piece", 20},   {"Ability_Gold", 225}, {"Creature_Gold", 7},
    {"Kelmir_Gold", 7},    {"Pipe_Gold", 7},     {"Guild_Exp", 24},
};

const ChartTable& Units()
{
    return ChartManager::GetChart(Chart::Chart_Unit);
}

// Each unit's place on its merge line, counted from 0.
std::map<int, int> MergeLines(DataReport& report)
{
    std::map<int, int> places;
    for (const ChartRow& row : Units()) {
        // emplace keeps a place that is already there, so a unit named by an earlier row retains
        // its number, and one that nobody has named yet starts a line at 0.
        const int place = places.emplace(row.id, 0).first->second;
        const int next = row.Int("Merge");
        if (next == 0)
            continue;
        // Place 2 is the third unit of a line, which may not name a further one.
        report.Expect(place < 2, row, "Merge", "the line is longer than 3 units");
        // The insertion fails when the next unit has a place already: its own row came earlier in
        // the table, or another unit merges into it too. The rows of a line therefore have to
        // stand in merging order.
        report.Expect(places.emplace(next, place + 1).second, row, "Merge", "{} stands above this unit or on two lines",
                      next);
    }
    return places;
}

void CheckUnits(DataReport& report)
{
    const auto places = MergeLines(report);
    // A unit is on a line when something merges into it or when it merges into something. A single
    // unit has place 0 and no Merge, so it does not count. at() throws for an id without a place.
    const auto onLine = [&places](int unit) { return places.at(unit) > 0 || Units().Row(unit).Int("Merge") != 0; };
    for (const ChartRow& row : Units()) {
        const auto sort = static_cast<UnitSort>(row.Int("Sort"));
        report.Expect(row.Float("AttackSpeed") > 0, row, "AttackSpeed", "a fighter needs a time between attacks");
        // The highest grade number is 2 for heroes and 4 for all other fighters.
        report.Expect(row.Int("InGrade") <= (sort == UnitSort::Hero ? 2 : 4), row, "InGrade", "no such grade");
        if (sort == UnitSort::Monster && row.Int("DistType") != 0)
            report.Expect(row.HasValue("MonProjectTile") && row.Int("MonProjectTileCnt") > 0, row, "MonProjectTileCnt",
                          "a ranged monster needs a projectile and a count");
        if (sort == UnitSort::Hero)
            for (const char* column : {"ExtraAbility_1", "ExtraAbility_2", "ExtraAbility_3"})
                report.Expect(row.HasValue(column), row, column, "a hero has three abilities");
        // 0 leaves the slot of a material empty. The lines had to be complete before this, since
        // the row of a material may stand further down than the unit that needs it.
        for (const char* column : {"Merge_1", "Merge_2", "Merge_3", "Merge_4"})
            if (const int material = row.Int(column))
                report.Expect(onLine(material), row, column, "{} is on no merge line", material);
    }
    // The remainder is 1 for 1, 3, 5 and so on; 0 and even numbers are reported.
    const ChartRow& volley = Units().Row(620);
    report.Expect(volley.Int("Value_1") % 2 == 1, volley, "Value_1", "this unit only fires at odd intervals");
}

// What draws, merges and pages take for granted.
void CheckRelease(DataReport& report)
{
    const std::string file = ChartFile("Chart_Unit");
    for (const UnitGrade grade : {UnitGrade::Normal, UnitGrade::Legend, UnitGrade::Mystic})
        report.Expect(!UnitHelper::GetGradeUnits(grade).empty(), file, "no released unit of grade {}",
                      static_cast<int>(grade));
    report.Expect(UnitHelper::GetGradeUnits(UnitGrade::Normal).size() >= 12, file,
                  "two players draw from 12 released Normal units");
    for (const HeroGrade grade : {HeroGrade::Normal, HeroGrade::Rare, HeroGrade::Legend})
        report.Expect(!HeroHelper::GetGradeHeroes(grade).empty(), file, "no released hero of grade {}",
                      static_cast<int>(grade));
    for (const UnitSort sort : {UnitSort::Boss, UnitSort::EnemyObject})
        report.Expect(!UnitHelper::GetAllUnitsBySort(sort, false).empty(), file, "no released fighter of sort {}",
                      static_cast<int>(sort));
    // The list of these units comes from code, while their release is a cell of the table, so the
    // two can drift apart.
    for (const UnitType unit : UnitHelper::GetBasicUnits()) {
        const ChartRow& row = Units().Row(static_cast<int>(unit));
        report.Expect(row.Int("Available") == 1, row, "Available", "first decks hold this unit");
    }
    // The deck size is that of the first hero. If it were 5, a start with 4 units would be
    // reported.
    const auto places = static_cast<size_t>(UnitHelper::GetEquippedUnitCount(HeroHelper::First_Hero));
    report.Expect(UnitHelper::GetFirstGetUnits().size() >= places, file, "players start with {} units at least",
                  places);
    for (const int hero : {101, 102, 103, 104, 112, 123}) {
        const ChartRow& row = Units().Row(hero);
        report.Expect(UnitHelper::GetUnitSort(static_cast<UnitType>(hero)) == UnitSort::Hero, row, "Sort",
                      "this is a hero");
    }
    report.Expect(Units().Row(645).Int("Available") == 1, Units().Row(645), "Available", "a pass grants this unit");
}

void CheckSynergiesAndBuffs(DataReport& report)
{
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Synergy)) {
        // A Count_2 of 0 stands for a synergy without a second level, so its Stat_2 is not parsed.
        if (row.Int("Count_2") == 0)
            continue;
        const StatText first = StatHelper::GetStat(row.Text("Stat_1"));
        const StatText second = StatHelper::GetStat(row.Text("Stat_2"));
        // The number of values is compared, not their size: if Stat_1 has two values, Stat_2 needs
        // two as well.
        report.Expect(first.statType == second.statType && first.values.size() == second.values.size(), row, "Stat_2",
                      "both levels need one stat and equally many values");
    }
    int plain = 0, wave = 0;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Buff)) {
        // Each condition adds 0 or 1. A Unit of -1 stands for an offer without a unit, and an
        // offer whose Per is 0 does not count.
        plain += row.Int("NeedCondition") != 1 && row.Int("Unit") == -1 && row.Float("Per") > 0;
        wave += row.Int("WaveBuff") == 1;
        // Unit 0 marks an offer for one unit. Its picture is that of the unit, so Resource has to
        // stay empty there; other rows may fill it.
        report.Expect(row.Int("Unit") != 0 || !row.HasValue("Resource"), row, "Resource",
                      "it is for one unit, which is its picture");
    }
    report.Expect(plain >= 3 && wave >= 3, ChartFile("Chart_Buff"),
                  "battles need 3 offers without a unit or condition (now {}) and 3 of boss boxes (now {})", plain,
                  wave);
}

void CheckEquipment(DataReport& report)
{
    const ChartTable& levels = ChartManager::GetChart(Chart::Chart_Lv);
    std::set<int> sorts;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Item)) {
        const bool weapon = row.Int("Sort") == 1;
        sorts.insert(row.Int("Sort"));
        report.Expect(row.Int("Sort") >= 1 && row.Int("Sort") <= 6, row, "Sort", "there are six slots");
        report.Expect(!weapon || row.Float("AttackSpeed") > 0, row, "AttackSpeed",
                      "a weapon needs a time between shots");
        // The column's name is built from the number: a MainOption of 3 needs a column Stat_3 in
        // Chart_Lv. Weapons, which are Sort 1, are exempt.
        const std::string column = "Stat_" + std::to_string(row.Int("MainOption"));
        report.Expect(weapon || levels.Columns().Find(column) >= 0, row, "MainOption", "Chart_Lv has no column {}",
                      column);
    }
    // Six different numbers stand for six filled slots because a Sort outside 1 to 6 has been
    // noted in the loop already.
    report.Expect(sorts.size() == 6, ChartFile("Chart_Item"), "a slot has no item");

    int drawn = 0;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_ItemExtraAbility)) {
        drawn += row.Float("Per") > 0;
        report.CheckStat(row, "Value_1", static_cast<StatType>(row.Int("StatType")),
                         static_cast<size_t>(row.PartCount("Value_1")), 1);
    }
    report.Expect(drawn >= 4, ChartFile("Chart_ItemExtraAbility"), "an item draws 4 abilities");
}

void CheckParts(DataReport& report)
{
    // The sorts run from 1 to 3 and serve as the index, so the first of the four places belongs to
    // no sort. The braces set all of them to false.
    std::array<std::array<bool, 2>, 4> lowest{}; // by sort and acquisition
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Kelmir)) {
        const int sort = row.Int("Sort"), acquisition = row.Int("KelmirAcquisition");
        report.Expect(sort >= 1 && sort <= 3 && (acquisition == 0 || acquisition == 1), row, "Sort",
                      "no such sort or acquisition");
        // Expect notes a problem and goes on, so a row with a wrong sort can still come here. at()
        // checks the index and throws before anything is written outside the array.
        if (row.Int("IsAvailable") == 1 && row.Int("MinimumGrade") == 0)
            lowest.at(static_cast<size_t>(sort)).at(static_cast<size_t>(acquisition)) = true;
        for (const char* column : {"Value_1", "Value_2", "Value_3", "Value_4"}) {
            // The part before the first bar holds the values, and every later part is one extra. A
            // cell with two bars has three parts, so CheckStat is told of 2 extras.
            const auto lists = Split(row.Text(column), '|');
            report.CheckStat(row, column, static_cast<StatType>(row.Int("SubStat")), ReadWeights(lists[0]).size(),
                             lists.size() - 1);
        }
    }
    // The names follow the index: none is the unused sort 0, then come sorts 1, 2 and 3. Creatures
    // and bodies need both acquisitions, pipes one of them.
    const auto& [none, creature, body, pipe] = lowest;
    report.Expect(creature[0] && creature[1] && body[0] && body[1] && (pipe[0] || pipe[1]), ChartFile("Chart_Kelmir"),
                  "creatures and bodies need a part of the lowest grade for draws and one for battles, pipes any");
}

void CheckLevels(DataReport& report)
{
    const ChartTable& levels = ChartManager::GetChart(Chart::Chart_Lv);
    for (const auto& [column, last] : kLevels)
        for (int lv = 1; lv <= last; ++lv)
            report.Expect(levels.Row(lv).Long(column) > 0, levels.Row(lv), column, "this level is reached");
    // Starts at 2 because each level is compared with the one before it. Two equal totals are
    // reported too.
    for (int lv = 2; lv <= 1000; ++lv)
        report.Expect(levels.Row(lv).Long("OutGame_Exp") > levels.Row(lv - 1).Long("OutGame_Exp"), levels.Row(lv),
                      "OutGame_Exp", "experience counts from the first level and only grows");

    // Holds the cap of the grade before. Caps of 10, 20 and 15 are reported at 15, and the next
    // grade is then compared with 15; two equal caps are fine.
    int cap = 0;
    for (int grade = 0; grade <= 8; ++grade) {
        const ChartRow& row = ChartManager::GetChart(Chart::Chart_Grade).Row(grade);
        report.Expect(row.Int("MaxLv") >= cap, row, "MaxLv", "a better grade has a lower cap");
        cap = row.Int("MaxLv");
    }
    // After the loop, cap is the MaxLv of grade 8, so the scrolls and gold are checked up to the
    // level that the best equipment reaches.
    for (int lv = 1; lv <= cap; ++lv)
        for (const char* column : {"ItemScroll", "ItemGold", "ItemGold_Rollback"})
            report.Expect(levels.Row(lv).Int(column) > 0, levels.Row(lv), column, "equipment reaches this level");
}

} // namespace

// The steps share nothing but the report, so their order only decides the order of the problems.
// Nothing is caught here: an exception in one step skips those after it.
void CheckFighters(DataReport& report)
{
    CheckUnits(report);
    CheckRelease(report);
    CheckSynergiesAndBuffs(report);
    CheckEquipment(report);
    CheckParts(report);
    CheckLevels(report);
}
