// Buying for real money. The store remembers a purchase until it hears that the goods are there, and the service
// grants them once for each purchase, so whatever breaks off on the way is made up for at the next start.
//
// What the service will never grant is the support's matter: the player is told once, and it is asked for no more. The
// store never hears that such a purchase is finished, so it can give the money back.
#include "core/account/account.h"
#include "core/ads/app_lovin.h"
#include "core/analytics/analytics_manager.h"
#include "core/analytics/error_report.h"
#include "core/config/remote_config.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/local/stored_list.h"
#include "core/local/user_etc.h"
#include "core/platform/links.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/sdk/store_sdk.h"
#include "core/shop/popup_acquired_item.h"
#include "core/shop/shop_helper.h"
#include "engine/device/clipboard.h"
#include "engine/time/async.h"
#include "lobby/shop/page_shop.h"
#include "rules/charts/chart_manager.h"
#include "rules/save/server_data.h"
#include "rules/text/lan.h"
#include "session/backend/orvane_config.h"

namespace {

constexpr float kLongestWait = 120; // seconds until the player gets his screen back

std::string_view ProductOf(ShopID shopID)
{
    return ChartManager::GetData(Chart::Chart_Shop, static_cast<int>(shopID), "pID");
}

// ---- Refused purchases

struct RefusedPurchase
{
    std::string id, product, userId;
    DateTime time;
    RECORD(id, product, userId, time);
};
const StoredList<RefusedPurchase> refusedPurchases("RefusedPurchases");

std::string UserId()
{
    return Orvane::Account ? Orvane::Account->UserId : "";
}

bool IsRefused(const StorePurchase& purchase)
{
    return std::ranges::any_of(refusedPurchases.Load(), [&purchase](const RefusedPurchase& refused) {
        return refused.id == purchase.id && refused.userId == UserId();
    });
}

// For good. Reasons that pass, as a day's limit, have a name of their own.
bool IsRefusal(const ApiCallBack& done)
{
    return done.errorName == "InvalidRequest";
}

void TellRefusal(ShopID shopID, int etc, const StorePurchase& purchase)
{
    std::vector<RefusedPurchase> refused = refusedPurchases.Load();
    refused.push_back({purchase.id, purchase.product, UserId(), ServerClock::Now()});
    refusedPurchases.Save(refused);
    LocalSaving::GetEtc().RemoveInApp(shopID, etc);
    const std::string details = purchase.product + " " + Sdk::store->PriceText(purchase.product) +
                                "\nID: " + purchase.id + "\nUID: " + UserId();
    ErrorLog::Send("Purchase", "refused: " + purchase.product + " " + purchase.id);
    if (auto* dialog = PopUpManager::ShowPopUp<Popup_Common>())
        dialog->SetText(Lan::Get("Str_InApp_Refused") + "\n\n" + Popup_Common::SmallPrint(details))
            ->SetButtonText(Lan::Get("Str_Support"), Lan::Get("Str_Close"))
            ->MustAnswer()
            ->SetCallBack_Common([details] {
                Clipboard::Set(details); // for who has no mail program here
                ToastManager::SetText(Lan::Get("Str_CopyExplain"));
                if (!Links::Get().supportMail.empty())
                    Links::WriteToSupport(Lan::Get("Str_InApp_RefusedSubject"), details);
            });
}

// ---- Purchases

struct Outcome
{
    bool isPaid = false; // the goods come at once, or at the next start
    ApiCallBack answer;
};

Task<ApiCallBack> Deliver(ShopID shopID, int etc, StorePurchase purchase)
{
    const JsonObject body{{"shopId", static_cast<int>(shopID)}, {"etc", etc}, {"purchaseId", purchase.id}};
    ApiCallBack done = co_await API::TryRunOrvaneGameAction("buyproduct", body);
    if (done.success) {
        Sdk::store->Finish(purchase);
        LocalSaving::GetEtc().RemoveInApp(shopID, etc);
        LocalSaving::GetEtc().BuyP2(shopID, etc);
    } else if (IsRefusal(done))
        TellRefusal(shopID, etc, purchase);
    co_return done;
}

Task<Outcome> Purchase(ShopID shopID, int etc)
{
    RunToEnd();
    Outcome outcome;
    const std::optional<StorePurchase> purchase = co_await Sdk::store->Buy(std::string(ProductOf(shopID)));
    outcome.isPaid = purchase.has_value();
    if (purchase)
        outcome.answer = co_await Deliver(shopID, etc, *purchase);
    else
        LocalSaving::GetEtc().RemoveInApp(shopID, etc);
    co_return outcome;
}

Task<Outcome> PurchaseInTime(ShopID shopID, int etc)
{
    const NetworkWait wait;
    Outcome outcome;
    try {
        outcome = co_await WithTimeout(Purchase(shopID, etc), kLongestWait);
    } catch (const TaskTimedOut&) {
        outcome.isPaid = true; // perhaps
    }
    co_return outcome;
}

} // namespace

Task<std::optional<ApiCallBack>> Page_Shop::BuyInApp(ShopID shopID, int etc)
{
    const bool isByMail = ShopHelper::GetInAppType(shopID) != ShopHelper::InAppType::Direct;
    if (RemoteConfig::IsBlockedShop(static_cast<int>(shopID))) {
        ToastManager::SetText(Lan::Get("Str_InApp_Blocked"));
        co_return std::nullopt;
    }
    if (!OrvaneConfig::IsReachable()) {
        ShopHelper::NetworkError();
        co_return std::nullopt;
    }
    if (ShopHelper::GetInAppType(shopID) == ShopHelper::InAppType::Post_Single &&
        PostData::info().IsExist(shopID, etc)) {
        ToastManager::SetText(Lan::Get("Str_InApp_Once"));
        co_return std::nullopt;
    }
    AnalyticsManager::SendAirbridgeEvent(
        "ShopBuyClick", {{"shopId", NameOrNumber(shopID)}, {"etc", etc}, {"accountLv", QuestData::info().p}});
    LocalSaving::GetEtc().AddInApp(shopID, etc);
    const Outcome outcome = co_await PurchaseInTime(shopID, etc);
    const ApiCallBack& done = outcome.answer;
    if (!IsRefusal(done))
        ToastManager::SetText(Lan::Get(!outcome.isPaid ? "Str_InApp_Fail"
                                       : !done.success ? "Str_InApp_Later"
                                       : isByMail      ? "Str_InApp_Success_Post"
                                                       : "Str_InApp_Success"));
    EventManager::Invoke_Event(UEventType::InAppCallBack, done, shopID, etc);
    co_return done;
}

Task<> Page_Shop::FinishPurchases()
{
    for (const StorePurchase& purchase : Sdk::store->OpenPurchases()) {
        const ChartTable& products = ChartManager::GetChart(Chart::Chart_Shop);
        const auto product = std::ranges::find_if(
            products, [&purchase](const ChartRow& row) { return row.Text("pID") == purchase.product; });
        if (product == products.end() || IsRefused(purchase))
            continue;
        const auto shopID = static_cast<ShopID>(product->id);
        const ApiCallBack done = co_await Deliver(shopID, LocalSaving::GetEtc().GetInApp(shopID), purchase);
        if (done.success && !done.listRewards.empty())
            co_await PopUpManager::UntilClosed(ShopHelper::ShowRewardPopup(done.listRewards));
    }
}

Task<bool> Page_Shop::ShowRewarded(AdType id)
{
    if (!CostData::info().IsNoAds()) {
        const bool isEarned = co_await AppLovin::instance().ShowRewarded();
        if (!isEarned)
            co_return false;
    }
    AnalyticsManager::AdEvents(GetPlacement(id));
    co_return true;
}
