// The lobby's pages, in the order of their numbers, which quests and tutorials name.
#pragma once

#include "engine/templates/value.h"

enum class PageType : int32_t
{
    Inventory,
    Growth,
    Game,
    Unit,
    Shop,
    Kelmir,
    Guild,
    Max // none
};
template <>
inline constexpr auto kEnumNames<PageType> = EnumNames<PageType>({{"Inventory", PageType::Inventory},
                                                                  {"Growth", PageType::Growth},
                                                                  {"Game", PageType::Game},
                                                                  {"Unit", PageType::Unit},
                                                                  {"Shop", PageType::Shop},
                                                                  {"Kelmir", PageType::Kelmir},
                                                                  {"Guild", PageType::Guild},
                                                                  {"Max", PageType::Max}});
