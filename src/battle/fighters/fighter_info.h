#pragma once

class BattleEntity;

// Opens what there is to know about a fighter that the player has tapped; the screen provides it.
inline void (*showFighterInfo)(BattleEntity& tapped) = nullptr;
