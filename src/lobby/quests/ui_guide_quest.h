// UiGuideQuest: the guide mission on the game page, what a new player should try next. Actions that only this device
// sees report themselves.
#pragma once

#include "engine/time/task.h"
#include "lobby/quests/ui_mission_element.h"

class UiGuideQuest final : public Component
{
public:
    static constexpr QuestSort qSort = QuestSort::GuideMission;

    static void Describe(TypeBuilder<UiGuideQuest>& type);

    static bool IsGuideQuestNow(MissionType missionType);
    static void AchieveSilent(MissionType missionType); // when it is the present one

    void UpdateUi(); // hides the strip when no mission is left
    void OnCreated() override;

private:
    void CountWorn();
    Task<> Claim(QuestType mission);

    bool isWornCounted = false; // reported, as the answer may be on its way

    Ref<UiMissionElement> uiElement;
    Ref<Object> marker; // draws the eye to it after the first battle
};
