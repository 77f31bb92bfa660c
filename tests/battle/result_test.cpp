/*
 * Plays small battles on an empty map and checks the GameResult that GameManager draws from them.
 * Finish builds a new scene from the loadout, lets the test's prepare hook enter kills, merges or
 * rewards, and asks for the result of the given ending. What is counted lives in managers and
 * statics outside the fixture, so Finish resets the loop and the events before it builds anything.
 * The last test needs no scene and asks for the battle's length directly.
 */
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "battle/tables.h"
#include "battle/waves/wave_manager.h"
#include "core/events/event_manager.h"
#include "core/player_files.h"
#include "engine/assets/asset_root.h"
#include "engine/templates/template.h"
#include "engine/time/clocks.h"
#include "engine/time/loop.h"
#include "field/records/statistics_manager.h"
#include "paths.h"
#include "rules/heroes/hero_helper.h"
#include "rules/stats/stat_type.h"

#include <gtest/gtest.h>

namespace {

constexpr int kNormal = 11, kSlime = 900;

class TestMap final : public Map
{
public:
    void OnFirstFrame() override {}
};

class ResultTest : public testing::Test
{
protected:
    // Members are built before this body runs, so the tables are there when their rows are
    // changed. Both maps name an empty template as their prefab.
    ResultTest()
    {
        SetAssetRoot(GAME_ASSETS);
        Templates::Define("NoMap", "<Object/>");
        for (const auto& [map, type] : {std::pair(kNormal, "2"), {kSlime, "19"}})
            Tables::Change(Chart::Chart_MapManager, map, {{"Type", type}, {"ItemGrade", "1"}, {"Prefab", "NoMap"}});
        loadout.mapId = kNormal;
    }
    // The body runs before the members are destroyed, so the tables and player files still exist
    // while the loop is reset.
    ~ResultTest() override
    {
        Loop::Reset();
        EventManager::Initialize();
    }

    GameResult Finish(EndResult end, int wave)
    {
        Loop::Reset();
        EventManager::Initialize();
        GameManager::SetOutData(loadout);
        Object& scene = NewObject("battle");
        scene.Add<StatManager>();
        scene.Add<StatisticsManager>();
        scene.Add<UnitManager>();
        scene.Add<MapManager>().SetMap(scene.Add<TestMap>());
        WaveManager::wave = wave;
        // Comes after the managers are added, because a hook may reach for UnitManager::instance.
        if (prepare)
            prepare();
        return GameManager::GetResult(end);
    }
    static std::string Text(const std::vector<GameResult::Mission>& missions)
    {
        std::string text;
        for (const GameResult::Mission& mission : missions)
            text += std::to_string(static_cast<int>(mission.t)) + ":" + std::to_string(mission.c) + " ";
        return text;
    }

    PlayerFiles files;
    Tables tables;
    OutGameData loadout;
    std::function<void()> prepare;
};

TEST_F(ResultTest, TellsWhatWasFoundAndWhatTheTeamAdds)
{
    loadout.l_ab = {{1, 17}, {2, 17}}; // each adds a percent of gold
    loadout.guildStatueBuffs = {{StatType::OutGame_Gold_Up, 48}};
    prepare = [] { GameManager::Indata().AddReward(RewardType::Gold, 150); };
    const GameResult result = Finish(EndResult::HeroDead, 7);
    EXPECT_FALSE(result.clear);
    EXPECT_EQ(result.wave, 7);
    // 48 from the guild statue and 1 from each of the two entries: 48 + 1 + 1.
    EXPECT_EQ(result.moreGold, 50);
    ASSERT_EQ(result.found.size(), 1u); // the waves' pay follows from the tables
    EXPECT_EQ(result.found[0].c, 150);
    EXPECT_NE(result.battleId, Finish(EndResult::HeroDead, 7).battleId);
}

TEST_F(ResultTest, CountsMissions)
{
    loadout._hero.t = HeroHelper::NEW_HERO;
    prepare = [] {
        UnitManager::instance->monKillCnt = 9;
        UnitManager::everSummonedUnits = {static_cast<UnitType>(643), static_cast<UnitType>(238)};
        for (const UnitGrade grade : {UnitGrade::Legend, UnitGrade::Rare, UnitGrade::Normal, UnitGrade::Legend})
            GameManager::Indata().AddMerge(grade);
        StatisticsManager::AddKillCount(Team::A, UnitType::Unit_01, 4);
    };
    const GameResult won = Finish(EndResult::Win, 3);
    // The text compares the order of the missions as well as their counts.
    EXPECT_EQ(Text(won.listMission), "1:9 912:9 2:11 8:1 904:1 7:1 911:1 44:2 41:1 5:1 301:1 310:1 ");
    ASSERT_EQ(won.listEtc.size(), 1u);
    EXPECT_EQ(won.listEtc[0].c, 4);
    // Losing drops 2, 8 and 904. The rest keep their counts although prepare ran a second time, so
    // nothing adds up across battles.
    EXPECT_EQ(Text(Finish(EndResult::HeroDead, 3).listMission), "1:9 912:9 7:1 911:1 44:2 41:1 5:1 301:1 310:1 ");

    loadout._hero.t = UnitType::Hero_101;
    loadout.mapId = kSlime;
    // The set is static and was filled by the runs above, so it is emptied by hand.
    prepare = [] { UnitManager::everSummonedUnits.clear(); };
    EXPECT_EQ(Text(Finish(EndResult::Win, 3).listMission), "4:1 5:1 ");
}

TEST_F(ResultTest, ModesWithoutWavesTakeTheWallClock)
{
    Clocks::SetRealNow(100);
    GameManager::SetOutData(loadout);
    // 12.6 seconds have passed, which round to 13. A time handed in, such as 7, goes before the
    // clock.
    GameManager::outData().startTime = 100 - 12.6;
    EXPECT_EQ(GameManager::ResolveResultSeconds(MapType::PillBug, 0, 0), 13);
    EXPECT_EQ(GameManager::ResolveResultSeconds(MapType::PillBug, 7, 0), 7);
    // Below zero becomes 0, and the 99 is not used in this mode. Rank_Defense does take the last
    // argument, cut to what an int can hold.
    EXPECT_EQ(GameManager::ResolveResultSeconds(MapType::Normal, -3, 99), 0);
    EXPECT_EQ(GameManager::ResolveResultSeconds(MapType::Rank_Defense, 7, 1ll << 40), std::numeric_limits<int>::max());
}

} // namespace
