/*
 * Registers the three mission popups and gives Popup_Quest its tabs. Selecting a tab sets the sort
 * that qSort returns, and the base then fills the list from it.
 */
#include "lobby/quests/popup_quest.h"

#include "core/games/play_games_manager.h"
#include "engine/templates/type_builder.h"
#include "lobby/quests/mission_rows.h"

const AtStart questPopups{[] { Types::Add<Popup_Quest, Popup_SeasonPassQuest, Popup_EventPassQuest>(); }};

void Popup_Quest::Describe(TypeBuilder<Popup_Quest>& type)
{
    type.Base<MissionPopup>();
    FIELDS(type, tabs);
}

void Popup_Quest::OnCreated()
{
    // Without the base's part an open popup wouldn't be updated when a new day begins.
    MissionPopup::OnCreated();
    tabs->Selected.Add(this, [this](int tab) {
        sort = static_cast<QuestSort>(tab);
        for (const Ref<UiMissionElement>& row : listElements)
            row->object->SetActive(false); // he has asked for others
        UpdateUi();
        list->SetVertical(1);
    });
}

void Popup_Quest::OnMove(PageType page, int tab)
{
    // Closes just this popup, where the base's way hides them all.
    HideUI();
    PageManager::GoTo(page, tab);
}

void Popup_Quest::OnClaimed(const std::vector<QuestType>& missions)
{
    if (sort == QuestSort::Achievement)
        for (const QuestType mission : missions)
            PlayGamesManager::UnlockAchievement(static_cast<int>(mission));
}
