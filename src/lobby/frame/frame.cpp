#include "engine/templates/type.h"
#include "lobby/frame/lobby.h"
#include "lobby/frame/lobby_top.h"
#include "lobby/frame/page_manager.h"

const AtStart frame{[] { Types::Add<Lobby, LobbyBtn, LobbyTop, PageManager>(); }};
