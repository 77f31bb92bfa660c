#pragma once

#include "battle/fighters/battle_entity.h"

// The player's own fighter.
class Hero : public BattleEntity
{
};
