// What the player is taught, and the places on the screen that a tutorial points at. The names of some are stored.
#pragma once

#include "engine/templates/value.h"

// clang-format off
#define TUTO_TYPES(X)                                                                                                  \
    X(None, 0) X(Tuto_1, 1) X(Tuto_2, 2) X(Tuto_3, 3) X(GuideMission, 4) X(InviteFriend, 5) X(Event_1, 6)              \
    X(SeasonPass, 7) X(Item_1, 8) X(Item_2, 9) X(Item_3, 10) X(Dungeon_1, 11) X(Dungeon_2, 12) X(Dungeon_3, 13)        \
    X(Event_2, 14) X(Lobby_Attendance, 15) X(First_Purchase, 16) X(Lobby_Quest, 17) X(Hero_1, 18) X(Hero_2, 19)        \
    X(Hero_3, 20) X(Hero_4, 21) X(Bt_Merge, 100) X(Bt_Mix, 101) X(Dungeon_Rank_1, 102) X(Dungeon_Strategy, 103)        \
    X(Lobby_Unit, 104) X(Lobby_Unit_Exchange, 105) X(InGame_Option, 106) X(Dungeon_Tarkov, 107) X(Shop_Pack, 108)      \
    X(Shop_DailyShop, 109) X(Page_Shop, 110) X(Shop_Box, 111) X(Shop_Box_Item, 112) X(Shop_Box_HeroUnit, 113)          \
    X(Lobby_Kelmir, 114) X(Kelmir_Btn_Buy, 115) X(Kelmir_Btn_Creature, 116) X(Kelmir_Btn_Creature_Equip, 117)          \
    X(Dungeon_Rank_JellyBoss, 118) X(Dungeon_Rank_Pigeon, 119) X(InApp_Review, 120) X(Guild, 121) X(AutpPack, 122)     \
    X(RandSkin, 123) X(EventShop_2, 124) X(Dungeon_Multi, 125) X(NewHero, 126) X(KelmirPack, 127)                      \
    X(Dungeon_Rank_Crocodile, 128) X(Dungeon_Rank_Ghost, 129) X(EventPass, 130) X(PiggyBank, 131) X(Union, 132)        \
    X(Dungeon_Rank_Defense, 133)
// clang-format on

enum class TutoType : int32_t
{
#define X(name, number) name = number,
    TUTO_TYPES(X)
#undef X
};
template <>
inline constexpr auto kEnumNames<TutoType> = EnumNames<TutoType>({
#define X(name, number) {#name, TutoType::name},
    TUTO_TYPES(X)
#undef X
});
#undef TUTO_TYPES
