// A player in his guild, through the game's own calls.
#include "core/events/event_manager.h"
#include "engine/storage/database.h"
#include "rules/guild/guild_rules.h"
#include "rules/save/server_data.h"
#include "session/api/guild_actions.h"
#include "session/api/guilds.h"
#include "session/api/shop_actions.h"
#include "session/clock/server_manager.h"
#include "session/session_fixture.h"

namespace {

// A signed-in player with a full purse calls the game's guild functions against the real service.
// Tests compare three things: the answer of a call, what GuildCache holds afterwards, and how
// often the listener heard that the guild changed. To set up what the game can't do itself, they
// write to the service's database.
class GuildCallsTest : public SessionTest
{
protected:
    // The player has had an account since yesterday, and is rich.
    GuildCallsTest()
    {
        // EXPECT, because the ASSERT macros can't be used in a constructor.
        EXPECT_TRUE(Wait(SignIn::Login(Account::AccountType::Google)));
        EXPECT_TRUE(Wait(SignIn::GetUserInfo()) && Wait(SignIn::SetNickname()) && LoadSave());
        ServerData save = ServerData::Current();
        for (const RewardType type : {RewardType::Dia, RewardType::GuildShopCoin})
            save.CostData.SetReward({.t = type, .c = 1'000'000});
        // No WHERE is needed, since this player's save is the only one.
        Database(folder / "service.db").Do("UPDATE save SET data = ?", Json::Write(save));
        // This moves the service's clock only; the game's own stays a day behind until a call
        // corrects it.
        Set(R"({"days":1})");
        EXPECT_TRUE(Wait(API::RefreshOrvaneUserData()));
        EventManager::Add_Event(UEventType::GuildChanged, &listener, &Listener::OnChanged);
    }
    ~GuildCallsTest() override
    {
        // The manager was given the address of listener, which ends with this fixture.
        EventManager::Remove_Event(UEventType::GuildChanged, &listener, &Listener::OnChanged);
    }

    struct Listener
    {
        int changes = 0;
        void OnChanged() { ++changes; }
    } listener;
};

TEST_F(GuildCallsTest, KeepsTheGuildAsTheServiceHasIt)
{
    // Not knowing differs from being outside: only an answer from the service makes IsOutside
    // true.
    EXPECT_FALSE(GuildCache::IsOutside()) << "nobody knows yet";
    EXPECT_EQ(Wait(API::RefreshGuildCache()), nullptr);
    EXPECT_TRUE(GuildCache::IsOutside());
    listener.changes = 0;
    EXPECT_FALSE(Wait(API::UpdateMyGuildActivity()));
    EXPECT_EQ(Wait(API::CreateGuild("<Oaks>")).etc, 412);
    ASSERT_TRUE(Wait(API::CreateGuild("Oaks")).success);
    // He is already in a guild, which gives another code than the name refused above.
    EXPECT_EQ(Wait(API::CreateGuild("Elms")).etc, 403);
    // Of the three attempts only the one that founded the guild is announced.
    EXPECT_EQ(listener.changes, 1);
    const GuildInfo* guild = GuildCache::Get();
    ASSERT_TRUE(guild);
    EXPECT_EQ(guild->masterInDate, Orvane::Account->Indate);
    EXPECT_FALSE(guild->myMemberInDate.empty());
    // Unlike the search for chat users, this one ignores case.
    EXPECT_EQ(Wait(API::GetGuildInfoByName("oaks"))->inDate, guild->inDate);
    EXPECT_EQ(Wait(API::GetGuildList())->guilds.size(), 1u);
    EXPECT_EQ(Wait(API::GetGuildMemberList(guild->inDate))->at(0).position, "master");
    EXPECT_TRUE(Wait(API::GetApplyList())->empty());
    EXPECT_EQ(Wait(API::JoinGuild(guild->inDate)).etc, 412);

    EXPECT_TRUE(Wait(API::DoTimer(TimerType::GuildDailyCheck)).success);
    EXPECT_TRUE(Wait(API::GuildDonate(10)).success);
    // The daily check and the donation of 10 count together.
    EXPECT_EQ(GuildCache::Get()->totalContribution, 1010);
    EXPECT_TRUE(Wait(API::UpdateMyGuildActivity()));
    EXPECT_EQ(GuildCache::GetMemberActivity(Orvane::Account->Nickname)->att, 1);
    EXPECT_EQ(Wait(API::GachaGuildStatue(1))->size(), 1u);
    EXPECT_EQ(GuildCache::Get()->totalGoods3, 700);
    // One statue was paid for and left 700; five more are refused.
    EXPECT_FALSE(Wait(API::GachaGuildStatue(5)));
    EXPECT_TRUE(Wait(API::ExpandMaxMember(10)).success);
    EXPECT_EQ(GuildCache::Get()->maxMemberCount, 20);
    EXPECT_TRUE(Wait(API::UpdateCountryCode(GuildRules::GetCountryCodeFromLanguage(SystemLanguage::Korean))).success);
    EXPECT_EQ(GuildCache::Get()->countryCode, "KR");
    const auto ranks = Wait(API::GetGuildRank(RankType::Guild, 10, 100)); // beyond the last guild: his own is added
    ASSERT_EQ(ranks->size(), 1u);
    EXPECT_EQ(ranks->at(0).rank, "1");
    EXPECT_TRUE(Wait(API::GetGuildRank(RankType::GuildDungeon, 0, 50))->empty());

    // A gift is a post whose title is the sender and whose content names the box.
    Database(folder / "service.db")
        .Do("INSERT INTO post (user, kind, title, content, reward) SELECT id, 1, 'Bo', 'GuildBox_2', 3002 FROM account "
            "WHERE nickname = ?",
            Orvane::Account->Nickname);
    const std::vector<GuildBoxMeta> gifts = *Wait(API::GetUnclaimedGuildBoxes());
    ASSERT_EQ(gifts.size(), 1u);
    EXPECT_EQ(gifts[0].sender, "Bo");
    EXPECT_EQ(Wait(API::ClaimGuildBox(gifts[0]))->at(0).t, RewardType::Dia);
    // The same gift can't be claimed twice, even with the entry still in hand.
    EXPECT_FALSE(Wait(API::ClaimGuildBox(gifts[0])));

    // Without an answer he is still in it.
    intercept = [](const HttpRequest&) { return HttpReply{.status = 502}; };
    // A failed refresh returns the guild known so far. Were it taken for "no guild", a short
    // outage would throw the player out.
    EXPECT_TRUE(Wait(API::RefreshGuildCache()));
    EXPECT_FALSE(Wait(API::LeaveGuild()).success);
    EXPECT_TRUE(GuildCache::Get());
    intercept = {};
    EXPECT_TRUE(Wait(API::LeaveGuild()).success);
    EXPECT_FALSE(GuildCache::Get());
    // The founding and the leaving; neither the calls between them nor the failed attempt to leave
    // were announced.
    EXPECT_EQ(listener.changes, 2);
    EXPECT_EQ(CostData::info().GetTimerCount(TimerType::GuildLeaveCooldown, ServerClock::Now()), 1);
}

// A purchase takes two steps, the guild's consent and the payment. The test loses the second,
// restarts the service and tries again: the good must still be his, for one price.
TEST_F(GuildCallsTest, PaysOnceWhateverGetsLost)
{
    const auto coins = [] { return CostData::info().GetReward(RewardType::GuildShopCoin); };
    ASSERT_TRUE(Wait(API::CreateGuild("Oaks")).success);
    const DateTime now = ServerClock::Now().AddDays(1); // of the service
    // The goods depend on the guild and the day, so the price is looked up with the same two
    // values that the purchase uses.
    const GuildShopProduct good = GuildShop::GetGuildShopProducts(GuildCache::Get()->inDate, now)[0];

    // The guild has agreed, and then the service is gone.
    intercept = [](const HttpRequest& request) {
        // Only the payment fails; an empty optional lets other requests through to the service.
        return request.path == "/user/buyguildshop" ? std::optional(HttpReply{.status = 502}) : std::nullopt;
    };
    EXPECT_FALSE(Wait(API::BuyGuildShop(0, now)).success);
    intercept = {};
    service.reset();
    Connect();
    EXPECT_TRUE(Wait(API::BuyGuildShop(0, now)).success);
    EXPECT_EQ(coins(), 1'000'000 - good.GetPrice());
    // This time it was paid for, so the same good is refused for the rest of the day.
    EXPECT_FALSE(Wait(API::BuyGuildShop(0, now)).success);
    // The game's clock still shows yesterday. The refusal also corrects that clock, as the next
    // check shows.
    EXPECT_EQ(Wait(API::BuyGuildShop(1, ServerClock::Now())).errorName, API::kGuildShopDayOver);
    EXPECT_GT(ServerManager::GetServerTime(), now) << "the game has set its clock";
    // Neither refusal has cost anything.
    EXPECT_EQ(coins(), 1'000'000 - good.GetPrice());
}

// It was read while he was still in it, and comes after he has left.
TEST_F(GuildCallsTest, ALateAnswerDoesNotBringBackHisGuild)
{
    ASSERT_TRUE(Wait(API::CreateGuild("Oaks")).success);
    // The answer is held back until arrival.Complete(), so he has left by the time it is read.
    const Task<GuildInfo*> reading = BeginLate("/account/guild", API::RefreshGuildCache);
    EXPECT_TRUE(Wait(API::LeaveGuild()).success);
    arrival.Complete();
    EXPECT_FALSE(Wait(reading));
}

TEST_F(GuildCallsTest, WhoWasExpelledLearnsItFromHisNextClaim)
{
    ASSERT_TRUE(Wait(API::CreateGuild("Oaks")).success);
    // The game isn't told, so its cache keeps the guild until a call is refused for this reason.
    Database(folder / "service.db").Do("DELETE FROM guild_member");
    EXPECT_EQ(Wait(API::GetGuildQuestScoreReward(0)).errorName, "NotGuildMember");
    EXPECT_FALSE(GuildCache::Get());
}

} // namespace
