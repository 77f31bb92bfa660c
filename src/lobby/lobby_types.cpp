#include "lobby/lobby_types.h"

void RegisterLobbyTypes()
{
    RegisterAccount();
    RegisterOptions();
    RegisterStart();
    RegisterFrame();
    RegisterGrowth();
    RegisterItems();
    RegisterPages();
    RegisterQuests();
    RegisterUnitPage();
    RegisterHeroPopups();
}
