
/*
 * Hands three general monster types to Types::Add at program start.
 */
#include "battle/monsters/monster_ways.h"

const AtStart monsters{[] { Types::Add<Monster, Monster_Fly, Monster_Range>(); }};
