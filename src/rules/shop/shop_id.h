// Products: row ids of the shop chart, keys of purchase counters and of mailed purchases.
#pragma once

#include "engine/templates/named_enum.h"

// An entry without a number is one more than the entry before it: Shop_Dia_1 is 2001 and HeroPass
// is 85005. Inserting a name in the middle of such a run therefore shifts those after it, and
// their chart rows, counters and mailed purchases would then belong to other products.
// ShopRules::GetWorth counts from Shop_Dia_1 to Shop_Dia_6, so these six must stay adjacent. The
// groups are not in numeric order, as 84001 comes after 89001. Chart row ids are cast to ShopID
// unchecked, so a value may have no name here.
NAMED_ENUM(ShopID, None, Box_Item = 110, Box_HeroUnit = 120, Shop_Dia_AD = 2000, Shop_Dia_1, Shop_Dia_2, Shop_Dia_3,
           Shop_Dia_4, Shop_Dia_5, Shop_Dia_6, Shop_Ticket_AD = 2200, Shop_Ticket_1, Shop_Ticket_2, Shop_Ticket_3,
           Shop_Account_LvUp = 2300, Shop_Account_LvUp_1, Shop_Account_LvUp_2, Shop_Account_LvUp_3,
           Hero_Legend_First = 10001, Unit_Legend_First = 20001, Unit_Mystic_First, MapPack_Pigeon_1 = 30001,
           MapPack_Pigeon_2, MapPack_Pigeon_3, MapPack_Pigeon_4, MapPack_Jelly_1 = 30101, MapPack_Jelly_2,
           MapPack_Jelly_3, MapPack_Jelly_4, MapPack_Crocodile_1 = 30201, MapPack_Crocodile_2, MapPack_Crocodile_3,
           MapPack_Crocodile_4, MapPack_Infinity_1 = 30301, MapPack_Infinity_2, MapPack_Infinity_3, MapPack_Infinity_4,
           MapPack_Ghost_1 = 30401, MapPack_Ghost_2, MapPack_Ghost_3, MapPack_Ghost_4, MapPack_Multi_1 = 30501,
           MapPack_Multi_2, MapPack_Multi_3, MapPack_Multi_4, MapPack_Tarkov_1 = 30601, MapPack_Tarkov_2,
           MapPack_Tarkov_3, MapPack_Tarkov_4, MapPack_Strategy_1 = 30701, MapPack_Strategy_2, MapPack_Strategy_3,
           MapPack_Strategy_4, MapPack_Normal_1 = 30801, MapPack_Normal_2, MapPack_Normal_3, MapPack_Normal_4,
           MapPack_Normal_5, MapPack_Normal_6, MapPack_Normal_7, MapPack_Normal_8, MapPack_Normal_9,
           KelmirPack_All = 41001, KelmirPack_Body, KelmirPack_Creature, ItemCubePack = 41010, KelmirCubePack,
           ItemPack_Part1 = 42001, ItemPack_Part2, ItemPack_Part3, ItemPack_Part4, ItemPack_Part5, ItemPack_Part6,
           ItemPack_Special, GuildPack_1 = 50001, GuildPack_2, GuildPack_3, GuildPack_4, NoAds = 82001,
           AddSpeed = 83001, Starter = 87001, AutoPack = 88001, RandSkin = 89001, DailyShop_UnLock_1 = 84001,
           DailyShop_UnLock_2, DailyShop_UnLock_3, SeasonPass_1 = 85001, SeasonPass_2, EventPass_1, EventPass_2,
           HeroPass, FirstBuy = 86001, PiggyBank_1 = 91001, PiggyBank_2, PiggyBank_3, PiggyBank_4,
           Pack_Event_AD = 96010, Pack_Event_AD2 = 97000);
