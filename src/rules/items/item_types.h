// Numbers of the item charts.
#pragma once

#include "engine/templates/named_enum.h"

#include <cstdint>

// A row of the item chart. Names are history: the chart's sort column decides what a type is.
NAMED_ENUM(ItemType, None, Weapon_Basic = 111, Axe = 121, Wand = 131, Bow = 141, Hammer = 151, Spear = 161,
           Sub_Basic = 201, Etc_Basic = 301, Helmet_Basic = 401, Ring_Basic = 501, Glove_Basic = 601);

NAMED_ENUM(ItemGrade, Normal, Common, Uncommon, Rare, Epic, Unique, Legendary, Mystic, Divine);

// Equipment slot i holds the sort i + 1.
NAMED_ENUM(ItemSort, None, MainWeapon, SubWeapon, Boots, Helmet, Etc, Armor);

// Where an item type can come from. Charts write the names.
NAMED_ENUM(ItemAcquisition, Box, All, Stage_Normal, Rank_Infinity, Stage_Tarkov, Stage_Strategy, Rank_BossDeal,
           Rank_Pigeon, Multi, Crocodile, PillBug, Rank_Ghost, GuildDungeon, Rank_Defense, None);
