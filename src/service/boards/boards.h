#pragma once

#include "rules/save/server_data.h"
#include "service/service.h"

namespace Boards {

std::string RunningSeason(const Call& call, RankType ranking); // as its entries name it

struct Entry
{
    int above = 0; // better ones; those behind place 10,000 aren't counted
    std::string created, nickname;
    int64_t score = 0;
    std::string extra;
};
std::optional<Entry> FindOwn(const Call& call, RankType ranking, int tier); // the caller's, in the running season

// What other players see beside a score: the RankData that the player's game sent, without ids that their games don't
// know, and with his name and level from the service. None when it can't be read.
std::optional<std::string> Describe(const Call& call, const ServerData& save, const std::string& extra, int64_t score);

// Sends the gifts of seasons that have ended to all players, some hundreds whenever anybody opens his mailbox.
void PaySeasons(Call& call);

// A battle for that ranking begins. What the player's places have earned him counts from then on though he hasn't
// opened the prizes, or the strongest would never do it and win the lowest league each week.
void TakeLeague(Call& call, ServerData& save, RankType ranking);

// A battle for that ranking was paid: its record may enter the board later.
void TakePaid(Call& call, const ServerData& save, RankType ranking, int64_t record);

} // namespace Boards
