// What battles leave on the field, and how often, in percent. The battle draws by these numbers, and the service works
// out from them how much a player can have found.
#pragma once

namespace Loot {

// ---- What lies in a barrel. New ones take the places of those that were broken this many seconds before.
constexpr float kBarrelPeriod = 15;
constexpr float kGold = 37, kDia = 8, kItem = 6, kExp = 40.5f, kPotion = 8, kBox = 0.5f;
constexpr int kGoldPiece = 50;

// ---- What comes otherwise
constexpr int kItemOffer = 502;            // among the offers: this row of their table names it
constexpr float kApple = 1;                // of monsters, while the event lasts
constexpr float kBoxOfRedRoom = 100 / 6.f; // of red rooms: one of six gifts,
constexpr int kBoxGrades = 1;              // with an item that is better by so many grades

constexpr int kPrizes = 3; // of which a player chooses one for a room, in modes with better ones

struct Better // some are so many grades better than the map gives
{
    int chance = 0;
    int grades = 0;
};
struct Feat // that only this mode knows: a guest slain, a furnace put out
{
    float chance = 0;
    int most = 0; // in a battle
};
struct Items // of a mode: its row says them
{
    float fallen = 0; // monsters that leave one; where the record counts the greatest, only they do
    float room = 0;   // won rooms, or maps without any, that bring one
    Better better{};  // that of a room
    int redRooms = 0;
    Feat feat{};
    int monsters = 3; // that fall in a second, at the very most; a crowd worth one is one
};

} // namespace Loot
