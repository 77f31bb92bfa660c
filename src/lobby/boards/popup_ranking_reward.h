// Popup_RankingReward: what each rank of a leaderboard is paid at its end.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/shop/ui_reward_element.h"
#include "core/widgets/ui_time_flow.h"
#include "engine/time/task.h"
#include "rules/quests/quest_types.h"

class UiRankingRewardElement final : public Component
{
public:
    static void Describe(TypeBuilder<UiRankingRewardElement>& type);

    void SetUi(int rewardID, int min, int max); // ranks, the last one included

private:
    Ref<Label> tRankRange;
    std::vector<Ref<UiRewardElement>> listElements;
};

class Popup_RankingReward final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_RankingReward>& type);

    void SetUi(RankType newRankType, int newMyRank); // 0 without a rank
    void ShowExample() override { SetUi(RankType::Rank_Pigeon, 7); }

private:
    struct Range
    {
        int id = 0; // row of the reward table
        int min = 0, max = 0;
    };
    void UpdateUi();
    Task<> Load(RankType type);
    void ShowRanges(const std::vector<Range>& ranges);

    Ref<Label> tMapName, tMyRank, tExplain;
    Ref<UiTimeFlow> _uiTimeFlow;
    std::vector<Ref<UiRankingRewardElement>> listElements;
    RankType rankType{};
    int myRank = 0;
};
