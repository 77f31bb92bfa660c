// Popup_GuildQuest: the missions of a member, and the gifts for what all members have done this week.
#pragma once

#include "core/widgets/tab_group.h"
#include "core/widgets/ui_time_flow.h"
#include "engine/widgets/scroll_view.h"
#include "lobby/guilds/guild_popup.h"
#include "lobby/quests/ui_mission_element.h"
#include "lobby/quests/ui_score_reward_element.h"
#include "session/api/api.h"

class Popup_GuildQuest final : public GuildPopup
{
public:
    static void Describe(TypeBuilder<Popup_GuildQuest>& type);

    static float GetGauge(int score); // each gift has an equal part of the gauge, whatever score it needs

    void OnShown() override;
    void OnAnimFinished() override;

    void OnClick_GetRewardAll();

private:
    using Rows = std::vector<Ref<UiMissionElement>>;

    void UpdateUi(const GuildInfo& guild) override;
    void ShowScore();
    QuestSort CurrentSort() const;
    Task<> Claim(Task<ApiCallBack> action);

    Ref<TabGroup> tabs;
    Rows listElements, listDailyElements;
    std::vector<Ref<UiScoreRewardElement>> listRewardElements;
    std::vector<Ref<ScrollView>> scrollRects; // one for each tab
    Ref<UiTimeFlow> uiTimeFlow;
    Ref<Label> tScore;
    Ref<Image> imgGauge;
    Ref<Object> oBtnGetAll;
};
