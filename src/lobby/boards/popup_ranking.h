// Popup_Ranking: the leaderboards, one at a time. Most have a board for each league, and a player sees his own and all
// better ones.
//
//     PopUpManager::ShowPopUp<Popup_Ranking>()->ShowRank(RankType::Rank_Pigeon);
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/ui_parts.h"
#include "core/widgets/ui_time_flow.h"
#include "engine/time/task.h"
#include "engine/widgets/drop_down.h"
#include "engine/widgets/scroll_view.h"
#include "lobby/boards/ui_ranking_element.h"
#include "rules/quests/quest_types.h"
#include "session/api/leaderboards.h"

class Popup_Ranking final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_Ranking>& type);

    static std::string GetRankTierName(RankTier tier);

    void ShowRank(RankType type); // in the player's own league
    void OnClick_RankingReward();

    void OnCreated() override;
    void OnShown() override { ShowRank(rankType); }

private:
    struct Row // of any board
    {
        int rank = 0;
        std::string id, name;
        int64_t score = 0;
        std::optional<RankData> data;
        bool isOwn = false;
    };

    void UpdateUi(RankType newType, RankTier tier);
    void ShowTabs();
    void ShowReset(RankTier tier);
    Task<> Load(int request, RankType type, RankTier tier);
    static Task<std::optional<std::vector<Row>>> LoadBoard(RankType type, RankTier tier);
    Task<std::optional<std::vector<Row>>> LoadArenaLeaderboard();
    void ShowRows(const std::vector<Row>& rows);

    std::vector<Ref<UiRankingElement>> listElements;
    Ref<UiRankingElement> uiElement_me;
    std::vector<Ref<UiSimple>> tabs;
    Ref<ScrollView> boards; // scrolls the tabs
    Ref<UiTimeFlow> _uiTimeFlow;
    Ref<Label> tLeague;
    Ref<Object> oRankReward, oEmpty;
    Ref<DropDown> dropdown;
    RankType rankType = RankType::Stage_Normal_1;
    int myRank = 0;  // 0 without an entry
    int request = 0; // the last one: answers to earlier ones are dropped
};
