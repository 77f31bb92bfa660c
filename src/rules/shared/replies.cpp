/*
 * Lists the user part of a reply for reading and writing, and spends tickets from its cost data.
 */
#include "rules/shared/replies.h"

#include <algorithm>

namespace Shared {

void UserData::Describe(Members& m)
{
    m.AnyCase()("Gold", Gold)("ArenaScore", ArenaScore)("CostData", CostDataJson)("RefreshTime", RefreshTime);
    m.Rest(ExtraData);
}

bool UserData::TryUseTicket(int amount)
{
    constexpr int kTicket = 3;
    JsonValue* rewards = CostDataJson.Find("rewards");
    if (amount < 1 || !rewards)
        return false;
    for (size_t i = 0; i < rewards->List().size(); ++i) {
        if ((*rewards)[i]["t"].ToInt(-1) != kTicket)
            continue;
        const int64_t held = (*rewards)[i]["c"].ToLong();
        // The first ticket entry decides: with 5 held, spending 3 writes back 2, and with 2 held
        // nothing is written.
        if (held < amount)
            return false;
        rewards->Entry(i).Set("c", held - amount);
        return true;
    }
    return false;
}

} // namespace Shared
