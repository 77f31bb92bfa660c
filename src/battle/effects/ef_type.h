// Kinds of pooled effects. A kind's template has its name, and so has the child of a fighter at which it is shown.
#pragma once

#include "engine/templates/value.h"

// clang-format off
#define EF_TYPES(X)                                                                                                    \
    X(Ef_Damaged) X(Ef_Text) X(Ef_LevelUp) X(Ef_Skill_Hero101) X(Ef_Hero_202_Ability) X(Ef_UnitUpgrade)                \
    X(Ef_SkillHero) X(Ef_Boss_Landing) X(Ef_MonPosition) X(Ef_TouchHand_InGame) X(Ef_TouchHand_Lobby)                  \
    X(Ef_Synergy_16) X(Ef_Shield) X(Ef_Heal) X(Ef_Wound) X(Ef_Landing) X(Ef_Landing_Legend) X(Ef_UnitUp)               \
    X(Ef_PowerUp) X(Sign_UpgradePossible) X(Ef_HeroEarthquake) X(Ef_Item_215) X(Ef_Item_215_2) X(Ef_Dmg_SUnit_01_1)    \
    X(Ef_Dmg_SUnit_02_1) X(Ef_Dmg_SUnit_04_1) X(Ef_Dmg_SUnit_04_2) X(Ef_Resurrection) X(Ef_Dmg_SUnit_06_1)             \
    X(Ef_Dmg_SUnit_07_1) X(Ef_Dmg_SUnit_08_1) X(Ef_Dmg_SUnit_09_1) X(Ef_Dmg_SUnit_09_2) X(Ef_Dmg_SUnit_10_1)           \
    X(Ef_Dmg_SUnit_10_2) X(Ef_Dmg_SUnit_11_1) X(Ef_Atk_SUnit_11_2) X(Ef_Dmg_SUnit_12_1) X(Ef_Dmg_SUnit_12_2)           \
    X(Ef_Dmg_SUnit_13_1) X(Ef_Dmg_SUnit_13_2) X(Ef_Dmg_SUnit_15_2) X(Ef_Dmg_SUnit_17_1) X(Ef_Dmg_SUnit_18_1)           \
    X(Ef_Dmg_SUnit_18_2) X(Ef_Atk_SUnit_19_1) X(Ef_Dmg_SUnit_20_1) X(Ef_Dmg_SUnit_21_1) X(Ef_Dmg_SUnit_21_2)           \
    X(Ef_Dmg_SUnit_22_1) X(Ef_Dmg_SUnit_22_2) X(Ef_Dmg_SUnit_23_1) X(Ef_Dmg_SUnit_23_2) X(Ef_Dmg_SUnit_24_1)           \
    X(Ef_Dmg_SUnit_25_1) X(Ef_Dmg_SUnit_25_2) X(Ef_Dmg_SUnit_26_1) X(Ef_Dmg_SUnit_27_1) X(Ef_Dmg_SUnit_27_2)           \
    X(Ef_SUnit_27_Change) X(Ef_Dmg_SUnit_28_1) X(Ef_Dmg_SUnit_29_1) X(Ef_Dmg_SUnit_29_2) X(Ef_Atk_SUnit_29_2)          \
    X(Ef_Dmg_SUnit_30_1) X(Ef_Dmg_SUnit_30_2) X(Ef_Atk_SUnit_35_2) X(Ef_Dmg_SUnit_37_1) X(Ef_Dmg_SUnit_37_2)           \
    X(Ef_Dmg_SUnit_33_1) X(Ef_Dmg_SUnit_33_2) X(Ef_Dmg_SUnit_33_3) X(Ef_Dmg_SUnit_33_4) X(Ef_Atk_SUnit_34_1)           \
    X(Ef_Dmg_SUnit_36_1) X(Ef_Dmg_Unit_A_21_1) X(EfDmg_Unit_05) X(EfDmg_FireSplash) X(EfSkill_Boss_A_3_Sign)           \
    X(EfSkill_Boss_A_4_Sign) X(EfSkill_Boss_A_5_Sign) X(EfSkill_Boss_A_6_Sign) X(EfSkill_Boss_A_7_Sign)                \
    X(EfSkill_Boss_A_8_Sign) X(EfSkill_Boss_A_11_Sign) X(Ef_Death) X(Ef_Stun) X(Ef_Slow) X(Ef_Weak) X(Ef_Taunt)        \
    X(Weapon_131_6_Ef2) X(Weapon_151_8_Ef2) X(Ef_ChainLightning) X(Ef_Dmg_Weapon_181_5) X(Ef_Talk)          \
    X(Ef_Hero_314_Token_Bomb)
// clang-format on

enum class Ef_Type : int32_t
{
// First reading of the list: each entry becomes a bare enumerator, so X(Ef_Text) turns into
// `Ef_Text,`. X is undefined again right after, because the name table below gives it another
// meaning.
#define X(name) name,
    // The values follow the order of the list: Ef_Damaged is 0, Ef_Text 1, Ef_LevelUp 2. An entry
    // put in the middle raises the number of each one behind it, while one added at the end leaves
    // the others alone. A value-initialised Ef_Type is Ef_Damaged, as there is no entry for
    // "none".
    EF_TYPES(X)
#undef X
};
// Second reading of the same list, so that names and values can't drift apart: X(Ef_Stun) becomes
// the pair "Ef_Stun" and Ef_Type::Ef_Stun. The text is the spelling in the list, and Ef looks up a
// fighter's child by it. Renaming an entry therefore means renaming that child too, or the effect
// is shown at the owner instead.
template <>
inline constexpr auto kEnumNames<Ef_Type> = EnumNames<Ef_Type>({
#define X(name) {#name, Ef_Type::name},
    EF_TYPES(X)
#undef X
});
#undef EF_TYPES
