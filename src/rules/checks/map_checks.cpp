// Maps and what they name: waves, rooms and wall layouts.
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "rules/checks/data_report.h"
#include "rules/maps/mode_rules.h"
#include "rules/quests/quest_types.h"
#include "rules/units/unit_helper.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace {

// Names that a Mon_ cell may hold instead of the number of a unit.
constexpr std::string_view kMonsterKeys[] = {"A", "B", "C", "D", "E", "F", "MidBoss", "Boss"};

const ChartTable& Maps()
{
    return ChartManager::GetChart(Chart::Chart_MapManager);
}

// Counts the columns that name a boss, not how many of it come. A number is looked up as a unit,
// and a word counts if it ends with Boss, so MidBoss and Boss add one each. Counting stops at the
// first column that is absent or empty, where CheckMonsters stops as well.
int BossCount(const ChartRow& wave)
{
    int bosses = 0;
    for (int n = 1; wave.HasKey(fmt::format("Mon_{}", n)) && wave.HasValue(fmt::format("Mon_{}", n)); ++n) {
        const std::string_view monster = wave.Text(fmt::format("Mon_{}", n));
        const auto type = ParseInt(monster);
        bosses +=
            type ? UnitHelper::GetUnitSort(static_cast<UnitType>(*type)) == UnitSort::Boss : monster.ends_with("Boss");
    }
    return bosses;
}

// Walks Mon_1, Mon_2 and so on up to the first empty cell, which ends the wave's list. Only an
// empty Mon_1 is a problem, and columns behind the empty cell are not looked at.
void CheckMonsters(DataReport& report, const ChartRow& wave)
{
    for (int n = 1; wave.HasKey(fmt::format("Mon_{}", n)); ++n) {
        const std::string column = fmt::format("Mon_{}", n), count = fmt::format("Count_{}", n);
        const std::string_view monster = wave.Text(column);
        if (monster.empty()) {
            report.Expect(n > 1, wave, column, "a wave needs monsters");
            return;
        }
        const auto type = ParseInt(monster);
        report.Expect(type ? ChartManager::IsIDExist(Chart::Chart_Unit, *type) : Contains(kMonsterKeys, monster), wave,
                      column, "no monster \"{}\"", monster);
        // A cell such as "4/2" has two whole numbers above 0. Text that is no number falls back to
        // 0 and so fails the same test.
        const auto parts = Split(wave.Text(count), '/');
        report.Expect(parts.size() == 2 && ParseInt(parts[0]).value_or(0) > 0 && ParseInt(parts[1]).value_or(0) > 0,
                      wave, count, "\"{}\" is not period/count", wave.Text(count));
        report.Expect(wave.Float(fmt::format("Hp_{}", n)) > 0, wave, fmt::format("Hp_{}", n),
                      "a monster needs hit points");
        // It comes whenever the clock is a multiple of its period.
        const int period = std::max(ParseInt(parts[0]).value_or(1), 1), begin = wave.Int("Time");
        // The division counts the multiples up to a time, so one must lie after the start and no
        // later than the end. With period 4, a wave from 10 to 15 meets 12 (3 > 2), but one from
        // 12 to 15 fails (3 > 3), as a multiple at the very start doesn't count. The period was
        // raised to at least 1 so that a bad cell, reported above, can't divide by zero.
        report.Expect((begin + wave.Int("Duration")) / period > begin / period, wave, count,
                      "no monster ever comes: the clock passes no multiple of {}", period);
    }
}

// A column that nobody reads, as a misspelt one, would leave a wave without some of its monsters.
void CheckWaveColumns(DataReport& report, const ChartTable& table)
{
    constexpr std::string_view kOfWave[] = {"Wave", "Kind", "Time", "Duration", "Room", "MoveSpeed", "Crowd"};
    constexpr std::string_view kOfMonster[] = {"Mon_", "Count_", "Hp_", "Atk_"};
    const auto& names = table.Columns().Names();
    const std::string file = ChartFile(table.Columns().Table());
    // The first column is left out of the check.
    for (const std::string& name : std::span(names).subspan(1)) {
        if (Contains(kOfWave, name))
            continue;
        // Mon_2 gives "2", so Count_2, Hp_2 and Atk_2 must stand beside it. Without an underscore
        // find returns npos, npos + 1 wraps to 0, and the whole name is kept.
        const std::string number = name.substr(std::min(name.find('_') + 1, name.size()));
        bool isKnown = false;
        for (const std::string_view part : kOfMonster) {
            isKnown |= name == std::string(part) + number;
            report.Expect(table.Columns().Find(std::string(part) + number) >= 0, file, "{} lacks its {}", name, part);
        }
        report.Expect(isKnown, file, "no rule reads the column {}", name);
    }
}

// Goes through the rows twice. The first pass compares each wave with the one before it and leaves
// last at the final row, which the second pass needs to know where a boss belongs.
void CheckWaves(DataReport& report, const ChartTable& table)
{
    CheckWaveColumns(report, table);
    const std::string& name = table.Columns().Table();
    const ChartRow* last = nullptr;
    for (const ChartRow& row : table) {
        CheckMonsters(report, row);
        report.Expect(row.Int("Duration") >= 2, row, "Duration", "a wave lasts at least 2 s");
        report.Expect(!row.HasKey("Crowd") || row.Float("Crowd") > 0, row, "Crowd",
                      "so many monsters are worth one: above 0");
        // A pause between waves is allowed, an overlap is not: after a wave at 30 that lasts 20,
        // the next may begin at 50 or later.
        report.Expect(last ? row.Int("Time") >= last->Int("Time") + last->Int("Duration") : row.Int("Time") == 0, row,
                      "Time", "the clock would fall back: a wave begins when the last one has ended, the first at 0");
        report.Expect(!last || row.Int("Wave") > last->Int("Wave"), row, "Wave", "wave numbers rise");
        last = &row;
    }
    // Still null only when the table has no rows.
    if (!last) {
        report.Expect(false, ChartFile(name), "a table needs a wave");
        return;
    }
    // A boss ends the battle or opens the room, so it has to come exactly where the mode waits for it.
    const bool ownBoss = table.Columns().Find("Room") >= 0 || name.starts_with("Jelly") || name.starts_with("Pigeon") ||
                         name == "Multi_1";
    for (const ChartRow& row : table) {
        // Compares addresses, not contents, so a row equal to the last one isn't mistaken for it.
        // With ownBoss no wave expects a boss.
        const bool expected = !ownBoss && &row == last;
        const int bosses = BossCount(row);
        const bool isMidBoss = name.starts_with("Normal_") && &row != last && bosses == 1; // a stage waits for its last
        // As expected is tested first, the last wave needs exactly one boss even in an endless
        // mode, unless ownBoss is set. Any other wave must have none, except in the endless tables
        // and for a single boss before the end of a Normal_ table. Two bosses in such an earlier
        // wave are still reported.
        if (expected ||
            (!isMidBoss && name != "Rank_Infinity" && name != "Defense_1")) // endless modes meet a boss now and then
            report.Expect(bosses == expected, row, "Mon_1", "{} bosses where {} is right", bosses, int(expected));
        report.Expect(bosses == 0 || row.Int("Kind") >= 2, row, "Kind", "a wave with a boss is of kind 2 or 3");
    }
}

// Needs at least one row, because the search starts from the first; CheckTables reports an empty
// layout instead of calling this. Doors are matched in pairs first, then the layout is flooded
// through them.
void CheckRooms(DataReport& report, const ChartTable& table)
{
    constexpr std::pair<const char*, const char*> kDoors[] = {
        {"Left", "Right"}, {"Up", "Down"}, {"Right", "Left"}, {"Down", "Up"}};
    std::vector<int> open = {table.Rows().front().id};
    std::set<int> reached(open.begin(), open.end());
    for (const ChartRow& row : table)
        for (const auto& [door, back] : kDoors) {
            const int next = row.Int(door);
            const ChartRow* room = table.Find(next);
            // 0 stands for no door. If room 5 has 6 as Right, room 6 must have 5 as Left.
            report.Expect(next == 0 || (room && room->Int(back) == row.id), row, door, "room {} has no door back",
                          next);
        }
    while (!open.empty()) {
        const ChartRow& row = table.Row(open.back());
        open.pop_back();
        // The insertion tells whether a room is new, so each is visited once and the search ends
        // even if the doors form a ring. Numbers without a row are passed over, which keeps
        // reached comparable to the size of the table.
        for (const auto& [door, back] : kDoors)
            if (const int next = row.Int(door); table.Find(next) && reached.insert(next).second)
                open.push_back(next);
    }
    report.Expect(reached.size() == table.size(), ChartFile(table.Columns().Table()), "a room cannot be reached");
}

size_t RoomCount(const ChartTable& rooms, std::string_view type)
{
    return static_cast<size_t>(
        std::ranges::count_if(rooms, [type](const ChartRow& row) { return row.Text("Type") == type; }));
}

// A run from the start room to the boss: three waves a room, one where the boss waits.
void CheckRun(DataReport& report, const ChartRow& map, const ChartTable& waves, const ChartTable& rooms)
{
    report.Expect(RoomCount(rooms, "Start") == 1 && RoomCount(rooms, "Boss") == 1, map, "Kelmir",
                  "a run needs one Start and one Boss room");
    // Reading a room that has no waves yields 0, so it is reported like any other wrong number. If
    // the Room column is absent, that happens for each room.
    std::map<int, int> counts;
    if (waves.Columns().Find("Room") >= 0)
        for (const ChartRow& wave : waves)
            ++counts[wave.Int("Room")];
    for (int room = 1; room <= static_cast<int>(rooms.size()); ++room) {
        // The room with the highest number gets the single wave: five rooms need 3 + 3 + 3 + 3 + 1
        // = 13 waves.
        const int needed = room < static_cast<int>(rooms.size()) ? 3 : 1;
        report.Expect(counts[room] == needed, map, "Parser", "room {} has {} waves instead of {}", room, counts[room],
                      needed);
    }
}

// Compares what a map names with what its mode asks for. Stages have a branch of their own and
// return early, so the rules below it on leaderboards, wave tables and the number of rooms apply
// to the other modes only.
void CheckMode(DataReport& report, const ChartRow& map)
{
    const std::string_view waves = map.Text("Parser"), rooms = map.Text("Kelmir");
    const auto type = static_cast<MapType>(map.Int("Type"));
    const ChartTable* layout = rooms.empty() ? nullptr : &ChartManager::GetChart(*FindChart(rooms));
    constexpr int kMostRooms = 36;
    const ModeRules* mode = ModeRules::Find(type);
    if (!mode)
        return report.Add(map, "Type", "no such mode");
    if (mode->IsStage()) {
        report.Expect(!waves.empty(), map, "Parser", "the mode needs waves");
        // A layout is optional for a stage, but once there is one, its rooms and the waves have to
        // fit together.
        if (layout && !waves.empty())
            CheckRun(report, map, ChartManager::GetChart(*FindChart(waves)), *layout);
        return;
    }
    report.Expect(mode->record == ModeRules::Record::None || map.Int("Rank") != 0, map, "Rank",
                  "a mode with a record needs a leaderboard");
    // A mode with a wave table of its own accepts no other name. For the rest the comparison works
    // both ways: waves that are missing and waves that BeforeFights has no use for are both
    // reported.
    if (const std::string own = ChartName(mode->waves.first); mode->waves.first != Chart::None)
        report.Expect(waves == own, map, "Parser", "the mode needs the waves \"{}\"", own);
    else
        report.Expect(waves.empty() == (mode->placing == ModeRules::Placing::BeforeFights), map, "Parser",
                      "a mode needs waves, unless the player begins each fight");
    // A minRooms of 0 makes the upper limit 0 too, so such a mode must come without rooms.
    const int count = layout ? static_cast<int>(layout->size()) : 0, most = mode->minRooms > 0 ? kMostRooms : 0;
    report.Expect(count >= mode->minRooms && count <= most, map, "Kelmir", "the mode needs {} to {} rooms",
                  mode->minRooms, most);
}

void CheckMapRows(DataReport& report)
{
    std::set<int> types;
    int stage = 0;
    for (const ChartRow& map : Maps()) {
        const auto type = static_cast<MapType>(map.Int("Type"));
        types.insert(map.Int("Type"));
        CheckMode(report, map);
        report.Expect(map.Int("UnitMax") >= 5, map, "UnitMax", "players place at least 5 units");
        report.Expect(map.PartCount("Sotang") == 0 || map.PartCount("Sotang") == 2, map, "Sotang",
                      "a sweep names two costs");
        report.Expect(map.Int("Rank") == 0 || ChartManager::IsIDExist(Chart::Chart_Rank, map.Int("Rank")), map, "Rank",
                      "Chart_Rank has no such leaderboard");
        if (ModeRules::Of(type).placing == ModeRules::Placing::BeforeFights)
            report.Expect(map.Float("Etc") == 0, map, "Etc", "no object monsters may come here");
        if (type != MapType::Normal)
            continue;
        // The expected number comes from the order of the rows: the third Normal map must be stage
        // 3 with id 13. A stage put in between means renumbering all that follow.
        ++stage;
        report.Expect(map.Int("Stage") == stage && map.id == 10 + stage, map, "Stage",
                      "stages and their ids have no gaps, from stage 1 with id 11");
        report.Expect(map.Int("Rank") == static_cast<int>(RankType::Stage_Normal_1), map, "Rank",
                      "stages share one leaderboard");
    }
    const std::string file = ChartFile("Chart_MapManager");
    // Needs the complete set of types, so it runs after the loop over the maps. A mode without
    // opensWith may lack a map.
    for (const ModeRules& mode : ModeRules::All())
        report.Expect(types.contains(static_cast<int>(mode.type)) || !mode.opensWith, file, "no map of mode {}",
                      EnumName(mode.type));
    for (const int id : {1, 2, 3})
        report.Expect(Maps().Row(id).Int("Stage") == id && Maps().Row(id).Int("Type") == 1, Maps().Row(id), "Stage",
                      "this is tutorial {}", id);
}

void CheckTables(DataReport& report)
{
    // Each entry is a first table and a count, and the others are reached by adding to the enum
    // value. Tables of one group must therefore stay next to each other in Chart.
    std::set<Chart> drawn; // by modes
    for (const ModeRules& mode : ModeRules::All())
        for (const auto& [first, count] : {mode.waves, mode.layouts, {mode.bossWaves}})
            for (int i = 0; first != Chart::None && i < count; ++i)
                drawn.insert(first + i);
    for (const Chart chart : drawn)
        report.Expect(HasChart(chart), ChartFile(ChartName(chart)), "the table is missing");
    std::set<int> lastWaves; // extraction rooms are told apart by it
    for (const Chart chart : AllCharts()) {
        const std::string name = ChartName(chart);
        if (chart == Chart::None || name.starts_with("Chart_") || !HasChart(chart))
            continue;
        const ChartTable& table = ChartManager::GetChart(chart);
        // The Wave column alone decides the kind: a table that has it is checked as waves, any
        // other as a room layout.
        if (table.Columns().Find("Wave") >= 0) {
            report.Run([&] { CheckWaves(report, table); });
            if (name.starts_with("Tarkov_") && table.size() > 0)
                lastWaves.insert(table.Rows().back().Int("Wave"));
        } else if (table.size() == 0) {
            report.Expect(false, ChartFile(name), "a layout needs rooms");
        } else {
            CheckRooms(report, table);
            if (name.starts_with("Kelmir_12_"))
                report.Expect(RoomCount(table, "Start") == 1 && RoomCount(table, "Exit") == 0 &&
                                  RoomCount(table, "Normal") >= 7,
                              ChartFile(name), "extraction needs one Start, 7 Normal and no Exit rooms");
        }
    }
    // One element means that the tables agree. The check also fails at 0, when no Tarkov_ table
    // with rows was found.
    report.Expect(lastWaves.size() == 1, ChartFile("Tarkov_1"), "all extraction tables end with the same wave number");
}

// Checks one level file: monsters are grouped into phases by wave, and each wave found that way
// must also have tiles.
void CheckPhases(DataReport& report, const std::string& file, const JsonValue& layout)
{
    std::map<int, std::set<int>> phases; // by wave
    for (const JsonValue& monster : layout["l_monsters"].List()) {
        phases[monster["w"].ToInt()].insert(monster["ph"].ToInt());
        report.Expect(ChartManager::IsIDExist(Chart::Chart_Unit, monster["t"].ToInt()), file, "no monster {}",
                      monster["t"].ToInt());
    }
    std::set<int> tiles;
    for (const JsonValue& tile : layout["l_tiles"].List())
        tiles.insert(tile["w"].ToInt());
    int wave = 0;
    for (const auto& [w, numbers] : phases) {
        // The map is sorted, so its waves must keep pace with the counter. The set drops repeats,
        // so phases 0, 1, 2 give 2 + 1 == 3, while 0, 1, 3 give 4 against a size of 3.
        report.Expect(w == wave++ && *numbers.rbegin() + 1 == static_cast<int>(numbers.size()), file,
                      "waves and phases count from 0 without a gap");
        report.Expect(tiles.contains(w), file, "wave {} has no tiles", w);
    }
    report.Expect(!phases.empty(), file, "a level needs monsters");
}

void CheckLayouts(DataReport& report)
{
    // Maps may share a file; the set makes sure that each is read once here.
    std::set<std::string, std::less<>> files;
    for (const ChartRow& map : Maps()) {
        const bool needed = map.Int("Type") == static_cast<int>(MapType::Normal);
        report.Expect(!needed || map.HasValue("MapData"), map, "MapData", "a stage needs walls");
        if (map.HasValue("MapData"))
            files.emplace(map.Text("MapData"));
    }
    for (int n = 1; n <= 10; ++n) // rooms draw one of these
        files.insert(fmt::format("MapData_Stage_Normal_{}.txt", n));
    for (const std::string& file : files)
        report.ReadJson("layouts/" + file);
    // The condition is false at once for a mode that isn't phased. File names contain the enum
    // name of the mode, so renaming a MapType value means renaming its files.
    for (const ModeRules& mode : ModeRules::All())
        for (int n = 1; mode.isPhased && n <= mode.levels; ++n) {
            const std::string file = fmt::format("layouts/MapData_Stage_{}_{}.txt", EnumName(mode.type), n);
            CheckPhases(report, file, report.ReadJson(file));
        }
}

} // namespace

void CheckMaps(DataReport& report)
{
    CheckTables(report);
    CheckMapRows(report);
    CheckLayouts(report);
}
