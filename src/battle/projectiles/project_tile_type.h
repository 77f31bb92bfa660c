// Kinds of pooled projectiles. A kind's template has its name and carries the component that its users expect.
#pragma once

#include "engine/templates/named_enum.h"

// Tables hold these numbers: new ones at the end.
NAMED_ENUM(ProjectTileType, None, Unit_03_Ef, Unit_05_Ef, Unit_06_Atk, Unit_06_Ef, Unit_09_Atk, Ef_Atk_Unit_10_1,
           Ef_Dmg_SUnit_02_1, Ef_Atk_SUnit_02_2, Ef_Atk_SUnit_03_1, Ef_Atk_SUnit_05_1, Ef_Atk_SUnit_07_2,
           Ef_Dmg_SUnit_10_3, Ef_Dmg_SUnit_10_4, Ef_Atk_SUnit_14_1, Ef_Atk_SUnit_10_1, Ef_Atk_SUnit_15_1,
           Ef_Atk_SUnit_15_2, Ef_Atk_SUnit_16_1, Ef_Atk_SUnit_16_2, Ef_Atk_SUnit_18_2, Ef_Atk_SUnit_19_2,
           Ef_Atk_SUnit_20_2, Ef_Atk_SUnit_29_1, Ef_Atk_SUnit_30_2_1, Ef_Atk_SUnit_30_2_2, Ef_Atk_SUnit_30_2_3,
           Ef_Atk_SUnit_30_2_4, Ef_Atk_SUnit_31_1, Ef_Atk_SUnit_35_1, Ef_Atk_SUnit_36_2, Ef_Atk_SUnit_38_1,
           Ef_Atk_SUnit_44, Ef_Atk_SUnit_45, Weapon_101_Ef, Ef_Weapon_121, Weapon_131_Ef, Weapon_131_4_Ef,
           Weapon_131_5_Ef, Weapon_131_6_Ef, Weapon_141_Ef, Weapon_141_2_Ef, Weapon_141_5_Ef_2, Ef_Weapon_151,
           Weapon_151_Ef, Weapon_151_2_Ef, Weapon_151_3_Ef, Weapon_151_4_Ef, Weapon_151_5_Ef, Weapon_151_6_Ef,
           Weapon_151_7_Ef, Weapon_151_8_Ef, Ef_Weapon_161, Weapon_171_1_Ef, Weapon_171_2_Ef, Weapon_171_3_Ef,
           Weapon_171_3_Ef_Rebound, Weapon_171_4_Ef, Weapon_171_5_Ef, Ef_Atk_Weapon_181_1, Ef_Atk_Weapon_181_3_Ef,
           Ef_Atk_Weapon_181_4, Mon_Atk1_Ef, Atk_Object_Enemy4, Ef_Atk_Token_RedRoom_4, Ef_Atk_Token_RedRoom_5,
           EfAtk_Mon_L_1, EfAtk_Mon_L_2, EfAtk_Mon_L_3, EfAtk_Mon_L_4, EfAtk_Mon_L_5, EfAtk_Mon_L_6, EfAtk_Mon_L_7,
           EfAtk_Mon_L_8, EfAtk_Mon_L_9, EfAtk_Mon_L_10, EfAtk_Mon_L_11, EfAtk_Mon_L_12, EfAtk_Mon_L_13, EfAtk_Mon_L_14,
           EfAtk_Mon_L_15, EfAtk_Mon_L_16, EfAtk_Mon_L_17, EfAtk_Mon_L_18, EfAtk_Boss_B_1, EfAtk_Boss_B_3,
           EfAtk_Boss_B_4, EfAtk_Boss_A_6, EfSkill_Boss_B_4, EfSkill_Boss_B_10, EfSkill_Boss_B_11, EfSkill_Boss_A_1,
           EfSkill_Boss_A_2, EfSkill_Boss_A_3, EfSkill_Boss_A_4, EfSkill_Boss_A_5, EfSkill_Boss_A_6, EfSkill_Boss_A_7,
           EfSkill_Boss_A_8, EfSkill_Boss_A_8_2, Boss_01_ProjectTile, Boss_03_ProjectTile, Atk_Object_Enemy2,
           Ef_Atk_Unit_13, Ef_BlackHole, Weapon_151_8_Ef2, Sub_1_8_Ef, Sub_1_9_Ef, Ef_Atk_Mon_R2_MBoss3,
           EfAtk_Mon_R3_MBoss, EfAtk_Mon_R3_MBoss_1, Mon_R3_MBoss3_Passive, Ef_Atk_Hero_303_1, Ef_Atk_Hero_303_2,
           Ef_Atk_Hero_303_1_Skin1, Ef_Atk_Hero_303_2_Skin1, Ef_Atk_Hero_303_1_Skin3, Ef_Atk_Hero_303_2_Skin3,
           Ef_Atk_Hero_305, Ef_Atk_Hero_305_Skin1, Object_Hero_202, Object_Hero_301, Ef_Hero_204_Ability,
           Ef_Hero_202_Poison, EfAtk_Boss_R3_4, EfSkill_Boss_R3_4, Ef_Atk_ObjectMon_2, Ef_Atk_ObjectMon_3,
           Ef_Synergy_17_Shoot, Mon_R6_Boss_Ef, Ef_Hero_312_Mine, Ef_Hero_312_Missile);
