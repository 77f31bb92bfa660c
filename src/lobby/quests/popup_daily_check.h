// Popup_DailyCheck: a gift for every day on which the player looks in, on two tracks of seven days. After a missed day
// the first track goes on, and the second begins anew.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/shop/ui_reward_element.h"
#include "core/widgets/tab_group.h"
#include "core/widgets/ui_time_flow.h"
#include "engine/time/task.h"

class UiDailyRewardElement final : public Component
{
public:
    static void Describe(TypeBuilder<UiDailyRewardElement>& type);

    void SetUi(const Reward& reward, int day); // from 0
    void SetUi(bool complete, bool isNext);

private:
    Ref<Label> tDay;
    Ref<UiRewardElement> uiReward;
    Ref<Object> oNext; // draws the eye to what can be claimed now
};

class UiAttendTap final : public Component
{
public:
    static void Describe(TypeBuilder<UiAttendTap>& type);

    void OnCreated() override;
    void UpdateUi();

    void OnClick_Attend();

private:
    Task<> Attend();

    int sort = 0;
    std::vector<Ref<UiDailyRewardElement>> listElements;
    Ref<UiTimeFlow> uiTimeFlow;
    Ref<Object> oAlreadyGet, oBtnGet;
};

class Popup_DailyCheck final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_DailyCheck>& type);

    void OnCreated() override;
    void OnShown() override { tabs->Select(std::max(tabs->Current(), 0)); } // on the tab where it was closed

private:
    Ref<TabGroup> tabs;
    std::vector<Ref<UiAttendTap>> listAttends;
};
