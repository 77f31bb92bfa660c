#include "lobby/quests/mission_popup.h"

#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/ask.h"
#include "lobby/frame/page_manager.h"
#include "rules/quests/quest_helper.h"
#include "rules/save/server_data.h"
#include "session/api/event_actions.h"

void MissionPopup::Describe(TypeBuilder<MissionPopup>& type)
{
    type.Base<UIPopUp>();
    FIELDS(type, listElements, oBtnGetAll, list);
    OPTIONAL_FIELDS(type, uiTimeFlow);
    OPERATIONS(type, OnClick_GetAllReward);
}

void MissionPopup::ShowUI()
{
    UIPopUp::ShowUI();
    UpdateUi();
    list->SetVertical(1);
}

Quests::Quest& MissionPopup::Missions() const
{
    return *QuestData::info().GetQuest(qSort());
}

void MissionPopup::UpdateUi()
{
    const DateTime now = ServerClock::Now();
    Quests::Quest& missions = Missions();
    missions.CheckTimer(now);
    ShowRows(listElements, QuestHelper::GetChartQuests(qSort()), [&](UiMissionElement& row, QuestType type) {
        row.SetUi(missions, missions.GetElement(type));
        row.SetCallBack(
            [this](UiMissionElement& claimed) {
                Run(Claim(API::GetQuestElementReward(qSort(), claimed.questType), {claimed.questType}), Alive);
            },
            [this](PageType page, int tab) { OnMove(page, tab); });
    });
    for (const Ref<UiMissionElement>& row : listElements)
        row->object->SetAsLast();
    ArrangeRows();
    oBtnGetAll->SetActive(missions.IsQuestGetAble());
    if (uiTimeFlow) {
        const TimeSpan left = missions.GetLeftTime(now);
        uiTimeFlow->object->SetActive(left > TimeSpan());
        uiTimeFlow->ShowLeft(left, [this] { UpdateUi(); });
    }
}

void MissionPopup::ArrangeRows()
{
    Arrange(listElements | std::views::reverse);
}

void MissionPopup::OnMove(PageType page, int tab)
{
    PopUpManager::HideAll();
    PageManager::GoTo(page, tab);
}

void MissionPopup::OnClick_GetAllReward()
{
    std::vector<QuestType> missions = QuestHelper::GetChartQuests(qSort());
    std::erase_if(missions, [this](QuestType type) { return !Missions().IsAbleToGet(type); });
    Run(Claim(API::GetQuestAllReward(qSort()), std::move(missions)), Alive);
}

Task<> MissionPopup::Claim(Task<ApiCallBack> action, std::vector<QuestType> missions)
{
    const bool isDone = co_await Ask::ForRewards(std::move(action));
    if (isDone)
        OnClaimed(missions);
    UpdateUi();
}
