/*
 * Registers the hero, his tokens, the creature, the tombstone, the death camera and the weapons
 * with the type registry at start, which needs their full declarations from these headers.
 */
#include "battle/heroes/death_cam.h"
#include "battle/heroes/hero.h"
#include "battle/heroes/hero_tokens.h"
#include "battle/heroes/in_game_creature.h"
#include "battle/heroes/tomb_stone.h"
#include "battle/weapons/target_weapons.h"

const AtStart heroes{[] {
    Types::Add<Hero>();
    Types::Add<Token_Hero310, Hero_309_Token, Hero_314_Token_1, Hero_314_Token_2, DeathCam, InGame_Creature,
               TombStone>();

    Types::Add<Weapon_151, Weapon_181_5, Weapon_Cannon, Weapon_Collider, Weapon_Shoot, Weapon_Spear, Weapon_Target,
               Weapon_Target_Splash>();
}};
