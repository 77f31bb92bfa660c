#include "engine/templates/type.h"
#include "lobby/frame/lobby.h"
#include "lobby/lobby_types.h"
#include "lobby/pages/page_game.h"

void RegisterPages()
{
    Types::Add<Page_Game>("Page_Game");
    Lobby::CheckTickers.Add(Page_Game::CheckTicker);
}
