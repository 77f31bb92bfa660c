#include "battle/battle.h"
#include "battle/heroes/death_cam.h"
#include "battle/heroes/hero.h"
#include "battle/heroes/hero_tokens.h"
#include "battle/heroes/in_game_creature.h"
#include "battle/heroes/tomb_stone.h"
#include "battle/weapons/target_weapons.h"

void RegisterHeroes_101_105();
void RegisterHeroes_201_206();
void RegisterHeroes_301_306();
void RegisterHeroes_307_311();
void RegisterHeroes_312_314();

void RegisterHeroes()
{
    Types::Add<Hero>("Hero");
    RegisterHeroes_101_105();
    RegisterHeroes_201_206();
    RegisterHeroes_301_306();
    RegisterHeroes_307_311();
    RegisterHeroes_312_314();
    Types::Add<Token_Hero310>("Token_Hero310");
    Types::Add<Hero_309_Token>("Hero_309_Token");
    Types::Add<Hero_314_Token_1>("Hero_314_Token_1");
    Types::Add<Hero_314_Token_2>("Hero_314_Token_2");
    Types::Add<DeathCam>("DeathCam");
    Types::Add<InGame_Creature>("InGame_Creature");
    Types::Add<TombStone>("TombStone");

    Types::Add<Weapon_151>("Weapon_151");
    Types::Add<Weapon_181_5>("Weapon_181_5");
    Types::Add<Weapon_Cannon>("Weapon_Cannon");
    Types::Add<Weapon_Collider>("Weapon_Collider");
    Types::Add<Weapon_Shoot>("Weapon_Shoot");
    Types::Add<Weapon_Spear>("Weapon_Spear");
    Types::Add<Weapon_Target>("Weapon_Target");
    Types::Add<Weapon_Target_Splash>("Weapon_Target_Splash");
}
