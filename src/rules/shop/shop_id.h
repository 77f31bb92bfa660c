// Products: row ids of the shop chart, keys of purchase counters and of mailed purchases.
#pragma once

#include "engine/templates/value.h"

// clang-format off
#define PRODUCTS(X)                                                                                                    \
    X(None, 0) X(Box_Item, 110) X(Box_HeroUnit, 120) X(Shop_Dia_AD, 2000) X(Shop_Dia_1, 2001) X(Shop_Dia_2, 2002)      \
    X(Shop_Dia_3, 2003) X(Shop_Dia_4, 2004) X(Shop_Dia_5, 2005) X(Shop_Dia_6, 2006) X(Shop_Ticket_AD, 2200)            \
    X(Shop_Ticket_1, 2201) X(Shop_Ticket_2, 2202) X(Shop_Ticket_3, 2203) X(Shop_Account_LvUp, 2300)                    \
    X(Shop_Account_LvUp_1, 2301) X(Shop_Account_LvUp_2, 2302) X(Shop_Account_LvUp_3, 2303)                             \
    X(Hero_Legend_First, 10001) X(Unit_Legend_First, 20001) X(Unit_Mystic_First, 20002) X(MapPack_Pigeon_1, 30001)     \
    X(MapPack_Pigeon_2, 30002) X(MapPack_Pigeon_3, 30003) X(MapPack_Pigeon_4, 30004) X(MapPack_Jelly_1, 30101)         \
    X(MapPack_Jelly_2, 30102) X(MapPack_Jelly_3, 30103) X(MapPack_Jelly_4, 30104) X(MapPack_Crocodile_1, 30201)        \
    X(MapPack_Crocodile_2, 30202) X(MapPack_Crocodile_3, 30203) X(MapPack_Crocodile_4, 30204)                          \
    X(MapPack_Infinity_1, 30301) X(MapPack_Infinity_2, 30302) X(MapPack_Infinity_3, 30303)                             \
    X(MapPack_Infinity_4, 30304) X(MapPack_Ghost_1, 30401) X(MapPack_Ghost_2, 30402) X(MapPack_Ghost_3, 30403)         \
    X(MapPack_Ghost_4, 30404) X(MapPack_Multi_1, 30501) X(MapPack_Multi_2, 30502) X(MapPack_Multi_3, 30503)            \
    X(MapPack_Multi_4, 30504) X(MapPack_Tarkov_1, 30601) X(MapPack_Tarkov_2, 30602) X(MapPack_Tarkov_3, 30603)         \
    X(MapPack_Tarkov_4, 30604) X(MapPack_Strategy_1, 30701) X(MapPack_Strategy_2, 30702)                               \
    X(MapPack_Strategy_3, 30703) X(MapPack_Strategy_4, 30704) X(MapPack_Normal_1, 30801) X(MapPack_Normal_2, 30802)    \
    X(MapPack_Normal_3, 30803) X(MapPack_Normal_4, 30804) X(MapPack_Normal_5, 30805) X(MapPack_Normal_6, 30806)        \
    X(MapPack_Normal_7, 30807) X(MapPack_Normal_8, 30808) X(MapPack_Normal_9, 30809) X(KelmirPack_All, 41001)          \
    X(KelmirPack_Body, 41002) X(KelmirPack_Creature, 41003) X(ItemCubePack, 41010) X(KelmirCubePack, 41011)            \
    X(ItemPack_Part1, 42001) X(ItemPack_Part2, 42002) X(ItemPack_Part3, 42003) X(ItemPack_Part4, 42004)                \
    X(ItemPack_Part5, 42005) X(ItemPack_Part6, 42006) X(ItemPack_Special, 42007) X(GuildPack_1, 50001)                 \
    X(GuildPack_2, 50002) X(GuildPack_3, 50003) X(GuildPack_4, 50004) X(NoAds, 82001) X(AddSpeed, 83001)               \
    X(Starter, 87001) X(AutoPack, 88001) X(RandSkin, 89001) X(DailyShop_UnLock_1, 84001)                               \
    X(DailyShop_UnLock_2, 84002) X(DailyShop_UnLock_3, 84003) X(SeasonPass_1, 85001) X(SeasonPass_2, 85002)            \
    X(EventPass_1, 85003) X(EventPass_2, 85004) X(HeroPass, 85005) X(FirstBuy, 86001) X(PiggyBank_1, 91001)            \
    X(PiggyBank_2, 91002) X(PiggyBank_3, 91003) X(PiggyBank_4, 91004) X(Pack_Event_AD, 96010)                          \
    X(Pack_Event_AD2, 97000)
// clang-format on

enum class ShopID : int32_t
{
#define X(name, number) name = number,
    PRODUCTS(X)
#undef X
};
template <>
inline constexpr auto kEnumNames<ShopID> = EnumNames<ShopID>({
#define X(name, number) {#name, ShopID::name},
    PRODUCTS(X)
#undef X
});
#undef PRODUCTS
