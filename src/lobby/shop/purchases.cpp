// Buying for real money. The store remembers a purchase until it hears that the goods are there, and the service
// grants them once for each purchase, so whatever breaks off on the way is made up for at the next start.
//
// What the service refuses is the support's matter, and the player is told so once. The store never hears that such a
// purchase is finished, so it can give the money back, and if the service is mended, the goods still arrive.
#include "core/account/account.h"
#include "core/ads/app_lovin.h"
#include "core/analytics/analytics_manager.h"
#include "core/analytics/error_report.h"
#include "core/config/remote_config.h"
#include "core/config/server_chart_loader.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/local/stored_list.h"
#include "core/local/user_etc.h"
#include "core/platform/links.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/sdk/store_sdk.h"
#include "core/shop/popup_acquired_item.h"
#include "core/shop/shop_helper.h"
#include "engine/device/clipboard.h"
#include "engine/lists.h"
#include "engine/time/async.h"
#include "lobby/frame/lobby.h"
#include "lobby/shop/page_shop.h"
#include "rules/charts/chart_manager.h"
#include "rules/quests/acts.h"
#include "rules/save/server_data.h"
#include "rules/text/lan.h"
#include "session/api/shop_actions.h"
#include "session/cloud/cloud_manager.h"
#include "session/cloud/special_action.h"

#include <map>
#include <tuple>

const AtStart purchases{[] { Lobby::AddEntryStep(Lobby::Entry::Purchases, Page_Shop::FinishPurchases); }};

namespace {

const SpecialAction buyProduct{"buyproduct", {.tellsReason = true}};

constexpr float kLongestWait = 120; // seconds until the player gets his screen back

// The store keeps this note with the purchase, so that both are still together after a broken connection or a change of
// accounts.
struct Order
{
    std::string userId; // who paid
    int etc = 0;        // the unit, hero or map that he chose
    int month = 0;      // of the pass that he saw
    RECORD(userId, etc, month);
};

struct Purchase
{
    StorePurchase paid;
    ShopID shopID{};
    Order order;
};

// What this player has paid for and not received yet. Purchases of other accounts wait until they sign in again.
std::vector<Purchase> OpenPurchases()
{
    const ChartTable& products = ChartManager::GetChart(Chart::Chart_Shop);
    std::vector<Purchase> purchases;
    for (const StorePurchase& paid : Sdk::store->OpenPurchases()) {
        const auto* row =
            FindIf(products, [&paid](const ChartRow& product) { return product.Text("pID") == paid.product; });
        const auto shopID = row ? static_cast<ShopID>(row->id) : ShopID::None; // then he is told, with its number
        Order order;
        if (Json::Read(paid.note, order) != JsonRead::Done) // without a note, what this device asked for last
            order = {Orvane::UserId(), LocalSaving::GetEtc().GetInApp(shopID)};
        if (order.userId == Orvane::UserId())
            purchases.push_back({paid, shopID, order});
    }
    return purchases;
}

// ---- Refused purchases

struct RefusedPurchase
{
    std::string id;
    RECORD(id);
};
const StoredList<RefusedPurchase> refusedPurchases("RefusedPurchases"); // of which the player was told

bool WasTold(const Purchase& purchase)
{
    const std::vector<RefusedPurchase> refused = refusedPurchases.Load();
    return Contains(refused, purchase.paid.id, &RefusedPurchase::id);
}

// Whether the service refuses for good. Reasons that pass, as a day's limit, have error names of their own.
bool IsRefusal(const ApiCallBack& done)
{
    return done.errorName == Shared::OVErrors::InvalidRequest;
}

void TellRefusal(const Purchase& purchase)
{
    std::vector<RefusedPurchase> refused = refusedPurchases.Load();
    refused.push_back({purchase.paid.id});
    refusedPurchases.Save(refused);
    const std::string& product = purchase.paid.product;
    const std::string details =
        product + " " + Sdk::store->PriceText(product) + "\nID: " + purchase.paid.id + "\nUID: " + Orvane::UserId();
    ErrorLog::Send("Purchase", "refused: " + product + " " + purchase.paid.id);
    PopUpManager::ShowPopUp<Popup_Common>()
        ->SetText(Lan::Get("Str_InApp_Refused") + "\n\n" + Popup_Common::SmallPrint(details))
        ->SetButtonText(Lan::Get("Str_Support"), Lan::Get("Str_Close"))
        ->MustAnswer()
        ->SetCallBack_Common([details] {
            Clipboard::Set(details); // for who has no mail program here
            Toast("Str_CopyExplain");
            if (!Links::Get().supportMail.empty())
                Links::WriteToSupport(Lan::Get("Str_InApp_RefusedSubject"), details);
        });
}

// ---- Purchases

std::string ProductOf(ShopID shopID)
{
    return std::string(ChartManager::GetData(Chart::Chart_Shop, shopID, "pID"));
}

void Finish(const Purchase& purchase)
{
    Sdk::store->Finish(purchase.paid);
    UserEtc& memory = LocalSaving::GetEtc();
    ++memory.purchaseCount;
    memory.RemoveInApp(purchase.shopID, purchase.order.etc);
    memory.BuyP2(purchase.shopID, purchase.order.etc);
}

// The late answer's rewards are shown elsewhere. A purchase left open would be taken for the next one.
void FinishLate(const std::string& path, const JsonValue& body, const GameActionReply&)
{
    if (path != buyProduct)
        return;
    for (const Purchase& purchase : OpenPurchases())
        if (purchase.paid.id == body["purchaseId"].Text()) {
            Finish(purchase);
            EventManager::Invoke_Event(UEventType::InAppCallBack, ApiCallBack{.success = true}, purchase.shopID,
                                       purchase.order.etc);
        }
}
const Subscription late = CloudManager::AnsweredLate.Add(&FinishLate);

Task<ApiCallBack> Deliver(Purchase purchase)
{
    const auto& [paid, shopID, order] = purchase;
    if (order.userId != Orvane::UserId()) // he signed out while he paid
        co_return ApiCallBack();
    const JsonObject body{{"shopId", shopID}, {"etc", order.etc}, {"purchaseId", paid.id}, {"month", order.month}};
    ApiCallBack done = co_await API::TryRunOrvaneGameAction(buyProduct, body);
    if (done.success)
        Finish(purchase);
    else if (IsRefusal(done) && !WasTold(purchase))
        TellRefusal(purchase);
    co_return done;
}

std::optional<Purchase> FindOpen(ShopID shopID, int etc)
{
    for (const Purchase& open : OpenPurchases())
        if (open.shopID == shopID && open.order.etc == etc && !WasTold(open))
            return open;
    return std::nullopt;
}

// Tells the player how it went, wherever he is by then: the store may take hours, as for a bank's confirmation. Goods
// that he had paid for when he asked come first, and have perhaps arrived since.
Task<ApiCallBack> Buy(ShopID shopID, Order order, bool isPaid)
{
    RunToEnd();
    const bool isByMail = ShopHelper::GetInAppType(shopID) != ShopHelper::InAppType::Direct; // now: it may be withdrawn
    std::optional<Purchase> purchase = FindOpen(shopID, order.etc);
    if (!purchase && !isPaid) {
        const std::optional<StorePurchase> paid = co_await Sdk::store->Buy(ProductOf(shopID), Json::Write(order));
        if (paid)
            purchase = Purchase{*paid, shopID, order};
    }
    ApiCallBack done{.success = isPaid};
    if (purchase)
        done = co_await Deliver(*purchase);
    else
        LocalSaving::GetEtc().RemoveInApp(shopID, order.etc);
    if (order.userId != Orvane::UserId())
        co_return done;
    if (!IsRefusal(done))
        Toast(!done.success ? (purchase ? "Str_InApp_Later" : "Str_InApp_Fail")
              : isByMail    ? "Str_InApp_Success_Post"
                            : "Str_InApp_Success");
    EventManager::Invoke_Event(UEventType::InAppCallBack, done, shopID, order.etc);
    co_return done;
}

Task<> ShowLate(Task<ApiCallBack> buying)
{
    const ApiCallBack done = co_await buying;
    API::ShowLate(done.listRewards);
}

} // namespace

Task<std::optional<ApiCallBack>> Page_Shop::BuyInApp(ShopID shopID, int etc)
{
    static std::map<std::tuple<std::string, ShopID, int>, Task<ApiCallBack>> asked; // by whom, and for what
    Task<ApiCallBack>& buying = asked[{Orvane::UserId(), shopID, etc}];
    const auto tellWait = [&] { // true when he waits for it already: he would pay twice
        if (!buying.IsDone())
            Toast(FindOpen(shopID, etc) ? "Str_InApp_Later" : "Str_InApp_Waiting");
        return !buying.IsDone();
    };
    if (tellWait())
        co_return std::nullopt;
    const std::optional<Purchase> open = FindOpen(shopID, etc);
    const bool isConfigured = co_await Waiting(RemoteConfig::Download()); // he must not pay for what has changed since
    if (!isConfigured) {
        ShopHelper::NetworkError();
        co_return std::nullopt;
    }
    if (RemoteConfig::IsBlockedShop(static_cast<int>(shopID))) {
        Toast("Str_InApp_Blocked");
        co_return std::nullopt;
    }
    if (!ServerChartLoader::IsUpToDate()) {
        API::ShowNewPrices();
        co_return std::nullopt;
    }
    if (ShopHelper::GetInAppType(shopID) == ShopHelper::InAppType::Post_Single &&
        PostData::info().IsExist(shopID, etc)) {
        Toast("Str_InApp_Once");
        co_return std::nullopt;
    }
    AnalyticsManager::SendAirbridgeEvent(
        "ShopBuyClick", {{"shopId", NameOrNumber(shopID)}, {"etc", etc}, {"accountLv", QuestData::info().p}});
    const bool isWanted = co_await Sdk::store->Ask(ProductOf(shopID));
    if (!isWanted || tellWait())
        co_return std::nullopt;
    LocalSaving::GetEtc().AddInApp(shopID, etc);
    const bool isPaid = open && !WasTold(*open); // what was refused meanwhile brings nothing
    buying = Buy(shopID, {Orvane::UserId(), etc, QuestData::info().month}, isPaid);
    try {
        const ApiCallBack done = co_await Waiting(WithTimeout(buying, kLongestWait));
        co_return done;
    } catch (const TaskTimedOut&) {
        tellWait();
        ShowLate(buying);
    }
    co_return std::nullopt;
}

Task<> Page_Shop::FinishPurchases()
{
    for (const Purchase& purchase : OpenPurchases()) {
        const ApiCallBack done = co_await Deliver(purchase);
        if (done.success && !done.listRewards.empty())
            co_await PopUpManager::UntilClosed(ShopHelper::ShowRewardPopup(done.listRewards));
    }
}

Task<bool> Page_Shop::ShowRewarded(AdType id)
{
    // The last ad seen whose reward may be lost with the connection: until the service counts it, no new ad is needed.
    static std::tuple<std::string, AdType, int> unpaid;
    const auto wish = [id] {
        return std::tuple(Orvane::UserId(), id, QuestData::info().GetMissionCount(Act::WatchAd));
    };
    if (!CostData::info().IsNoAds() && unpaid != wish()) {
        const bool isEarned = co_await AppLovin::instance().ShowRewarded();
        if (!isEarned)
            co_return false;
        unpaid = wish();
    }
    AnalyticsManager::AdEvents(GetPlacement(id));
    co_return true;
}
