// Kinds of pooled effects. A kind's template has its name, and so has the child of a fighter at which it is shown.
#pragma once

#include "engine/templates/named_enum.h"

// Lists the kinds by which effects are created, pooled and found on a fighter. The spelling
// matters at run time: Ef looks for the fighter's child by EnumName, so renaming an entry without
// renaming that child makes the effect fall back to the place above the hit points or at the feet.
// A kind is not the same as a class, even where both share a name: Ef_Damaged, for example, checks
// the kind of each covered text before it hides it. The enum is also declared ahead in ef.h with
// int32_t beneath it, and the two must agree.
NAMED_ENUM(Ef_Type, Ef_Damaged, Ef_Text, Ef_LevelUp, Ef_Skill_Hero101, Ef_Hero_202_Ability, Ef_UnitUpgrade,
           Ef_SkillHero, Ef_Boss_Landing, Ef_MonPosition, Ef_TouchHand_InGame, Ef_TouchHand_Lobby, Ef_Synergy_16,
           Ef_Shield, Ef_Heal, Ef_Wound, Ef_Landing, Ef_Landing_Legend, Ef_UnitUp, Ef_PowerUp, Sign_UpgradePossible,
           Ef_HeroEarthquake, Ef_Item_215, Ef_Item_215_2, Ef_Dmg_SUnit_01_1, Ef_Dmg_SUnit_02_1, Ef_Dmg_SUnit_04_1,
           Ef_Dmg_SUnit_04_2, Ef_Resurrection, Ef_Dmg_SUnit_06_1, Ef_Dmg_SUnit_07_1, Ef_Dmg_SUnit_08_1,
           Ef_Dmg_SUnit_09_1, Ef_Dmg_SUnit_09_2, Ef_Dmg_SUnit_10_1, Ef_Dmg_SUnit_10_2, Ef_Dmg_SUnit_11_1,
           Ef_Atk_SUnit_11_2, Ef_Dmg_SUnit_12_1, Ef_Dmg_SUnit_12_2, Ef_Dmg_SUnit_13_1, Ef_Dmg_SUnit_13_2,
           Ef_Dmg_SUnit_15_2, Ef_Dmg_SUnit_17_1, Ef_Dmg_SUnit_18_1, Ef_Dmg_SUnit_18_2, Ef_Atk_SUnit_19_1,
           Ef_Dmg_SUnit_20_1, Ef_Dmg_SUnit_21_1, Ef_Dmg_SUnit_21_2, Ef_Dmg_SUnit_22_1, Ef_Dmg_SUnit_22_2,
           Ef_Dmg_SUnit_23_1, Ef_Dmg_SUnit_23_2, Ef_Dmg_SUnit_24_1, Ef_Dmg_SUnit_25_1, Ef_Dmg_SUnit_25_2,
           Ef_Dmg_SUnit_26_1, Ef_Dmg_SUnit_27_1, Ef_Dmg_SUnit_27_2, Ef_SUnit_27_Change, Ef_Dmg_SUnit_28_1,
           Ef_Dmg_SUnit_29_1, Ef_Dmg_SUnit_29_2, Ef_Atk_SUnit_29_2, Ef_Dmg_SUnit_30_1, Ef_Dmg_SUnit_30_2,
           Ef_Atk_SUnit_35_2, Ef_Dmg_SUnit_37_1, Ef_Dmg_SUnit_37_2, Ef_Dmg_SUnit_33_1, Ef_Dmg_SUnit_33_2,
           Ef_Dmg_SUnit_33_3, Ef_Dmg_SUnit_33_4, Ef_Atk_SUnit_34_1, Ef_Dmg_SUnit_36_1, Ef_Dmg_Unit_A_21_1,
           EfDmg_Unit_05, EfDmg_FireSplash, EfSkill_Boss_A_3_Sign, EfSkill_Boss_A_4_Sign, EfSkill_Boss_A_5_Sign,
           EfSkill_Boss_A_6_Sign, EfSkill_Boss_A_7_Sign, EfSkill_Boss_A_8_Sign, EfSkill_Boss_A_11_Sign, Ef_Death,
           Ef_Stun, Ef_Slow, Ef_Weak, Ef_Taunt, Weapon_131_6_Ef2, Weapon_151_8_Ef2, Ef_ChainLightning,
           Ef_Dmg_Weapon_181_5, Ef_Talk, Ef_Hero_314_Token_Bomb);
