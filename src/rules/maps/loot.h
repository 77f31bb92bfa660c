// What battles leave on the field, and how often, in percent. They draw it, and the service judges by it how much a
// player may have found.
#pragma once

#include "rules/maps/map_types.h"

namespace Loot {

// ---- What lies in a barrel. New ones take the places of those that were broken this many seconds before.
constexpr float kBarrelPeriod = 15;
constexpr float kGold = 37, kDia = 8, kItem = 6, kExp = 40.5f, kPotion = 8, kBox = 0.5f;
constexpr int kGoldPiece = 50;

// ---- What comes otherwise
constexpr float kApple = 1;                // of monsters, while the event lasts
constexpr float kBoxOfRedRoom = 100 / 6.f; // of red rooms: one of six gifts,
constexpr int kBoxGrades = 1;              // with an item that is better by so many grades

struct Better // some are so many grades better than the map gives
{
    int chance = 0;
    int grades = 0;
};
struct Items
{
    float fallen = 0; // monsters that leave one; in runs and in the swamp only the greatest do
    float room = 0;   // won rooms, or maps without any, that bring one
    Better better{};  // that of a room
    int redRooms = 0;
};
constexpr Items GetItems(MapType mode)
{
    switch (mode) {
    case MapType::Rank_Ghost:
        return {.fallen = 0.15f};
    case MapType::Crocodile:
    case MapType::Rank_Pigeon:
        return {.fallen = 0.25f};
    case MapType::Rank_Infinity:
        return {.room = 0.4f, .redRooms = 5};
    case MapType::Multi:
        return {.room = 70, .redRooms = 4};
    case MapType::GuildDungeon: // all but the first ones
        return {.room = 70, .redRooms = 23};
    case MapType::Tarkov:
        return {.room = 100, .better = {.chance = 33, .grades = 2}, .redRooms = 3};
    case MapType::Strategy:
        return {.room = 100, .better = {.chance = 20, .grades = 1}};
    default:
        return {};
    }
}

} // namespace Loot
