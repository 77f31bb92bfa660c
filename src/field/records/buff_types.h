// What is offered to the player during a battle.
#pragma once

#include "engine/json/json.h"
#include "engine/templates/value.h"
#include "rules/maps/loot.h"
#include "rules/shop/reward.h"
#include "rules/units/unit_types.h"

#include <cstdint>
#include <vector>

enum class StatType : int32_t;

enum class BuffType : int32_t // rows of the buff chart
{
    Unit_Add2 = 100,
    Unit_Add,
    Unit_Atk,
    Unit_Aspd,
    Unit_Hp,
    Unit_MoveSpeed,
    Unit_SummonCnt,
    Uint_SummonFast,
    Unit_Max,
    Unit_Slot_Add,
    Rare_Unit_Per_Up,
    Elite_Unit_Per_Up,
    Legend_Unit_Per_Up,
    Unit_Max_Add,
    All_Unit_Hp = 126,
    All_Unit_Atk,
    Monster_Hp_Down_Per = 129,
    Monster_Atk_Down_Per,
    Monster_MoveSpeed_Down_Per,
    Boss_Hp_Down_Per,
    All_Stun,
    Create_OakBarrel,
    Copy_Alive_FieldUnit,
    All_Unit_Revive = 137,
    Many_Unit_Revive,
    Hero_Atk = 201,
    Hero_Hp,
    Hero_ProjectTile_Up,
    Hero_Heal,
    Hero_Heal2,
    Hero_AspdUp = 207,
    GetMana = 401,
    DropManaPer,
    Add_Unit_Slot = 501,
    Get_Item = Loot::kItemOffer,
    Get_Cost,
    Crocodile_Max_Up = 505
};
template <>
inline constexpr auto kEnumNames<BuffType> = kNoNames<BuffType>;

// One offer. When it is drawn, stats may put marks such as `skull` on it, which take effect when it is taken.
struct Buff_Select
{
    Buff_Select() = default;
    Buff_Select(BuffType newBuffType, UnitType newUnitType) : buffType(newBuffType), unitType(newUnitType) {}

    BuffType buffType{};
    UnitType unitType{}; // None for an offer without a unit
    int etc = 0;         // number of cards in an offer of units; else the chart's value
    int etc2 = 0;
    bool recommend = false; // set by the page that shows it
    float allAtkUp = 0;     // attack of all units, %
    bool skull = false;
    bool bomb = false;
    bool hero_311 = false;
    int summonMonID = 0;
    float curseValue = 0; // attack that all units lose, %
    bool mystery = false; // gives a mystery card in place of `unitType`
    bool rune = false;
    StatType extraStatType{}; // what the sender gains when he sends the offer
    std::vector<float> extraValues;

    UnitType GetUnit() const // a mark may replace it
    {
        return mystery ? UnitType::SUnit_Mystery : rune ? UnitType::SUnit_Rune : unitType;
    }
    Reward ToItem() const { return {.t = RewardType::Item, .id = etc, .e = etc2, .e2 = 1, .c = 1}; } // for Get_Item

    RECORD(buffType, unitType, etc, etc2, recommend, allAtkUp, skull, bomb, hero_311, summonMonID, curseValue, mystery,
           rune, extraStatType, extraValues);
};
