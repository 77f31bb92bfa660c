/*
 * Keeps one stored list for all players of the device and loads it anew in each call, so no copy
 * in memory can go stale. AllWith() puts a result into the loaded list, matched by its battle's
 * id, and Store() or Keep() writes the list back.
 */
#include "field/records/unsent_results.h"

#include "core/account/account.h"
#include "core/local/stored_list.h"
#include "engine/lists.h"

namespace {

struct Unsent
{
    std::string userId;
    GameResult result;
    RECORD(userId, result);
};
const StoredList<Unsent> stored("GameResult");

const Subscription deleting = Account::Deleted.Add([](const std::string& userId) {
    std::vector<Unsent> results = stored.Load();
    // Without a result of the deleted player the list isn't written again.
    if (std::erase_if(results, [&userId](const Unsent& unsent) { return unsent.userId == userId; }) > 0)
        stored.Save(results);
});

std::vector<Unsent> AllWith(const GameResult& result)
{
    std::vector<Unsent> results = stored.Load();
    // A newer form of a result keeps its place and its owner; a new battle goes to the end, which
    // keeps the list oldest first.
    if (auto* same = FindEntry(results, result.battleId, [](const Unsent& u) { return u.result.battleId; }))
        same->result = result;
    else
        results.push_back({Orvane::UserId(), result});
    return results;
}

} // namespace

void UnsentResults::Store(const GameResult& result)
{
    stored.Save(AllWith(result));
}

void UnsentResults::Keep(const GameResult& result)
{
    stored.SaveQuickly(AllWith(result));
}

std::optional<GameResult> UnsentResults::Oldest()
{
    const std::vector<Unsent> results = stored.Load();
    // The first match is the oldest one. Results of other players are passed over and stay stored.
    const auto* own = FindEntry(results, Orvane::UserId(), &Unsent::userId);
    return own ? std::optional(own->result) : std::nullopt;
}

void UnsentResults::Delete(std::string_view battleId)
{
    std::vector<Unsent> results = stored.Load();
    std::erase_if(results, [battleId](const Unsent& unsent) { return unsent.result.battleId == battleId; });
    stored.Save(results);
}
