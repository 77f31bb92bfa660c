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
    const auto show = [&label](TimeSpan left) {
        label.text = Format(Lan::Get("Str_EventLeft"), left.Days(), left.Hours(), left.Minutes(), left.Seconds());
    };
    const auto start = [&flow, &label] { CountDown(flow, label); };
    const TimeSpan left = QuestHelper::GetEnd(QuestHelper::End::Event) - ServerClock::Now();
    show(std::max(left, TimeSpan()));
    flow.SetTimer(left, show, start, [] {});
}

void EventTap::ShowDaysLeft(Label& label)
{
    const TimeSpan left = QuestHelper::GetEnd(QuestHelper::End::Event) - ServerClock::Now();
    label.object->SetActive(left > TimeSpan());
    label.text = Format(Lan::Get("Str_EventShopLeft"), left.Days(), left.Hours());
}

void EventTap::ShowInfo(const std::string& title, int lines)
{
    std::vector<std::string> texts;
    for (int line = 1; line <= lines; ++line)
        texts.push_back(Lan::Get(Format("{0}_{1}", title, line)));
    if (auto* info = PopUpManager::ShowPopUp<Popup_Info>())
        info->SetUi(Lan::Get(title), "", texts);
}

void EventTap::AskHowMany(const Tickets& tickets, API::Operation<int> buy)
{
    const std::string explain = Format(Lan::Get("Str_TodayLeftCnt"), tickets.left);
    if (tickets.left < 1) {
        ToastManager::SetText(explain);
        return;
    }
    auto* popup = PopUpManager::ShowPopUp<Popup_RewardBuy>();
    if (!popup)
        return;
    const int64_t payable = CostData::info().GetReward(RewardType::Dia) / tickets.price;
    popup->SetUi(Lan::Get(tickets.title), explain, AtlasLoader::GetSprite(ShopHelper::GetRewardIcon(tickets.type)))
        ->SetUi(
            tickets.left, 1, RewardType::Dia,
            [price = tickets.price](int count) { return MainUiHelper::FormatNumberWithCommas(int64_t{price} * count); },
            IfAlive(this,
                    [this, buy, price = tickets.price](int count) {
                        ShopHelper::Pay(RewardType::Dia, int64_t{price} * count,
                                        IfAlive(this, [this, buy, count] { Run(Claim(buy(count)), Alive); }));
                    }),
            static_cast<int>(std::clamp<int64_t>(payable, 1, tickets.left)));
}

Task<> EventTap::Claim(Task<ApiCallBack> action)
{
    co_await Ask::ForRewards(std::move(action));
    UpdateUi();
}

void EventTap::TipOnce(const char* tip, bool isTime, std::function<void()> next)
{
    auto* dialog = isTime && !Preferences::Has(tip) ? Popup_Common::Tell(Lan::Get(tip)) : nullptr;
    if (!dialog) {
        next();
        return;
    }
    Preferences::Set(tip, 1);
    dialog->AddCallBack(std::move(next));
}

// ---- EventPopup

void EventPopup::Describe(TypeBuilder<EventPopup>& type)
{
    type.Base<UIPopUp>();
    FIELDS(type, tabs, pages);
}

void EventPopup::OnCreated()
{
    UIPopUp::OnCreated();
    tabs->Selected.Add(this, [this](int tab) {
        const Ref<EventTap>& shown = pages.at(static_cast<size_t>(tab));
        for (const Ref<EventTap>& page : pages)
            page->object->SetActive(page == shown);
        shown->UpdateUi();
    });
}

void EventPopup::ShowUI()
{
    UIPopUp::ShowUI();
    tabs->Select(tabs->Current() < 0 ? kGame : tabs->Current());
}
