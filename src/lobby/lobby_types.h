// Everything of the lobby that templates may name.
#pragma once

void RegisterLobbyTypes();

// One for each folder.
void RegisterStart(); // scenes from the logo to the loading of a battle
void RegisterFrame(); // what all pages stand in
void RegisterPages();
