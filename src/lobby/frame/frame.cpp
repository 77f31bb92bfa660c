#include "engine/templates/type.h"
#include "lobby/frame/lobby.h"
#include "lobby/frame/lobby_top.h"
#include "lobby/frame/page_manager.h"
#include "lobby/lobby_types.h"

void RegisterFrame()
{
    Types::Add<Lobby>("Lobby");
    Types::Add<LobbyBtn>("LobbyBtn");
    Types::Add<LobbyTop>("LobbyTop");
    Types::Add<PageManager>("PageManager");
}
