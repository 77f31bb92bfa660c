// Where the kinds of monsters register, one function for each family.
#pragma once

void RegisterBeamingBosses();
void RegisterJumpingBosses();
void RegisterShootingBosses();
void RegisterJellyMonsters();
void RegisterPigeonMonsters();
void RegisterSwampMonsters();
void RegisterGhostMonsters();
void RegisterEnemyObjects();
void RegisterObjectMonsters();
void RegisterRedRoomTokens();
