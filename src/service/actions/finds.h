// What a player may have found on the field of a battle. Only the battle knows it, and is believed as far as one honest
// one in some thousands gets, by the map's own chances and the time that there was.
//
// The numbers rest on hundreds of battles: tools/pay tells what they bring, and fails when one is paid short.
#pragma once

#include "rules/shop/reward.h"

struct GameResult;

std::vector<Reward> GetBelievable(const GameResult& battle, int64_t seconds);
