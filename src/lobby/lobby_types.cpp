/*
 * Registers the types of the whole lobby by calling the function of each folder in turn, with the
 * tutorials at the end.
 */
#include "lobby/lobby_types.h"

void RegisterLobbyTypes()
{
    RegisterAccount();
    RegisterMail();
    RegisterOffers();
    RegisterOptions();
    RegisterStart();
    RegisterBoards();
    RegisterFrame();
    RegisterGrowth();
    RegisterItems();
    RegisterVillage();
    RegisterModes();
    RegisterPages();
    RegisterQuests();
    RegisterUnitPage();
    RegisterHeroPopups();
    RegisterShop();
    RegisterTutorials();
}
