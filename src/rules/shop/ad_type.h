// What a rewarded ad is watched for.
#pragma once

#include "engine/templates/value.h"

enum class AdType : int32_t
{
    Buff = 3001, // new offers in a battle
    Revive = 3004,
    Dia = 3201,
    Ticket,
    ResetDailyShop,
    BuyDailyShop,
    Meat,
    EventShop = 3300,
    BingoMission,
    BoardMission = 3303,
    ItemBox = 3305,
    TowerBox
};
template <>
inline constexpr auto kEnumNames<AdType> = EnumNames<AdType>({{"Buff", AdType::Buff},
                                                              {"Revive", AdType::Revive},
                                                              {"Dia", AdType::Dia},
                                                              {"Ticket", AdType::Ticket},
                                                              {"ResetDailyShop", AdType::ResetDailyShop},
                                                              {"BuyDailyShop", AdType::BuyDailyShop},
                                                              {"Meat", AdType::Meat},
                                                              {"EventShop", AdType::EventShop},
                                                              {"BingoMission", AdType::BingoMission},
                                                              {"BoardMission", AdType::BoardMission},
                                                              {"ItemBox", AdType::ItemBox},
                                                              {"TowerBox", AdType::TowerBox}});

// As the analytics service knows it.
inline std::string GetPlacement(AdType type)
{
    return "rv_" + std::string(EnumName(type));
}
