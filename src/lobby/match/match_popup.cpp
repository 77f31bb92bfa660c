/*
 * Hears of shutdowns and leaving partners while a popup is enabled, passes a shutdown on unless
 * its reason is Ok, and ends the session when the popup hides.
 */
#include "lobby/match/match_popup.h"

#include "core/events/event_manager.h"
#include "core/scenes/scene_manager.h"
#include "session/match/match_making.h"

void MatchPopup::OnEnabled()
{
    EventManager::Listen(UEventType::OnMatchShutdown, this, &MatchPopup::OnMatchShutdown);
    EventManager::Listen(UEventType::OnPlayerLeft, this, &MatchPopup::PartnerLeft);
}

void MatchPopup::OnHidden()
{
    // In Loading_PvP the session must live on.
    if (SceneManager::Current() != eSceneType::Loading_PvP)
        MatchMaking::instance().ShutDown();
}

void MatchPopup::OnMatchShutdown(ShutdownReason reason)
{
    if (reason != ShutdownReason::Ok)
        SessionEnded(reason);
}
