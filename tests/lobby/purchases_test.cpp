// Two players share a device, their line breaks, the service and the game are killed, and all that was paid for reaches
// who paid.
#include "core/ads/app_lovin.h"
#include "core/config/remote_config.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/sdk/store_sdk.h"
#include "engine/storage/database.h"
#include "lobby/frame/ask.h"
#include "lobby/friends/friend_home.h"
#include "lobby/growth/rerolls.h"
#include "lobby/items/awakening_panel.h"
#include "lobby/items/popup_item_info.h"
#include "lobby/modes/battle_entry.h"
#include "lobby/shop/page_shop.h"
#include "rules/charts/chart_manager.h"
#include "rules/items/item_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/maps/map_locks.h"
#include "rules/save/server_data.h"
#include "rules/shared/published_tables.h"
#include "rules/shop/shop_rules.h"
#include "session/api/battle_actions.h"
#include "session/api/event_actions.h"
#include "session/api/growth_actions.h"
#include "session/api/shop_actions.h"
#include "session/clock/server_manager.h"
#include "session/cloud/chart_content.h"
#include "session/session_fixture.h"

#include <map>
#include <random>

namespace {

using AccountType = Account::AccountType;

constexpr UnitType kLegends[] = {UnitType{106}, UnitType{107}}; // heroes

// An order is counted by user, product and `etc`, so the same pack bought by both players, or for
// two heroes, stays apart.
class Till : public LocalStore // counts what it takes money for
{
public:
    Task<std::optional<StorePurchase>> Buy(std::string product, std::string note) override
    {
        // The key is built before the co_await. `product` is moved from in the next line, and by
        // the time the money is paid another player may be signed in or `etc` may belong to the
        // next purchase.
        const std::tuple order{Orvane::Account->UserId, product, etc};
        const std::optional<StorePurchase> paid = co_await LocalStore::Buy(std::move(product), std::move(note));
        // Adds 1 when the store returned a purchase and 0 when it didn't. A refused purchase
        // leaves an entry of 0, which CheckGoods reads like no entry at all.
        sold[order] += paid.has_value();
        co_return paid;
    }

    // The key is user id, store product name and `etc`; CheckGoods has to spell the product in the
    // same way, as "shop_" and the number of the ShopID.
    std::map<std::tuple<std::string, std::string, int>, int> sold;
    // 106 or 107 for a hero's pack and 0 for the other products. Buy sets it before BuyInApp
    // starts, as Till::Buy reads it at its first line.
    int etc = 0; // what the player chooses with the next purchase
};

// The tests break the line with two hooks of the fixture. `intercept` answers in place of the
// service, so the action is never done; `change` replaces the answer of a service that has done
// it. Both stay in force until they are set to {}.
class Purchases : public SessionTest
{
protected:
    static void SetUpTestSuite() {} // this program has registered all types already

    Purchases()
    {
        length = 0.02f;
        // Sdk::store takes the ownership, and `till` is a plain pointer into it. It is good until
        // the destructor puts another store there.
        auto own = std::make_unique<Till>();
        till = own.get();
        Sdk::store = std::move(own);
        RemoteConfig::SetSource(CloudManager::RemoteConfig);
        ChartContent_Orvane::Use();
    }
    ~Purchases() override
    {
        length = 0;
        // Sdk::store is static and outlives the fixture, so a plain LocalStore takes the place of
        // the Till. `till` must not be used after this line.
        Sdk::store = std::make_unique<LocalStore>();
    }

    // Signs in, and delivers open purchases as the lobby does.
    void Enter(AccountType type)
    {
        // Each step has to succeed before the next one runs. A failed ASSERT_TRUE returns from
        // Enter alone; the test that called it goes on.
        ASSERT_TRUE(Wait(SignIn::Login(type)));
        ASSERT_TRUE(Wait(SignIn::GetUserInfo()));
        // Only an account without a nickname gets one, so a player who comes back skips this
        // request.
        if (Orvane::Account->Nickname.empty()) {
            ASSERT_TRUE(Wait(SignIn::SetNickname()));
        }
        ASSERT_TRUE(Wait(CloudManager::GetKey()));
        ASSERT_TRUE(Wait(Orvane::GetUserData(ServerClock::Now())));
        // Delivery runs as a task of its own while the loop steps the game. The reward popup is
        // closed before each step, as no finger does it here and a delivery that waits for that
        // could not go on.
        const Task<> arriving = Page_Shop::FinishPurchases();
        while (!arriving.IsDone()) {
            PopUpManager::HidePopup(PopUpState::Popup_AcquiredItem);
            Step();
        }
        // Some tests take the front popup for the question they wait for, so nothing from the
        // arrival may stay open.
        PopUpManager::HideAll();
    }
    void Leave() { EXPECT_TRUE(Wait(SignIn::Logout())); }
    void Lose(std::string_view call) // loses the answers to this call from now on
    {
        // The service has done its work when this runs, and only the game doesn't know it. `call`
        // is a string_view kept by the lambda, so its text must live as long as `change`; the
        // callers pass literals.
        change = [call](HttpReply& reply, const std::string& path) {
            if (path == call)
                reply = {.status = 502};
        };
    }

    // Empties all that CheckGoods compares with the till: rewards, buy counts, mail and the season
    // pass. The player must be signed in, as his id selects the row that is written.
    void BeginAnew() // as a player who has bought nothing yet
    {
        ServerData& save = ServerData::Current();
        save.CostData = {};
        save.CostData.Check();
        save.PostData = {};
        save.QuestData.seasonPass_26_10.p = {};
        // The list starts from nothing, so both heroes are there in the same way for each seed,
        // whatever the seeds before have left.
        save.HeroData.l_h.clear();
        for (const UnitType hero : kLegends)
            save.HeroData.AddHero(hero, 1);
        // The service keeps its own copy of the save. Without this row it would go on with the old
        // goods, and the game's emptied copy would disagree with it.
        Database(folder / "service.db")
            .Do("UPDATE save SET data = ? WHERE user = ?", Json::Write(save), Orvane::Account->UserId);
    }

    // Buys the product if the shop offers it.
    void Buy(ShopID product, int etc = 0)
    {
        const bool isPass = product == ShopID::SeasonPass_1;
        // The shop no longer offers what is owned already. `buying` is then left as it was, and no
        // payment is begun.
        if ((isPass && QuestData::info().seasonPass_26_10.p.isB) ||
            (product == ShopID::NoAds && CostData::info().IsNoAds()))
            return;
        till->etc = etc;
        // The task is kept and not waited for, so that the test can kill the service or the game
        // while the purchase is under way.
        buying = Page_Shop::BuyInApp(product, etc);
    }
    void StepSome(int most)
    {
        // Pick(60) gives 0 to 59 steps. With 0 the purchase is met right where it began, and a
        // purchase that ends sooner stops the loop.
        for (int left = Pick(most); left > 0 && !buying.IsDone(); --left)
            Step();
    }
    // Gives 0 to count - 1, and count must be above 0. The raw output of mt19937 is the same on
    // every platform, which the standard's distributions don't promise, so a seed can be played
    // again anywhere.
    int Pick(int count) { return static_cast<int>(chance() % static_cast<unsigned>(count)); }

    // Compares what the till took from the signed-in player with what his save holds. It belongs
    // after an Enter or another action that has delivered his open purchases.
    void CheckGoods() const
    {
        const auto sold = [&](ShopID product, int etc = 0) {
            const auto found =
                till->sold.find({Orvane::Account->UserId, "shop_" + std::to_string(static_cast<int>(product)), etc});
            return found == till->sold.end() ? 0 : found->second;
        };
        const ServerData& save = ServerData::Current();
        const int packs = sold(ShopID::Shop_Dia_1), noAds = sold(ShopID::NoAds), passes = sold(ShopID::SeasonPass_1);
        // The first pack counts twice: one pack gives 300 * (1 + 1) = 600, and two give 300 * (2 +
        // 1) = 900. Two packs, NoAds and a pass make 900 + 1000 + 100 = 2000. A purchase delivered
        // twice or not at all shows up here.
        EXPECT_EQ(save.CostData.GetReward(RewardType::Dia), 300 * (packs + (packs > 0)) + 1000 * noAds + 100 * passes);
        EXPECT_EQ(save.CostData.GetShopBuyCount(ShopID::NoAds), noAds);
        EXPECT_LE(noAds, 1) << "he paid twice for one thing";
        // This also fails when the pass was paid for twice: `isB` is true then, but passes == 1 is
        // false.
        EXPECT_EQ(save.QuestData.seasonPass_26_10.p.isB, passes == 1);
        // A hero's pack arrives as mail, one post for each payment, and `etc` tells the hero. A
        // post for the wrong hero fails for both: one has a post too many and the other lacks one.
        for (const UnitType hero : kLegends)
            EXPECT_EQ(std::ranges::count_if(save.PostData.privatePosts,
                                            [hero](const PrivatePost& post) {
                                                return post.shopID == ShopID::Hero_Legend_First &&
                                                       post.etc == static_cast<int>(hero);
                                            }),
                      sold(ShopID::Hero_Legend_First, static_cast<int>(hero)));
    }

    Till* till;
    std::mt19937 chance;
    // Buy overwrites the task, so a purchase has to end before the next one begins.
    Task<std::optional<ApiCallBack>> buying;
};

// Each seed is a story of twelve steps: the line may break, a purchase starts, it runs for a
// while, something may happen to the service, the game or the player, and then the purchase ends.
// At last both players sign in once more and get their accounts checked.
TEST_F(Purchases, ReachWhoPaidWhateverHappens)
{
    constexpr int kSeeds = 5, kSteps = 12;
    constexpr AccountType kPlayers[] = {AccountType::Guest, AccountType::Google};
    for (int seed = 0; seed < kSeeds; ++seed) {
        SCOPED_TRACE(seed);
        chance.seed(static_cast<unsigned>(seed));
        // The saves of both players are emptied below, so the payments of the seed before must go
        // as well.
        till->sold.clear();
        // Both are emptied before the first purchase, as the second player may come in during any
        // step.
        for (const AccountType player : kPlayers) {
            Enter(player);
            BeginAnew();
            Leave();
        }
        size_t player = 0;
        Enter(kPlayers[player]);
        for (int step = 0; step < kSteps; ++step) {
            // Breaks about half of the tries, so a purchase that is tried again gets through in
            // the end. The path is compared first, so other requests use up no random numbers.
            const auto breakLine = [this](const std::string& path) {
                return path == "/user/buyproduct" && Pick(2) == 0;
            };
            // One time in four the request is lost before it reaches the service, one time in four
            // the answer is lost, and otherwise the line holds.
            switch (Pick(4)) {
            case 0:
                // The lambda is copied into the hook with [=], as it is called long after this
                // switch, when the block's own `breakLine` may be gone.
                intercept = [=](const HttpRequest& request) {
                    return breakLine(request.path) ? std::optional(HttpReply{.status = 502}) : std::nullopt;
                };
                break;
            case 1:
                change = [=](HttpReply& reply, const std::string& path) {
                    if (breakLine(path))
                        reply = {.status = 502};
                };
                break;
            default:
                break;
            }
            // Picks 3 and 4 both fall to the default, so a hero's pack is bought two times in
            // five.
            switch (Pick(5)) {
            case 0:
                Buy(ShopID::NoAds);
                break;
            case 1:
                Buy(ShopID::SeasonPass_1);
                break;
            case 2:
                Buy(ShopID::Shop_Dia_1);
                break;
            default:
                Buy(ShopID::Hero_Legend_First, static_cast<int>(kLegends[Pick(2)]));
            }
            StepSome(60);
            switch (Pick(5)) {
            case 0: // the service ends in the middle of the purchase
                // Up to nine steps pass before Connect, so the purchase may ask while nobody
                // answers.
                service->Kill();
                StepSome(10);
                Connect();
                break;
            case 1: // the game does
                // The same player signs in again, and FinishPurchases in Enter has to deliver what
                // he had paid for before the game ended.
                Loop::Reset();
                Preferences::Close();
                Enter(kPlayers[player]);
                break;
            case 2: // he signs out, and the other player signs in
                // The line is mended before he leaves, so the other player arrives over a whole
                // one. The first one's purchase may still be open, and it must not reach the
                // second.
                intercept = {};
                change = {};
                Leave();
                player = 1 - player;
                Enter(kPlayers[player]);
                break;
            default:
                break;
            }
            // Whatever has happened, the purchase comes to its end here, so `buying` is free for
            // the next step.
            while (!buying.IsDone())
                Step();
            intercept = {};
            change = {};
        }
        Leave();
        // Enter delivers what is still open for this player, and only then are his goods compared.
        for (const AccountType owner : kPlayers) {
            Enter(owner);
            CheckGoods();
            Leave();
        }
        // Both owners have been here by now, so no payment may be left waiting in the store.
        EXPECT_TRUE(till->OpenPurchases().empty());
        // Stops at the first seed that fails, so the trace names that seed and no later one adds
        // its own failures.
        if (HasFailure())
            break;
    }
}

// The lobby's own actions ask for the lost answer meanwhile, as when a day begins.
TEST_F(Purchases, WhatWasDoneIsNotDoneAgainByWhoWantsToTryAgain)
{
    Enter(AccountType::Guest);
    // In the first round the service opens the box and its answer is lost; in the second the
    // request never reaches it. The game sees the same failure both times.
    for (const bool isDone : {true, false}) {
        const auto lose = [](const std::string& path) { return path == "/user/openboxitem"; };
        if (isDone)
            change = [lose](HttpReply& reply, const std::string& path) {
                if (lose(path))
                    reply = {.status = 502};
            };
        else
            intercept = [lose](const HttpRequest& request) {
                return lose(request.path) ? std::optional(HttpReply{.status = 502}) : std::nullopt;
            };
        ServerData& save = ServerData::Current();
        // Set anew in both rounds, in the game's copy and the service's, so that the box never
        // fails for want of gold.
        save.CostData.SetReward({.t = RewardType::Gold, .c = 100'000});
        Database(folder / "service.db")
            .Do("UPDATE save SET data = ? WHERE user = ?", Json::Write(save), Orvane::Account->UserId);
        const ApiCallBack failed = Wait(API::OpenBox_Item(ShopID::Box_Item, RewardType::Gold, false, 1));
        EXPECT_FALSE(failed.success);
        change = {};
        intercept = {};
        bool isTried = false;
        // The question about trying again is open now, but unanswered. The action passed along may
        // run only if the failed call was not done.
        const Task<> asking = Ask::Again(failed, [&isTried] { isTried = true; });
        // Another action goes through and brings the news of the lost call while the question is
        // still on the screen.
        EXPECT_TRUE(Wait(API::LoginMission()).success);
        // The cast to a reference throws std::bad_cast if something other than the question is in
        // front, and that fails the test.
        dynamic_cast<Popup_Common&>(*PopUpManager::GetFrontPopup()).OnClick_Yes();
        Wait(asking);
        // The box that was opened is not opened again, although he says yes; the one that never
        // was is tried.
        EXPECT_EQ(isTried, !isDone);
    }

    // What he wants was never sent, as another answer was lost before.
    change = [](HttpReply& reply, const std::string&) { reply = {.status = 502}; };
    EXPECT_FALSE(Wait(API::OpenBox_Item(ShopID::Box_Item, RewardType::Gold, false, 1)).success);
    // The answer that is missing belongs to the box and tells nothing about these tickets, so a
    // yes has to run the action.
    const ApiCallBack failed = Wait(API::BuyTicket(ShopID{2201}));
    change = {};
    bool isTried = false;
    const Task<> asking = Ask::Again(failed, [&isTried] { isTried = true; });
    dynamic_cast<Popup_Common&>(*PopUpManager::GetFrontPopup()).OnClick_Yes();
    Wait(asking);
    EXPECT_TRUE(isTried);
}

TEST_F(Purchases, WhoHasPaidForABattleWithHisLastTicketsMayBegin)
{
    Enter(AccountType::Guest);
    Wait(ServerManager::CalculateServerTime()); // the clock runs ahead in tests, and tickets grow by it
    for (const MapType mode : {MapType::Normal, MapType::Multi}) {
        const int map = MapHelper::GetMapID(mode);
        ServerData& save = ServerData::Current();
        MapData::Map& won = save.MapData.l_maps.emplace_back();
        won.id = MapHelper::GetMapID(MapType::Normal, MapLocks::GetOpeningStage(mode));
        won.w = 1;
        // Exactly the price of one battle, so after the start whose answer is lost nothing is left
        // to pay with again.
        save.CostData.SetReward({.t = RewardType::Ticket, .c = MapHelper::GetData(map).Ticket});
        // The ticket timer starts from now, so that time gone by before adds nothing to that
        // count.
        save.CostData.DoTimer(TimerType::Ticket, ServerClock::Now(), 0);
        Database(folder / "service.db")
            .Do("UPDATE save SET data = ? WHERE user = ?", Json::Write(save), Orvane::Account->UserId);
        // The service has taken the tickets and noted the battle, while the game believes that the
        // start has failed.
        change = [](HttpReply& reply, const std::string& path) {
            if (path == "/user/gamestart")
                reply = {.status = 502};
        };
        EXPECT_FALSE(Wait(API::GameStart(map)).success);
        change = {};
        EXPECT_TRUE(Wait(API::GameStart(MapHelper::GetMapID(MapType::Tuto))).success); // which costs nothing
        // The other start has brought the news of the lost one, so the game knows now that the
        // tickets are gone.
        EXPECT_EQ(CostData::info().GetTicket(ServerClock::Now()), 0);
        // He has no tickets left and may still go in, as this battle is paid for; the start below
        // must not ask for them again.
        EXPECT_TRUE(BattleEntry::HasTickets(map)) << map;
        EXPECT_TRUE(Wait(API::GameStart(map)).success);
    }
    // The battle that he has paid for has begun without him, or on his other device.
    const int map = MapHelper::GetMapID(MapType::Multi);
    ServerData& save = ServerData::Current();
    save.CostData.SetReward({.t = RewardType::Ticket, .c = 40});
    Database file(folder / "service.db");
    file.Do("UPDATE save SET data = ? WHERE user = ?", Json::Write(save), Orvane::Account->UserId);
    // Takes the paid battle away behind the game's back, which still shows a price of 0 in the
    // next line. The service then refuses the start, and after the refusal the game shows the real
    // price.
    file.Execute("DELETE FROM match_entry");
    EXPECT_EQ(BattleEntry::GetTicket(map), 0);
    EXPECT_FALSE(Wait(API::GameStart(map)).success) << "he would pay what he wasn't shown";
    EXPECT_GT(BattleEntry::GetTicket(map), 0);
}

// The cube is spent and the weapon used up, and the player has heard of neither.
TEST_F(Purchases, GrowthIsKnownAlsoWhenItsAnswerWasLost)
{
    constexpr ItemSort kSort = ItemSort::MainWeapon;
    Enter(AccountType::Guest);
    ServerData& save = ServerData::Current();
    const int64_t axe = save.ItemData.AddItem(ItemType::Axe, ItemGrade::Divine, 1).id;
    const int64_t other = save.ItemData.AddItem(ItemType::Axe, ItemGrade::Divine, 1).id;
    save.ItemData.SetSortLv(kSort, ItemHelper::GetMaxLv(ItemGrade::Divine));
    save.ItemData.AddItemScroll(kSort, 2500);
    // One cube goes with the reroll whose answer is lost, and one is left for the other axe, so
    // the popup that follows isn't about missing cubes.
    save.CostData.SetReward({.t = RewardType::ItemCubeSelect, .c = 2});
    Database(folder / "service.db").Do("UPDATE save SET data = ?", Json::Write(save));
    Lose("/user/issuererollitemad");
    EXPECT_FALSE(Wait(API::IssueRerollItemAD(axe)).success);
    auto* reroll = PopUpManager::ShowPopUp<Popup_AbilitySelect>();
    reroll->SetItem(other);
    reroll->OnClick_Draw();
    WaitUntil([] { return PopUpManager::IsPopupShowing(PopUpState::Popup_Common); }); // it would replace the axe's
    // The game has learned of the lost reroll, and the draw for the other axe has not replaced it:
    // that waits for his yes.
    EXPECT_EQ(ServerData::Current().PendingItemRerollId, axe);
    PopUpManager::HideAll();

    // Takes the place of the loss set above, as `change` holds one function; the reroll's own call
    // gets its answers again.
    Lose("/user/awakenweapon");
    auto* info = PopUpManager::ShowPopUp<Popup_ItemInfo>();
    info->SetUi(*ItemData::info().GetItem(axe));
    info->OnClick_Awaken();
    auto& panel = *info->object->GetBelow<AwakeningPanel>();
    panel.object->AllBelow<UiItemElement>(true).front()->OnClick_Element();
    panel.OnClick_Confirm();
    // Empty means that the panel hasn't reported yet, which differs from a report of false. The
    // listener is added before the yes, so the report can't be missed.
    std::optional<bool> isAwake;
    panel.Done.Add(&panel, [&isAwake](bool isDone) { isAwake = isDone; });
    PopUpManager::GetPopup(PopUpState::Popup_Common)->object->Get<Popup_Common>()->OnClick_Yes();
    WaitUntil([&isAwake] { return isAwake.has_value(); });
    // Success is reported though the answer was lost, as the service had done it.
    EXPECT_TRUE(*isAwake);
    PopUpManager::HideAll();
}

TEST_F(Purchases, AnAdIsSeenOnceAlsoWhenTheLineBreaksAfterIt)
{
    Enter(AccountType::Guest);
    AppLovin::instance().Init();
    Step(); // until an ad is loaded
    ASSERT_TRUE(Wait(Page_Shop::ShowRewarded(AdType::Dia)));
    // No request reaches the service from here on, so the ad is seen but its reward isn't given.
    intercept = [](const HttpRequest&) { return HttpReply{.status = 502}; };
    EXPECT_FALSE(Wait(API::ShopAD(ShopID::Shop_Dia_AD, TimerType::AD_Dia)).success);
    intercept = {};
    EXPECT_TRUE(Wait(API::Attend(0)).success); // he does something else first
    // The ad seen above still counts, so this is done at once and shows no other.
    EXPECT_TRUE(Page_Shop::ShowRewarded(AdType::Dia).IsDone());
    EXPECT_TRUE(Wait(API::ShopAD(ShopID::Shop_Dia_AD, TimerType::AD_Dia)).success);
    const Task<bool> next = Page_Shop::ShowRewarded(AdType::Dia);
    // The reward has used that ad up. Either a new one is running, and the task isn't done, or it
    // is done and says false; Wait is called only in the second case, so it never sits through an
    // ad.
    EXPECT_FALSE(next.IsDone() && Wait(next)); // the next reward takes an ad of its own
}

// If a purchase stayed open, he would pay for the next one and get the first one's goods.
TEST_F(Purchases, AreOverWithTheirLateAnswer)
{
    Enter(AccountType::Guest);
    BeginAnew();
    const auto buy = [this] {
        Buy(ShopID::Shop_Dia_1);
        while (!buying.IsDone())
            Step();
    };
    // He pays, but the game never hears that the goods were delivered, so the purchase stays open
    // in the store.
    Lose("/user/buyproduct");
    buy();
    change = {};
    EXPECT_EQ(till->OpenPurchases().size(), 1u);
    const int count = LocalSaving::GetEtc().purchaseCount;
    EXPECT_TRUE(Wait(API::LoginMission()).success); // asks for the lost answer first
    EXPECT_TRUE(till->OpenPurchases().empty());
    buy();
    // Neither purchase is in `count` yet: the first is counted with its late answer and the second
    // with its own. CheckGoods then expects 300 * (2 + 1) = 900 diamonds.
    EXPECT_EQ(LocalSaving::GetEtc().purchaseCount, count + 2);
    CheckGoods();
}

TEST_F(Purchases, AFriendsGiftIsHisAlsoWhenItsAnswerWasLost)
{
    Enter(AccountType::Guest);
    Database file(folder / "service.db");
    const std::string me = Orvane::UserId();
    const int64_t now = ServerClock::Now().Ticks();
    file.Do("INSERT INTO account (id, kind, identity, nickname, created) VALUES ('ann', 1, 'ann', 'Ann', '')");
    // A friendship takes two rows, one for each direction; ?1 is used twice for the same id.
    file.Do("INSERT INTO friend VALUES ('ann', ?1, 1), (?1, 'ann', 1)", me);
    file.Do("INSERT INTO friend_gift VALUES ('ann', ?, ?, ?, 7, 7, 0)", me, now / TimeSpan::kDay, now);
    const int64_t before = CostData::info().GetReward(RewardType::Dia);
    Lose("/user/claimfriendgift");
    EXPECT_FALSE(Wait(FriendHome::Mutate(API::ClaimFriendGift("ann"))));
    // The test sends nothing more by itself. The game has to find out that the gift was claimed,
    // and it may add the 7 only once.
    WaitUntil([before] { return CostData::info().GetReward(RewardType::Dia) == before + 7; });
    EXPECT_EQ(CostData::info().GetReward(RewardType::Dia), before + 7);
}

// An item and a part may have the same number, and each kind has one offer.
TEST_F(Purchases, NewAbilitiesAreThrownAwayOnlyWhenHeSaysSo)
{
    constexpr KelmirType kOld{101}, kNew{102};
    Enter(AccountType::Guest);
    ServerData& save = ServerData::Current();
    const int64_t part = save.KelmirData.AddKelmir(kOld, KelmirGrade::Legendary, 1).id;
    const int64_t other = save.KelmirData.AddKelmir(kNew, KelmirGrade::Legendary, 1).id;
    // The next item gets the number after this one's counter, here the same as the part's. Offers
    // kept by number alone would now be mixed up.
    save.ItemData.seq = part;
    const int64_t axe = save.ItemData.AddItem(ItemType::Axe, ItemGrade::Divine, 1).id;
    ASSERT_EQ(axe, part);
    save.CostData.SetReward({.t = RewardType::ItemCubeSelect, .c = 1});
    save.CostData.SetReward({.t = RewardType::KelmirCubeSelect, .c = 2});
    Database(folder / "service.db").Do("UPDATE save SET data = ?", Json::Write(save));
    // Both offers are open at the same time under one number, one for each kind.
    EXPECT_TRUE(Wait(API::IssueRerollKelmirAD(part)).success);
    EXPECT_TRUE(Wait(API::IssueRerollItemAD(axe)).success);

    auto* reroll = PopUpManager::ShowPopUp<Popup_AbilitySelect>();
    const auto isOffered = [&] { return reroll->object->FindBelow("oPhase2")->ActiveSelf(); };
    const auto isAsked = [] { return PopUpManager::IsPopupShowing(PopUpState::Popup_Common); };
    reroll->SetItem(axe);
    // He settles the axe's offer. The part's must not be touched by it, so the draw for the other
    // part still has to ask.
    reroll->OnClick_Previous();
    WaitUntil([&] { return !isOffered(); });
    reroll->SetKelmir(other);
    reroll->OnClick_Draw();
    WaitUntil(isAsked);
    EXPECT_EQ(ServerData::Current().PendingKelmirRerollId, part);
    PopUpManager::HidePopup(PopUpState::Popup_Common);

    // He takes the axe's new abilities, but the answer is lost, and then he would rather keep the old ones.
    const auto getAbilities = [&reroll](const char* list) {
        std::string texts;
        for (const UiSimple* row : reroll->object->FindBelow(list)->AllBelow<UiSimple>())
            texts += row->text->text + "\n";
        return texts;
    };
    reroll->SetItem(axe);
    const std::string taken = getAbilities("next");
    // If both lists were alike from the start, the comparison at the end would prove nothing.
    EXPECT_NE(getAbilities("prev"), taken);
    Lose("/user/applyrerollitemad");
    reroll->OnClick_New();
    WaitUntil(isAsked);
    PopUpManager::HidePopup(PopUpState::Popup_Common);
    change = {};
    reroll->OnClick_Previous();
    WaitUntil([&] { return !isOffered(); });
    // The service had applied the new abilities before its answer was lost, so choosing the old
    // ones comes too late, and the popup has to show what the axe really has.
    EXPECT_EQ(getAbilities("prev"), taken);

    // The tables no longer have the part whose offer waits, so nothing can come of it.
    TakePublishedTable("Chart_Kelmir", R"([{"ParserID": 102, "Sort": 1, "SubStat": 1, "Value_1": 1}])");
    reroll->SetKelmir(other);
    reroll->OnClick_Draw();
    WaitUntil([other] { return ServerData::Current().PendingKelmirRerollId == other; });
    EXPECT_EQ(ServerData::Current().PendingKelmirRerollId, other);
    // The published table would otherwise stay in force for the tests that follow.
    ChartManager::DropServerChart("Chart_Kelmir");
    PopUpManager::HideAll();
}

} // namespace
