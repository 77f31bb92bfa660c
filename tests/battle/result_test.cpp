#include "battle/maps/map_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/session/game_manager.h"
#include "battle/session/statistics_manager.h"
#include "battle/stats/stat_manager.h"
#include "battle/tables.h"
#include "battle/waves/wave_manager.h"
#include "core/events/event_manager.h"
#include "core/player_files.h"
#include "engine/assets/asset_root.h"
#include "engine/templates/template.h"
#include "engine/time/clocks.h"
#include "engine/time/loop.h"
#include "paths.h"
#include "rules/heroes/hero_helper.h"
#include "rules/stats/stat_type.h"

#include <gtest/gtest.h>

namespace {

constexpr int kNormal = 11, kSlime = 900, kInfinity = 901, kTutorial = 2;

class TestMap final : public Map
{
public:
    void OnFirstFrame() override {}
};

class ResultTest : public testing::Test
{
protected:
    ResultTest()
    {
        SetAssetRoot(GAME_ASSETS);
        Templates::Define("NoMap", "<Object/>");
        for (const auto& [map, type] : {std::pair(kNormal, "2"), {kSlime, "19"}, {kInfinity, "11"}, {kTutorial, "1"}})
            Tables::Change(
                Chart::Chart_MapManager, map,
                {{"Type", type}, {"AccountExp", "10"}, {"Gold", "20"}, {"ItemGrade", "1"}, {"Prefab", "NoMap"}});
        loadout.mapId = kNormal;
        loadout._playCnt = 5; // no gifts
    }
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
        if (prepare)
            prepare();
        return GameManager::GetResult(end);
    }
    static int64_t Count(const GameResult& result, RewardType type)
    {
        const Reward* reward = result.GetReward(type);
        return reward ? reward->c : 0;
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

TEST_F(ResultTest, WavesPayAlsoForADefeat)
{
    const GameResult result = Finish(EndResult::HeroDead, 7);
    EXPECT_FALSE(result.clear);
    EXPECT_EQ(Count(result, RewardType::Exp), 70);
    EXPECT_EQ(Count(result, RewardType::Gold), 140);
    EXPECT_NE(result.battleId, Finish(EndResult::HeroDead, 7).battleId);

    loadout.mapId = kSlime;
    EXPECT_EQ(Count(Finish(EndResult::Defeat, 7), RewardType::Exp), 0);
    EXPECT_EQ(Count(Finish(EndResult::Win, 7), RewardType::Exp), 10);

    loadout.mapId = kInfinity;
    loadout._maxNormalStageExp = 100;
    EXPECT_EQ(Count(Finish(EndResult::Defeat, 10), RewardType::Exp), 150);
}

TEST_F(ResultTest, MoreGoldIsAnEntryOfItsOwnAndEachEntryHasItsLimit)
{
    prepare = [] {
        StatManager::AddStat(StatType::OutGame_Gold_Up, Team::A,
                             Stat(StatType::OutGame_Gold_Up, Stat::STAT_GLOBAL, {50}));
        GameManager::Indata().AddReward(RewardType::Gold, 1'500'000);
    };
    std::vector<int64_t> gold;
    for (const Reward& reward : Finish(EndResult::Win, 1).rewards)
        if (reward.t == RewardType::Gold)
            gold.push_back(reward.c);
    EXPECT_EQ(gold, (std::vector<int64_t>{20, 10, 1'000'000}));
}

TEST_F(ResultTest, GiftsFollowTheNumberOfBattles)
{
    struct Case
    {
        int played;
        int64_t keys, scrolls;
        int item, unit;
    };
    constexpr Case kCases[] = {{0, 0, 2, 0, 207}, {1, 0, 0, 141, 0}, {2, 1, 2, 121, 0},
                               {3, 0, 0, 0, 0},   {8, 1, 2, 0, 0},   {102, 1, 2, 0, 0},
                               {104, 0, 2, 0, 0}, {201, 0, 0, 0, 0}, {208, 1, 2, 0, 0}};
    for (const Case& expected : kCases) {
        loadout._playCnt = expected.played;
        const GameResult result = Finish(EndResult::Defeat, 1);
        EXPECT_EQ(Count(result, RewardType::ItemKeyA), expected.keys) << expected.played;
        EXPECT_EQ(Count(result, RewardType::RandScroll), expected.scrolls) << expected.played;
        const Reward* item = result.GetReward(RewardType::Item);
        EXPECT_EQ(item ? item->id : 0, expected.item) << expected.played;
        const Reward* unit = result.GetReward(RewardType::Unit);
        EXPECT_EQ(unit ? unit->id : 0, expected.unit) << expected.played;
    }
    loadout._playCnt = 8;
    loadout.mapId = kTutorial;
    const GameResult tutorial = Finish(EndResult::Win, 1);
    EXPECT_EQ(Count(tutorial, RewardType::ItemKeyA), 0);
    EXPECT_EQ(Count(tutorial, RewardType::Dia), 25);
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
    EXPECT_EQ(Text(won.listMission), "1:9 912:9 2:11 8:1 904:1 7:1 911:1 44:2 41:1 5:1 301:1 310:1 ");
    ASSERT_EQ(won.listEtc.size(), 1u);
    EXPECT_EQ(won.listEtc[0].c, 4);

    loadout._hero.t = UnitType::Hero_101;
    loadout.mapId = kSlime;
    prepare = [] { UnitManager::everSummonedUnits.clear(); };
    EXPECT_EQ(Text(Finish(EndResult::Win, 3).listMission), "4:1 5:1 ");
}

TEST_F(ResultTest, AnAdDoublesWhatCanBeDoubled)
{
    GameResult result;
    result.rewards = {Reward::GetReward(RewardType::Gold, 5, 0, 0, 0, 0),
                      Reward::GetReward(RewardType::Item, 1, 141, 0, 1, 0)};
    result.DoubleAD();
    result.DoubleAD();
    EXPECT_EQ(result.ads, 2);
    EXPECT_EQ(result.rewards[0].c, 20);
    EXPECT_EQ(result.rewards[1].c, 1);
}

TEST_F(ResultTest, ModesWithoutWavesTakeTheWallClock)
{
    Clocks::SetRealNow(100);
    GameManager::SetOutData(loadout);
    GameManager::outData().startTime = 100 - 12.6;
    EXPECT_EQ(GameManager::ResolveResultSeconds(MapType::PillBug, 0, 0), 13);
    EXPECT_EQ(GameManager::ResolveResultSeconds(MapType::PillBug, 7, 0), 7);
    EXPECT_EQ(GameManager::ResolveResultSeconds(MapType::Normal, -3, 99), 0);
    EXPECT_EQ(GameManager::ResolveResultSeconds(MapType::Rank_Defense, 7, 1ll << 40), std::numeric_limits<int>::max());
}

} // namespace
