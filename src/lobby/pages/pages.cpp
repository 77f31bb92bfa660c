/*
 * Registers the game page's type and its badge check.
 */
#include "engine/templates/type.h"
#include "lobby/frame/lobby.h"
#include "lobby/pages/page_game.h"

const AtStart pages{[] {
    Types::Add<Page_Game>();
    Lobby::CheckTickers.Add(Page_Game::CheckTicker);
}};
