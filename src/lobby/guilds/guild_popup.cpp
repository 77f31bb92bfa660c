/*
 * Brings both guild events and the opening of the popup to Refresh, which hands the cached guild
 * to UpdateUi or closes the popup. With a guild in the cache it draws at once; otherwise Load
 * waits for the answer first.
 */
#include "lobby/guilds/guild_popup.h"

#include "core/events/event_manager.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "session/api/guilds.h"

void GuildPopup::OnEnabled()
{
    EventManager::Listen(UEventType::GuildChanged, this, &GuildPopup::Refresh);
    EventManager::Listen(UEventType::GuildInfoUpdated, this, &GuildPopup::Refresh);
}

void GuildPopup::OnShown()
{
    if (GuildCache::Get()) {
        Refresh();
        API::RefreshGuildCache(); // others may have changed it since; the answer raises the events
    } else
        Run(Load());
}

Task<> GuildPopup::Load()
{
    co_await Waiting(API::RefreshGuildCache());
    Refresh();
}

void GuildPopup::Refresh()
{
    if (const GuildInfo* guild = GuildCache::Get())
        return UpdateUi(*guild);
    // These are hidden as well, so that no question about the former guild stays open.
    for (const PopUpState question : {PopUpState::Popup_RewardBuy, PopUpState::Popup_Country}) // opened by this popup
        PopUpManager::HidePopup(question);
    HideUI();
}
