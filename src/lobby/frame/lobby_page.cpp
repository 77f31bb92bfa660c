/*
 * Shows a lobby page on the tab asked for, and redraws it when server data, inventory or guild
 * change.
 */
#include "lobby/frame/lobby_page.h"

#include "core/events/event_manager.h"

void LobbyPage::ShowPage(int newSort, float scrollPosition)
{
    object->SetActive(true);
    // A kept tab with a new scroll position still goes through GoSort.
    if (newSort != kSameSort || scrollPosition != kSameScroll)
        GoSort(newSort == kSameSort ? sort : newSort, scrollPosition);
    UpdateUi();
}

void LobbyPage::OnEnabled()
{
    EventManager::Listen(UEventType::ServerDataChanged, this, &LobbyPage::UpdateUi);
    EventManager::Listen(UEventType::InventoryChanged, this, &LobbyPage::UpdateUi);
    EventManager::Listen(UEventType::GuildChanged, this, &LobbyPage::UpdateUi);
}
