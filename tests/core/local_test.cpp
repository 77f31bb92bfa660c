/*
 * Checks the records that are kept on the device: options, equipment, marks for new things,
 * pending ranks and timed offers. The fixture signs a player in, starts the core and counts the
 * inventory events. Restart forgets what is in memory, so the next access reads the stored text,
 * and tests use it to show what really was saved. Several tests tie the records to a save, whose
 * Check brings them up to date. The last one covers the badge that shows the ticker states.
 */
#include "core/account/account.h"
#include "core/badges/ui_ticker.h"
#include "core/core.h"
#include "core/events/event_manager.h"
#include "core/events/lobby_events.h"
#include "core/local/pending_ranks.h"
#include "core/platform/server_clock.h"
#include "core/player_files.h"
#include "engine/assets/asset_root.h"
#include "engine/json/json.h"
#include "engine/time/loop.h"
#include "paths.h"
#include "rules/charts/chart_manager.h"
#include "rules/save/server_data.h"
#include "rules/text/lan.h"

#include <gtest/gtest.h>

namespace {

class Local : public testing::Test
{
protected:
    PlayerFiles files;
    int inventoryChanges = 0;

    Local()
    {
        SetAssetRoot(GAME_ASSETS);
        SignIn("anna");
        StartCore();
        // The manager keeps a pointer to this fixture, so the destructor has to clear the
        // handlers.
        EventManager::Add_Event(UEventType::InventoryChanged, this, &Local::OnInventory);
    }
    ~Local() override
    {
        EventManager::Initialize();
        LobbyEvents::Clear();
        // Tests set a local save as the current one. It is gone by now, so the pointer must not
        // stay.
        ServerData::SetCurrent(nullptr);
        Orvane::Account.reset();
    }
    void OnInventory() { ++inventoryChanges; }
    static void SignIn(const std::string& id) { Orvane::Account.emplace().UserId = id; }
    // What the next start of the program finds.
    static void Restart()
    {
        // Stored values are closed and the records in memory dropped, so both are read anew.
        Preferences::Close();
        LocalSaving::SetNull();
    }
};

TEST_F(Local, EachPlayerHasHisRecordsAndTheDeviceItsOptions)
{
    LocalSaving::GetBrandNew().AddItem(7);
    LocalSaving::GetOption().SetSfx(0.25f);
    // Marks made while signed out belong neither to anna nor to ben: 8 is not new for ben, and
    // anna finds only her 7 again. The options are those of the device and stay the same for all.
    Orvane::Account.reset();
    EXPECT_FALSE(LocalSaving::GetBrandNew().IsItemNew(7));
    LocalSaving::GetBrandNew().AddItem(8);
    SignIn("ben");
    EXPECT_FALSE(LocalSaving::GetBrandNew().IsItemNew(8));
    EXPECT_EQ(LocalSaving::GetOption().sfx, 0.25f);
    SignIn("anna");
    Restart();
    EXPECT_EQ(LocalSaving::GetBrandNew().l_newItem, std::vector<int64_t>{7});
    EXPECT_EQ(LocalSaving::GetOption().sfx, 0.25f);
}

TEST_F(Local, DamagedRecordIsSetAsideAloneAndTakesTheServersCopy)
{
    LocalSaving::GetEquipped().SetPreset(3);
    LocalSaving::GetEtc().AddInApp(ShopID::Shop_Dia_1, 5);
    // Empty, cut off, not an object, and a field of the wrong type. Each must lead to the default
    // preset 0 instead of the stored 3.
    for (const char* damaged : {"", "{\"preset\":", "[]", "{\"preset\": \"x\"}"}) {
        Preferences::Set("anna_UserEquipped", damaged);
        Restart();
        const DateTime before = DateTime::UtcNow();
        EXPECT_EQ(LocalSaving::GetEquipped().preset, 0) << damaged;
        // The default must not count as a change, or it would be taken for something newer than
        // the server's copy.
        EXPECT_FALSE(LocalSaving::IsEquippedDirty());
        EXPECT_FALSE(Preferences::Has("anna_UserEquipped"));
        // The backup's key holds the time to the second. The second may change during the read, so
        // both the time before and the time after are tried.
        const auto backup = [](DateTime at) {
            const std::string key = "anna_UserEquipped_CorruptBackup_" + at.ToText("yyyyMMddHHmmss");
            return Preferences::GetText(key, "none");
        };
        EXPECT_TRUE(backup(before) == damaged || backup(DateTime::UtcNow()) == damaged);
    }
    // Another record of the same player is untouched by the damage.
    EXPECT_EQ(LocalSaving::GetEtc().GetInApp(ShopID::Shop_Dia_1), 5);
}

TEST_F(Local, PendingRecordsKeepTheBestOfEachBoardAndPlayer)
{
    // Store tells whether the record was kept: 40 after 50 on the same board is refused, while 8
    // replaces 7.
    const auto store = [](const char* user, RankType board, int64_t score) {
        RankData data;
        data.uid = user;
        data.r = score;
        return PendingRanks::Store({board, RankTier::Gold, data});
    };
    const auto scores = [](const char* user) {
        std::map<RankType, int64_t> found;
        for (const RankDataSave& record : PendingRanks::Of(user))
            found[record.t] = record.data.r;
        return found;
    };
    EXPECT_TRUE(store("anna", RankType::Rank_Pigeon, 50));
    store("anna", RankType::Rank_Ghost, 7);
    store("ben", RankType::Rank_Pigeon, 60);
    EXPECT_FALSE(store("anna", RankType::Rank_Pigeon, 40));
    store("anna", RankType::Rank_Ghost, 8);
    Restart();
    EXPECT_EQ(scores("anna"), (std::map<RankType, int64_t>{{RankType::Rank_Pigeon, 50}, {RankType::Rank_Ghost, 8}}));
    // A week later the stored 50 no longer competes, so 40 is accepted although it is lower.
    ServerClock::SetSource([] { return ServerZone::FromUtc(DateTime::UtcNow()).AddDays(7); });
    EXPECT_TRUE(store("anna", RankType::Rank_Pigeon, 40)) << "last week's best is on no board any more";
    ServerClock::SetSource([] { return ServerZone::FromUtc(DateTime::UtcNow()); });
    // Deleting takes one board of one player; anna's other board and ben's record remain.
    PendingRanks::Delete("anna", RankType::Rank_Pigeon);
    EXPECT_EQ(scores("anna").size(), 1u);
    EXPECT_EQ(scores("ben").size(), 1u);
}

TEST_F(Local, OptionsOutOfRangeAreMended)
{
    // Values outside their range are brought back into it on reading: speed −1 becomes x1, volume
    // 7 becomes 1 and −3 becomes 0.
    Preferences::Set("UserOption", R"({"speed": -1, "bgm": 7, "sfx": -3})");
    Restart();
    EXPECT_EQ(LocalSaving::GetOption().speed, BattleSpeed::x1);
    EXPECT_EQ(LocalSaving::GetOption().bgm, 1);
    EXPECT_EQ(LocalSaving::GetOption().sfx, 0);
}

TEST_F(Local, OnlyChangesThatWereSentAreClean)
{
    UserOption& option = LocalSaving::GetOption();
    EXPECT_FALSE(LocalSaving::IsOptionDirty());
    option.SetBgm(0.5f);
    // A copy of what is sent. The vibration changes after it was made, so confirming the copy
    // leaves the record dirty; only a copy equal to the present state clears it.
    const UserOption sent = option;
    option.ChangeVibe();
    LocalSaving::ClearDirty(sent);
    EXPECT_TRUE(LocalSaving::IsOptionDirty());
    LocalSaving::ClearDirty(UserOption(option));
    EXPECT_FALSE(LocalSaving::IsOptionDirty());

    LocalSaving::OverwriteFromServer(sent);
    // The server's record is written into the existing object, so the reference from the beginning
    // stays valid. The copy was made before the change, so the vibration is on again.
    EXPECT_TRUE(option.vibe); // references show the present record
    EXPECT_FALSE(LocalSaving::IsOptionDirty());
}

TEST_F(Local, OptionsStartInALanguageThatHasTexts)
{
    // Without a stored option record the language comes from this separate number.
    Preferences::Set("Lan", static_cast<int>(SystemLanguage::Japanese));
    EXPECT_EQ(LocalSaving::GetOption().lan, SystemLanguage::Japanese);
    EXPECT_EQ(Lan::Get("Str_Yes"), Lan::Get("Str_Yes", SystemLanguage::Japanese));
    LocalSaving::GetOption().SetLan(SystemLanguage::Korean);
    EXPECT_EQ(Lan::Get("Str_Yes"), Lan::Get("Str_Yes", SystemLanguage::Korean));

    // Neither text gives a usable language, and the one stored apart has no texts, so English is
    // taken. The missing volume gets its default 1, and the stored 0.5 is kept.
    for (const char* text : {"{\"sfx\": 0.5}", "{\"sfx\": 0.5, \"lan\": 0}"}) {
        Preferences::Set("UserOption", text);
        Preferences::Set("Lan", static_cast<int>(SystemLanguage::Polish));
        LocalSaving::SetNull();
        EXPECT_EQ(LocalSaving::GetOption().lan, SystemLanguage::English);
        EXPECT_EQ(LocalSaving::GetOption().bgm, 1);
        EXPECT_EQ(LocalSaving::GetOption().sfx, 0.5f);
    }
}

TEST_F(Local, ANewSaveIsEquippedOnceItIsComplete)
{
    ServerData save;
    ServerData::SetCurrent(&save);
    // The first Check gives an empty save its first weapon and Kelmir and equips both, without
    // marking anything as new.
    save.Check(DateTime(2030, 1, 1));
    ASSERT_EQ(save.ItemData.l_items2.size(), 1u);
    EXPECT_TRUE(LocalSaving::GetEquipped().IsItemEquipped(save.ItemData.l_items2[0].id));
    EXPECT_TRUE(LocalSaving::GetEquipped().IsKelmirEquipped(KelmirSort::Kelmir, save.KelmirData.l_h3[0].id));
    EXPECT_EQ(inventoryChanges, 2);
    EXPECT_TRUE(LocalSaving::GetBrandNew().l_newItem.empty());

    const int64_t sword = save.ItemData.AddItem(ItemType::Weapon_Basic, ItemGrade::Rare, 1).id;
    BrandNew& marks = LocalSaving::GetBrandNew();
    // 999 belongs to no item of the save. The next Check drops it from both lists and leaves the
    // sword, which is owned.
    marks.l_lockItem = {sword, 999};
    marks.AddItem(999); // never owned
    EXPECT_TRUE(marks.IsItemNew(sword));
    save.Check(DateTime(2030, 1, 2));
    EXPECT_EQ(marks.l_newItem, std::vector<int64_t>{sword});
    EXPECT_EQ(marks.l_lockItem, std::vector<int64_t>{sword});
    // Once the save itself holds the lock, Check removes the mark for it from the device's record.
    save.SetLocks({sword}, {}, true);
    save.Check(DateTime(2030, 1, 2));
    EXPECT_TRUE(marks.l_lockItem.empty());
    save.ItemData.RemoveItem({sword});
    EXPECT_FALSE(marks.IsItemNew(sword));
}

TEST_F(Local, WhatNewerTablesWithdrewIsNotNewForEver)
{
    // An id that the tables don't have. The save owns it, yet its marks must go, because nothing
    // could be shown for it.
    constexpr UnitType kWithdrawn{9999};
    ServerData save;
    ServerData::SetCurrent(&save);
    save.HeroData.l_h = {{kWithdrawn, 1, 0, 0}};
    save.UnitData.units = {{kWithdrawn, 1, 0}};
    BrandNew& marks = LocalSaving::GetBrandNew();
    marks.AddHero(kWithdrawn);
    marks.AddUnit(kWithdrawn);
    save.Check(DateTime(2030, 1, 1));
    EXPECT_FALSE(marks.IsHeroNew());
    EXPECT_TRUE(marks.l_newUnit.empty());
}

TEST_F(Local, MarksTellTheLobbyOnceAndTheBadge)
{
    BrandNew& marks = LocalSaving::GetBrandNew();
    marks.RemoveAllItem();
    // This call leaves no mark and clearing an empty list changes nothing, so no event follows.
    marks.AddHero(UnitType::Hero_101);
    LobbyEvents::RaiseNext();
    EXPECT_EQ(inventoryChanges, 0); // nothing has changed
    marks.AddHero(UnitType::Hero_201);
    marks.AddItem(1);
    marks.AddItem(2);
    // An item that is marked already moves to the end and is not listed twice: 1, 2 and again 1
    // give {2, 1}.
    marks.AddItem(1);
    EXPECT_EQ(marks.l_newItem, (std::vector<int64_t>{2, 1}));
    EXPECT_TRUE(UiTicker::GetTicker(TickerType::NewHero));
    // Several marks set before the first call make a single event, and the second call finds
    // nothing left to raise.
    LobbyEvents::RaiseNext();
    LobbyEvents::RaiseNext();
    EXPECT_EQ(inventoryChanges, 1);
    marks.RemoveHero(UnitType::Hero_201);
    EXPECT_FALSE(UiTicker::GetTicker(TickerType::NewHero));
}

TEST_F(Local, OffersRunForTheirHoursAndLevels)
{
    const ChartTable& shop = ChartManager::GetChart(Chart::Chart_Shop);
    // The test takes any product with a level limit from the shop chart, so it doesn't depend on a
    // certain one.
    const auto limited = std::ranges::find_if(shop, [](const ChartRow& row) { return row.Int("Limit_Lv") > 0; });
    ASSERT_NE(limited, shop.end());
    const auto pack = static_cast<ShopID>(limited->id);
    const DateTime start(2030, 1, 1);

    UserEtc& etc = LocalSaving::GetEtc();
    etc.AddP2(pack, start, 2, 106);
    // Offering the same pack an hour later neither adds a second entry nor extends the first. It
    // still runs at exactly two hours and is over a second later, where a restarted one would last
    // for three.
    etc.AddP2(pack, start.AddHours(1), 2, 106);
    etc.AddP2(static_cast<ShopID>(-5), start, 2, 0);    // a product that the shop no longer has
    etc.AddP2(ShopID::Hero_Legend_First, start, 2, 99); // nor is there such a hero
    EXPECT_EQ(etc.GetPackHours(start.AddHours(2), limited->Int("Limit_Lv")).size(), 1u);
    EXPECT_TRUE(etc.GetPackHours(start.AddHours(2).AddSeconds(1), 1).empty());
    EXPECT_TRUE(etc.IsAlreadyShown(pack, 106));
    // What was shown is kept per pack and hero, so the same pack for 107 still counts as unseen.
    EXPECT_FALSE(etc.IsAlreadyShown(pack, 107));

    etc.AddP2(pack, start, 2, 106);
    // The limit itself is still allowed, as above, but one level more hides the offer.
    EXPECT_TRUE(etc.GetPackHours(start, limited->Int("Limit_Lv") + 1).empty());
}

TEST(Badge, ShowsADotWhileAnyOfItsTypesIsOn)
{
    Object& object = NewObject("badge");
    Object& dot = NewObject("Image", &object);
    auto& badge = object.Add<UiTicker>();
    badge.oImage = dot;
    badge.l_tickers = {TickerType::Daily, TickerType::Weekly};
    // One type that is on is enough for the dot. It goes only when the last of the badge's types
    // is off.
    UiTicker::SetTicker(TickerType::Daily, true);
    UiTicker::SetTicker(TickerType::Weekly, false);
    EXPECT_TRUE(dot.ActiveSelf());
    UiTicker::SetTicker(TickerType::Daily, false);
    EXPECT_FALSE(dot.ActiveSelf());

    // A badge that is inactive doesn't follow changes. It catches up when it is activated again.
    object.SetActive(false);
    UiTicker::SetTicker(TickerType::Weekly, true);
    EXPECT_FALSE(dot.ActiveSelf());
    object.SetActive(true);
    EXPECT_TRUE(dot.ActiveSelf());
    // The states are shared by the whole process, so the type is switched off again for later
    // tests.
    UiTicker::SetTicker(TickerType::Weekly, false);
    Loop::Reset();
}

} // namespace
