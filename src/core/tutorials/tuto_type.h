// What the player is taught, and the places on the screen that a tutorial points at. The names of some are stored.
#pragma once

#include "engine/templates/named_enum.h"

NAMED_ENUM(TutoType, None, Tuto_1, Tuto_2, Tuto_3, GuideMission, InviteFriend, Event_1, SeasonPass, Item_1, Item_2,
           Item_3, Dungeon_1, Dungeon_2, Dungeon_3, Event_2, Lobby_Attendance, First_Purchase, Lobby_Quest, Hero_1,
           Hero_2, Hero_3, Hero_4, Bt_Merge = 100, Bt_Mix, Dungeon_Rank_1, Dungeon_Strategy, Lobby_Unit,
           Lobby_Unit_Exchange, InGame_Option, Dungeon_Tarkov, Shop_Pack, Shop_DailyShop, Page_Shop, Shop_Box,
           Shop_Box_Item, Shop_Box_HeroUnit, Lobby_Kelmir, Kelmir_Btn_Buy, Kelmir_Btn_Creature,
           Kelmir_Btn_Creature_Equip, Dungeon_Rank_JellyBoss, Dungeon_Rank_Pigeon, InApp_Review, Guild, AutpPack,
           RandSkin, EventShop_2, Dungeon_Multi, NewHero, KelmirPack, Dungeon_Rank_Crocodile, Dungeon_Rank_Ghost,
           EventPass, PiggyBank, Union, Dungeon_Rank_Defense, InGame_Card);
