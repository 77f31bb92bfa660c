/*
 * Gathers the messages and checks that screens share around buying and failed calls. The
 * NetworkError with callbacks sends a report and opens a popup that must be answered; the plain
 * one toasts, unless such a popup is up already. Pay relies on CanPay, which tells the player
 * itself what is short, and then runs the purchase at once or puts a question first. The last two
 * methods pass on to the reward popup and to the store.
 */
#include "core/shop/shop_helper.h"

#include "core/account/account.h"
#include "core/analytics/analytics_manager.h"
#include "core/analytics/error_report.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/scenes/scene_manager.h"
#include "core/sdk/store_sdk.h"
#include "core/shop/popup_acquired_item.h"
#include "engine/json/json.h"
#include "engine/storage/user_folder.h"
#include "engine/text/type_name.h"
#include "rules/charts/chart_manager.h"
#include "rules/save/cost_data.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

namespace {

struct NetworkErrorPopupReport : FailureReport
{
    std::string scene = SceneManager::GetSceneName(SceneManager::Current());
    // Read when the report is created, so it must exist before the error popup opens; otherwise
    // that popup could be named as the front one.
    std::string page = ErrorLog::FrontPage(), popup = ErrorLog::FrontPopup();
    RECORD(type, errorName, userId, nickname, version, platform, scene, page, popup);
};

} // namespace

Popup_Common* ShopHelper::NetworkError(std::function<void()> tryAgain, std::function<void()> no,
                                       const std::string& text, std::string debugCode,
                                       const std::source_location& caller)
{
    // The default for caller is evaluated where NetworkError is called, so the code names that
    // function. A wrapper has to hand on its own caller's location, or all its errors carry the
    // wrapper's name.
    if (debugCode.empty())
        debugCode = CallerName(caller);
    NetworkErrorPopupReport report{{"NetworkErrorPopup", debugCode, ""}};
    // Must be set before the popup is built, which dereferences it for the small print.
    report.userId = Orvane::UserId("unknown");
    report.nickname = Orvane::Nickname("unknown");
    AnalyticsManager::ErrorEvents(Json::Write(report));

    // A text from the caller wins even when the disk is full; the general advice to retry is the
    // last resort.
    const std::string reason = !text.empty() ? text : IsDiskFull() ? "Str_NoRoom" : "Str_RetryExplain";
    return PopUpManager::ShowPopUp<Popup_Common>()
        ->SetText(Lan::Get(reason) + "\n\n" +
                  Popup_Common::SmallPrint("Error: " + debugCode + "\nUID: " + *report.userId))
        ->SetCallBack_Common(std::move(tryAgain), std::move(no))
        ->MustAnswer(); // a flow waits for it, and the next failure must not take its place
}

void ShopHelper::NetworkError()
{
    const UIPopUp* message = PopUpManager::GetPopup(PopUpState::Popup_Common);
    // A Popup_Common that Esc can close is some other message, so the toast still appears.
    const bool isTold = message && message->IsActive() && !message->Is_CloseByEsc(); // by the other NetworkError
    if (!isTold)
        Toast("Network_Error");
}

void ShopHelper::NoCost(const Reward& missing)
{
    const std::string places = missing.GetGetString();
    ToastManager::SetText(Format(Lan::Get("Str_NotEnough"), missing.GetName()) + (places.empty() ? "" : "\n" + places));
}

// Not a silent test: each failure shows a toast, so it suits the answer to a tap and not the
// drawing of a button.
bool ShopHelper::CanPay(RewardType currency, int64_t price)
{
    const bool canPay = CostData::info().IsCost(currency, price);
    if (!canPay)
        NoCost({.t = currency});
    return canPay;
}

void ShopHelper::Pay(RewardType currency, int64_t price, std::function<void()> buy)
{
    constexpr int64_t kManyDiamonds = 1000;
    if (!CanPay(currency, price))
        return;
    // 1000 diamonds bring the question, 999 don't, and other currencies are never asked about.
    // Either way the price has passed CanPay, and the spending itself is left to buy.
    const bool asks = currency == RewardType::Dia && price >= kManyDiamonds;
    if (asks)
        Popup_Common::Ask(Format(Lan::Get("Str_SpendDia"), Format("{0:N0}", price)), std::move(buy));
    else
        buy();
}

Popup_AcquiredItem* ShopHelper::ShowRewardPopup(std::vector<Reward> listRewards, bool autoClose)
{
    auto* popup = PopUpManager::ShowPopUp<Popup_AcquiredItem>();
    popup->SetUi(std::move(listRewards), autoClose);
    return popup;
}

std::string ShopHelper::GetInAppPrice(ShopID shopID)
{
    return Sdk::store->PriceText(std::string(ChartManager::GetData(Chart::Chart_Shop, shopID, "pID")));
}
