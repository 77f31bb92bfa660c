// What a member does for his guild and gets from it, with a player's finger. He leads the guild.
#include "battle/game/game_manager.h"
#include "core/platform/server_clock.h"
#include "field/effects/ef_talk.h"
#include "lobby/guilds/guild_playground.h"
#include "lobby/guilds/popup_guild_quest.h"
#include "lobby/guilds/popup_guild_statue_info.h"
#include "lobby/lobby_player.h"
#include "lobby/modes/battle_entry.h"
#include "rules/guild/guild_rules.h"
#include "rules/guild/guild_shop.h"
#include "rules/main_ui_helper.h"
#include "session/api/guild_actions.h"
#include "session/api/guilds.h"
#include "session/chat/chat_manager.h"

namespace {

using enum PopUpState;

// Checks daily check-in, donations, quests, shop, statues, ranking and the guild's playground,
// mostly by tapping through the popups. EnterGuild() comes first in the fixture's tests: it gives
// the player currency and founds the guild "Oaks". After that a test changes the guild in the
// service's database and refreshes GuildCache, from which the popups take what they show; a change
// without a refresh plays a client that doesn't know yet. The geometry and online check of the
// playground are tested without a lobby.
class GuildGoods : public LobbyPlayer
{
protected:
    void EnterGuild()
    {
        EnterLobby([](ServerData& save) {
            save.CostData.SetReward({.t = RewardType::Dia, .c = 100'000});
            save.CostData.SetReward({.t = RewardType::GuildShopCoin, .c = 10'000});
        });
        // The date is set in the client's account and in the database alike, so both sides see the
        // same old account.
        Orvane::Account->Indate = "2020-01-01T00:00:00.000Z";
        File().Do("UPDATE account SET kind = 2, created = ? WHERE id = ?", Orvane::Account->Indate,
                  Orvane::Account->UserId);
        // ASSERT needs a function that returns void, which is why the helpers with results don't
        // use it.
        ASSERT_TRUE(Wait(API::CreateGuild("Oaks")).success);
    }
    Database File() { return Database(folder / "service.db"); }
    // Takes the text after SET, such as "exp = 5000". There is no WHERE, so it changes whatever
    // guilds exist: call it before adding a second one. The refresh then brings the values to the
    // client.
    void SetGuild(std::string_view values)
    {
        File().Do(Format("UPDATE guild SET {0}", values).c_str());
        Wait(API::RefreshGuildCache());
    }
    static int64_t Have(RewardType type) { return CostData::info().GetReward(type); }
    static std::string Text(PopUpState popup, std::string_view name) { return In(popup, name).Get<Label>()->text; }
    static void Press(PopUpState popup, std::string_view name)
    {
        Tap(popup, name);
        WaitForAnswer();
    }
    // Doesn't wait for the window but tells whether it was open, so a test can also show that
    // nothing was paid. Call it after the answer has come.
    static bool CloseRewards()
    {
        const bool isOpen = IsOpen(Popup_AcquiredItem);
        PopUpManager::HidePopup(Popup_AcquiredItem);
        Loop::Step();
        return isOpen;
    }
};

TEST_F(GuildGoods, CheckInAndDonate)
{
    EnterGuild();
    Open(Popup_GuildDailyCheck);
    EXPECT_FALSE(IsShown(Popup_GuildDailyCheck, "uiTimeFlowDailyCheck"));
    Press(Popup_GuildDailyCheck, "btDailyCheck");
    EXPECT_EQ(Toast(), Format(Lan::Get("Str_GuildDailyCheckSuccess"), 10));
    EXPECT_EQ(GuildCache::GetMemberActivity(Orvane::Account->Nickname)->att, 1);
    EXPECT_TRUE(IsShown(Popup_GuildDailyCheck, "uiTimeFlowDailyCheck"));
    // A plain Tap, not Press(): the refusal is expected at once.
    Tap(Popup_GuildDailyCheck, "btDailyCheck");
    EXPECT_EQ(Toast(), Lan::Get("Str_GuildDailyCheckAlreadyDone"));

    const int64_t dia = Have(RewardType::Dia);
    Tap(Popup_GuildDailyCheck, "cost");
    EXPECT_EQ(Text(Popup_RewardBuy, "tCost"), "300") << "as the button says";
    // The count starts at 1, so nine taps make ten donations.
    for (int count = 1; count < 10; ++count)
        Tap(Popup_RewardBuy, "btPlus");
    Tap(Popup_RewardBuy, "btBuy");
    Agree();
    WaitForAnswer();
    EXPECT_EQ(Have(RewardType::Dia), dia - 10 * GuildRules::GUILD_DONATE_COST);
    // 10 from the check-in and 100 for each of ten donations. The first level takes 1000 of these
    // 1010, which leaves the 10 of 2,500 below.
    EXPECT_EQ(GuildCache::Get()->totalContribution, 1010);
    EXPECT_EQ(Text(Popup_GuildDailyCheck, "tGuildExp"), "10/2,500") << "has risen to its second level";
    EXPECT_TRUE(IsShown(Popup_GuildDailyCheck, "uiTimeFlowDonate"));
    Tap(Popup_GuildDailyCheck, "cost");
    EXPECT_EQ(Toast(), Lan::Get("Str_GuildDonateMaxReached"));
    EXPECT_FALSE(IsOpen(Popup_RewardBuy));
}

TEST_F(GuildGoods, WhoWasExpelledIsToldWhyNothingWorks)
{
    EnterGuild();
    Open(Popup_GuildDailyCheck);
    Tap(Popup_GuildDailyCheck, "cost");
    // The client isn't told, so the popup still offers the donation. The service's refusal has to
    // bring the message and close the guild's window.
    File().Do("DELETE FROM guild_member");
    Tap(Popup_RewardBuy, "btBuy");
    Agree();
    WaitForAnswer();
    EXPECT_EQ(Toast(), Lan::Get("Str_GuildMemberNoMore"));
    EXPECT_FALSE(IsOpen(Popup_GuildDailyCheck));
}

TEST_F(GuildGoods, Quests)
{
    // The bar isn't straight: 100 of 500 points already fill 0.4 of it, the next 50 add 0.1, and
    // beyond 500 it stays full.
    for (const auto& [score, gauge] : {std::pair{0, 0.0f}, {100, 0.4f}, {150, 0.5f}, {500, 1.0f}, {600, 1.0f}})
        EXPECT_FLOAT_EQ(Popup_GuildQuest::GetGauge(score), gauge);

    EnterGuild();
    // 100 points make the first gift ready to be taken.
    SetGuild("points = 100");
    Open(Popup_GuildDailyCheck);
    Press(Popup_GuildDailyCheck, "btDailyCheck"); // which is one of today's missions
    PopUpManager::HideAll();

    Open(Popup_GuildQuest);
    Tap(*In(Popup_GuildQuest, "weekly").FindBelow("oBtnMove"));
    EXPECT_TRUE(IsOpen(Popup_GuildDailyCheck)) << "where the first mission is done";
    PopUpManager::HideAll();

    Open(Popup_GuildQuest);
    EXPECT_EQ(Text(Popup_GuildQuest, "tScore"), "100");
    const int64_t dia = Have(RewardType::Dia);
    Object& gift = *In(Popup_GuildQuest, "listRewardElements").Children().at(0);
    Tap(*gift.FindBelow("oBtnGet"));
    WaitForAnswer();
    EXPECT_TRUE(CloseRewards());
    EXPECT_EQ(Have(RewardType::Dia), dia + 2000);
    EXPECT_FALSE(gift.FindBelow("oBtnGet")->ActiveSelf());

    // The popup opened on the weekly tab; the first tab holds the daily missions, where the
    // check-in above now waits for its reward.
    Tap(*In(Popup_GuildQuest, "tabs").Children().at(0));
    EXPECT_FALSE(IsShown(Popup_GuildQuest, "weekly"));
    const int before = GuildCache::Get()->totalContribution;
    Press(Popup_GuildQuest, "oBtnGetAll");
    EXPECT_TRUE(CloseRewards());
    EXPECT_EQ(GuildCache::Get()->totalContribution, before + 10);
    EXPECT_FALSE(IsShown(Popup_GuildQuest, "oBtnGetAll"));
    PopUpManager::HideAll();
    Open(Popup_GuildQuest);
    EXPECT_FALSE(IsShown(Popup_GuildQuest, "weekly")) << "reopens where it was left";
}

TEST_F(GuildGoods, Shop)
{
    EnterGuild();
    Open(Popup_GuildShop);
    const std::vector<Object*> goods = In(Popup_GuildShop, "grid").Children();
    ASSERT_EQ(goods.size(), 12u);
    // At the first level slots 0 to 2 are open and 3 to 11 locked.
    for (size_t slot = 0; slot < goods.size(); ++slot)
        EXPECT_EQ(goods[slot]->FindBelow("oLock")->ActiveSelf(), slot > 2);
    // The offer follows from the guild and the time, so the test works out the same product as the
    // popup shows. It may cost either currency, hence GetCostType() for the balance.
    const GuildShopProduct first = GuildShop::GetGuildShopProducts(GuildCache::Get()->inDate, ServerClock::Now()).at(0);
    const int64_t coins = Have(first.GetCostType());
    // True if a reward window came up. The second call gives false, because the product is sold
    // out.
    const auto buy = [&goods] {
        Tap(*goods[0]->FindBelow("price"));
        WaitForAnswer();
        return CloseRewards();
    };
    EXPECT_TRUE(buy());
    EXPECT_EQ(Have(first.GetCostType()), coins - first.GetPrice());
    EXPECT_TRUE(goods[0]->FindBelow("oComplete")->ActiveSelf());
    EXPECT_FALSE(buy());

    // The shop is still open and must unlock slot 3 from the refresh alone; in the same way it
    // must close below when the player is no longer a member.
    SetGuild("exp = 5000");
    EXPECT_FALSE(goods[3]->FindBelow("oLock")->ActiveSelf()) << "the guild has risen to its third level";
    File().Do("DELETE FROM guild_member");
    Wait(API::RefreshGuildCache());
    EXPECT_FALSE(IsOpen(Popup_GuildShop));
}

TEST_F(GuildGoods, Collection)
{
    EnterGuild();
    // One statue, 1001, at level 1 with 3 pieces, and -1 for nothing equipped. Rising uses up the
    // 3 pieces and the next level asks for 5, so the text goes from 3/3 to 0/5 and the button
    // disappears.
    SetGuild(R"(collection = '{"s":[{"t":1001,"l":1,"c":3}],"p":[],"a":[],"es":-1,"ep":-1,"ea":-1}')");
    Popup_GuildStatueInfo::Open(1001);
    Open(Popup_GuildStatueInfo); // and wait until it stands still
    const auto shown = [](std::string_view name) { return Text(Popup_GuildStatueInfo, name); };
    EXPECT_EQ(shown("tExp"), "3/3");
    Press(Popup_GuildStatueInfo, "goBtLvUp");
    EXPECT_EQ(shown("tExp"), "0/5");
    EXPECT_FALSE(IsShown(Popup_GuildStatueInfo, "goBtLvUp"));
    Press(Popup_GuildStatueInfo, "goBtSet");
    EXPECT_EQ(GuildCache::Get()->statueData->es, 1001);
    EXPECT_TRUE(IsShown(Popup_GuildStatueInfo, "goEquipBadge"));

    // Changed in the client's cache alone; a refresh would bring the real leader back. The statue
    // must stay equipped.
    GuildCache::Get()->masterInDate = "another";
    Tap(Popup_GuildStatueInfo, "goBtUnSet");
    EXPECT_EQ(Toast(), Lan::Get("Str_GuildNotMaster"));
    EXPECT_EQ(GuildCache::Get()->statueData->es, 1001);
}

TEST_F(GuildGoods, Ranking)
{
    EnterGuild();
    // Must come before Elms is added, or SetGuild would give both guilds the same score. With
    // 20000 against 12345, Elms comes first.
    SetGuild("exp = 12345");
    File().Do("INSERT INTO account (id, kind, identity, nickname, created) VALUES ('Ann', 2, 'Ann', 'Ann', 'Ann')");
    File().Do(
        "INSERT INTO guild (id, name, master, country, places, exp) VALUES ('Elms', 'Elms', 'Ann', 1, 10, 20000)");
    File().Do("INSERT INTO guild_member (user, guild, joined) VALUES ('Ann', 'Elms', '')");
    Open(Popup_GuildRanking);
    WaitForAnswer();
    // Counts hidden rows too, so row(0) can still be asked for when the list shows nobody.
    const auto row = [](size_t place) {
        return In(Popup_GuildRanking, "list").FindBelow("content")->Children()[place];
    };
    const auto text = [&row](size_t place, std::string_view name) {
        return row(place)->FindBelow(name)->Get<Label>()->text;
    };
    EXPECT_EQ(text(0, "tGuildName"), "Elms");
    EXPECT_EQ(text(1, "tGuildName"), "Oaks");
    EXPECT_EQ(text(1, "tScore"), Format(Lan::Get("Str_Lv"), GuildInfo::GetLevelFromContribution(12345)) + " (12,345)");
    Tap(*row(0));
    WaitForAnswer();
    EXPECT_TRUE(Text(Popup_GuildInfo, "tGuildName").starts_with("Elms"));
    PopUpManager::HidePopup(Popup_GuildInfo);

    EXPECT_FALSE(IsShown(Popup_GuildRanking, "oRankReward"));
    // The second tab ranks the dungeon. The reward button belongs to it and is hidden on the
    // first.
    Tap(*In(Popup_GuildRanking, "tabs").Children().at(1));
    WaitForAnswer();
    EXPECT_FALSE(row(0)->ActiveSelf()) << "nobody was in the dungeon";
    Press(Popup_GuildRanking, "oRankReward");
    EXPECT_TRUE(IsOpen(Popup_RankingReward));
}

TEST(GuildPlaygroundTest, GoesAroundTheMiddle)
{
    const PlaygroundMap map;
    // A way across the middle gets a corner to walk round by; the two ways along the side and the
    // top below need none.
    EXPECT_EQ(map.CornerOnWay({-4, 0}, {4, -1}), Vec2(2.5f, -1.5f));
    EXPECT_EQ(map.CornerOnWay({-1, 4}, {1, -3}), Vec2(2.5f, -1.5f));
    EXPECT_FALSE(map.CornerOnWay({-4, 0}, {-4, 3}));
    EXPECT_FALSE(map.CornerOnWay({-4, 3}, {4, 3}));
    // Here the middle begins at the same x as the ground, -2, so there is no room to the left of
    // it. The corner must stay on that edge instead of lying outside.
    const PlaygroundMap narrow{{{-2, -1}, {6, 5}}, {{-2, -1}, {2, 2}}};
    EXPECT_EQ(narrow.CornerOnWay({-1.9f, 3}, {-1.9f, -1}), Vec2(-2, 2.5f)) << "stays inside";

    const DateTime now = *DateTime::Parse("2026-03-01T12:00:00Z");
    // The stamps are in UTC and the present is in the server's zone, so the check has to convert.
    // At 12:00, 11:30 is exactly 30 minutes ago and still online, 11:29 is not, and an empty stamp
    // counts as offline.
    const DateTime here = ServerZone::FromUtc(now);
    EXPECT_TRUE(GuildPlayground::IsOnline("2026-03-01T11:30:00Z", here));
    EXPECT_FALSE(GuildPlayground::IsOnline("2026-03-01T11:29:00Z", here));
    EXPECT_FALSE(GuildPlayground::IsOnline("", here));
}

TEST_F(GuildGoods, HelpInABattleThatBeginsBeforeTheLobbyKnowsOfThem)
{
    constexpr int kFirstStage = 11;
    EnterGuild();
    SetGuild("exp = 100000");
    const int level = GuildCache::Get()->level;
    // With level 0 the comparison at the end would hold even if the battle had learned nothing of
    // the guild.
    ASSERT_GT(level, 0);
    // Puts the client back to where it hasn't loaded its guild, so starting the battle has to find
    // out the level by itself.
    GuildCache::Clear();
    BattleEntry::Start(kFirstStage, 0);
    WaitFor([] { return SceneManager::Current() == eSceneType::InGame; });
    EXPECT_EQ(GameManager::outData().guildLevel, level);
}

TEST_F(GuildGoods, Playground)
{
    EnterGuild();
    File().Do("INSERT INTO account (id, kind, identity, nickname, created) VALUES ('Ann', 2, 'Ann', 'Ann', 'Ann')");
    // Takes the guild's id from the player's own row, the one member so far.
    File().Do("INSERT INTO guild_member (user, guild, joined) SELECT 'Ann', guild, '' FROM guild_member");
    File().Do("INSERT INTO presence (user, time) VALUES ('Ann', ?)", ServerClock::Now().Ticks());
    // Changes what Ann's figure is made from and lets the playground see it.
    const auto look = [this](const char* activity) {
        File().Do("UPDATE guild_member SET activity = ? WHERE user = 'Ann'", activity);
        Wait(API::RefreshGuildCache());
    };
    look(R"({"hero": 101})");
    PageManager::GoTo(PageType::Guild, 0);
    WaitForAnswer();
    const Object& ground = *World::SceneRoot().FindBelow("heroContainer");
    WaitFor([&ground] { return ground.Children().size() == 3; }); // the statue, Ann, and the player
    // Returns a Ref, which turns false once its object is destroyed. That is how the test tells a
    // kept figure from a replaced one.
    const auto find = [&ground]() -> Ref<Object> {
        for (Object* child : ground.Children())
            if (Object* name = child->FindBelow("GuildFigureName"); name && name->Get<Label>()->text == "Ann")
                return child;
        return nullptr;
    };
    const Ref<Object> figure = find();
    ASSERT_TRUE(figure);
    const Vec2 start = figure->LocalPosition();
    // She must walk about by herself, more than half a unit from where she was first seen.
    WaitFor([&] { return Distance(figure->LocalPosition(), start) > 0.5f; });
    Wait(API::RefreshGuildCache());
    EXPECT_TRUE(figure) << "who looks the same stays";

    ChatMessageData line;
    line.nickname = "Ann";
    line.message = "Hello";
    ChatManager::instance().OnMessageReceived.Raise(line);
    const Object& bubble = *figure->GetBelow<Ef_Talk>()->object;
    EXPECT_TRUE(bubble.ActiveSelf());
    PageManager::GoTo(PageType::Shop, 0);
    // Real seconds spent on another page, long enough for the bubble to be over by the time he
    // returns.
    const double end = Time::RealNow() + 3;
    WaitFor([end] { return Time::RealNow() > end; });
    PageManager::GoTo(PageType::Guild, 0);
    Loop::Step();
    EXPECT_FALSE(bubble.ActiveSelf()) << "she says it again when the player comes back";

    // Newer tables have dropped what a member wears, and then her hero. The others must still be seen.
    look(R"({"hero": 102, "sk": 99999, "mw": 99999, "sw": 99999})");
    // The look has changed, so the old figure is gone and a new one stands in its place, still
    // three in all, though the worn items are unknown.
    EXPECT_FALSE(figure);
    EXPECT_TRUE(find());
    EXPECT_EQ(ground.Children().size(), 3U);
    look(R"({"hero": 199, "lv": 7})");
    // Without a known hero there is nothing to draw, so the statue and the player remain. The
    // member list must still show her with her level.
    EXPECT_FALSE(find());
    EXPECT_EQ(ground.Children().size(), 2U);
    Open(Popup_GuildWon);
    WaitForAnswer();
    const auto& rows = In(Popup_GuildWon, "list").FindBelow("content")->Children();
    EXPECT_TRUE(std::ranges::any_of(rows, [](Object* row) {
        return row->FindBelow("tNickname")->Get<Label>()->text == "Ann" &&
               row->FindBelow("tLevel")->Get<Label>()->text == MainUiHelper::GetLvString(7, 70);
    }));
}

} // namespace
