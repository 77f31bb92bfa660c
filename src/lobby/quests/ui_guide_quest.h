// UiGuideQuest: the guide mission on the game page, what a new player should try next. What only this device sees him
// do is reported by the screen where he does it.
#pragma once

#include "engine/time/task.h"
#include "lobby/quests/ui_mission_element.h"

class UiGuideQuest final : public Component
{
public:
    static constexpr QuestSort qSort = QuestSort::GuideMission;

    static void Describe(TypeBuilder<UiGuideQuest>& type);

    static bool IsGuideQuestNow(MissionType missionType);
    static void AchieveSilent(MissionType missionType); // reports it as done, if it is the current one

    void UpdateUi(); // hides the strip when no mission is left
    void OnCreated() override;

private:
    void CountWorn();
    Task<> Claim(QuestType mission);

    bool isWornCounted = false; // reported once, though the answer may still be on its way

    Ref<UiMissionElement> uiElement;
    Ref<Object> marker; // draws the eye to it after the first battle
};
