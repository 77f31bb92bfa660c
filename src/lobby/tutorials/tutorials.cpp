#include "lobby/frame/lobby.h"
#include "lobby/lobby_types.h"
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

void RegisterTutorials()
{
    Types::Add<LobbyTutoManager>("LobbyTutoManager");
    Types::Add<Popup_Tutorial>("Popup_Tutorial");
    Lobby::AddEntryStep(Teach);
}
