#pragma once

#include "rules/save/server_data.h"
#include "service/service.h"

namespace Boards {

std::string RunningSeason(const Call& call, RankType ranking); // as its entries name it

// What the others see beside a score, as the player's game says it (RankData): their games have to know each id in it,
// and who he is the service knows better. None when it can't be read.
std::optional<std::string> Describe(const Call& call, const ServerData& save, const std::string& extra, int64_t score);

// Sends the gifts of seasons that have ended: who looks into his mailbox does it for all.
void PaySeasons(Call& call);

// A battle for that ranking was paid: only such records enter its board.
void TakePaid(Call& call, const ServerData& save, RankType ranking, int64_t record);

// The player has come into another tier: what he has made in the running season counts there.
void ChangeTier(Call& call, const ServerData& save, RankType ranking);

} // namespace Boards
