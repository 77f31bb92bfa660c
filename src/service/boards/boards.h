#pragma once

#include "rules/save/server_data.h"
#include "service/service.h"

namespace Boards {

std::string RunningSeason(const Call& call, RankType ranking); // as its entries name it

// Sends the gifts of seasons that have ended: who looks into his mailbox does it for all.
void PaySeasons(Call& call);

// A battle for that ranking was paid: only such records enter its board.
void TakePaid(Call& call, const ServerData& save, RankType ranking, int64_t record);

// The player has come into another tier: what he has made in the running season counts there.
void ChangeTier(Call& call, const ServerData& save, RankType ranking);

} // namespace Boards
