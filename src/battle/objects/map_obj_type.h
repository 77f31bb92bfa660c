// What can lie on a map. A kind's template has its name.
#pragma once

#include "engine/templates/named_enum.h"

NAMED_ENUM(MapObjType, None, Mana, Exp, Object_Potion_1, Object_Potion_2, Object_Box_Normal, OakBarrel, RandItem,
           RandUnit, Gold, Dia, TombStone, Object_Box_Item, Object_HeartLife, RandSynergy, Object_Hero_304,
           Ef_Hero_305_Ability, Ef_Hero_305_Ability_Skin1, RandKelmir, SpecialExp_Rank6, GuildPoint, Cost_Hero_313_Meat,
           Apple, Hero_314_Ef);

// How a thing appears.
enum class ShowType
{
    None,
    Scale, // pops up where it lies
    Up     // hops out of the point, to its place among those laid together
};
struct Appearance
{
    ShowType type = ShowType::None;
    int index = 0; // among those laid together …
    int total = 1; // … and how many they are
};
