#include "lobby/frame/lobby_page.h"

#include "core/events/event_manager.h"

void LobbyPage::ShowPage(int newSort, float scrollPosition)
{
    object->SetActive(true);
    if (newSort != kSameSort || scrollPosition != kSameScroll)
        GoSort(newSort == kSameSort ? sort : newSort, scrollPosition);
    UpdateUi();
}

void LobbyPage::HidePage()
{
    object->SetActive(false);
}

void LobbyPage::OnEnabled()
{
    EventManager::Add_Event(UEventType::ServerDataChanged, this, &LobbyPage::DataSaved);
    EventManager::Add_Event(UEventType::InventoryChanged, this, &LobbyPage::DataSaved);
    EventManager::Add_Event(UEventType::GuildChanged, this, &LobbyPage::DataSaved);
}

void LobbyPage::OnDisabled()
{
    EventManager::Remove_Event(UEventType::ServerDataChanged, this, &LobbyPage::DataSaved);
    EventManager::Remove_Event(UEventType::InventoryChanged, this, &LobbyPage::DataSaved);
    EventManager::Remove_Event(UEventType::GuildChanged, this, &LobbyPage::DataSaved);
}
