/*
 * Registers the projectile manager and the projectile components in one action at start, from the
 * plain shots and areas to the special ones of single heroes, units and weapons.
 */
#include "battle/projectiles/hero_shots.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/projectiles/unit_shots.h"

const AtStart projectiles{[] {
    Types::Add<ProjectTileManager, ProjectTile, ProjectTile_Arrow, ProjectTile_Target, ProjectTile_Target_Boom,
               ProjectTile_Shoot, ProjectTile_Shoot_Animator, ProjectTile_Collider2D, ProjectTile_Collider2D_Animator,
               ProjectTile_Collider2D_PerSecond, EfSkill_Boss_B_11, Ef_Atk_Hero_305, Ef_Atk_SUnit_16_2,
               Ef_Atk_SUnit_29_1, Ef_Atk_SUnit_30_2_1, Ef_Atk_Unit_10_1, Ef_Atk_Weapon_181_3_Ef, Ef_Hero_202_Poison,
               Ef_Hero_312_Mine, Ef_Hero_312_Missile, Ef_Synergy_17_Shoot, Weapon_151_8_Ef2, Weapon_151_Ef>();
}};
