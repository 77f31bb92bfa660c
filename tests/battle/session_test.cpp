/*
 * Covers a battle from the loadout that starts it to the result that is kept for the server. A
 * loadout is completed and handed to the static GameManager, which holds the running battle's
 * experience, lives and mana and ends it once. Results wait in UnsentResults, separately for each
 * player, until they are deleted. GameManager, the account and the event listeners outlive a
 * single test, so the fixture resets the loadout, the loop and the listeners, and a test that sets
 * an account takes it away again.
 */
#include "battle/game/game_manager.h"
#include "battle/tables.h"
#include "core/account/account.h"
#include "core/events/event_manager.h"
#include "core/player_files.h"
#include "core/scenes/scene_manager.h"
#include "engine/assets/asset_root.h"
#include "engine/device/log.h"
#include "engine/lists.h"
#include "engine/time/loop.h"
#include "field/records/unsent_results.h"
#include "paths.h"
#include "rules/maps/battle_pay.h"
#include "rules/maps/map_helper.h"
#include "rules/units/unit_helper.h"

#include <gtest/gtest.h>

namespace {

class SessionTest : public testing::Test
{
protected:
    SessionTest()
    {
        SetAssetRoot(GAME_ASSETS);
        // An empty loadout replaces whatever battle an earlier test left in the static state.
        GameManager::SetOutData({});
    }
    ~SessionTest() override
    {
        Loop::Reset();
        EventManager::Initialize();
    }

    PlayerFiles files;
    Tables tables;
};

// ---- The loadout

TEST_F(SessionTest, ALoadoutIsCompleted)
{
    OutGameData data;
    data._hero.t = UnitType::Hero_102;
    data.mapId = 11;
    // A ring but no weapon, so one item is added: the basic weapon. The map and the unit were
    // given and stay.
    data.l_items.resize(1);
    data.l_items[0].t = ItemType::Ring_Basic;
    data.l_units = {{UnitType::Unit_01, 3, 9}};
    data.Check();
    ASSERT_EQ(data.l_items.size(), 2u);
    EXPECT_EQ(data.l_items[1].t, ItemType::Weapon_Basic);
    EXPECT_EQ(data.l_units.size(), 1u);
    EXPECT_EQ(data.mapId, 11);
    EXPECT_EQ(data.l_atk.size(), 3u);
    // A unit that the player doesn't own reads as level 1.
    EXPECT_EQ(data.GetUnitLv(UnitType::Unit_02), 1);
    EXPECT_EQ(data.GetSortLv(ItemSort::MainWeapon), 1);

    OutGameData empty;
    empty.Check();
    EXPECT_NE(empty._hero.t, UnitType::None);
    EXPECT_FALSE(empty.e_units.empty());
    EXPECT_NE(empty.mapId, 0);
}

TEST_F(SessionTest, EquippedUnitsBringTheirMergeLine)
{
    const auto type = [](int number) { return static_cast<UnitType>(number); };
    Tables::Change(Chart::Chart_Unit, 207, {{"Available", "0"}});
    Tables::Change(Chart::Chart_Unit, 401, {{"Available", "1"}});
    OutGameData data;
    // Besides 201 and 401, the third unit is 402, which takes level 7 from 201. 207 is owned but
    // not available, and 203 is in the deck but not owned, so both are missing.
    data.SetUnits({{type(201), 7, 3}, {type(401), 2, 1}, {type(207), 5, 0}}, {type(201), type(203)});
    EXPECT_EQ(data.GetUnitLv(type(401)), 2) << "owned ones keep their level";
    EXPECT_EQ(data.GetUnitLv(type(402)), 7);
    EXPECT_EQ(data.l_units.size(), 3u) << "neither what is not released nor what the player lacks";

    // 415 can have its 16 only from 208, as 201 is at level 1.
    data.SetUnits({{type(201), 1, 0}, {type(208), 16, 0}}, {type(201)});
    EXPECT_EQ(data.GetUnitLv(type(415)), 16) << "a hero may bring what is not in the deck";
}

// ---- The running battle

class ExpTest : public SessionTest
{
protected:
    ExpTest()
    {
        // The chart goes on beyond the last level of battles.
        for (const auto& [lv, need] : {std::pair(1, "10"), std::pair(2, "20"), std::pair(3, "30"), std::pair(4, "-1")})
            Tables::Change(Chart::Chart_Lv, lv, {{"InGame_Exp", need}});
        // The listener is added before any experience comes in, since level and progress are known
        // here through the event alone. The -1 they start with shows that no event has come yet.
        EventManager::Add_Event(UEventType::ExpChanged, this, &ExpTest::OnExp);
        data.Init();
    }
    void OnExp(int newLevel, float newProgress)
    {
        level = newLevel;
        progress = newProgress;
    }

    InGameData data;
    int level = -1;
    float progress = -1;
};

TEST_F(ExpTest, ExperienceGivesLevels)
{
    // 35 pays for the 10 and the 20 and leaves 5 of the next 30.
    EXPECT_EQ(data.AddExp(35), 2);
    EXPECT_EQ(level, 2);
    EXPECT_FLOAT_EQ(progress, 5 / 30.0f);
    // The event already names level 2, but the stored level follows with the next call of AddExp,
    // even when that call brings no new level.
    EXPECT_EQ(data.lv, 0);
    EXPECT_EQ(data.AddExp(1), 0);
    EXPECT_FLOAT_EQ(progress, 6 / 30.0f);
    EXPECT_EQ(data.lv, 2);
}

TEST_F(ExpTest, TheLastLevelIsReachedAndStays)
{
    // Far more than all the steps together: the level stops at 2, and the surplus shows as a full
    // bar and not as a share above 1.
    EXPECT_EQ(data.AddExp(1000), 2);
    EXPECT_EQ(level, 2);
    EXPECT_EQ(progress, 1);
    EXPECT_EQ(data.AddExp(1000), 0);
}

TEST_F(SessionTest, LivesComeFromItemsHeroAndUnions)
{
    Tables::Change(Chart::Chart_Unit, 101,
                   {{"ExtraLife", "1"}, {"Union_SSBonus_StatType", "222"}, {"Union_SSBonus_Value", "1"}});
    Tables::Change(Chart::Chart_Item, 401, {{"Life", "1"}, {"Stat_1", ""}, {"Stat_2", ""}});
    // Three helmets give 3 lives, the hero 1 and the union 1 more, which makes 5. The union's life
    // needs grade 3, so at grade 2 it is 4.
    const std::vector items(3, ItemType::Helmet_Basic);
    EXPECT_EQ(GameManager::CalculateLife(items, UnitType::Hero_101, {{UnitType::Hero_101, 3}}), 5);
    EXPECT_EQ(GameManager::CalculateLife(items, UnitType::Hero_101, {{UnitType::Hero_101, 2}}), 4);
}

TEST_F(SessionTest, ANewLoadoutForgetsTheBattleBefore)
{
    GameManager::Indata().ChangeMana(5);
    GameManager::AddLife(2);
    EXPECT_EQ(GameManager::Indata().life, GameManager::Indata().life_full);
    GameManager::SetOutData({});
    EXPECT_EQ(GameManager::Indata().mana, 0);
    EXPECT_EQ(GameManager::Indata()._revive_left, 1);
}

class EndTest : public SessionTest
{
protected:
    EndTest()
    {
        // Sets a starting scene, so that it can be seen whether the end of a battle leaves it.
        SceneManager::PrepareExternalSceneTransition(eSceneType::InGame);
        EventManager::Add_Event(UEventType::GameStateChanged, this, &EndTest::OnEnd);
    }
    void OnEnd(EndResult result)
    {
        ends.push_back(result);
        // This calls GameEnd from within its own event. The battle has to count as ended before
        // listeners are told, or the defeat would be taken as a second end and call this method
        // again.
        GameManager::GameEnd(EndResult::Defeat); // something else may end the battle at the same moment
    }

    std::vector<EndResult> ends;
};

TEST_F(EndTest, ABattleEndsOnce)
{
    GameManager::GameEnd(EndResult::Win);
    GameManager::GameEnd(EndResult::UserExit);
    EXPECT_EQ(ends, std::vector{EndResult::Win});
    EXPECT_EQ(SceneManager::Current(), eSceneType::InGame) << "the result comes first";

    // An arena goes straight to the lobby. The new loadout is needed as well, because the battle
    // before has already ended.
    Tables::Change(Chart::Chart_MapManager, 11, {{"Type", "10"}}); // an arena
    OutGameData arena;
    arena.mapId = 11;
    GameManager::SetOutData(arena);
    GameManager::GameEnd(EndResult::Win);
    EXPECT_EQ(SceneManager::Current(), eSceneType::Lobby);
}

// ---- Results that the server has not taken

TEST_F(SessionTest, ABattleThatIsCutOffCountsAsLeft)
{
    const Reward found{.t = RewardType::Item, .id = 141, .c = 1};
    const struct
    {
        MapType mode;
        bool isKept, keepsFound;
    } kCases[] = {{MapType::Normal, true, true},
                  {MapType::Tarkov, true, false}, // he hasn't come out with it
                  {MapType::Tuto, false, false},
                  {MapType::Arena, false, false}};
    // Results are kept by player, so there has to be an account before one is stored.
    Orvane::Account.emplace().UserId = "anna";
    for (const auto& [mode, isKept, keepsFound] : kCases) {
        SCOPED_TRACE(static_cast<int>(mode));
        OutGameData loadout;
        loadout.mapId = MapHelper::GetMapID(mode);
        GameManager::SetOutData(loadout);
        NewObject("battle").Add<GameManager>();
        // The reward has to be there before the wave changes, because the result is stored at that
        // event.
        GameManager::Indata().listRewards = {found};
        EventManager::Invoke_Event(UEventType::WaveChanged, 2, 10);
        const std::optional<GameResult> kept = UnsentResults::Oldest();
        ASSERT_EQ(kept.has_value(), isKept);
        if (!kept)
            continue;
        EXPECT_FALSE(kept->clear);
        EXPECT_EQ(Contains(BattlePay::GetPay(*kept, {}), RewardType::Item, &Reward::t), keepsFound);
        // This result belongs to the same battle and takes the place of the unfinished one. That a
        // single Delete leaves nothing behind shows that it wasn't added as a second entry.
        UnsentResults::Store(GameManager::GetResult(EndResult::Win)); // it was played to its end
        EXPECT_TRUE(UnsentResults::Oldest()->clear);
        UnsentResults::Delete(kept->battleId);
        EXPECT_FALSE(UnsentResults::Oldest());
        Loop::Reset();
        EventManager::Initialize();
    }
    Orvane::Account.reset();
}

TEST_F(SessionTest, ItsReportNamesWhatThePlayerBrings)
{
    std::string log;
    // The hook writes into a local string and therefore has to be taken off before the test ends.
    Log::SetHook([&log](Log::Kind, const std::string& line) { log += line; });
    OutGameData loadout;
    loadout._hero.t = UnitType::Hero_102;
    loadout.l_items.resize(1);
    loadout.l_items[0].t = ItemType::Axe;
    loadout.l_kelmir.resize(2);
    loadout.l_kelmir[0].t = KelmirType::Kelmir_1;
    // A number without a name in the enumeration is reported as the number itself.
    loadout.l_kelmir[1].t = KelmirType{101};
    loadout.l_units = {{UnitType::Unit_01, 3, 9}};
    GameManager::SetOutData(loadout);
    NewObject("battle").Add<GameManager>();
    Loop::Step();
    Log::SetHook(nullptr);
    for (const char* part : {R"("hero":"Hero_102")", R"("items":"Axe")", R"("kelmir":"Kelmir_1,101")"})
        EXPECT_NE(log.find(part), std::string::npos) << part;
    EXPECT_NE(log.find(R"("units":")" + UnitHelper::GetData(UnitType::Unit_01).Resource), std::string::npos);
}

TEST_F(SessionTest, OnlyAMatchCountsFromItsFirstFrameOn) // other entries are still good for the next battle
{
    Orvane::Account.emplace().UserId = "anna";
    for (const MapType mode : {MapType::Normal, MapType::Multi}) {
        OutGameData loadout;
        loadout.mapId = MapHelper::GetMapID(mode);
        GameManager::SetOutData(loadout);
        NewObject("battle").Add<GameManager>();
        // One frame passes and no wave changes: a normal battle has stored nothing so far, while a
        // match is already on record.
        Loop::Step();
        EXPECT_EQ(UnsentResults::Oldest().has_value(), mode == MapType::Multi);
        Loop::Reset();
        EventManager::Initialize();
    }
    Orvane::Account.reset();
}

TEST_F(SessionTest, UnsentResultsWaitInOrderForTheirPlayer)
{
    const auto store = [](const char* id, int wave) {
        GameResult result;
        result.battleId = id;
        result.wave = wave;
        UnsentResults::Store(result);
    };
    Orvane::Account.emplace().UserId = "anna";
    store("a", 1);
    store("b", 2);
    // Replaces the first result but keeps its place, so it is still the oldest, now with wave 10.
    store("a", 10); // doubled by an ad
    Orvane::Account->UserId = "ben";
    EXPECT_FALSE(UnsentResults::Oldest());
    store("c", 3);
    // Forces the next read to come from what was saved and not from memory.
    Preferences::Close(); // the next start of the program
    EXPECT_EQ(UnsentResults::Oldest()->battleId, "c");

    Orvane::Account->UserId = "anna";
    EXPECT_EQ(UnsentResults::Oldest()->wave, 10);
    UnsentResults::Delete("a");
    EXPECT_EQ(UnsentResults::Oldest()->battleId, "b");
    UnsentResults::Delete("b");
    EXPECT_FALSE(UnsentResults::Oldest());
    Orvane::Account.reset();
}

} // namespace
