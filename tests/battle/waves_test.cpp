/*
 * Runs the wave managers against small tables written in each test and counts the monsters that
 * arrive. The fixture swaps a counting map into the map chart, Table installs the waves as a
 * server chart, and Begin creates the map manager and then the wave manager. Each test installs
 * its table before it adds the wave manager. Run advances one second per frame and returns the
 * arrivals of that span, while Heard notes the wave numbers that are announced.
 */
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "core/events/event_manager.h"
#include "engine/assets/asset_root.h"
#include "engine/engine.h"
#include "engine/templates/template.h"
#include "engine/time/loop.h"
#include "modes/wave_managers.h"
#include "paths.h"
#include "rules/charts/chart_manager.h"

#include <gtest/gtest.h>

namespace {

// The row of the shipped map chart that the fixture copies, alters and then plays.
constexpr int kMap = 11;

// Each monster asks the map for a point of its own, so the map knows how many came.
class CountingMap final : public Map
{
public:
    Vec2 GetSummonPosition() override
    {
        ++came;
        return {};
    }
    void OnFirstFrame() override {}

    // The map is built from a template and not by the test, so the count is static and can be read
    // without the object. The fixture's constructor sets it back to zero.
    static inline int came = 0;
};

class Waves : public testing::Test
{
protected:
    using Rows = std::vector<std::vector<ChartRow::Cell>>;

    Waves()
    {
        SetAssetRoot(GAME_ASSETS);
        RegisterEngineTypes();
        Types::Add<CountingMap>();
        Templates::Define("CountingMap", "<Object><CountingMap surface='.' LD='.' LU='.' RU='.' RD='.' TrHero='.'/>"
                                         "<NavSurface/></Object>");
        // The new table takes the shipped column names, so a row copied cell by cell in that order
        // fits it. Only Prefab and Kelmir get values of their own; the other cells keep the
        // shipped text.
        ChartTable maps("Chart_MapManager", ChartManager::GetChart(Chart::Chart_MapManager).Columns().Names());
        const ChartRow& shipped = ChartManager::GetChart(Chart::Chart_MapManager).Row(kMap);
        std::vector<ChartRow::Cell> cells;
        for (const std::string& column : shipped.Columns().Names())
            cells.emplace_back(column == "Prefab"   ? "CountingMap"
                               : column == "Kelmir" ? "Kelmir_3_1"
                                                    : shipped.Text(column));
        maps.Add(kMap, cells);
        ChartManager::SetServerChart(std::move(maps));
        OutGameData loadout;
        loadout.mapId = kMap;
        GameManager::SetOutData(loadout);
        CountingMap::came = 0;
    }
    ~Waves() override
    {
        // Objects and charts belong to the process and not to the fixture, so what one test set up
        // would otherwise reach the next.
        Loop::Reset();
        ChartManager::Reset();
    }

    // Rows: wave, kind, time, duration, room, monster, period/count, monster, period/count, then hit points and attack
    // of both, speed and crowd.
    static void Table(const std::string& name, const Rows& rows)
    {
        ChartTable table(name, {"Id", "Wave", "Kind", "Time", "Duration", "Room", "Mon_1", "Count_1", "Mon_2",
                                "Count_2", "Hp_1", "Atk_1", "Hp_2", "Atk_2", "MoveSpeed", "Crowd"});
        for (const auto& row : rows) {
            // Ids count from 1 in the order of the rows: the table is still empty when the first
            // row is built, so that one gets "1".
            std::vector<ChartRow::Cell> cells{std::to_string(table.size() + 1)};
            cells.insert(cells.end(), row.begin(), row.end());
            // Rows may stop early. One with nine cells has ten with its id, and the six columns
            // from Hp_1 to Crowd are filled with "1".
            cells.resize(table.Columns().Names().size(), "1");
            table.Add(static_cast<int>(table.size()) + 1, cells);
        }
        ChartManager::SetServerChart(std::move(table));
    }
    template <class Clock>
    static Clock& Begin()
    {
        // The map manager comes first, so that it is there when the wave manager starts.
        NewObject("maps").Add<MapManager>();
        return NewObject("waves").Add<Clock>();
    }
    static int Run(int seconds) // returns how many monsters came
    {
        // The counter runs on through a test, so only the difference belongs to this span.
        const int before = CountingMap::came;
        for (int i = 0; i < seconds; ++i)
            Loop::Step(1);
        return CountingMap::came - before;
    }
};

// Tests add this before the wave manager, since the announcement of wave 1 is expected in the list
// too.
struct Heard : Component
{
    std::vector<int> waves;
    void Changed(int wave) { waves.push_back(wave); }
    void OnCreated() override { EventManager::Add_Event(UEventType::WaveChanged, this, &Heard::Changed); }
};

} // namespace

TEST_F(Waves, FollowEachOtherAndTheLastOneStays)
{
    // Wave 1 brings one A every second from 0 on. Wave 2 begins at 5 and brings three B at every
    // second that 2 divides.
    Table("Normal_1", {{"1", "1", "0", "4", "0", "A", "1/1", "", ""}, {"2", "3", "5", "4", "0", "B", "2/3", "", ""}});
    const Heard& heard = NewObject("ear").Add<Heard>();
    const auto& clock = Begin<WaveManager_Normal>();
    EXPECT_EQ(WaveManager::wave, 1);

    // Entering a wave sets the clock to its beginning, so the first second counts twice.
    EXPECT_EQ(Run(5), 5);
    EXPECT_EQ(WaveManager::GetTimer(), 4);
    EXPECT_EQ(WaveManager::finalWave, 2);
    EXPECT_FALSE(clock.IsFinalWave());
    EXPECT_EQ(Run(1), 0); // second 5 begins the wave, whose monsters come at even ones
    EXPECT_TRUE(clock.IsFinalWave());
    EXPECT_EQ(heard.waves, (std::vector<int>{1, 2}));
    // Twenty seconds in a row hold ten even ones, with three monsters at each. The wave lasts only
    // 4 by its row, but as the last one it goes on.
    EXPECT_EQ(Run(20), 10 * 3);
    EXPECT_EQ(WaveManager::GetCurrentWave()->wave, 2);

    // Holding stops the arrivals and the total time alike.
    WaveManager::Hold();
    const int total = WaveManager::GetTotalTimer();
    EXPECT_EQ(Run(5), 0);
    EXPECT_EQ(WaveManager::GetTotalTimer(), total);
}

TEST_F(Waves, OverlappingOnesDoNotRunInCircles)
{
    // The second wave begins at 2, while the first still lasts until 4. Setting the clock back to
    // 2 on entry must not lead into wave 1 again, so each number is heard once in thirty seconds.
    Table("Normal_1", {{"1", "1", "0", "4", "0", "A", "1/1", "", ""}, {"2", "3", "2", "4", "0", "A", "1/1", "", ""}});
    const Heard& heard = NewObject("ear").Add<Heard>();
    Begin<WaveManager_Normal>();
    Run(30);
    EXPECT_EQ(heard.waves, (std::vector<int>{1, 2}));
}

TEST_F(Waves, ABossComesOnceAndOnlyWithItsWave)
{
    // In a wave of kind 3 the monster called Boss comes once, at clock 1 if its period divides
    // that: "1/3" gives one and not three, "2/1" none even at clock 2. In kind 1 it comes by its
    // period like others: "3/2" gives two each at 3 and 6, so 4. A period of 0 brings nobody, and
    // −1 divides every second, so 7.
    const struct
    {
        const char *kind, *period;
        int came; // in seven frames: clock 1 twice, then up to 6
    } cases[] = {{"3", "1/3", 1}, {"3", "2/1", 0}, {"1", "1/1", 7}, {"1", "3/2", 4}, {"1", "0/1", 0}, {"1", "-1/1", 7}};
    for (const auto& [kind, period, came] : cases) {
        Table("Normal_1", {{"1", kind, "0", "60", "0", "Boss", period, "", ""}});
        Begin<WaveManager_Normal>();
        EXPECT_EQ(Run(7), came) << kind << " " << period;
        Loop::Reset();
    }
}

TEST_F(Waves, ACrowdIsMeasuredByThoseWhoAreWorthOne)
{
    // The crowd of 4 is the factor, not the count of 8: 25 * 4 = 100 hit points and 5 * 4 = 20
    // attack.
    Table("Normal_1", {{"1", "1", "0", "4", "0", "A", "1/8", "", "", "25", "5", "", "", "1", "4"}});
    Begin<WaveManager_Normal>();
    EXPECT_EQ(WaveManager::GetCurrentWave()->GetAverageHp(), 100);
    EXPECT_EQ(WaveManager::GetCurrentWave()->GetAverageAtk(), 20);
}

TEST_F(Waves, WhoHelpsABossIsWeakerThanHe)
{
    Table("Normal_1", {{"1", "3", "0", "4", "0", "Boss", "1/1", "A", "1/8", "1000", "100", "10", "2", "1", "4"}});
    Begin<WaveManager_Normal>();
    const Wave& wave = *WaveManager::GetCurrentWave();
    // The boss and his crowd are added and halved: (1000 + 40) / 2 = 520. The argument for hit
    // points multiplies the helpers' part only, giving (1000 + 400) / 2 = 700. The one for attack
    // scales the whole: 108 / 2 * 0.5 = 27.
    EXPECT_EQ(wave.GetAverageHp(), (1000 + 4 * 10) / 2);
    EXPECT_EQ(wave.GetAverageHp(10), (1000 + 10 * 4 * 10) / 2);
    EXPECT_EQ(wave.GetAverageAtk(0.5f), (100 + 4 * 2) / 4);
}

TEST_F(Waves, ASlowFrameBringsOneSecond)
{
    Table("Normal_1", {{"1", "1", "0", "60", "0", "A", "1/1", "", ""}});
    Begin<WaveManager_Normal>();
    Run(2);
    const int total = WaveManager::GetTotalTimer();
    CountingMap::came = 0;
    // A frame of 2.5 seconds still moves the total by one second. The tiny frame after it adds
    // another from what was left over, but brings no monster.
    Loop::Step(2.5f);
    EXPECT_EQ(CountingMap::came, 1);
    EXPECT_EQ(WaveManager::GetTotalTimer(), total + 1);
    Loop::Step(0.01f); // the battle's clock makes up for it, the waves' does not
    EXPECT_EQ(CountingMap::came, 1);
    EXPECT_EQ(WaveManager::GetTotalTimer(), total + 2);
}

TEST_F(Waves, ARunPlaysTheRowsOfItsRoomAndWaits)
{
    Table("Normal_1", {{"1", "1", "0", "2", "1", "A", "1/1", "", ""},
                       {"2", "1", "3", "2", "1", "A", "1/1", "", ""},
                       {"3", "1", "6", "2", "2", "A", "1/1", "", ""}});
    const Heard& heard = NewObject("ear").Add<Heard>();
    auto& run = Begin<WaveManager_Kelmir>();
    run.StartRoom(1, false, false);
    // The two waves of room 1 bring five monsters between them. After that the run summons nothing
    // until a room is started again.
    EXPECT_EQ(Run(20), 5);
    EXPECT_EQ(WaveManager::finalWave, 7); // of three rooms
    EXPECT_TRUE(WaveManager::_stopSummoning());
    EXPECT_TRUE(run.IsFinalWave());
    run.StartRoom(1, true, false);
    // The second argument marks a room as cleared: nobody comes, and its waves are not announced
    // again, which is why the list below holds 1 and 2 only once.
    EXPECT_EQ(Run(5), 0); // cleared before
    run.StartRoom(2, false, true);
    Run(2);
    EXPECT_EQ(heard.waves, (std::vector<int>{1, 2, 3}));
    EXPECT_TRUE(run.IsFinalWave());
}

TEST_F(Waves, WithoutTableNothingCountsAsTheEnd)
{
    NewObject("maps").Add<MapManager>();
    // A table without rows leaves no current wave and no boss wave, so both pointers are null. It
    // must not pass for a battle whose last wave has been reached.
    Table("Normal_1", {});
    const auto& clock = NewObject("waves").Add<WaveManager_Normal>();
    EXPECT_EQ(Run(3), 0);
    EXPECT_FALSE(clock.IsFinalWave());
    EXPECT_FALSE(WaveManager::GetCurrentWave());
    EXPECT_FALSE(WaveManager::GetFinalBossWave());
}
