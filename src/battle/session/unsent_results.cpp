/*
 * Keeps battle results in the preferences, as one JSON list, until they are deleted by battle id.
 * Every operation loads the list anew, and Store and Delete write it back whole, so nothing is
 * held in memory between calls. Entries carry a user id, so that Oldest returns only results of
 * the current account.
 */
#include "battle/session/unsent_results.h"

#include "core/account/account.h"
#include "engine/device/log.h"
#include "engine/json/json.h"
#include "engine/storage/preferences.h"

#include <algorithm>

namespace {

constexpr const char* kKey = "GameResult";

struct Unsent
{
    std::string userId;
    GameResult result;
    RECORD(userId, result);
};
using List = std::vector<Unsent>;

std::string UserId()
{
    return Orvane::Account.value_or(Account()).UserId;
}

List Load()
{
    List results;
    std::string fault;
    const std::string text = Preferences::GetText(kKey);
    if (SimpleJson::Read(text, results, &fault) == JsonRead::Failed) {
        Log::Error("unsent battle results cannot be read and are set aside: {}", fault);
        // Kept under another key, because the next Save would overwrite the unreadable text.
        Preferences::Set("GameResult_CorruptBackup", text); // the next result takes their place
        Preferences::Delete(kKey);
        Preferences::FlushSoon();
    }
    return results;
}

void Save(const List& results)
{
    if (results.empty())
        Preferences::Delete(kKey);
    else
        Preferences::Set(kKey, SimpleJson::Write(results));
    Preferences::Flush();
}

} // namespace

void UnsentResults::Store(const GameResult& result)
{
    List results = Load();
    // A battle stored twice keeps its place and its first user id: A, B, then A again leaves A, B
    // with the newer A.
    const auto same = std::ranges::find(results, result.battleId, [](const Unsent& u) { return u.result.battleId; });
    if (same != results.end())
        same->result = result;
    else
        results.push_back({UserId(), result});
    Save(results);
}

std::optional<GameResult> UnsentResults::Oldest()
{
    const List results = Load();
    // New entries go to the end, so the first match is the oldest.
    const auto own = std::ranges::find(results, UserId(), &Unsent::userId);
    return own == results.end() ? std::nullopt : std::optional(own->result);
}

void UnsentResults::Delete(std::string_view battleId)
{
    List results = Load();
    std::erase_if(results, [battleId](const Unsent& unsent) { return unsent.result.battleId == battleId; });
    Save(results);
}
