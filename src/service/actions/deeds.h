// What missions count of a battle. How it ended tells most of it; the rest only the battle knows, and is believed as
// far as the waves that it has reached and its time allow the best team. Who invents deeds gets as much.
//
// tools/pay fights with such teams, and fails when a mission counts less than they have done.
#pragma once

#include "rules/quests/quest_types.h"

#include <utility>
#include <vector>

struct GameResult;

// Where a mode's record counts bosses. The best of two hundred of the strongest teams has slain almost one.
constexpr int kMostBossesASecond = 2;

// `battle` is plausible in all else.
std::vector<std::pair<MissionType, int>> GetBelievableDeeds(const GameResult& battle, int seconds);
