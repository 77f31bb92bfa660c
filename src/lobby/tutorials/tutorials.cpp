/*
 * Ties the tutorials to the lobby at startup: an entry step runs the lesson checks, and a hook
 * tells the session code whether the player is being taught.
 */
#include "battle/session/game_manager.h"
#include "core/scenes/scene_manager.h"
#include "lobby/frame/lobby.h"
#include "lobby/tutorials/lobby_tuto_manager.h"
#include "lobby/tutorials/popup_tutorial.h"
#include "session/chat/hooks.h"

namespace {

Task<> Teach()
{
    if (LobbyTutoManager::instance)
        LobbyTutoManager::instance->CheckAll();
    co_return;
}

} // namespace

const AtStart tutorials{[] {
    Types::Add<LobbyTutoManager, Popup_Tutorial>();
    Lobby::AddEntryStep(Lobby::Entry::Lessons, Teach);
    SessionHooks::isPlayerTaught = [] {
        // The scene is tested first, so the map type is read only in a battle.
        const bool isFirstBattle =
            SceneManager::Current() == eSceneType::InGame && GameManager::mapType() == MapType::Tuto;
        return LobbyTutoManager::IsChatTutorialActive_Game || isFirstBattle;
    };
}};
