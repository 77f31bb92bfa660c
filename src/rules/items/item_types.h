// Numbers of the item charts.
#pragma once

#include "engine/templates/value.h"

#include <cstdint>

// A row of the item chart. Names are history: the chart's sort column decides what a type is.
enum class ItemType : int32_t
{
    None,
    Weapon_Basic = 111,
    Axe = 121,
    Wand = 131,
    Bow = 141,
    Hammer = 151,
    Spear = 161,
    Sub_Basic = 201,
    Etc_Basic = 301,
    Helmet_Basic = 401,
    Ring_Basic = 501,
    Glove_Basic = 601,
};
template <>
inline constexpr auto kEnumNames<ItemType> = EnumNames<ItemType>({{"None", ItemType::None},
                                                                  {"Weapon_Basic", ItemType::Weapon_Basic},
                                                                  {"Axe", ItemType::Axe},
                                                                  {"Wand", ItemType::Wand},
                                                                  {"Bow", ItemType::Bow},
                                                                  {"Hammer", ItemType::Hammer},
                                                                  {"Spear", ItemType::Spear},
                                                                  {"Sub_Basic", ItemType::Sub_Basic},
                                                                  {"Etc_Basic", ItemType::Etc_Basic},
                                                                  {"Helmet_Basic", ItemType::Helmet_Basic},
                                                                  {"Ring_Basic", ItemType::Ring_Basic},
                                                                  {"Glove_Basic", ItemType::Glove_Basic}});

enum class ItemGrade : int32_t
{
    Normal,
    Common,
    Uncommon,
    Rare,
    Epic,
    Unique,
    Legendary,
    Mystic,
    Divine
};
template <>
inline constexpr auto kEnumNames<ItemGrade> = EnumNames<ItemGrade>({{"Normal", ItemGrade::Normal},
                                                                    {"Common", ItemGrade::Common},
                                                                    {"Uncommon", ItemGrade::Uncommon},
                                                                    {"Rare", ItemGrade::Rare},
                                                                    {"Epic", ItemGrade::Epic},
                                                                    {"Unique", ItemGrade::Unique},
                                                                    {"Legendary", ItemGrade::Legendary},
                                                                    {"Mystic", ItemGrade::Mystic},
                                                                    {"Divine", ItemGrade::Divine}});

// Equipment slot i holds the sort i + 1.
enum class ItemSort : int32_t
{
    None,
    MainWeapon,
    SubWeapon,
    Boots,
    Helmet,
    Etc,
    Armor
};
template <>
inline constexpr auto kEnumNames<ItemSort> = EnumNames<ItemSort>({{"None", ItemSort::None},
                                                                  {"MainWeapon", ItemSort::MainWeapon},
                                                                  {"SubWeapon", ItemSort::SubWeapon},
                                                                  {"Boots", ItemSort::Boots},
                                                                  {"Helmet", ItemSort::Helmet},
                                                                  {"Etc", ItemSort::Etc},
                                                                  {"Armor", ItemSort::Armor}});

// Where an item type can come from. Charts write the names.
enum class ItemAcquisition : int32_t
{
    Box,
    All,
    Stage_Normal,
    Rank_Infinity,
    Stage_Tarkov,
    Stage_Strategy,
    Rank_BossDeal,
    Rank_Pigeon,
    Multi,
    Crocodile,
    PillBug,
    Rank_Ghost,
    GuildDungeon,
    Rank_Defense,
    None,
};
template <>
inline constexpr auto
    kEnumNames<ItemAcquisition> = EnumNames<ItemAcquisition>({{"Box", ItemAcquisition::Box},
                                                              {"All", ItemAcquisition::All},
                                                              {"Stage_Normal", ItemAcquisition::Stage_Normal},
                                                              {"Rank_Infinity", ItemAcquisition::Rank_Infinity},
                                                              {"Stage_Tarkov", ItemAcquisition::Stage_Tarkov},
                                                              {"Stage_Strategy", ItemAcquisition::Stage_Strategy},
                                                              {"Rank_BossDeal", ItemAcquisition::Rank_BossDeal},
                                                              {"Rank_Pigeon", ItemAcquisition::Rank_Pigeon},
                                                              {"Multi", ItemAcquisition::Multi},
                                                              {"Crocodile", ItemAcquisition::Crocodile},
                                                              {"PillBug", ItemAcquisition::PillBug},
                                                              {"Rank_Ghost", ItemAcquisition::Rank_Ghost},
                                                              {"GuildDungeon", ItemAcquisition::GuildDungeon},
                                                              {"Rank_Defense", ItemAcquisition::Rank_Defense},
                                                              {"None", ItemAcquisition::None}});
