// Results of battles that the server has not taken yet, kept on the device from the end of the battle on: oldest first,
// each with the player who fought it. Whoever sends them deletes those that the server took or refused for good.
#pragma once

#include "rules/save/game_result.h"

#include <optional>
#include <string_view>

namespace UnsentResults {

void Store(const GameResult& result); // of the signed-in player; takes the place of an earlier form of the same result
void Keep(const GameResult& result);  // the same during a battle, without holding it up
std::optional<GameResult> Oldest();   // of the signed-in player
void Delete(std::string_view battleId);

} // namespace UnsentResults
