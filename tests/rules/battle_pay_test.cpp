/*
 * Checks what BattlePay::GetPay gives for a battle: pay by wave, time or clear, goods found on the
 * way, and gifts that go by the number of battles played. The fixture first writes fixed
 * AccountExp and Gold into the map table, so the expected sums do not move with the shipped data.
 * Each test then fills a GameResult, passes it on with a Player and looks through the returned
 * rewards by type.
 */
#include "battle/tables.h"
#include "engine/assets/asset_root.h"
#include "engine/json/json.h"
#include "engine/lists.h"
#include "paths.h"
#include "rules/maps/battle_pay.h"
#include "rules/maps/map_helper.h"
#include "rules/save/game_result.h"

#include <gtest/gtest.h>

namespace {

using enum RewardType;

class Pay : public testing::Test
{
protected:
    static constexpr int kLastLesson = 2, kStage = 11;
    // At 5 battles played no gift adds gold, items or apples, so the tests of pay can compare
    // exact sums.
    static constexpr BattlePay::Player kNoGifts{.played = 5};

    Pay()
    {
        SetAssetRoot(GAME_ASSETS);
        for (const MapType mode : {MapType::Normal, MapType::Tuto, MapType::Rank_Defense, MapType::Crocodile,
                                   MapType::Rank_Ghost, MapType::Rank_Infinity, MapType::Tarkov})
            Tables::Change(Chart::Chart_MapManager, MapHelper::GetMapID(mode), {{"AccountExp", "10"}, {"Gold", "100"}});
    }

    // A type may stand in several entries, so their amounts are added up; a type that is missing
    // gives 0.
    static int64_t Sum(const std::vector<Reward>& pay, RewardType type)
    {
        int64_t sum = 0;
        for (const Reward& reward : pay)
            sum += reward.t == type ? reward.c : 0;
        return sum;
    }

    Tables tables;
};

TEST_F(Pay, IsForWhatThePlayerHasStood)
{
    using enum MapType;
    // With 100 gold in the table, Normal pays by the wave: 7 waves make 700. Crocodile pays by
    // time: 12 seconds give 5 and 60 give 25, which is 100 * seconds / 240, and 999 seconds still
    // give no more than 100. Rank_Ghost and Tuto pay nothing without a clear.
    const struct
    {
        MapType mode;
        int wave, seconds;
        bool clear;
        int64_t gold;
    } cases[] = {
        {Normal, 7, 200, false, 700},   {Rank_Defense, 5, 90, false, 500}, {Crocodile, 1, 12, false, 5},
        {Crocodile, 1, 60, false, 25},  {Crocodile, 1, 999, false, 100},   {Crocodile, 1, 240, true, 100},
        {Rank_Ghost, 1, 200, false, 0}, {Rank_Ghost, 1, 240, true, 100},   {Tuto, 7, 200, true, 700},
        {Tuto, 7, 200, false, 0},
    };
    for (const auto& [mode, wave, seconds, clear, gold] : cases) {
        GameResult battle;
        battle.mapID = MapHelper::GetMapID(mode);
        battle.wave = wave;
        battle.time = seconds;
        battle.clear = clear;
        EXPECT_EQ(Sum(BattlePay::GetPay(battle, kNoGifts), Gold), gold) << static_cast<int>(mode) << ": " << seconds;
    }
    GameResult endless;
    endless.mapID = MapHelper::GetMapID(Rank_Infinity);
    endless.wave = 10;
    // Ten waves at 10 AccountExp come to 100; with a bestStageExp of 100 the sum expected is 150.
    EXPECT_EQ(Sum(BattlePay::GetPay(endless, {.played = 5, .bestStageExp = 100}), Exp), 150);
}

TEST_F(Pay, AddsWhatWasFoundAndDoublesItForAnAd)
{
    GameResult battle;
    battle.mapID = kStage;
    battle.wave = 1;
    battle.moreGold = 50;
    battle.found = {{.t = Gold, .c = 1'500'000}, {.t = Item, .id = 141, .e = 2, .c = 1}, {.t = Apple, .c = 3}};
    for (const int ads : {0, 1}) {
        battle.ads = ads;
        const std::vector<Reward> pay = BattlePay::GetPay(battle, kNoGifts);
        // The 1'500'000 found is cut to 1'000'000 before the doubling: 1'000'150 without an ad,
        // 2'000'300 with one. Items and apples keep their count.
        EXPECT_EQ(Sum(pay, Gold), (100 + 50 + 1'000'000) << ads) << "each entry has its limit";
        EXPECT_EQ(Sum(pay, Item), 1);
        EXPECT_EQ(Sum(pay, Apple), 3);
    }
    battle.mapID = MapHelper::GetMapID(MapType::Tarkov); // where gear is his who gets out with it
    EXPECT_EQ(Sum(BattlePay::GetPay(battle, kNoGifts), Item), 0);
    battle.clear = true;
    EXPECT_EQ(Sum(BattlePay::GetPay(battle, kNoGifts), Item), 1);
}

TEST_F(Pay, GiftsFollowTheNumberOfBattles)
{
    // Scrolls come at the even counts listed and not at the odd ones, the key at 2, 8, 102 and 208
    // but not at 0 or 104. The unit comes at 0 alone, the items at 1 and 2.
    constexpr struct
    {
        int played;
        int64_t keys, scrolls;
        int item, unit;
    } kCases[] = {{0, 0, 2, 0, 207}, {1, 0, 0, 141, 0}, {2, 1, 2, 121, 0}, {3, 0, 0, 0, 0},  {8, 1, 2, 0, 0},
                  {102, 1, 2, 0, 0}, {104, 0, 2, 0, 0}, {201, 0, 0, 0, 0}, {208, 1, 2, 0, 0}};
    GameResult battle;
    battle.mapID = kStage;
    for (const auto& [played, keys, scrolls, item, unit] : kCases) {
        const std::vector<Reward> pay = BattlePay::GetPay(battle, {.played = played});
        const auto kind = [&pay](RewardType type) {
            const Reward* gift = FindEntry(pay, type, &Reward::t);
            return gift ? gift->id : 0;
        };
        EXPECT_EQ(Sum(pay, ItemKeyA), keys) << played;
        EXPECT_EQ(Sum(pay, RandScroll), scrolls) << played;
        EXPECT_EQ(kind(Item), item) << played;
        EXPECT_EQ(kind(Unit), unit) << played;
    }
    // A count of 8 brings a key on kStage, but not on this map.
    battle.mapID = kLastLesson;
    battle.clear = true;
    const std::vector<Reward> pay = BattlePay::GetPay(battle, {.played = 8});
    EXPECT_EQ(Sum(pay, ItemKeyA), 0);
    EXPECT_EQ(Sum(pay, Dia), 25);
}

// They listed the pay of the waves too, and all of it doubled.
TEST_F(Pay, ResultsOfOlderVersionsKeepWhatWasFound)
{
    const auto kept = Json::Parse<GameResult>(R"({"mapID":11,"wave":2,"ads":1,"rewards":[
        {"t":0,"c":40},{"t":1,"c":400},{"t":1,"c":40},{"t":1,"c":100},{"t":2,"c":2},{"t":20,"id":141,"e":2,"c":1}]})");
    ASSERT_TRUE(kept);
    GameResult battle = *kept;
    battle.ReadOlder();
    const std::vector<Reward> pay = BattlePay::GetPay(battle, kNoGifts);
    // Two waves would add 200 gold and the ad would double the sum; 540 shows that neither happens
    // after ReadOlder.
    EXPECT_EQ(Sum(pay, Gold), 400 + 40 + 100);
    EXPECT_EQ(Sum(pay, Exp), 40);
    EXPECT_EQ(Sum(pay, Dia), 2);
    EXPECT_EQ(Sum(pay, Item), 1);
}

} // namespace
