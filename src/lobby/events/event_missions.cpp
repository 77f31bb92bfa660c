#include "lobby/events/event_missions.h"

#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/templates/type_builder.h"
#include "engine/widgets/parts.h"
#include "lobby/frame/page_manager.h"
#include "lobby/shop/page_shop.h"
#include "rules/quests/quest_helper.h"
#include "rules/save/server_data.h"
#include "session/api/event_actions.h"

const AtStart eventMissions{[] { Types::Add<UiEventMissionElement, BingoTap_Mission, BoardTap_Mission>(); }};

// ---- One mission

void UiEventMissionElement::Describe(TypeBuilder<UiEventMissionElement>& type)
{
    type.Base<UiMissionElement>();
    OPTIONAL_FIELDS(type, uiShopAd, uiReward2);
}

void UiEventMissionElement::SetUi(Quests::Quest& quest, const Quests::QuestElement& element)
{
    UiMissionElement::SetUi(quest, element);
    if (uiReward2)
        uiReward2->SetReward(Quests::Quest::GetReward(questType, 1));
}

void UiEventMissionElement::SetAD(Quests::Quest& quest, const Quests::QuestElement& element, TimerType timer,
                                  std::function<void()> watch)
{
    uiShopAd->UpdateAD(timer, ServerClock::Now(), 1);
    uiShopAd->SetCallBack(std::move(watch));
    SetUi(quest, element);
}

// ---- The tab

void EventTap_Mission::Describe(TypeBuilder<EventTap_Mission>& type)
{
    FIELDS(type, uiElement_AD, listElements, tLeftTime, oBtnGetAll);
    OPERATIONS(type, OnClick_GetAllReward);
}

void EventTap_Mission::UpdateUi()
{
    const Constants own = Own();
    Quests::Quest& missions = *QuestData::info().GetQuest(own.qSort);
    missions.CheckTimer(ServerClock::Now());
    const auto claim = [this, own](UiMissionElement& row) {
        Run(Claim(API::GetQuestElementReward(own.qSort, row.questType)), Alive);
    };
    const auto move = [](PageType page, int tab) {
        PopUpManager::HideAll();
        PageManager::GoTo(page, tab);
    };
    ShowRows(listElements, QuestHelper::GetChartQuests(own.qSort), [&](UiEventMissionElement& row, QuestType type) {
        row.SetUi(missions, missions.GetElement(type));
        row.SetCallBack(claim, move);
        row.object->SetAsLast();
    });
    // The ad comes first, then what can be claimed; what is done goes to the end.
    for (const Ref<UiEventMissionElement>& row : listElements | std::views::reverse)
        if (row->IsGetAble())
            row->object->SetSiblingIndex(0);
        else if (row->IsComplete())
            row->object->SetAsLast();
    uiElement_AD->SetAD(missions, missions.GetElement(own.adMission), own.timer, [this] { Run(GetAD(), Alive); });
    uiElement_AD->object->SetSiblingIndex(0);
    oBtnGetAll->SetActive(missions.IsQuestGetAble());
    ShowDaysLeft(*tLeftTime);
}

Task<> EventTap_Mission::GetAD()
{
    const Constants own = Own();
    const bool isEarned = co_await Page_Shop::ShowRewarded(own.ad);
    if (isEarned)
        co_await Claim(API::QuestAD(own.qSort, own.adMission, own.timer));
}

void EventTap_Mission::OnClick_GetAllReward()
{
    Run(Claim(API::GetQuestAllReward(Own().qSort)), Alive);
}
