// What can lie on a map. A kind's template has its name.
#pragma once

#include "engine/templates/value.h"

// clang-format off
#define MAP_OBJ_TYPES(X)                                                                                               \
    X(None) X(Mana) X(Exp) X(Object_Potion_1) X(Object_Potion_2) X(Object_Box_Normal) X(OakBarrel) X(RandItem)         \
    X(RandUnit) X(Gold) X(Dia) X(TombStone) X(Object_Box_Item) X(Object_HeartLife) X(RandSynergy) X(Object_Hero_304)   \
    X(Ef_Hero_305_Ability) X(Ef_Hero_305_Ability_Skin1) X(RandKelmir) X(SpecialExp_Rank6) X(GuildPoint)                \
    X(Cost_Hero_313_Meat) X(Apple) X(Hero_314_Ef)
// clang-format on

enum class MapObjType : int32_t
{
#define X(name) name,
    MAP_OBJ_TYPES(X)
#undef X
};
template <>
inline constexpr auto kEnumNames<MapObjType> = EnumNames<MapObjType>({
#define X(name) {#name, MapObjType::name},
    MAP_OBJ_TYPES(X)
#undef X
});
#undef MAP_OBJ_TYPES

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
