// Everything of the lobby that templates may name.
#pragma once

void RegisterLobbyTypes();

// One for each folder.
void RegisterStart(); // scenes from the logo to the loading of a battle
void RegisterFrame(); // what all pages stand in
void RegisterGrowth(); // abilities, the union, rerolls
void RegisterItems(); // equipment, the blacksmith, awakening
void RegisterVillage(); // the collection of Kelmir parts and its village
void RegisterModes(); // the choice of what to play
void RegisterPages();
void RegisterShop();
void RegisterBoards(); // leaderboards, their rewards and the players on them
void RegisterQuests(); // missions, with the events and offers beside them on the game page
void RegisterAccount(); // with the pickers of countries and languages
void RegisterOptions(); // with the update notice and small popups that pages fill
void RegisterUnitPage(); // the page of mercenaries, and their levels
void RegisterHeroPopups();
void RegisterMail();
void RegisterOffers(); // what is sold for some time only
void RegisterTutorials(); // last: they wait for what else the lobby has to say
