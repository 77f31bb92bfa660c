// Kinds of pooled projectiles. A kind's template has its name and carries the component that its users expect.
#pragma once

#include "engine/templates/value.h"

// clang-format off
#define PROJECT_TILE_TYPES(X)                                                                                          \
    X(None) X(Unit_03_Ef) X(Unit_05_Ef) X(Unit_06_Atk) X(Unit_06_Ef) X(Unit_09_Atk) X(Ef_Atk_Unit_10_1)                \
    X(Ef_Dmg_SUnit_02_1) X(Ef_Atk_SUnit_02_2) X(Ef_Atk_SUnit_03_1) X(Ef_Atk_SUnit_05_1) X(Ef_Atk_SUnit_07_2)           \
    X(Ef_Dmg_SUnit_10_3) X(Ef_Dmg_SUnit_10_4) X(Ef_Atk_SUnit_14_1) X(Ef_Atk_SUnit_10_1) X(Ef_Atk_SUnit_15_1)           \
    X(Ef_Atk_SUnit_15_2) X(Ef_Atk_SUnit_16_1) X(Ef_Atk_SUnit_16_2) X(Ef_Atk_SUnit_18_2) X(Ef_Atk_SUnit_19_2)           \
    X(Ef_Atk_SUnit_20_2) X(Ef_Atk_SUnit_29_1) X(Ef_Atk_SUnit_30_2_1) X(Ef_Atk_SUnit_30_2_2) X(Ef_Atk_SUnit_30_2_3)     \
    X(Ef_Atk_SUnit_30_2_4) X(Ef_Atk_SUnit_31_1) X(Ef_Atk_SUnit_35_1) X(Ef_Atk_SUnit_36_2) X(Ef_Atk_SUnit_38_1)         \
    X(Ef_Atk_SUnit_44) X(Ef_Atk_SUnit_45) X(Weapon_101_Ef) X(Ef_Weapon_121) X(Weapon_131_Ef) X(Weapon_131_4_Ef)        \
    X(Weapon_131_5_Ef) X(Weapon_131_6_Ef) X(Weapon_141_Ef) X(Weapon_141_2_Ef) X(Weapon_141_5_Ef_2) X(Ef_Weapon_151)    \
    X(Weapon_151_Ef) X(Weapon_151_2_Ef) X(Weapon_151_3_Ef) X(Weapon_151_4_Ef) X(Weapon_151_5_Ef) X(Weapon_151_6_Ef)    \
    X(Weapon_151_7_Ef) X(Weapon_151_8_Ef) X(Ef_Weapon_161) X(Weapon_171_1_Ef) X(Weapon_171_2_Ef) X(Weapon_171_3_Ef)    \
    X(Weapon_171_3_Ef_Rebound) X(Weapon_171_4_Ef) X(Weapon_171_5_Ef) X(Ef_Atk_Weapon_181_1)                            \
    X(Ef_Atk_Weapon_181_3_Ef) X(Ef_Atk_Weapon_181_4) X(Mon_Atk1_Ef) X(Atk_Object_Enemy4) X(Ef_Atk_Token_RedRoom_4)     \
    X(Ef_Atk_Token_RedRoom_5) X(EfAtk_Mon_L_1) X(EfAtk_Mon_L_2) X(EfAtk_Mon_L_3) X(EfAtk_Mon_L_4) X(EfAtk_Mon_L_5)     \
    X(EfAtk_Mon_L_6) X(EfAtk_Mon_L_7) X(EfAtk_Mon_L_8) X(EfAtk_Mon_L_9) X(EfAtk_Mon_L_10) X(EfAtk_Mon_L_11)            \
    X(EfAtk_Mon_L_12) X(EfAtk_Mon_L_13) X(EfAtk_Mon_L_14) X(EfAtk_Mon_L_15) X(EfAtk_Mon_L_16) X(EfAtk_Mon_L_17)        \
    X(EfAtk_Mon_L_18) X(EfAtk_Boss_B_1) X(EfAtk_Boss_B_3) X(EfAtk_Boss_B_4) X(EfAtk_Boss_A_6) X(EfSkill_Boss_B_4)      \
    X(EfSkill_Boss_B_10) X(EfSkill_Boss_B_11) X(EfSkill_Boss_A_1) X(EfSkill_Boss_A_2) X(EfSkill_Boss_A_3)              \
    X(EfSkill_Boss_A_4) X(EfSkill_Boss_A_5) X(EfSkill_Boss_A_6) X(EfSkill_Boss_A_7) X(EfSkill_Boss_A_8)                \
    X(EfSkill_Boss_A_8_2) X(Boss_01_ProjectTile) X(Boss_03_ProjectTile) X(Atk_Object_Enemy2) X(Ef_Atk_Unit_13)         \
    X(Ef_BlackHole) X(Weapon_151_8_Ef2) X(Sub_1_8_Ef) X(Sub_1_9_Ef) X(Ef_Atk_Mon_R2_MBoss3) X(EfAtk_Mon_R3_MBoss)      \
    X(EfAtk_Mon_R3_MBoss_1) X(Mon_R3_MBoss3_Passive) X(Ef_Atk_Hero_303_1) X(Ef_Atk_Hero_303_2)                         \
    X(Ef_Atk_Hero_303_1_Skin1) X(Ef_Atk_Hero_303_2_Skin1) X(Ef_Atk_Hero_303_1_Skin3) X(Ef_Atk_Hero_303_2_Skin3)        \
    X(Ef_Atk_Hero_305) X(Ef_Atk_Hero_305_Skin1) X(Object_Hero_202) X(Object_Hero_301) X(Ef_Hero_204_Ability)           \
    X(Ef_Hero_202_Poison) X(EfAtk_Boss_R3_4) X(EfSkill_Boss_R3_4) X(Ef_Atk_ObjectMon_2) X(Ef_Atk_ObjectMon_3)          \
    X(Ef_Synergy_17_Shoot) X(Mon_R6_Boss_Ef) X(Ef_Hero_312_Mine) X(Ef_Hero_312_Missile)
// clang-format on

enum class ProjectTileType : int32_t // tables hold these numbers: new ones at the end
{
#define X(name) name,
    PROJECT_TILE_TYPES(X)
#undef X
};
template <>
inline constexpr auto kEnumNames<ProjectTileType> = EnumNames<ProjectTileType>({
#define X(name) {#name, ProjectTileType::name},
    PROJECT_TILE_TYPES(X)
#undef X
});
#undef PROJECT_TILE_TYPES
