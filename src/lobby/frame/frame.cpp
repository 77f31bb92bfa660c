/*
 * Registers the classes of the lobby's frame when the program starts; it does nothing else.
 */
#include "engine/templates/type.h"
#include "lobby/frame/lobby.h"
#include "lobby/frame/lobby_top.h"
#include "lobby/frame/page_manager.h"
#include "lobby/frame/popup_storage_chuck.h"

const AtStart frame{[] { Types::Add<Lobby, LobbyBtn, LobbyTop, PageManager, Popup_Simple, Popup_StorageChuck>(); }};
