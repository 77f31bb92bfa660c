// What lies in a barrel, in percent. Battles draw it, and the service judges by it how much a player may have found.
#pragma once

namespace Loot {

constexpr float kGold = 37, kDia = 8, kItem = 6, kExp = 40.5f, kPotion = 8, kBox = 0.5f;
constexpr int kGoldPiece = 50;

} // namespace Loot
