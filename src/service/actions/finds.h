// What a player may have found on the field of a battle. Only the battle knows it, and is believed as far as the best
// team that the tables allow gets by their chances in that time, when it is as lucky as one in a thousand. Whoever
// invents finds gets as much.
//
// tools/pay fights with such teams, and fails when one is paid short.
#pragma once

#include "rules/shop/reward.h"

struct GameResult;

std::vector<Reward> GetBelievable(const GameResult& battle, int seconds);
