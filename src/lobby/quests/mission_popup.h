// MissionPopup: the base of popups that list missions and have their rewards claimed, one by one or all at once. A kind
// says which list it shows.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/ui_time_flow.h"
#include "engine/time/task.h"
#include "engine/widgets/scroll_view.h"
#include "lobby/quests/ui_mission_element.h"
#include "session/api/api.h"

class MissionPopup : public UIPopUp
{
public:
    static void Describe(TypeBuilder<MissionPopup>& type);

    void OnCreated() override;
    void OnShown() override;

    void OnClick_GetAllReward();

protected:
    virtual QuestSort qSort() const = 0;
    Quests::Quest& Missions() const;                   // not to be kept: each answer of the service brings a new one
    virtual void UpdateUi();                           // also when the list's period has ended
    virtual bool LatestFirst() const { return false; } // of what can be claimed
    virtual void OnMove(PageType page, int tab);
    virtual void OnClaimed(const std::vector<QuestType>&) {}

    Task<> Claim(Task<ApiCallBack> action, std::vector<QuestType> missions = {});

    std::vector<Ref<UiMissionElement>> listElements;
    Ref<Object> oBtnGetAll;
    Ref<ScrollView> list;

private:
    Ref<UiTimeFlow> uiTimeFlow; // to the end of the period
};
