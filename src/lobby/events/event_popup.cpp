/*
 * Holds what the tabs of the event popups share, and the popup that switches between them. A
 * selected tab shows its page, hides the others and has the page draw itself. Purchases and claims
 * run as tasks that end in UpdateUi, so the numbers on the page follow the answer. Use differs:
 * after a success it leaves the drawing to its caller.
 */
#include "lobby/events/event_popup.h"

#include "core/assets/atlas_loader.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/shop/popup_reward_buy.h"
#include "core/shop/shop_helper.h"
#include "engine/storage/preferences.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/ask.h"
#include "lobby/frame/lobby.h"
#include "rules/main_ui_helper.h"
#include "rules/quests/quest_helper.h"
#include "rules/save/cost_data.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

#include <algorithm>

// ---- EventTap

void EventTap::OnEnabled()
{
    days = Lobby::DayBegan.Add(this, [this] { UpdateUi(); });
}

bool EventTap::CheckRunning(MonthlyEventType event)
{
    const bool isRunning = !QuestHelper::IsEventEnd(event, ServerClock::Now());
    if (!isRunning)
        Toast("Str_EventEnd");
    return isRunning;
}

void EventTap::CountDown(UiTimeFlow& flow, Label& label)
{
    // Label and flow are captured by reference, so both must outlive the timer.
    const auto show = [&label](TimeSpan left) {
        label.text = Format(Lan::Get("Str_EventLeft"), left.Days(), left.Hours(), left.Minutes(), left.Seconds());
    };
    const auto start = [&flow, &label] { CountDown(flow, label); };
    const TimeSpan left = QuestHelper::GetEnd(QuestHelper::End::Event) - ServerClock::Now();
    // Shown at once, without waiting for the timer's first step. An event that is over shows zeros
    // instead of negative numbers.
    show(std::max(left, TimeSpan()));
    flow.SetTimer(left, show, start, [] {});
}

void EventTap::AskHowMany(const Tickets& tickets, API::Operation<int> buy)
{
    const std::string explain = Format(Lan::Get("Str_TodayLeftCnt"), tickets.left);
    if (tickets.left < 1) {
        ToastManager::SetText(explain);
        return;
    }
    // How many the diamonds pay for, as the number to begin with. With 250 diamonds, a price of
    // 100 and 5 left it is 2; 900 diamonds give 5, and none give 1. The clamp needs at least one
    // ticket left, which the test above ensures.
    const int64_t payable = CostData::info().GetReward(RewardType::Dia) / tickets.price;
    PopUpManager::ShowPopUp<Popup_RewardBuy>()
        ->SetUi(Lan::Get(tickets.title), explain, AtlasLoader::GetSprite(ShopHelper::GetRewardIcon(tickets.type)))
        ->SetUi(
            tickets.left, 1, RewardType::Dia,
            [price = tickets.price](int count) { return MainUiHelper::FormatNumberWithCommas(int64_t{price} * count); },
            IfAlive(this,
                    [this, buy, price = tickets.price](int count) {
                        // The price is widened before the multiplication, so a large total can't
                        // overflow an int. The purchase itself waits for Pay's callback, and the
                        // tab may be gone at either step, hence both IfAlive.
                        ShopHelper::Pay(RewardType::Dia, int64_t{price} * count,
                                        IfAlive(this, [this, buy, count] { Run(Claim(buy(count)), Alive); }));
                    }),
            static_cast<int>(std::clamp<int64_t>(payable, 1, tickets.left)));
}

// Uses one, or as many as are held. The second try needs a refusal and a smaller number than
// before: if 10 were refused and 7 are held now, it asks for 7. A single use isn't repeated, nor
// is a refusal with the number unchanged or at 0.
Task<ApiCallBack> EventTap::Use(bool all, std::function<int()> held, std::function<Task<ApiCallBack>(int)> use)
{
    const int count = all ? held() : 1;
    ApiCallBack done = co_await Waiting(use(count));
    // After a lost answer he held fewer than his screen knew. That answer has come first, so the number is right now.
    if (const int left = held(); done.isRefused && all && left > 0 && left < count)
        done = co_await Waiting(use(left));
    // After a failure the tab is drawn here, since the number held may have changed. After a
    // success the caller gets the answer first and can show it before the page changes.
    if (API::TellFailure(done))
        UpdateUi();
    co_return done;
}

Task<> EventTap::Claim(Task<ApiCallBack> action)
{
    co_await Ask::ForRewards(std::move(action));
    UpdateUi();
}

void EventTap::TipOnce(const char* tip, bool isTime, std::function<void()> next)
{
    // The tip's key is also the name under which it is remembered. next runs in either case: at
    // once if no tip is due, otherwise as the popup's callback.
    if (!isTime || Preferences::Has(tip))
        return next();
    Preferences::Set(tip, 1);
    Popup_Common::Tell(Lan::Get(tip))->AddCallBack(std::move(next));
}

// ---- EventPopup

void EventPopup::Describe(TypeBuilder<EventPopup>& type)
{
    FIELDS(type, tabs, pages);
}

void EventPopup::OnCreated()
{
    // Pages are matched to tabs by position, so both lists need the same order. The page is made
    // active before it draws itself.
    tabs->Selected.Add(this, [this](int tab) {
        const Ref<EventTap>& shown = pages.at(static_cast<size_t>(tab));
        for (const Ref<EventTap>& page : pages)
            page->object->SetActive(page == shown);
        shown->UpdateUi();
    });
}

void EventPopup::OnShown()
{
    // A number below zero means that no tab was selected yet, so the popup begins with the game.
    // Later it comes back to the tab that was selected last.
    tabs->Select(tabs->Current() < 0 ? kGame : tabs->Current());
}
