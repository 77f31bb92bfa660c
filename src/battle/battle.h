// Everything of the battle that templates may name.
#pragma once

void RegisterBattleTypes();

// One for each folder.
void RegisterCamera();
void RegisterEffects();
void RegisterFighters();
void RegisterHeroes(); // with their weapons
void RegisterHud();    // with the popups of a battle
void RegisterKelmir(); // runs through rooms
void RegisterMaps();   // with waves, objects and tutorials
void RegisterMergeLineUnits();
void RegisterMonsters();
void RegisterProjectiles();
void RegisterRoster();
void RegisterRecording();
void RegisterSession(); // with stats, synergies and buffs
void RegisterUnits();
