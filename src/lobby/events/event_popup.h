// EventPopup: the base of the monthly events that have several tabs. The template puts a TabGroup "tabs" over "pages",
// whose children are EventTaps; the popup reopens where it was left.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/tab_group.h"
#include "core/widgets/ui_time_flow.h"
#include "engine/time/task.h"
#include "rules/quests/quest_types.h"
#include "rules/shop/reward_type.h"
#include "session/api/api.h"

// What one tab shows.
class EventTap : public Component
{
public:
    virtual void UpdateUi() = 0; // whenever the tab is shown, and when a day begins

    void OnEnabled() override;
    void OnDisabled() override { days.Stop(); }

protected:
    static bool CheckRunning(MonthlyEventType event); // tells the player if it is over
    // Until the end of the month's events.
    static void CountDown(UiTimeFlow& flow, Label& label);

    // Sells tickets for diamonds, as many as are left for today.
    struct Tickets
    {
        const char* title;
        RewardType type;
        int left, price;
    };
    void AskHowMany(const Tickets& tickets, API::Operation<int> buy);
    // Uses one ticket or all that he holds. If that fails, tells why and updates the tab.
    Task<ApiCallBack> Use(bool all, std::function<int()> held, std::function<Task<ApiCallBack>(int)> use);

    Task<> Claim(Task<ApiCallBack> action); // shows the rewards, then updates the tab
    // When `isTime` for the first time, shows `tip`: all tickets can be used at once. Then calls `next`.
    void TipOnce(const char* tip, bool isTime, std::function<void()> next);

private:
    Subscription days;
};

class EventPopup : public UIPopUp
{
public:
    static void Describe(TypeBuilder<EventPopup>& type);

    void OnCreated() override;
    void OnShown() override;

private:
    static constexpr int kGame = 1; // the tab to begin with, after that of the missions

    Ref<TabGroup> tabs;
    std::vector<Ref<EventTap>> pages;
};
