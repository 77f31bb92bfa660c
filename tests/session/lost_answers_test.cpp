// Whatever costs or brings something is paid once and shown once, also when the first answers to it are lost.
#include "engine/storage/database.h"
#include "rules/abilities/ability_grid.h"
#include "rules/maps/map_helper.h"
#include "rules/quests/acts.h"
#include "rules/save/game_result.h"
#include "rules/save/server_data.h"
#include "session/api/battle_actions.h"
#include "session/api/event_actions.h"
#include "session/api/growth_actions.h"
#include "session/api/guild_actions.h"
#include "session/api/guilds.h"
#include "session/api/posts.h"
#include "session/api/shop_actions.h"
#include "session/api/weekly_rank.h"
#include "session/friends/friend_calls.h"
#include "session/session_fixture.h"

namespace {

using enum RewardType;

constexpr int kWon = 21, kArenaOpens = 13; // stages

// The service carries out what it is asked; the hook in change then spoils the reply on its way
// back, so the player sees a failure though the service has paid. The constructor signs in, writes
// a rich save straight into the service's database and fetches it again. Tests lose an answer,
// repeat the wish or do something else, and compare updateCount and the replies recorded in said.
class LostAnswers : public SessionTest
{
protected:
    // The player has had an account since yesterday, two friends, and something of everything.
    LostAnswers()
    {
        length = 0.1f; // the game pauses before it asks again
        EXPECT_TRUE(Wait(SignIn::Login(Account::AccountType::Google)));
        EXPECT_TRUE(Wait(SignIn::GetUserInfo()) && Wait(SignIn::SetNickname()) && LoadSave());
        // The service moves a day ahead, which now already allows for, and gets a mail with the id
        // that ClaimOrvaneGameMail asks for.
        Set(R"({"days":1,"mails":[{"Id":"all","Title":"Str_Okay","Items":[{"Id":"2/5","Count":1}]}]})");
        ServerData save = ServerData::Current();
        save.Check(now);
        Enrich(save);
        file.Do("UPDATE save SET data = ?", Json::Write(save));
        // There are two friends because ann is served by the single calls, and the calls for all
        // friends must still find bob left over.
        for (const char* other : {"ann", "bob"}) {
            file.Do("INSERT INTO account (id, kind, identity, nickname, created) VALUES (?1, 1, ?1, ?1, ?1)", other);
            file.Do("INSERT INTO save (user, data) VALUES (?, ?)", other, Json::Write(save)); // he has won, too
            file.Do("INSERT INTO friend VALUES (?1, ?2, 1), (?2, ?1, 1)", Orvane::UserId(), other);
            file.Do("INSERT INTO friend_gift (sender, receiver, day, time, dia, total) VALUES (?, ?, ?, ?, 2, 2)",
                    other, Orvane::UserId(), now.Ticks() / TimeSpan::kDay, now.Ticks());
        }
        // The edits above went past the client, which still holds the save it loaded at sign-in.
        EXPECT_TRUE(Wait(API::RefreshOrvaneUserData()));
        Account::SaveAccountType(Account::AccountType::Guest); // guests send no weekly score in between
    }
    ~LostAnswers() override { length = 0; }

    void Enrich(ServerData& save)
    {
        for (const RewardType type :
             {Dia, Gold, Ticket, Sotang, Apple, GuildShopCoin, WeeklyRankCoin, ItemCubeRandom, ItemCubeSelect,
              KelmirCubeRandom, KelmirCubeSelect, Kelmir_LvUp, InviteFriend, HeroUnitKeyA, ItemKeyA})
            save.CostData.SetReward({.t = type, .c = 1'000'000});
        save.HeroData.exp = 100'000;
        save.HeroData.GetHero(UnitType::Hero_101)->c = 100;
        save.UnitData.GetUnit(UnitType{201})->c = 100;
        // Indexes 0 to 11 hold Divine axes and 12 to 20 Normal ones: the long test rerolls
        // items[0], sells items[1] and merges items[12] to items[14].
        for (int i = 0; i < 12; ++i)
            items.push_back(save.ItemData.AddItem(ItemType::Axe, ItemGrade::Divine, 1).id);
        for (int i = 0; i < 9; ++i)
            items.push_back(save.ItemData.AddItem(ItemType::Axe, ItemGrade::Normal, 1).id);
        for (int i = 0; i < 3; ++i)
            parts.push_back(save.KelmirData.AddKelmir(KelmirType{101}, KelmirGrade{4}, 1).id);
        save.ItemData.AddItemScroll(ItemSort::MainWeapon, 1'000'000);
        save.PostData.AddPrivatePost({.postType = PostType::InApp, .shopID = ShopID::PiggyBank_1, .inDate = "InApp_1"});
        GameResult won;
        won.clear = true;
        won.wave = 20;
        for (const int map : {kArenaOpens, kWon, MapHelper::GetMapID(MapType::Strategy)}) {
            won.mapID = map;
            save.MapData.PlayMap(won);
        }
        save.UnitData.v2 = false;
        QuestData& quests = save.QuestData;
        quests.p = 50;
        quests.daily.GetElement(QuestType{102}).c = quests.weekly.GetElement(QuestType{201}).c = 1000;
        quests.seasonPass_26_10.p.score = 1600;
        std::fill_n(quests.bingo_26_10.l_b.begin(), 3 * Quests::Bingo::kWidth, 1);
        quests.bingo_26_10.ticket = quests.bingo_26_10.seed = quests.board_26_10.d = 100;
        quests.board_26_10.s = 30;
        quests.l_m.push_back({Act::KillBossWithRobots, 1000});
    }
    // Set moves the service a day ahead only in the constructor's body, after this member is
    // initialised, so the day is added by hand.
    const DateTime now = ServerClock::Now().AddDays(1); // of the service
    Database file{folder / "service.db"};
    std::vector<int64_t> items, parts;

    // Loses the answers to all actions from now on, but keeps them for the test.
    void Lose(bool isBroken)
    {
        // Paths outside /user/ pass untouched and unrecorded. With isBroken false the replies go
        // through and are merely noted. said is not cleared here, so replies from before and after
        // a change of mode can be compared.
        change = [this, isBroken](HttpReply& reply, const std::string& path) {
            if (!path.starts_with("/user/") || path == "/user/syncbackndprofile") // sent after a new name
                return;
            // Kept before the reply is overwritten, so said holds what the service answered even
            // when the player gets a 502.
            said.push_back({path, reply.body});
            if (isBroken)
                reply = {.status = 502};
        };
    }
    std::vector<std::pair<std::string, std::string>> said;

    std::string ResultOf(const std::string& action) // of the last answer to it
    {
        std::string last;
        for (const auto& [path, body] : said)
            last = path == action ? body : last;
        Shared::RemoteResponse<Shared::GameActionResult> reply;
        EXPECT_EQ(Json::Read(last, reply), JsonRead::Done);
        // A refusal has no Result, so its code stands in; two answers are equal if they carry the
        // same result or the same refusal.
        return reply.Result ? reply.Result->Result : reply.Code.ToString();
    }

    // Friend calls answer with their own reply type; this reduces it to success and error name so
    // that they fit in the table of calls below.
    template <class T>
    static Task<ApiCallBack> Of(Task<FriendReply<T>> call)
    {
        const FriendReply<T> reply = co_await call;
        co_return ApiCallBack{.success = reply.result.has_value(), .errorName = reply.error.ToString()};
    }
};

TEST_F(LostAnswers, ArePaidOnceAndShownWhenAskedAgain)
{
    const AbilityGrid grid(ServerData::Current().HeroData.seed);
    // The field after the start. Its kind follows from the seed in the save, so the call works it
    // out with the grid rather than naming one.
    constexpr int kNext = AbilityGrid::kStart + 1;
    const int64_t axe = items[0], part = parts[0];
    // The order matters, as calls build on the state left by those before: an ad is issued before
    // its reroll, a sort is levelled before it is rolled back, and the guild is created before
    // anything is done in it.
    const std::function<Task<ApiCallBack>()> calls[] = {
        // Battles
        [] { return API::GameStart(kFirstStage); },
        [] { return API::Sotang(kWon); },
        [] { return API::GetNormalMapReward(kWon); },
        [] { return API::GetStrategyMapReward(0); },
        [] { return API::UpdateArenaScore(-1); },
        // What grows
        [] { return API::LvUpHero(UnitType::Hero_101); },
        [] { return API::LvUpUnit(UnitType{201}); },
        [] { return API::ResetAllUnitLv(); },
        [&] {
            return API::LearnAbility({{kNext, static_cast<int>(grid.KindOf(kNext))}});
        },
        [] { return API::ResetAbility(); },
        [&] { return API::RerollItem(axe); },
        [&] { return API::IssueRerollItemAD(axe); },
        [&] { return API::RerollItemAD(axe); },
        [] { return API::LvUpSort(ItemSort::MainWeapon, 5); },
        [] { return API::RollBackSort(ItemSort::MainWeapon); },
        [&] { return API::SellItem({items[1]}); },
        [&] {
            return API::MergeItem({items[12], items[13], items[14]});
        },
        [] { return API::MergeAll(ItemGrade::Common); },
        [&] { return API::RerollKelmir(part); },
        [&] { return API::IssueRerollKelmirAD(part); },
        [&] { return API::RerollKelmirAD(part); },
        [&] { return API::LvUpKelmir(part); },
        [&] { return API::LvAccountUpKelmir(part, 1); },
        [&] { return API::SellKelmir({parts[1]}); },
        [] { return API::DrawKelmir(5, false); },
        // The shop
        [] { return API::ShopAD(ShopID{2000}, TimerType::AD_Dia); },
        [] { return API::BuyTicket(ShopID{2201}); },
        [] { return API::OpenBox_HeroUnit(ShopID::Box_HeroUnit, Dia, false, 5); },
        [] { return API::OpenBox_Item(ShopID{110}, Gold, false, 5); },
        [] { return API::ResetDailyShop(false); },
        [] { return API::BuyDailyShop(0, CostData::info().dailyShop.i); },
        [] { return API::WeeklyRankShopBuy(1, {}); },
        [] {
            const JsonObject purchase{{"shopId", ShopID::Shop_Dia_1}, {"purchaseId", "a"}};
            return API::TryRunOrvaneGameAction("buyproduct", purchase);
        },
        [] { return API::FirstBuyPackage(); },
        [] { return API::ChangeNickname("Newman"); },
        // Quests and events
        [] { return API::GetQuestElementReward(QuestSort::Daily, QuestType{102}); },
        [] { return API::GetQuestAllReward(QuestSort::Weekly); },
        [] { return API::QuestAD(QuestSort::BingoMission, QuestType{606}, TimerType::BingoMission); },
        [] { return API::Attend(0); },
        [] { return API::GetPassReward(PassSort::Normal, PassKind::Season, 201, {}); },
        [] { return API::GetAllPassReward(PassKind::Season, 1600, {}); },
        [] { return API::GetSeasonPassExtraBox(); },
        [] { return API::BuySeasonPassScore(PassKind::Event, 0); },
        [] { return API::ResetBingo(1); },
        [] { return API::DrawBingo(1); },
        [] { return API::BuyBingoTicket(1); },
        [] { return API::BingoShopExchange(17); },
        [] { return API::RollDice(2); },
        [] { return API::GetBoardStackReward(0, {}); },
        [] { return API::BuyBoardTicket(1); },
        [] { return API::GetEvent2Reward(0); },
        [] { return API::GetEventApologyReward(0, {}); },
        // Friends and mail
        [] { return Of(API::SendFriendGift("ann")); },
        [] { return Of(API::SendAllFriendGifts()); },
        [] { return Of(API::ClaimFriendGift("ann")); },
        [] { return Of(API::ClaimAllFriendGifts()); },
        [] { return API::InviteCode("ann"); },
        [] { return API::GetInviteReward(0, {}); },
        [] { return API::ReceivePrivatePost("InApp_1", {}); },
        [] { return API::ClaimOrvaneGameMail("all", {}); },
        // The guild
        [] { return API::CreateGuild("Oaks"); },
        [] { return API::DoTimer(TimerType::GuildDailyCheck); },
        [] { return API::GuildDonate(10); },
        [&] {
            // The call runs twice, once lost and once repeated; setting the points to a fixed 100
            // gives the same guild both times and leaves the save's updateCount alone.
            file.Do("UPDATE guild SET points = 100");
            return API::GetGuildQuestScoreReward(0);
        },
        [] { return API::ExpandMaxMember(10); },
        [&] { return API::BuyGuildShop(0, now); },
    };
    for (const auto& call : calls) {
        // Taken before the first call, so that the paid action and its repeat together may add
        // exactly one.
        const int64_t count = ServerData::Current().updateCount;
        said.clear();
        Lose(true);
        EXPECT_FALSE(Wait(call()).success);
        ASSERT_FALSE(said.empty()) << "after " << passed.back();
        // The first path heard is taken for the action; further entries may come from the client
        // asking after the lost answer.
        const std::string action = said.front().first, result = ResultOf(action);
        Lose(false);
        const ApiCallBack again = Wait(call());
        EXPECT_TRUE(again.success) << action << " " << again.errorName;
        EXPECT_EQ(ServerData::Current().updateCount, count + 1) << action;
        // Whatever answer the repeat got on this path must carry the result of the first, so a
        // random draw is not made anew.
        EXPECT_EQ(ResultOf(action), result) << action;
    }
}

// The lobby sends actions of its own, and one of them has to ask for the lost answer while he taps again.
TEST_F(LostAnswers, GoToWhoAsksAgainMeanwhile)
{
    const int64_t count = ServerData::Current().updateCount;
    int shownElsewhere = 0;
    Subscription late = CloudManager::AnsweredLate.Add([&](const auto&...) { ++shownElsewhere; });
    Lose(true);
    EXPECT_FALSE(Wait(API::BuyTicket(ShopID{2201})).success);
    change = nullptr;
    // Declarators are initialised from left to right, so ChangeCountry is under way before the
    // purchase is repeated, and neither is awaited in between.
    const Task<ApiCallBack> other = API::ChangeCountry(SystemLanguage::Korean), again = API::BuyTicket(ShopID{2201});
    EXPECT_EQ(Wait(again).listRewards.size(), 1u);
    EXPECT_TRUE(Wait(other).success);
    // One update for the ticket and one for the country; a second purchase would make it three.
    EXPECT_EQ(ServerData::Current().updateCount, count + 2) << "he has paid twice";
    EXPECT_EQ(shownElsewhere, 0);
    late.Stop();
}

// Many players end the game when their connection breaks, and somebody else may play before they are back.
TEST_F(LostAnswers, AreHeardAtTheNextSignIn)
{
    Lose(true);
    EXPECT_FALSE(Wait(API::BuyTicket(ShopID{2201})).success);
    change = nullptr;
    ASSERT_TRUE(SignIn());
    EXPECT_TRUE(Wait(API::ChangeCountry(SystemLanguage::Korean)).success);

    Lose(false);
    ASSERT_TRUE(Wait(SignIn::Login(Account::AccountType::Google)) && Wait(SignIn::GetUserInfo()) && LoadSave());
    // said still holds the reply to buyticket from before, as Lose does not clear it. Signing in
    // again must fetch that answer by itself, through getanswer, with no second tap.
    EXPECT_EQ(ResultOf("/user/getanswer"), ResultOf("/user/buyticket"));
}

TEST_F(LostAnswers, ThatComeWhenHeIsBackAtTheTitleAreHeardToo)
{
    Lose(false);
    // The init capture copies the recording hook before change is assigned, so the reply is still
    // noted. It arrives whole, but the account is replaced before the client can use it, which is
    // why the purchase counts as failed.
    change = [keep = change](HttpReply& reply, const std::string& path) {
        keep(reply, path);
        Orvane::Account.emplace(); // nobody is known there yet
    };
    EXPECT_FALSE(Wait(API::BuyTicket(ShopID{2201})).success);
    Lose(false);
    ASSERT_TRUE(LoadSave());
    EXPECT_EQ(ResultOf("/user/getanswer"), ResultOf("/user/buyticket"));
}

// The player only hears that it failed, and may choose another reward the next time.
TEST_F(LostAnswers, WhoChoosesAnewHasStillBoughtOnce)
{
    constexpr int kGood = 13, kPrice = 30; // a part of his choice
    const auto buy = [](int part) {
        return Wait(API::WeeklyRankShopBuy(kGood, {{.t = RewardType::Kelmir, .id = part, .e = 3, .c = 1}}));
    };
    const int64_t coins = CostData::info().GetReward(WeeklyRankCoin);
    Lose(true);
    EXPECT_FALSE(buy(101).success);
    change = nullptr;
    // The second wish names part 102, yet it is answered with the purchase already made: part 101,
    // and 30 coins gone rather than 60.
    const ApiCallBack again = buy(102);
    ASSERT_EQ(again.listRewards.size(), 1u);
    EXPECT_EQ(again.listRewards[0].id, 101) << "it was his already";
    EXPECT_EQ(CostData::info().GetReward(WeeklyRankCoin), coins - kPrice);
}

TEST_F(LostAnswers, OfWhichTheServiceCannotTellKeepNobodyFromTheRest)
{
    Shared::RemoteResponse<> refusal;
    refusal.Code = Shared::OVErrors::InvalidRequest;
    // Four ways to get no usable answer: a path not found, a failure, a body that is not JSON, and
    // a proper refusal. None may block later actions for good.
    for (const HttpReply& answer :
         {HttpReply{.status = 404}, {.status = 500}, {.body = "<html>"}, {.body = Json::Write(refusal)}}) {
        Lose(true);
        EXPECT_FALSE(Wait(API::BuyTicket(ShopID{2201})).success);
        change = [&answer](HttpReply& reply, const std::string& path) {
            if (path == "/user/getanswer")
                reply = answer;
        };
        Wait(API::ChangeCountry(SystemLanguage::Korean)); // may only bring the newer save
        EXPECT_TRUE(Wait(API::ChangeCountry(SystemLanguage::Korean)).success) << answer.status << answer.body;
    }
}

// The name belongs to the account, and places and a collection to the guild: no save tells of them.
TEST_F(LostAnswers, OutsideTheSaveAreNotLostEither)
{
    // Unlike Lose, this takes the prefix of the calls to spoil, as those on the guild's collection
    // go to /account/, and it spares no path under that prefix.
    const auto lose = [this](std::string_view calls) {
        change = [calls](HttpReply& reply, const std::string& path) {
            if (path.starts_with(calls))
                reply = {.status = 502};
        };
    };
    const auto goOn = [this] {
        change = nullptr;
        EXPECT_TRUE(Wait(API::ChangeCountry(SystemLanguage::Korean)).success);
    };
    lose("/user/");
    EXPECT_FALSE(Wait(API::ChangeNickname("Newman")).success);
    EXPECT_EQ(Orvane::Nickname(), "Newman");
    goOn();
    lose("/user/");
    EXPECT_FALSE(Wait(API::CreateGuild("Oaks")).success);
    // CreateGuild is not repeated, and replies under /user/ are still being lost, so the guild
    // must become known by another path.
    WaitUntil([] { return GuildCache::Get(); });
    goOn();
    lose("/user/");
    EXPECT_FALSE(Wait(API::ExpandMaxMember(10)).success);
    WaitUntil([] { return GuildCache::Get()->maxMemberCount == 20; });
    goOn();

    constexpr int kStatue = 1001;
    const auto getStatue = [] { return GuildCache::Get()->statueData->GetList(GuildCollectionSort::Statue).front(); };
    // Level 1 with a count of 100, and 3000 runes: enough for two level-ups and two draws of five
    // at 1500 each. The client sees this after RefreshGuildCache.
    file.Do(R"(UPDATE guild SET runes = 3000, collection = '{"s":[{"t":1001,"l":1,"c":100}]}')");
    ASSERT_TRUE(Wait(API::RefreshGuildCache()));
    lose("/account/");
    EXPECT_FALSE(Wait(API::LvUpGuildCollection(GuildCollectionSort::Statue, kStatue)).success);
    EXPECT_FALSE(Wait(API::GachaGuildStatue(5)));
    change = nullptr;
    // The service had already raised the statue to 2, so the repeat must report 2 and not go on to
    // 3.
    EXPECT_TRUE(Wait(API::LvUpGuildCollection(GuildCollectionSort::Statue, kStatue)).success);
    EXPECT_EQ(getStatue().l, 2);
    const auto drawn = Wait(API::GachaGuildStatue(5));
    EXPECT_EQ(drawn ? drawn->size() : 0, 5u);
    EXPECT_EQ(GuildCache::Get()->totalGoods3, 1500);
    // Once an answer has arrived, the same call is a new wish: level 3 here, and the next draw
    // takes the remaining 1500.
    EXPECT_TRUE(Wait(API::LvUpGuildCollection(GuildCollectionSort::Statue, kStatue)).success);
    EXPECT_EQ(getStatue().l, 3);
    EXPECT_TRUE(Wait(API::GachaGuildStatue(5)));
    EXPECT_EQ(GuildCache::Get()->totalGoods3, 0) << "a new wish";
}

// "That did not work" would be wrong of a gift that was sent.
TEST_F(LostAnswers, OfFriendsAreNoRefusals)
{
    using namespace Shared;
    Lose(true);
    EXPECT_EQ(Wait(API::SendFriendGift("ann")).error, OVErrors::NetworkError);
    EXPECT_EQ(Wait(API::SendFriendRequest("ann")).error, OVErrors::NetworkError);
    change = nullptr;
    // Asking again yields the success of the lost gift; the call after that counts as a new gift
    // and is refused.
    EXPECT_TRUE(Wait(API::SendFriendGift("ann")).result);
    EXPECT_EQ(Wait(API::SendFriendGift("ann")).error, OVErrors::FriendGiftAlreadySent);
    EXPECT_EQ(Wait(API::SendFriendRequest("ann")).error, OVErrors::FriendAlreadyExists);
}

} // namespace
