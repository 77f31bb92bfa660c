#include "battle/battle.h"
#include "battle/projectiles/hero_shots.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/projectiles/unit_shots.h"

void RegisterProjectiles()
{
    Types::Add<ProjectTileManager>("ProjectTileManager");
    Types::Add<ProjectTile>("ProjectTile");
    Types::Add<ProjectTile_Arrow>("ProjectTile_Arrow");
    Types::Add<ProjectTile_Target>("ProjectTile_Target");
    Types::Add<ProjectTile_Target_Boom>("ProjectTile_Target_Boom");
    Types::Add<ProjectTile_Shoot>("ProjectTile_Shoot");
    Types::Add<ProjectTile_Shoot_Animator>("ProjectTile_Shoot_Animator");
    Types::Add<ProjectTile_Collider2D>("ProjectTile_Collider2D");
    Types::Add<ProjectTile_Collider2D_Animator>("ProjectTile_Collider2D_Animator");
    Types::Add<ProjectTile_Collider2D_PerSecond>("ProjectTile_Collider2D_PerSecond");
    Types::Add<EfSkill_Boss_B_11>("EfSkill_Boss_B_11");
    Types::Add<Ef_Atk_Hero_305>("Ef_Atk_Hero_305");
    Types::Add<Ef_Atk_SUnit_16_2>("Ef_Atk_SUnit_16_2");
    Types::Add<Ef_Atk_SUnit_29_1>("Ef_Atk_SUnit_29_1");
    Types::Add<Ef_Atk_SUnit_30_2_1>("Ef_Atk_SUnit_30_2_1");
    Types::Add<Ef_Atk_Unit_10_1>("Ef_Atk_Unit_10_1");
    Types::Add<Ef_Atk_Weapon_181_3_Ef>("Ef_Atk_Weapon_181_3_Ef");
    Types::Add<Ef_Hero_202_Poison>("Ef_Hero_202_Poison");
    Types::Add<Ef_Hero_312_Mine>("Ef_Hero_312_Mine");
    Types::Add<Ef_Hero_312_Missile>("Ef_Hero_312_Missile");
    Types::Add<Ef_Synergy_17_Shoot>("Ef_Synergy_17_Shoot");
    Types::Add<Weapon_151_8_Ef2>("Weapon_151_8_Ef2");
    Types::Add<Weapon_151_Ef>("Weapon_151_Ef");
}
