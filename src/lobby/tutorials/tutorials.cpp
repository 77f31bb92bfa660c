#include "lobby/frame/lobby.h"
#include "lobby/tutorials/lobby_tuto_manager.h"
#include "lobby/tutorials/popup_tutorial.h"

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
}};
