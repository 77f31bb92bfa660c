/*
 * Keeps one stored list for all players of the device, with at most one record added per player
 * and board. Store stamps a record with its week and either replaces the waiting one or refuses
 * the new one. Deleting an account removes its records too.
 */
#include "core/local/pending_ranks.h"

#include "core/account/account.h"
#include "core/local/stored_list.h"
#include "core/platform/server_clock.h"
#include "engine/lists.h"
#include "rules/main_ui_helper.h"

namespace {

const StoredList<RankDataSave> stored("PendingRankData");

auto IsFor(std::string_view userId, RankType board)
{
    return [=](const RankDataSave& record) { return record.data.uid == userId && record.t == board; };
}

// Declared after the list, so at exit the subscription is destroyed before the list that it uses.
const Subscription deleting = Account::Deleted.Add([](const std::string& userId) {
    stored.Remove([&userId](const RankDataSave& record) { return record.data.uid == userId; });
});

} // namespace

bool PendingRanks::Store(RankDataSave record)
{
    record.week = MainUiHelper::GetSundayNight(ServerClock::Now()).ToText("yyyy-MM-dd");
    std::vector<RankDataSave> records = stored.Load();
    auto* old = FindIf(records, IsFor(record.data.uid, record.t));
    // Within one week a waiting 500 refuses 499, but an equal 500 replaces it. A record of another
    // week is replaced whatever its value.
    if (!old)
        records.push_back(std::move(record));
    else if (old->week == record.week && old->data.r > record.data.r)
        return false;
    else
        *old = std::move(record);
    stored.SaveQuickly(records); // some come in the middle of a battle
    return true;
}

std::vector<RankDataSave> PendingRanks::Of(std::string_view userId)
{
    std::vector<RankDataSave> records = stored.Load();
    std::erase_if(records, [userId](const RankDataSave& record) { return record.data.uid != userId; });
    return records;
}

void PendingRanks::Delete(std::string_view userId, RankType board)
{
    stored.Remove(IsFor(userId, board));
}
