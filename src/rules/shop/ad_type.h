// What a rewarded ad is watched for. A Buff is new offers in a battle.
#pragma once

#include "engine/templates/named_enum.h"

NAMED_ENUM(AdType, Buff = 3001, Revive = 3004, Dia = 3201, Ticket, ResetDailyShop, BuyDailyShop, Meat, EventShop = 3300,
           BingoMission, BoardMission = 3303, ItemBox = 3305, TowerBox);

// As the analytics service knows it.
inline std::string GetPlacement(AdType type)
{
    return "rv_" + std::string(EnumName(type));
}
