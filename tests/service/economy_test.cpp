// Growing, equipment, parts and the shop: what they cost, what they refuse, and that nothing is given twice.
#include "rules/abilities/ability_grid.h"
#include "rules/abilities/ability_helper.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/text/server_zone.h"
#include "rules/units/unit_helper.h"
#include "service_fixture.h"

#include <fmt/format.h>

#include <fstream>

namespace {

class EconomyTest : public ServiceTest
{
protected:
    ~EconomyTest() override { ServerData::SetCurrent(nullptr); }

    static int64_t Held(const Player& player, RewardType type) { return player.save.CostData.GetReward(type); }
    void Give(Player& player, RewardType type, int64_t count)
    {
        Change(player, [&](ServerData& save) { save.CostData.SetReward({.t = type, .c = count}); });
    }
    std::vector<Reward> Get(Player& player, const std::string& action, const std::string& body)
    {
        const Answer answer = Send(player, action, body);
        Take(player, answer);
        std::vector<Reward> rewards;
        if (!answer.result.Result.empty()) {
            EXPECT_EQ(Json::Read(answer.result.Result, rewards), JsonRead::Done);
        }
        return rewards;
    }
    static std::string Ids(const std::vector<int64_t>& ids) { return R"({"ids":)" + Json::Write(ids) + "}"; }
};

TEST_F(EconomyTest, RefusesWhatIsNotOwnedNotAffordableOrNotInTheTables)
{
    struct Case
    {
        const char *action, *body, *error;
    };
    constexpr Case kCases[] = {
        {"lvupunit", R"({"type":201})", "NotEnoughItem"},
        {"lvupunit", R"({"type":646})", "InvalidRequest"},
        {"lvuphero", R"({"type":125})", "InvalidRequest"},
        {"resetallunitlv", "{}", "InvalidRequest"},
        {"learnability", R"({"list":[]})", "InvalidRequest"},
        {"learnability", R"({"list":[{"id":0,"type":1}]})", "NotEnoughItem"},
        {"lvupsort", R"({"sort":1,"cnt":1})", "NotEnoughItem"},
        {"lvupsort", R"({"sort":1,"cnt":-1})", "InvalidRequest"},
        {"lvupsort", R"({"sort":1,"cnt":2000000000})", "InvalidRequest"},
        {"sellitem", R"({"ids":[]})", "InvalidRequest"},
        {"sellitem", R"({"ids":[0]})", "InvalidRequest"}, // worn
        {"sellitem", R"({"ids":[77]})", "InvalidRequest"},
        {"sellitem", R"({"ids":[0],"userEquipped":{"presets":[]},"lockedIds":[0]})", "InvalidRequest"},
        {"mergeitem", R"({"ids":[0,0,0]})", "InvalidRequest"},
        {"mergeallitem", R"({"grade":99})", "InvalidRequest"},
        {"awakenweapon", R"({"targetId":0})", "WeaponAwakeningUnavailable"},
        {"rerollitem", R"({"id":0})", "InvalidRequest"}, // it has no abilities
        {"sellkelmir", R"({"ids":[0]})", "InvalidRequest"},
        {"drawkelmir", R"({"cnt":5})", "NotEnoughItem"},
        {"drawkelmir", R"({"cnt":1000})", "InvalidRequest"},
        {"drawkelmir", R"({"cnt":5,"isAd":true})", "InvalidRequest"},
        {"lvupkelmir", R"({"id":0})", "NotEnoughItem"},
        {"lvaccountupkelmir", R"({"id":0,"up":1})", "InvalidRequest"},
        {"shopad", R"({"shopId":2006,"timerType":1})", "InvalidRequest"}, // a product for money
        {"shopad", R"({"shopId":2000,"timerType":3})", "InvalidRequest"},
        {"buyticket", R"({"shopId":2201})", "NotEnoughItem"},
        {"buyticket", R"({"shopId":2001})", "InvalidRequest"},
        {"openboxitem", R"({"shopId":110,"costType":1,"count":1})", "NotEnoughItem"},
        {"openboxitem", R"({"shopId":110,"costType":2,"count":1})", "InvalidRequest"},
        {"openboxitem", R"({"shopId":110,"costType":1,"count":-5})", "InvalidRequest"},
        {"openboxitem", R"({"shopId":110,"isAd":true,"count":1})", "InvalidRequest"}, // not before the fifth battle
        {"openboxherounit", R"({"shopId":120,"costType":2,"count":2000000000})", "InvalidRequest"},
        {"openboxherounit", R"({"shopId":120,"costType":2,"count":1000})", "NotEnoughItem"},
        {"buydailyshop", R"({"idx":0})", "InvalidRequest"}, // nothing was drawn
        {"resetdailyshop", R"({"isAds":true})", "InvalidRequest"},
    };
    Player player = NewPlayer();
    const std::string before = Json::Write(player.save);
    for (const auto& [action, body, error] : kCases)
        EXPECT_EQ(Send(player, action, body).error, error) << action << " " << body;
    Refresh(player);
    EXPECT_EQ(Json::Write(player.save), before);
}

TEST_F(EconomyTest, FightersGrowByTheirSpareCopies)
{
    Player player = NewPlayer();
    Change(player, [](ServerData& save) {
        save.UnitData.GetUnit(UnitType{201})->c = 3;
        save.HeroData.GetHero(UnitType::Hero_101)->c = 1;
    });
    Act(player, "lvupunit", R"({"type":201})"); // the price is one copy, and one again
    Act(player, "lvupunit", R"({"type":201})");
    EXPECT_EQ(Send(player, "lvupunit", R"({"type":201})").error, "NotEnoughItem");
    EXPECT_EQ(player.save.UnitData.GetUnit(UnitType{201})->l, 3);
    EXPECT_EQ(player.save.UnitData.GetUnit(UnitType{201})->c, 1);
    Act(player, "lvuphero", R"({"type":101})");
    EXPECT_EQ(player.save.HeroData.GetHero(UnitType::Hero_101)->l, 2);

    Change(player, [](ServerData& save) { save.UnitData.v2 = false; });
    Act(player, "resetallunitlv", "{}");
    EXPECT_EQ(player.save.UnitData.GetUnit(UnitType{201})->l, 1);
    EXPECT_EQ(player.save.UnitData.GetUnit(UnitType{201})->c, 3);
}

TEST_F(EconomyTest, AbilitiesSpreadFromTheMiddleAndTheirGoldComesBack)
{
    Player player = NewPlayer();
    constexpr int64_t kGold = 100'000;
    Give(player, RewardType::Gold, kGold);
    Change(player, [](ServerData& save) { save.HeroData.exp = 1000; }); // a few points
    const AbilityGrid grid(player.save.HeroData.seed);
    const auto learn = [&](std::initializer_list<int> cells, int offset = 0) {
        std::string list;
        for (const int cell : cells)
            list += (list.empty() ? "" : ",") + std::string(R"({"id":)") + std::to_string(cell) + R"(,"type":)" +
                    std::to_string(grid.KindOf(cell) + offset) + "}";
        return R"({"list":[)" + list + "]}";
    };
    constexpr int kNext = AbilityGrid::kStart + 1;
    EXPECT_EQ(Send(player, "learnability", learn({kNext + 1})).error, "InvalidRequest"); // out of reach
    EXPECT_EQ(Send(player, "learnability", learn({kNext}, 1)).error, "InvalidRequest");  // another ability
    EXPECT_EQ(Send(player, "learnability", learn({kNext, kNext})).error, "InvalidRequest");
    Act(player, "learnability", learn({kNext, kNext + 1}));
    EXPECT_EQ(Held(player, RewardType::Gold), kGold - 500 - 550);
    Act(player, "resetability", "{}");
    EXPECT_EQ(Held(player, RewardType::Gold), kGold - 2 * 2000);
    EXPECT_TRUE(player.save.HeroData.l_ab2.empty());
}

TEST_F(EconomyTest, MergingSparesWhatIsLockedOrWorn)
{
    Player player = NewPlayer();
    std::vector<int64_t> ids, hidden;
    constexpr ItemType kWithdrawn{9999};
    Change(player, [&](ServerData& save) {
        for (int i = 0; i < 11; ++i)
            ids.push_back(save.ItemData.AddItem(ItemType::Axe, ItemGrade::Normal, 1).id);
        for (int i = 0; i < 3; ++i)
            hidden.push_back(save.ItemData.AddItem(kWithdrawn, ItemGrade::Normal, 1).id);
        save.ItemData.AddItem(ItemType::Axe, ItemGrade::Common, 1);
        save.ItemData.AddItem(ItemType::Axe, ItemGrade::Common, 1);
        save.UserEquipped->EquipItem(ItemSort::MainWeapon, ids[0]);
    });
    const Answer worn = Send(player, "mergeitem", Ids({ids[0], ids[1], ids[2]}));
    EXPECT_EQ(worn.error, "InvalidRequest");
    const std::vector<Reward> one = Get(player, "mergeitem", Ids({ids[1], ids[2], ids[3]}));
    ASSERT_EQ(one.size(), 1);
    EXPECT_EQ(one[0].e, 1);
    EXPECT_FALSE(one[0].data.empty());

    // Seven more, of which one is locked: two merges make five of the next grade, of which three merge on.
    const std::vector<Reward> all =
        Get(player, "mergeallitem", R"({"grade":1,"lockedIds":[)" + std::to_string(ids[4]) + "]}");
    EXPECT_EQ(all.size(), 1); // those that were merged on are gone
    EXPECT_TRUE(player.save.ItemData.GetItem(ids[0]));
    EXPECT_TRUE(player.save.ItemData.GetItem(ids[4]));
    EXPECT_EQ(std::ranges::count(player.save.ItemData.l_items2, ItemGrade::Uncommon, &ItemData::Item::g), 1);
    EXPECT_EQ(std::ranges::count(player.save.ItemData.l_items2, ItemGrade::Common, &ItemData::Item::g), 2);

    Act(player, "sellitem", Ids({ids[4]}));
    EXPECT_EQ(Held(player, RewardType::Gold), ItemHelper::GetSellGold(ItemGrade::Normal));
    EXPECT_EQ(Send(player, "sellitem", Ids({ids[4]})).error, "InvalidRequest");
    EXPECT_EQ(Send(player, "sellitem", Ids(hidden)).error, "InvalidRequest");
    EXPECT_EQ(std::ranges::count(player.save.ItemData.l_items2, kWithdrawn, &ItemData::Item::t), 3);
}

TEST_F(EconomyTest, ThePieceThatAMergeImprovesKeepsItsAbilities)
{
    Player player = NewPlayer();
    constexpr ItemGrade kGrade{4}; // with four abilities, each at its first level
    const auto abilitiesOf = [&player](int64_t id) {
        std::vector<int> abilities;
        for (const auto& ability : player.save.ItemData.GetItem(id)->e)
            abilities.push_back(ability.i);
        return abilities;
    };
    for (const bool areAll : {false, true}) {
        std::vector<int64_t> ids;
        Change(player, [&](ServerData& save) {
            for (int i = 0; i < 3; ++i)
                ids.push_back(save.ItemData.AddItem(ItemType::Axe, kGrade, 1).id);
        });
        const int64_t improved = ids[areAll ? 0 : 1]; // the oldest, or the one that he names first
        const std::vector<int> own = abilitiesOf(improved);
        if (areAll)
            Get(player, "mergeallitem", R"({"grade":4})");
        else
            Get(player, "mergeitem", Ids({ids[1], ids[0], ids[2]}));
        const auto made = abilitiesOf(std::ranges::max(player.save.ItemData.l_items2, {}, &ItemData::Item::id).id);
        EXPECT_EQ(made, own);
    }
}

TEST_F(EconomyTest, WhatIsLockedStaysOnEachDevice)
{
    Player player = NewPlayer();
    std::vector<int64_t> axes, parts;
    Change(player, [&](ServerData& save) {
        for (int i = 0; i < 3; ++i)
            axes.push_back(save.ItemData.AddItem(ItemType::Axe, ItemGrade::Normal, 1).id);
        for (int i = 0; i < 2; ++i)
            parts.push_back(save.KelmirData.AddKelmir(KelmirType::Kelmir_1, KelmirGrade::Normal, 1).id);
    });
    const auto lock = [](int64_t id, bool isLocked) {
        return fmt::format(R"({{"id":{},"isLocked":{}}})", id, isLocked);
    };
    // One lock of each kind comes from a device that has kept it to itself.
    Take(player, Send(player, "ensureuserdata",
                      fmt::format(R"({{"lockedItems":[{},999],"lockedParts":[{}]}})", axes[0], parts[0])));
    Act(player, "lockitem", lock(axes[1], true));
    Act(player, "lockkelmir", lock(parts[1], true));
    EXPECT_EQ(player.save.ItemData.l_lock, (std::vector{axes[0], axes[1]}));
    for (const int64_t id : {axes[0], axes[1]})
        EXPECT_EQ(Send(player, "sellitem", Ids({axes[2], id})).error, "InvalidRequest");
    for (const int64_t id : parts)
        EXPECT_EQ(Send(player, "sellkelmir", Ids({id})).error, "InvalidRequest");
    EXPECT_EQ(Send(player, "mergeitem", Ids(axes)).error, "InvalidRequest");
    EXPECT_TRUE(Get(player, "mergeallitem", R"({"grade":1})").empty());

    Act(player, "lockitem", lock(axes[0], false));
    Act(player, "lockkelmir", lock(parts[0], false));
    Act(player, "sellitem", Ids({axes[0]}));
    Act(player, "sellkelmir", Ids({parts[0]}));
}

TEST_F(EconomyTest, TensOfThousandsAreSoldAtOnce)
{
    Player player = NewPlayer();
    std::vector<int64_t> ids;
    Change(player, [&](ServerData& save) {
        save.ItemData.seq = 1'000'000; // he has had many more
        for (int i = 0; i < 50'000; ++i) {
            ids.push_back(save.ItemData.seq++);
            save.ItemData.l_items2.push_back({ids.back(), ItemType::Axe, ItemGrade::Normal, 1, 0, {}});
        }
    });
    Act(player, "sellitem", Ids(ids));
    EXPECT_EQ(player.save.ItemData.l_items2.size(), 1u);
}

TEST_F(EconomyTest, SlotsAndWeaponsRiseToTheirLimits)
{
    Player player = NewPlayer();
    std::vector<int64_t> ids;
    Change(player, [&](ServerData& save) {
        for (int i = 0; i < 4; ++i)
            ids.push_back(save.ItemData.AddItem(ItemType::Axe, ItemGrade::Divine, 1).id);
        save.ItemData.AddItemScroll(ItemSort::MainWeapon, 100'000);
        save.CostData.SetReward({.t = RewardType::Gold, .c = 1'000'000'000});
    });
    const int top = ItemHelper::GetMaxLv(ItemGrade::Divine);
    const auto raise = [](int count) { return R"({"sort":1,"cnt":)" + std::to_string(count) + "}"; };
    const auto awaken = [&](std::vector<int64_t> materials, int level = 0, int scrolls = 2500) {
        return fmt::format(R"({{"targetId":{},"expectedLevel":{},"materialIds":{},"expectedScrollCost":{}}})", ids[0],
                           level, Json::Write(materials), scrolls);
    };
    EXPECT_EQ(Send(player, "lvupsort", raise(top)).error, "InvalidRequest");
    EXPECT_EQ(Send(player, "awakenweapon", awaken({ids[1]})).error, "WeaponAwakeningUnavailable");
    Act(player, "lvupsort", raise(top - 1));
    EXPECT_EQ(Held(player, RewardType::Gold), 1'000'000'000 - ItemHelper::GetNeedGold(1, top));

    EXPECT_EQ(Send(player, "awakenweapon", awaken({ids[1]}, 1)).error, "WeaponAwakeningStale");
    EXPECT_EQ(Send(player, "awakenweapon", awaken({ids[1]}, 0, 1)).error, "WeaponAwakeningStale");
    for (const std::vector<int64_t>& wrong : {std::vector<int64_t>{}, {ids[0]}, {0}, {ids[1], ids[2]}})
        EXPECT_EQ(Send(player, "awakenweapon", awaken(wrong)).error, "WeaponAwakeningInvalidMaterial");
    Act(player, "awakenweapon", awaken({ids[1]}));
    Act(player, "awakenweapon", awaken({ids[2], ids[3]}, 1, 5000));
    EXPECT_EQ(player.save.ItemData.GetItem(ids[0])->awakening, 2);
    EXPECT_FALSE(player.save.ItemData.GetItem(ids[3]));
    EXPECT_EQ(Send(player, "sellitem", Ids({ids[0]})).error, "InvalidRequest");
}

TEST_F(EconomyTest, AnOfferedRerollIsTakenAtMostOnce)
{
    Player player = NewPlayer();
    int64_t id = 0;
    Change(player, [&](ServerData& save) {
        id = save.ItemData.AddItem(ItemType::Axe, ItemGrade::Divine, 1).id;
        save.CostData.SetReward({.t = RewardType::ItemCubeSelect, .c = 1});
        save.CostData.SetReward({.t = RewardType::ItemCubeRandom, .c = 1});
    });
    const auto abilities = [&] { return Json::Write(player.save.ItemData.GetItem(id)->e); };
    const std::string body = R"({"id":)" + std::to_string(id) + "}", old = abilities();
    const Answer offer = Send(player, "issuererollitemad", body);
    Take(player, offer);
    EXPECT_EQ(abilities(), old);
    ItemData::Item shown;
    ASSERT_EQ(Json::Read(offer.result.Result, shown), JsonRead::Done);
    Act(player, "applyrerollitemad", body);
    EXPECT_EQ(abilities(), Json::Write(shown.e));

    Act(player, "rerollitem", body);
    const std::string rolled = abilities();
    Act(player, "applyrerollitemad", body); // a repeat
    EXPECT_EQ(abilities(), rolled);
    EXPECT_EQ(Send(player, "issuererollitemad", body).error, "NotEnoughItem");
}

TEST_F(EconomyTest, PartsAreDrawnComplete)
{
    Player player = NewPlayer();
    Act(player, "drawkelmir", R"({"cnt":1})"); // the first are free
    Act(player, "drawkelmir", R"({"cnt":1})");
    EXPECT_EQ(Send(player, "drawkelmir", R"({"cnt":1})").error, "NotEnoughItem");
    Act(player, "drawkelmir", R"({"cnt":1,"isAd":true})");
    EXPECT_EQ(Send(player, "drawkelmir", R"({"cnt":1,"isAd":true})").error, "InvalidRequest"); // one a day
    Give(player, RewardType::Dia, 1500);
    EXPECT_EQ(Get(player, "drawkelmir", R"({"cnt":5})").size(), 5);
    EXPECT_EQ(Held(player, RewardType::Dia), 0);
    for (const KelmirData::Kelmir& part : player.save.KelmirData.l_h3)
        EXPECT_TRUE(part.m != StatType::None && part.a_l > 0 && part.r > 0);

    const int64_t newest = player.save.KelmirData.l_h3.front().id;
    Give(player, RewardType::Gold, 10'000);
    Act(player, "lvupkelmir", R"({"id":)" + std::to_string(newest) + "}");
    EXPECT_EQ(player.save.KelmirData.GetKelmir(newest)->l, 1);
    EXPECT_LT(Held(player, RewardType::Gold), 10'000);

    // Parts that a growth stone can't improve take none.
    std::array<int64_t, 2> ids{}; // a pipe and a companion
    Change(player, [&ids](ServerData& save) {
        ids = {save.KelmirData.AddKelmir(KelmirType{301}, KelmirGrade::Rare, 1).id,
               save.KelmirData.AddKelmir(KelmirType{101}, KelmirGrade::Rare, 1).id};
        save.HeroData.AddExp(1'000'000);
        save.CostData.SetReward({.t = RewardType::Kelmir_LvUp, .c = 2});
    });
    const auto grow = [](int64_t id) { return fmt::format(R"({{"id":{},"up":1}})", id); };
    EXPECT_EQ(Send(player, "lvaccountupkelmir", grow(ids[0])).error, "InvalidRequest");
    Act(player, "lvaccountupkelmir", grow(ids[1]));
    EXPECT_EQ(Held(player, RewardType::Kelmir_LvUp), 1);
}

TEST_F(EconomyTest, BoxesKeepTheirGuarantees)
{
    Player player = NewPlayer();
    Change(player, [](ServerData& save) {
        save.CostData.SetReward({.t = RewardType::Gold, .c = 1'000'000});
        save.CostData.SetReward({.t = RewardType::Dia, .c = 10'000});
    });
    const std::vector<Reward> items = Get(player, "openboxitem", R"({"shopId":110,"costType":1,"count":200})");
    ASSERT_EQ(items.size(), 200);
    for (size_t draw = 30; draw <= items.size(); draw += 30)
        EXPECT_GE(items[draw - 1].e, static_cast<int>(ItemGrade::Uncommon));
    for (size_t draw = 100; draw <= items.size(); draw += 100)
        EXPECT_GE(items[draw - 1].e, static_cast<int>(ItemGrade::Rare));
    EXPECT_EQ(Held(player, RewardType::Gold), 1'000'000 - 10 * 1000 - 30 * 1500 - 60 * 2200 - 100 * 3000);

    int legends = 0;
    for (const Reward& reward : Get(player, "openboxherounit", R"({"shopId":120,"costType":2,"count":88})"))
        if (reward.t == RewardType::Unit && UnitHelper::GetUnitInGrade(UnitType{reward.id}) == UnitGrade::Legend)
            legends += static_cast<int>(reward.c);
    EXPECT_GE(legends, 4);
    EXPECT_EQ(player.save.CostData.GetShopBuyCount(ShopID::Box_HeroUnit), 88);
}

TEST_F(EconomyTest, KeysOpenedAtOnceAreWorthWhatTheyAreOneByOne)
{
    Player player = NewPlayer();
    Change(player, [](ServerData& save) { save.CostData.SetReward({.t = RewardType::ItemKeyA, .c = 1000}); });
    const std::vector<Reward> items = Get(player, "openboxitem", R"({"shopId":110,"costType":111,"count":1000})");
    ASSERT_EQ(items.size(), 1000);
    EXPECT_GE(items[899].e, static_cast<int>(ItemGrade::Epic)) << "what the eighth level guarantees";
    EXPECT_GE(items[989].e, static_cast<int>(ItemGrade::Rare));
}

TEST_F(EconomyTest, TheDailyShopSellsEachGoodOnce)
{
    Player player = NewPlayer();
    Act(player, "resetdailyshop", "{}");
    ASSERT_EQ(player.save.CostData.dailyShop.l_p.size(), 9);
    EXPECT_EQ(Send(player, "resetdailyshop", "{}").error, "InvalidRequest");
    EXPECT_EQ(Get(player, "buydailyshop", R"({"idx":0})").size(), 1); // free
    EXPECT_EQ(Send(player, "buydailyshop", R"({"idx":0})").error, "InvalidRequest");
    Change(player, [](ServerData& save) {
        for (const RewardType type : {RewardType::Gold, RewardType::Dia})
            save.CostData.SetReward({.t = type, .c = 1'000'000});
    });
    EXPECT_EQ(Send(player, "buydailyshop", R"({"idx":5,"drawn":0})").error, "DailyShopDayOver"); // he saw other goods
    Act(player, "buydailyshop", R"({"idx":5,"drawn":1})");
    EXPECT_EQ(Send(player, "buydailyshop", R"({"idx":6})").error, "InvalidRequest"); // its slot is not bought
    for (int i = 0; i < 2; ++i)
        Act(player, "resetdailyshop", R"({"isAds":true})");
    EXPECT_EQ(Send(player, "resetdailyshop", R"({"isAds":true})").error, "InvalidRequest");
    for (int i = 0; i < 3; ++i)
        Act(player, "shopad", R"({"shopId":2000,"timerType":1})");
    // Tickets that came back while he was away are not lost when he gets one as a gift.
    Give(player, RewardType::Ticket, 1);
    Change(player, [](ServerData& save) {
        save.CostData.DoTimer(TimerType::Ticket, ServerZone::FromUtc(DateTime::UtcNow()).AddDays(-2), 0);
    });
    Act(player, "shopad", R"({"shopId":2200,"timerType":3})");
    EXPECT_EQ(Held(player, RewardType::Ticket), 40 + 10);
    // Nor are the minutes that he has waited for the next one, when he spends some.
    const DateTime since = ServerZone::FromUtc(DateTime::UtcNow()).AddMinutes(-10);
    Give(player, RewardType::Ticket, 20);
    Change(player, [since](ServerData& save) { save.CostData.DoTimer(TimerType::Ticket, since, 0); });
    Act(player, "gamestart", Start(11));
    EXPECT_EQ(player.save.CostData.GetTimer(TimerType::Ticket)->l, MainUiHelper::DateTimeToString(since));
    EXPECT_EQ(Send(player, "shopad", R"({"shopId":2000,"timerType":1})").error, "InvalidRequest");
}

TEST_F(EconomyTest, PurchasesBringTheirGoodsOnce)
{
    Player player = NewPlayer();
    const auto buy = [](int product, const std::string& id, int etc = 0) {
        return fmt::format(R"({{"shopId":{},"etc":{},"purchaseId":"{}"}})", product, etc, id);
    };
    EXPECT_EQ(Send(player, "firstbuypackage", "{}").error, "InvalidRequest");
    EXPECT_EQ(Get(player, "buyproduct", buy(2001, "a")).size(), 1);
    EXPECT_EQ(Get(player, "buyproduct", buy(2001, "a")).size(), 1); // the store asks again
    EXPECT_EQ(Held(player, RewardType::Dia), 600);                  // the first is doubled
    Act(player, "buyproduct", buy(2001, "b"));
    EXPECT_EQ(Held(player, RewardType::Dia), 900);
    EXPECT_EQ(player.save.CostData.GetShopBuyCount(ShopID::Shop_Dia_1), 2);

    EXPECT_EQ(Get(player, "firstbuypackage", "{}").size(), 1);
    EXPECT_EQ(Send(player, "firstbuypackage", "{}").error, "InvalidRequest"); // tomorrow

    Act(player, "buyproduct", buy(41001, "c"));                                        // one a day
    EXPECT_EQ(Send(player, "buyproduct", buy(41001, "d")).detail, "BuyProduct.Later"); // tomorrow
    for (const int product : {91001, 10001, 2201, 86001, 0}) {
        const Answer refusal = Send(player, "buyproduct", buy(product, "d"));
        EXPECT_EQ(refusal.error, "InvalidRequest") << product;
        EXPECT_EQ(refusal.detail, "") << product; // never
    }
    Change(player, [](ServerData& save) {
        save.CostData.KillMon(3000, ServerZone::FromUtc(DateTime::UtcNow()));
        std::erase_if(save.HeroData.l_h,
                      [](const auto& hero) { return hero.t == UnitType{106}; }); // a box may have brought this hero
    });
    Act(player, "buyproduct", buy(91001, "e"));
    EXPECT_EQ(Held(player, RewardType::Dia), 3900);
    EXPECT_EQ(Send(player, "buyproduct", buy(85005, "f", 106)).error, "InvalidRequest"); // a pass for a hero he lacks
    Act(player, "buyproduct", buy(85002, "g"));
    EXPECT_TRUE(player.save.QuestData.seasonPass_26_10.p.isD);
}

TEST_F(EconomyTest, APurchaseBelongsToOneAccountForGood)
{
    constexpr const char* kPurchase = R"({"shopId":2001,"purchaseId":"a"})";
    Player player = NewPlayer(), other = NewPlayer();
    Act(player, "buyproduct", kPurchase);
    EXPECT_EQ(Send(other, "buyproduct", kPurchase).error, "InvalidRequest");
    EXPECT_EQ(Account(player, "withdraw")["statusCode"].ToInt(), 200);
    EXPECT_EQ(Send(other, "buyproduct", kPurchase).error, "InvalidRequest");
}

// The connection was down, another device bought the same, or the offer is over by now.
TEST_F(EconomyTest, WhatWasPaidForAndComesLateIsStillPaid)
{
    Player player = NewPlayer();
    const DateTime now = DateTime::UtcNow().AddHours(9);
    int purchase = 0;
    const auto buy = [&](int product, int month = 0) {
        const int64_t before = Held(player, RewardType::Dia);
        Act(player, "buyproduct",
            fmt::format(R"({{"shopId":{},"purchaseId":"{}","month":{}}})", product, ++purchase, month));
        return Held(player, RewardType::Dia) - before;
    };
    EXPECT_EQ(buy(82001), 1000);
    EXPECT_EQ(buy(82001), 5102); // "no ads" is owned already: the diamonds that $14.99 buy
    EXPECT_EQ(buy(85001), 100);
    EXPECT_EQ(buy(85001), 3400);

    Change(player, [&](ServerData& save) { save.CostData.KillMon(3000, now.AddDays(-2)); });
    EXPECT_EQ(buy(91001), 3000);
    EXPECT_EQ(player.save.CostData.piggy.v, 1);
    Change(player, [&](ServerData& save) { save.CostData.KillMon(500, now); });
    EXPECT_EQ(buy(91001), 3000);
    EXPECT_EQ(player.save.CostData.piggy.k, 500) << "the next one goes on filling";

    const auto countMails = [&] {
        JsonValue mails;
        Json::Read(PostAs(player, "/user/getmails", "{}").body, mails);
        return mails["Result"].Size();
    };
    const int month = player.save.QuestData.month;
    Change(player, [](ServerData& save) {
        save.QuestData.seasonPass_26_10.p.score = 1000;
        save.QuestData.seasonPass_26_10.p.isB = save.QuestData.seasonPass_26_10.p.isD = false;
    });
    std::ofstream(folder / "service.json") << R"({"days":31})";
    Refresh(player);
    Act(player, "loginmission", "{}");
    const size_t before = countMails();
    EXPECT_EQ(buy(85002, month), 100);
    EXPECT_EQ(countMails(), before + 1) << "the month's gifts";
    EXPECT_FALSE(player.save.QuestData.seasonPass_26_10.p.isD);
    EXPECT_EQ(buy(85002, month), 7200);
    EXPECT_EQ(buy(85002, player.save.QuestData.month), 100);
    EXPECT_TRUE(player.save.QuestData.seasonPass_26_10.p.isD);

    Change(player, [](ServerData& save) { save.HeroData.AddHero(UnitType{99}, 1); }); // a hero whom newer tables lack
    Act(player, "buyproduct", R"({"shopId":10001,"etc":99,"purchaseId":"gone"})");
    const int64_t held = Held(player, RewardType::Dia);
    Act(player, "receiveprivatepost", R"({"inDate":"InApp_gone"})");
    EXPECT_EQ(Held(player, RewardType::Dia), held + 3400);
}

TEST_F(EconomyTest, DiamondsBeyondTheLimitWaitInOneMail)
{
    Player player = NewPlayer();
    const auto hold = [&](int64_t dia) {
        Change(player, [dia](ServerData& save) { save.CostData.SetReward({.t = RewardType::Dia, .c = dia}); });
    };
    hold(CostData::MAX_DIA_TOTAL - 100);
    Act(player, "buyproduct", R"({"shopId":2001,"purchaseId":"a"})");                      // 600
    const Answer full = Send(player, "buyproduct", R"({"shopId":2001,"purchaseId":"b"})"); // 300
    EXPECT_TRUE(full.result.RestByMail);
    Take(player, full);
    EXPECT_EQ(Held(player, RewardType::Dia), CostData::MAX_DIA_TOTAL);
    hold(1000);
    JsonValue mails;
    Json::Read(PostAs(player, "/user/getmails", "{}").body, mails);
    ASSERT_EQ(mails["Result"].Size(), 1);
    Act(player, "claimorvanegamemail", R"({"mailId":")" + mails["Result"][0]["Id"].ToText() + "\"}");
    EXPECT_EQ(Held(player, RewardType::Dia), 1000 + 800);
}

TEST_F(EconomyTest, SkinsHeOwnsAreNotSoldAgainAndPaidOnesArePaidOut)
{
    constexpr int kForFlowers = 25, kWorth = 3400; // diamonds for $9.99
    Player player = NewPlayer();
    Change(player, [](ServerData& save) {
        for (const int skin : HeroHelper::GetAllSkins())
            save.HeroData.AddSkin(skin);
        save.QuestData.bingo_26_10.seed = 1000;
    });
    EXPECT_EQ(Send(player, "bingoshopexchange", fmt::format(R"({{"id":{}}})", kForFlowers)).error, "InvalidRequest");
    Act(player, "buyproduct", R"({"shopId":89001,"purchaseId":"a"})"); // a random one
    EXPECT_EQ(Held(player, RewardType::Dia), kWorth);
    Act(player, "buyproduct", R"({"shopId":95002,"etc":123,"purchaseId":"b"})"); // 800 and a skin, by mail
    Act(player, "receiveprivatepost", R"({"inDate":"InApp_b"})");
    EXPECT_EQ(Held(player, RewardType::Dia), kWorth + 800 + kWorth);
}

TEST_F(EconomyTest, MailedProductsLetThePlayerChoose)
{
    Player player = NewPlayer();
    Act(player, "buyproduct", R"({"shopId":95003,"etc":123,"purchaseId":"a"})"); // a hero 20 times, diamonds, any hero
    ASSERT_EQ(player.save.PostData.privatePosts.size(), 1);
    const std::string post = player.save.PostData.privatePosts[0].inDate;
    const std::vector<UnitType> legends = HeroHelper::GetGradeHeroes(HeroGrade::Legend);
    const auto claim = [&](RewardType type, UnitType choice, int64_t count) {
        const std::vector<Reward> rewards{{.t = RewardType::Hero, .id = 123, .c = 20},
                                          {.t = RewardType::Dia, .c = 2000},
                                          {.t = type, .id = static_cast<int>(choice), .c = count}};
        return fmt::format(R"({{"inDate":"{}","rewards":{}}})", post, Json::Write(rewards));
    };
    EXPECT_EQ(Send(player, "receiveprivatepost", claim(RewardType::Hero, UnitType::Hero_101, 1)).error,
              "InvalidRequest"); // not among the choices
    EXPECT_EQ(Send(player, "receiveprivatepost", claim(RewardType::Dia, legends[0], 1)).error, "InvalidRequest");
    Act(player, "receiveprivatepost", claim(RewardType::Hero, legends[0], 50));
    EXPECT_EQ(player.save.HeroData.GetHero(legends[0])->c, 0); // one, whatever he asked for
    EXPECT_EQ(player.save.HeroData.GetHero(UnitType{123})->c, 19);
    EXPECT_EQ(Send(player, "receiveprivatepost", claim(RewardType::Hero, legends[0], 1)).error, "MailNotFound");
}

TEST_F(EconomyTest, AMailedProductBringsWhatWasSold)
{
    Player player = NewPlayer();
    Act(player, "buyproduct", R"({"shopId":95001,"purchaseId":"a"})"); // a hero 3 times, 300 diamonds
    service.reset();
    std::filesystem::create_directories(folder / "charts");
    std::ofstream(folder / "charts/Chart_Shop.json") << R"([{"ParserID":95001,"USD":4.99,"Reward_1":"40/3/106"}])";
    service = std::make_unique<LocalService>(folder);
    Act(player, "receiveprivatepost", R"({"inDate":"InApp_a"})");
    EXPECT_TRUE(player.save.HeroData.GetHero(UnitType{123}));
    EXPECT_FALSE(player.save.HeroData.GetHero(UnitType{106}));
    EXPECT_EQ(Held(player, RewardType::Dia), 300);
}

} // namespace
