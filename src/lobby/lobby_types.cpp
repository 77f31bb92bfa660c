#include "lobby/lobby_types.h"

void RegisterLobbyTypes()
{
    RegisterAccount();
    RegisterOptions();
    RegisterStart();
    RegisterBoards();
    RegisterFrame();
    RegisterGrowth();
    RegisterItems();
    RegisterPages();
    RegisterQuests();
    RegisterUnitPage();
    RegisterHeroPopups();
    RegisterShop();
}
