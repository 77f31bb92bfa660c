// Tables that the service publishes, on their way into the game.
#include "core/local/local_saving.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/sdk/store_sdk.h"
#include "engine/http/http_server.h"
#include "engine/text/strings.h"
#include "field/records/unsent_results.h"
#include "lobby/lobby_player.h"
#include "lobby/modes/battle_entry.h"
#include "lobby/shop/page_shop.h"
#include "publish.h"
#include "rules/charts/chart_manager.h"
#include "rules/save/server_data.h"
#include "rules/shared/edition.h"
#include "rules/shop/shop_rules.h"
#include "session/account/start_up.h"
#include "session/api/growth_actions.h"
#include "session/api/shop_actions.h"

#include <fstream>

namespace {

// A published table can replace a shipped one, complete it or be ignored as faulty, and this test
// covers all three.
TEST_F(LobbyPlayer, PublishedTablesReplaceTheShippedOnesInTheLobby)
{
    // The service is stopped while its folder changes and started again afterwards, so that it
    // finds the tables complete. Each ofstream is a temporary that closes its file at the end of
    // its statement.
    service.reset();
    std::filesystem::create_directories(folder / "charts");
    std::ofstream(folder / "charts/Chart_Relics.json") << R"([{"ParserID": 7, "Name": "published"}])";
    // Lists a single skin, 1021, which withdraws 1011, the one that the player will be wearing.
    std::ofstream(folder / "charts/Chart_Skin.json")
        << R"([{"ParserID": 1021, "HeroID": 102, "Prefab": "Hero_102_Skin1", "Image": "Hero_102_Skin1_Lobby"}])";
    // Withdraws all items but 111 and those that the game itself names; 111 comes without its empty cells. Only one
    // level's needs are published.
    std::ofstream(folder / "charts/Chart_Item.json") << R"([{"ParserID": 111, "Sort": 1, "Available": 1}])";
    std::ofstream(folder / "charts/Chart_Lv.json") << R"([{"ParserID": 700, "OutGame_Exp": 51793400}])";
    // Faulty tables, which the game must ignore.
    std::ofstream(folder / "charts/Chart_AbilityPage.json") << "[]";
    std::ofstream(folder / "charts/Normal_1.json") << R"([{"ParserID": 1, "Wave": 1}])"; // without monsters
    std::ofstream(folder / "charts/Chart_Unit.json") << R"([{"Name": "without an id"}])";
    std::ofstream(folder / "charts/Chart_MapManager.json") << R"([{"ParserID": 11, "Type": 2, "Sotang": "half"}])";
    service = std::make_unique<LocalService>(folder);
    // A new service has its own address, so the game has to be pointed to it after each restart.
    OrvaneConfig::Instance().ServerDomainLocal = service->Address();

    constexpr int kDroppedSkin = 1011;
    UserEquipped::Preset& worn = LocalSaving::GetEquipped().GetPreset();
    EnterLobby([&worn](ServerData& save) {
        // He owns the skin as well as wearing it, so only the missing row in the published table
        // can be what takes it off him.
        save.HeroData.AddSkin(kDroppedSkin);
        worn.EquipSkin(UnitType::Hero_101, kDroppedSkin);
    });
    EXPECT_EQ(worn.GetSkinID(UnitType::Hero_101), 0) << "no partner would believe him";
    EXPECT_EQ(ChartManager::GetData(Chart::Chart_Relics, 7, "Name"), "published");
    EXPECT_TRUE(ChartManager::IsIDExist(Chart::Chart_Item, 111));
    EXPECT_FALSE(ChartManager::IsIDExist(Chart::Chart_Item, 112));
    // Chart_Lv is completed, not replaced: level 700 comes from the published row, while 699,
    // which was not published, keeps its shipped value. Chart_Item above loses the rows that were
    // left out.
    EXPECT_EQ(ChartManager::GetDataInt(Chart::Chart_Lv, 700, "OutGame_Exp"), 51793400);
    EXPECT_GT(ChartManager::GetDataInt(Chart::Chart_Lv, 699, "OutGame_Exp"), 0);
    // The faulty tables hold one row at most, so a count above 1 proves that the shipped table is
    // still in use.
    EXPECT_GT(ChartManager::GetChartCount(Chart::Chart_AbilityPage), 1);
    EXPECT_GT(ChartManager::GetChartCount(Chart::Normal_1), 1);
    EXPECT_GT(ChartManager::GetChartCount(Chart::Chart_Unit), 1);
    EXPECT_GT(ChartManager::GetChartCount(Chart::Chart_MapManager), 1);
}

// Other tables, the player's daily shop and his equipment still name the withdrawn items.
TEST_F(LobbyPlayer, WhatIsWithdrawnIsNeitherWornNorOffered)
{
    constexpr ItemType kSword{112};
    constexpr int kProduct = 12, kPlace = 4; // sells equipment
    // Loads the lobby again without touching the save. The old PageManager is cleared first, since
    // the wait would otherwise be satisfied by the pages of the lobby being left. PageType::Max
    // means that no page is open yet.
    const auto enter = [] {
        PageManager::instance = {};
        SceneManager::ChangeScene_Sync(eSceneType::Lobby);
        WaitFor([] { return PageManager::instance && PageManager::Current() != PageType::Max; });
    };
    int64_t sword = 0;
    EnterLobby([&](ServerData& save) {
        sword = save.ItemData.AddItem(kSword, ItemGrade::Divine, 1).id;
        // The reset fills the whole shop, so the offer of the sword has to be put in after it.
        save.CostData.ResetDailyShop(ServerClock::Now(), false, 1);
        save.CostData.dailyShop.l_p[kPlace] = {.p_id = kProduct, .id = static_cast<int>(kSword), .id2 = 1, .c = 1};
    });
    // Equipped while the shipped tables still know the sword. The new table, which lists only 111,
    // arrives with enter() below.
    LocalSaving::GetEquipped().EquipItem(ItemSort::MainWeapon, sword);
    service.reset();
    std::filesystem::create_directories(folder / "charts");
    std::ofstream(folder / "charts/Chart_Item.json") << R"([{"ParserID": 111, "Sort": 1, "Available": 1}])";
    service = std::make_unique<LocalService>(folder);
    OrvaneConfig::Instance().ServerDomainLocal = service->Address();
    enter();
    // Without this the checks below would pass for a sword that was never withdrawn, so the test
    // stops here if it is still known.
    ASSERT_FALSE(ChartManager::IsIDExist(Chart::Chart_Item, static_cast<int>(kSword)));
    PageManager::GoTo(PageType::Shop, 0);
    // The offers are looked at once the list is full again, because a shop still being filled
    // could hide one that is gone.
    WaitFor([] { return CostData::info().dailyShop.l_p.size() == CostData::DailyShop::P_MAX; });
    for (const CostData::DailyShop::Product& offer : CostData::info().dailyShop.l_p)
        EXPECT_FALSE(offer.GetReward().IsGone()) << offer.p_id;
    PageManager::GoTo(PageType::Game, 0); // his hero stands there with the weapon that he would fight with
    EXPECT_NE(LocalSaving::GetEquipped().GetPreset().items.front(), sword);
}

// An update may drop what the map was made of, too. Then nobody knows the pay.
TEST_F(LobbyPlayer, ABattleOfAWithdrawnModeIsPaidOrItsTicketsComeBack)
{
    constexpr int kPigeon = 103;
    // Read before WithdrawMap, after which the game's tables may no longer hold the map.
    const int cost = MapHelper::GetData(kPigeon).Ticket;
    for (const bool isDropped : {false, true}) {
        EnterLobby([](ServerData& save) {
            // The save says that a battle on this map began five minutes ago, which gives the
            // stored result a start that it can belong to.
            save.GameStartTicks = (ServerClock::Now() - TimeSpan::FromMinutes(5)).Ticks();
            save.GameStartMapId = kPigeon;
        });
        const int64_t gold = CostData::info().GetReward(RewardType::Gold);
        const int64_t tickets = CostData::info().GetReward(RewardType::Ticket);
        GameResult result;
        result.mapID = kPigeon;
        result.wave = 3;
        // Gives "0" and "1", so the second result can't be taken for a repetition of the first.
        result.battleId = std::to_string(isDropped);
        // The result waits on the device while the service is exchanged, and is sent when the
        // lobby is entered again below.
        UnsentResults::Store(result);
        service.reset();
        WithdrawMap(folder, kPigeon);
        // Overwrites one cell in the service's own memory of the map. This is done between the two
        // services, so that the new one starts with it.
        if (isDropped)
            Database(folder / "service.db").Do("UPDATE known_map SET cells = json_set(cells, '$.Parser', 'Dropped')");
        service = std::make_unique<LocalService>(folder);
        OrvaneConfig::Instance().ServerDomainLocal = service->Address();
        SceneManager::ChangeScene_Sync(eSceneType::Lobby);
        if (isDropped) {
            WaitFor([] { return IsOpen(PopUpState::Popup_Common); });
            EXPECT_EQ(In(PopUpState::Popup_Common, "text").Get<Label>()->text, Lan::Get("Str_BattleModeGone"));
            Tap(PopUpState::Popup_Common, "btYes");
        }
        CloseReward();
        // Compares two truths: gold must have grown if the map is still remembered and must not
        // have grown if it is dropped. Tickets behave the other way round, by 0 or by the full
        // cost.
        EXPECT_EQ(CostData::info().GetReward(RewardType::Gold) > gold, !isDropped);
        EXPECT_EQ(CostData::info().GetReward(RewardType::Ticket) - tickets, isDropped ? cost : 0);
        // The result must be gone in both cases, or it would be sent again on the next visit.
        EXPECT_FALSE(UnsentResults::Oldest());
    }
}

// All that is spent from the lobby: goods, copies, tickets on the way into a battle, and money.
TEST_F(LobbyPlayer, NewPricesAreShownBeforeAnythingIsSpent)
{
    constexpr UnitType kUnit{201};
    constexpr int kStage = 11;
    EnterLobby([](ServerData& save) { save.UnitData.GetUnit(kUnit)->c = 100; });
    // Gathers whatever the three ways could use up, including purchases left open in the store, so
    // that one comparison covers them all.
    const auto goods = [] {
        return std::tuple(CostData::info().GetReward(RewardType::Ticket), UnitData::info().GetUnit(kUnit)->c,
                          CostData::info().GetReward(RewardType::Dia), Sdk::store->OpenPurchases().size());
    };
    const auto before = goods();
    // These ways run through different code, a growth action, the entry to a battle and a purchase
    // with money, but each must end in the same reload and the same toast.
    const std::function<void()> kWays[] = {[] { API::TellFailure(Wait(API::LvUpUnit(kUnit))); },
                                           [] { BattleEntry::Start(kStage, 0); },
                                           [] { Wait(Page_Shop::BuyInApp(ShopID::Shop_Dia_1, 0)); }};
    // The version rises to 1, 2 and 3 and becomes the id of the published row, so each round
    // brings a table that the game has not seen. The shared value of before also holds across
    // rounds, as none of them may spend anything.
    for (int version = 0; const auto& spend : kWays) {
        service.reset();
        std::filesystem::create_directories(folder / "charts");
        std::ofstream(folder / "charts/Chart_Relics.json") << R"([{"ParserID": )" << ++version << "}]";
        service = std::make_unique<LocalService>(folder);
        OrvaneConfig::Instance().ServerDomainLocal = service->Address();
        // Cleared before spending, so that the wait below ends only with a lobby that was built
        // after the refusal.
        PageManager::instance = {};
        spend();
        WaitFor([] { return PageManager::instance && PageManager::Current() != PageType::Max; });
        EXPECT_TRUE(ChartManager::IsIDExist(Chart::Chart_Relics, version));
        EXPECT_EQ(Toast(), Lan::Get("Str_PricesChanged"));
        EXPECT_EQ(goods(), before) << version;
    }
}

TEST_F(LobbyPlayer, NobodyPaysAnotherPriceThanHeWasShown)
{
    constexpr ShopID kTickets{2201};
    constexpr int kNewPrice = 170;
    EnterLobby([](ServerData& save) { save.CostData.SetReward({.t = RewardType::Dia, .c = 1000}); });
    service.reset();
    // Changes the price in one row and leaves the others as they are.
    Publish(folder, Chart::Chart_Shop, [&](JsonValue& row) {
        if (row["ParserID"].ToInt() == static_cast<int>(kTickets))
            row.Set("Price", kNewPrice);
        return true;
    });
    service = std::make_unique<LocalService>(folder); // restarted while he is in the lobby
    int lost = 0;
    // Passes requests on to the service, except that the first one for the tables' contents is
    // answered with 502. The count rises for that path alone, because the comparison of the path
    // comes first. The service's address is read anew for each request, so a later restart needs
    // no change here.
    HttpServer gateway([&](HttpRequest request) -> Task<HttpReply> {
        if (request.path == "/charts/contents" && ++lost == 1)
            co_return HttpReply{.status = 502};
        co_return co_await Http::Post(service->Address() + request.path, request.headers, request.body);
    });
    OrvaneConfig::Instance().ServerDomainLocal = gateway.Address();

    const auto diamonds = [] { return CostData::info().GetReward(RewardType::Dia); };
    const int oldPrice = ShopRules::GetPrice(kTickets);
    // A failed download may leave the old price in place, so buying is tried until the new one is
    // known. However often that happens, each try must be refused, explained and free of charge.
    while (ShopRules::GetPrice(kTickets) == oldPrice) {
        ASSERT_TRUE(API::TellFailure(Wait(API::BuyTicket(kTickets)))) << lost;
        EXPECT_EQ(Toast(), Lan::Get("Str_PricesChanged"));
        EXPECT_EQ(diamonds(), 1000);
        PageManager::instance = {};
        Loop::Step();
        // One frame after the refusal a popup already covers the shop, before the lobby is loaded
        // anew.
        EXPECT_TRUE(IsOpen(PopUpState::Popup_Network)) << "the old prices can't be tapped any more";
        WaitFor([] { return PageManager::instance && PageManager::Current() != PageType::Max; });
    }
    // Now that the game shows the new price, the same call succeeds and takes 170, which leaves
    // 830.
    EXPECT_TRUE(Wait(API::BuyTicket(kTickets)).success);
    EXPECT_EQ(diamonds(), 1000 - kNewPrice);

    service.reset();
    std::filesystem::remove(folder / "charts/Chart_Shop.json"); // the sale is over
    // The gateway is still in between and finds this service by itself. With the published table
    // removed, the shipped price counts again, and the player, who still sees 170, is refused once
    // more until his tables follow.
    service = std::make_unique<LocalService>(folder);
    EXPECT_TRUE(API::TellFailure(Wait(API::BuyTicket(kTickets))));
    WaitFor([oldPrice] { return ShopRules::GetPrice(kTickets) == oldPrice; });
}

// Whoever keeps the service may replace it by an older one at any time.
TEST_F(LobbyPlayer, NothingIsBoughtFromAServiceOfAnotherEdition)
{
    // Rewrites the edition in both directions: the service sees a newer game in the headers, and
    // the game sees an older service in the replies. Both sides thus have a reason to notice the
    // difference.
    HttpServer gateway([&](HttpRequest request) -> Task<HttpReply> {
        for (auto& [name, value] : request.headers)
            value = ReplaceAll(value.value_or(""), Edition::Own(), "99.0:newer");
        HttpReply reply = co_await Http::Post(service->Address() + request.path, request.headers, request.body);
        reply.body = ReplaceAll(reply.body, Edition::Own(), "1.0:older");
        co_return reply;
    });
    const std::function<void()> kWays[] = {[] { Wait(API::BuyTicket(ShopID{2201})); },
                                           [] { Wait(Page_Shop::BuyInApp(ShopID::Shop_Dia_1, 0)); }};
    for (const auto& buy : kWays) {
        // The lobby is entered through the real service, since a player with the wrong edition
        // would not get that far. The gateway comes in just before the purchase, as if the service
        // had been exchanged meanwhile.
        OrvaneConfig::Instance().ServerDomainLocal = service->Address();
        EnterLobby([](ServerData& save) { save.CostData.SetReward({.t = RewardType::Dia, .c = 1000}); });
        OrvaneConfig::Instance().ServerDomainLocal = gateway.Address();
        buy();
        WaitFor([] { return IsOpen(PopUpState::Popup_Common); });
        EXPECT_EQ(In(PopUpState::Popup_Common, "text").Get<Label>()->text, Lan::Get("Str_OtherEdition"));
        EXPECT_EQ(CostData::info().GetReward(RewardType::Dia), 1000);
        // An open purchase would mean that the store had been asked for money before the editions
        // were compared.
        EXPECT_TRUE(Sdk::store->OpenPurchases().empty());
    }
    // The address still points to the gateway after the loop, so this asks the service of the
    // other edition.
    EXPECT_FALSE(Wait(Orvane::CheckVersion())->isServed) << "the title lets nobody in";
}

} // namespace
