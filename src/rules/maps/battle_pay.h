// What a battle pays: for its waves, what was found, and gifts at times. The client shows it and the service pays it,
// so both ask here.
#pragma once

#include "rules/shop/reward.h"

#include <vector>

struct GameResult;

namespace BattlePay {

constexpr int kTimedField = 240; // seconds that a battle against the clock lasts

struct Player // before the battle
{
    int played = 0;         // battles
    float bestStageExp = 0; // AccountExp of the highest normal stage that he has won
};
std::vector<Reward> GetPayOfWaves(const GameResult& battle, float bestStageExp); // defeats have it, too
std::vector<Reward> GetPay(const GameResult& battle, const Player& player);

bool IsDoubled(const Reward& reward); // by an ad

bool Counts(const GameResult& battle); // as played, and is paid

} // namespace BattlePay
