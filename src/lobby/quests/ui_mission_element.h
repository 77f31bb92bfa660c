// UiMissionElement: one mission in any list of them (templates/lobby/MissionRow.xml). It asks the service for nothing:
// the list that owns it hears what is tapped.
//
//     row.SetUi(quest, quest.GetElement(mission));
//     row.SetCallBack([this](UiMissionElement& row) { Claim(row); }, PageManager::GoTo);
#pragma once

#include "core/shop/ui_reward_element.h"
#include "lobby/frame/page_type.h"
#include "rules/save/quest_lists.h"

class UiMissionElement : public Component
{
public:
    using Clicked = std::function<void(UiMissionElement&)>;
    using Move = std::function<void(PageType, int sort)>;

    QuestSort questSort{};
    QuestType questType{};

    static void Describe(TypeBuilder<UiMissionElement>& type);

    QuestType StandsFor() const { return questType; }
    void SetUi(Quests::Quest& quest, const Quests::QuestElement& element);
    void SetCallBack(Clicked clicked, Move move);
    void OnClick_Move();
    void OnClick_GetReward();

    bool IsGetAble() const { return oBtnGet && oBtnGet->ActiveSelf(); }
    bool IsComplete() const { return oComplete && oComplete->ActiveSelf(); } // its reward has been claimed

private:
    Ref<Label> tExplain, tExp;
    Ref<Image> gauge;
    std::vector<Ref<UiRewardElement>> uiRewards;
    Ref<Object> oComplete, oBtnGet, oBtnMove;
    Clicked onClicked;
    Move onMove;
};
