// What missions count of a battle. Most of it follows from the result. The rest only the player's game knows, and it is
// believed up to what the best team could do in that time and those waves: a cheat gets no more than that.
//
// tools/pay fights with such teams, and fails when a mission counts less than they have done.
#pragma once

#include "rules/quests/quest_types.h"

#include <utility>
#include <vector>

struct GameResult;

// In modes whose record is the number of bosses. The best of two hundred strong teams has slain almost one a second.
constexpr int kMostBossesASecond = 2;

// Everything else in `battle` has been checked before.
std::vector<std::pair<MissionType, int>> GetBelievableDeeds(const GameResult& battle, int seconds);
