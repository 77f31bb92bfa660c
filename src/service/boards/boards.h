#pragma once

#include "rules/save/server_data.h"
#include "service/service.h"

namespace Boards {

// Sends the gifts of seasons that have ended, and empties their boards: the first who looks afterwards does it for all.
void CloseSeasons(Call& call);

// A battle for that ranking was paid: only such records enter its board.
void TakePaid(Call& call, const ServerData& save, RankType ranking, int64_t record);

} // namespace Boards
