// Popups of missions: those of the day, of the week and for good, and those that bring points for the season pass and
// the event pass.
#pragma once

#include "core/widgets/tab_group.h"
#include "lobby/quests/mission_popup.h"

class Popup_Quest final : public MissionPopup
{
public:
    static void Describe(TypeBuilder<Popup_Quest>& type);

    void OnCreated() override;
    void OnShown() override { tabs->Select(static_cast<int>(sort)); } // on the tab where it was closed

private:
    QuestSort qSort() const override { return sort; }
    bool LatestFirst() const override { return true; }
    void OnMove(PageType page, int tab) override;
    void OnClaimed(const std::vector<QuestType>& missions) override;

    QuestSort sort = QuestSort::Daily;
    Ref<TabGroup> tabs; // in the order of their sorts
};

class Popup_SeasonPassQuest final : public MissionPopup
{
public:
    QuestSort qSort() const override { return QuestSort::SeasonPass; }
};

class Popup_EventPassQuest final : public MissionPopup
{
public:
    QuestSort qSort() const override { return QuestSort::EventPass; }
};
