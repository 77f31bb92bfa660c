// Numbers of the unit chart: heroes, mercenary units, monsters and tokens.
#pragma once

#include "engine/templates/value.h"

#include <cstdint>

// A row of the unit chart; only the rows that code names have a name.
enum class UnitType : int32_t
{
    None,
    // Values count up by position and ignore the digits in the names: Hero_201 is 104 and Hero_105
    // is 108. An entry put in the middle renumbers those below it, up to the next explicit value.
    Hero_101 = 101,
    Hero_102,
    Hero_103,
    Hero_201,
    Hero_202,
    Hero_301,
    Hero_302,
    Hero_105,
    Hero_104,
    Hero_203,
    Hero_204,
    Hero_205,
    Hero_303,
    Hero_304,
    Hero_305,
    Hero_306,
    Hero_307,
    Hero_308,
    Hero_309,
    Hero_310,
    Hero_206,
    Hero_311,
    Hero_312,
    Hero_313,
    Hero_314,
    Unit_01 = 201,
    Unit_02,
    Unit_03,
    Unit_04,
    SUnit_Mystery = 240,
    Boss_6_Token = 501,
    SUnit_28_Token = 504,
    Token_RedRoom_1 = 507,
    Token_RedRoom_2,
    Token_RedRoom_4,
    ObjectMon_4,
    Token_Hero308,
    Hero_309_Token_1,
    ObjectMon_1_Token = 514,
    Token_Hero308_Skin1,
    Token_Hero308_Skin2,
    Mon_Scarecrow = 518,
    // The skins of this token do not lie side by side: the plain one is 511, then come 515, 516,
    // 520 and 525. A skin number cannot simply be added to the first.
    Token_Hero308_Skin3 = 520,
    Hero_314_Token_1,
    Hero_314_Token_2,
    Hero_314_Token_1_Skin1,
    Hero_314_Token_1_Skin2,
    Token_Hero308_Skin4,
    SUnit_30 = 630,
    SUnit_41 = 641,
    SUnit_Rune = 643,
    SUnit_46 = 646,
    Mon_R2_Token = 1107,
    Mon_R6_Token = 1507,
    Mon_R2_MBoss1 = 2101,
    Mon_R2_MBoss2,
    Mon_R2_MBoss3,
    Mon_R3_MBoss1 = 2201,
    Mon_R3_MBoss2,
    Mon_R3_MBoss3,
    Mon_R2_Boss = 2601,
    Mon_R3_Boss = 2701,
    Crocodile_Boss = 2901,
    ObjectMon_1 = 3101,
    ObjectMon_2,
    ObjectMon_3,
    EventMonster_04,
    EventMonster_05,
    EventMonster_06,
    Mon_R6_Boss = 4001,
};
template <>
inline constexpr auto kEnumNames<UnitType> = kNoNames<UnitType>;

enum class UnitGrade : int32_t
{
    Normal,
    Rare,
    Unique,
    Legend,
    Mystic
};
// A hero's chart row keeps this grade in its UnitGrade field, where 2 reads as Unique instead of
// Legend. Look at the row's UnitSort before naming a grade.
enum class HeroGrade : int32_t
{
    Normal,
    Rare,
    Legend
};

enum class UnitSort : int32_t
{
    Hero,
    Unit,
    Monster = 11,
    Boss,
    EnemyObject,
    Token = 21,
    None = 999
};

// Zero is Near, not None, so a field without an initializer of None would pass for a melee
// fighter.
enum class DistType : int32_t
{
    Near,
    Range,
    None = 999
};
