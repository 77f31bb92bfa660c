#include "lobby/lobby_types.h"

void RegisterLobbyTypes()
{
    RegisterStart();
    RegisterFrame();
    RegisterPages();
}
