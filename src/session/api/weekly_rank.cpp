/*
 * Brings the player's weekly score to the board and reads back what a place pays. A raised score
 * passes through TrySubmitWeeklyRankScore, which checks whether sending is possible and due, and
 * ends in Submit. The two share `last`, which holds what the board has accepted for the present
 * period. A score that comes up in battle, or while a request runs, is marked there as pending,
 * and TrySubmitPendingWeeklyRankScore picks it up later.
 */
#include "session/api/weekly_rank.h"

#include "core/account/account.h"
#include "core/local/global.h"
#include "core/local/local_saving.h"
#include "core/platform/server_clock.h"
#include "core/scenes/scene_manager.h"
#include "engine/json/json.h"
#include "engine/text/strings.h"
#include "rules/save/server_data.h"
#include "rules/text/format.h"
#include "session/cloud/special_action.h"

namespace {

const SpecialAction submitScore{"submitweeklyrankscore", {.submitsScore = false}};
const SpecialAction previewReward{"getweeklyrankrewardpreview", {.isShownLate = false}}; // it gives nothing

constexpr double kInterval = 60; // seconds

struct Submitted
{
    std::string period; // player, week and currency; a new one starts from zero
    int64_t score = 0;
    DateTime at;
    bool isPending = false;
};
Submitted last;

// Has to run before `last` is compared, or a high score of the week before would pass for one that
// the board already knows. The time goes back as well, so the last period's pause doesn't hold up
// the new one.
void SyncPeriod(const Quests::WeeklyRank& weekly)
{
    const std::string period =
        Format("{0}|{1}|{2}|{3}", Orvane::Account->UserId, weekly.last, weekly.wk, static_cast<int>(weekly.tc));
    if (period != last.period)
        last = {.period = period, .at = {}};
}

Task<bool> Submit(int64_t score, DateTime now, std::string entry)
{
    RunToEnd();
    const std::string period = last.period;
    const JsonObject body{{"extraData", entry}};
    const ApiCallBack done = co_await API::TryRunOrvaneGameAction(submitScore, body);
    // SyncPeriod may have replaced `last` during the wait; an answer for the former period must
    // not mark the new one as sent.
    if (done.success && period == last.period) {
        last.score = std::max(last.score, score);
        last.at = now;
        // The score may have grown during the call: with 500 sent and 700 reached by now, the rest
        // stays pending.
        last.isPending = score < ServerData::Current().QuestData.weeklyRank.ts;
    }
    co_return done.success;
}

} // namespace

RankData API::GetWeeklyRankEntry()
{
    const UserEquipped::Preset& preset = LocalSaving::GetEquipped().GetPreset();
    RankData entry;
    entry.h = preset.heroType;
    entry.sk = preset.GetSkinID(preset.heroType);
    entry.n = Orvane::Account->Nickname;
    entry.l = HeroData::info().GetAccountLv();
    entry.r = ServerData::Current().QuestData.weeklyRank.ts;
    entry.la = Global::GetLanguage();
    entry.uid = Orvane::Account->UserId;
    entry.ho = CostData::info().GetReward(RewardType::Title) > 0;
    return entry;
}

bool API::IsGuest()
{
    return Orvane::Account && Account::SavedAccountType() == Account::AccountType::Guest;
}

bool API::IsWeeklyRankGuestBlocked()
{
    return IsGuest();
}

void API::NotifyWeeklyRankScoreChanged(int64_t previousScore)
{
    if (previousScore < ServerData::Current().QuestData.weeklyRank.ts)
        TrySubmitWeeklyRankScore(false);
}

Task<bool> API::TrySubmitWeeklyRankScore(bool force)
{
    static Task<bool> running;
    const DateTime now = ServerClock::Now();
    if (!Orvane::Account || !ServerData::HasCurrent() || !Quests::WeeklyRank::IsOpen(now) || IsWeeklyRankGuestBlocked())
        co_return false;
    Quests::WeeklyRank& weekly = ServerData::Current().QuestData.weeklyRank;
    weekly.CheckTimer(now);
    SyncPeriod(weekly);
    if (!weekly.IsRecordingOpen(now) || weekly.tc == RewardType{} || weekly.ts <= 0)
        co_return false;
    // One request runs at a time. Who comes meanwhile shares its result, even if the score is
    // newer by then; Submit marks the difference as pending.
    if (!running.IsDone())
        co_return co_await running;
    if (weekly.ts <= last.score)
        co_return true;
    if (SceneManager::Current() == eSceneType::InGame) {
        last.isPending = true;
        co_return true;
    }
    if (!force && (now - last.at).TotalSeconds() < kInterval)
        co_return true;
    running = Submit(weekly.ts, now, SimpleJson::Write(GetWeeklyRankEntry().ToLite()));
    co_return co_await running;
}

Task<bool> API::TrySubmitPendingWeeklyRankScore()
{
    if (SceneManager::Current() == eSceneType::InGame)
        co_return false;
    // Taking the flag also clears it; its former value decides whether the minute's pause is
    // skipped.
    co_return co_await TrySubmitWeeklyRankScore(std::exchange(last.isPending, false));
}

// ---- Prizes

Task<std::optional<API::WeeklyRankRewardPreview>> API::GetWeeklyRankRewardPreview()
{
    const ApiCallBack done = co_await TryRunOrvaneGameAction(previewReward);
    if (!done.success)
        co_return std::nullopt;
    // An unreadable answer becomes an empty preview, so that none still means a failed request.
    co_return Json::Parse<WeeklyRankRewardPreview>(done.result).value_or(WeeklyRankRewardPreview());
}

std::vector<Reward> API::ToWeeklyRankRewards(const std::vector<Shared::Item>& items)
{
    std::vector<Reward> rewards;
    for (const Shared::Item& item : items) {
        std::array<std::optional<int>, 5> parts; // type, id, e, e2, e3
        const std::vector<std::string_view> texts = Split(item.Id, '/');
        // Parts beyond the fifth are ignored and missing ones stay empty: "3/12" gives type 3 and
        // id 12, with -1 for the rest.
        std::ranges::transform(texts | std::views::take(parts.size()), parts.begin(), ParseInt);
        if (item.Count > 0 && parts[0])
            rewards.push_back(Reward::GetReward(static_cast<RewardType>(*parts[0]), item.Count, parts[1].value_or(-1),
                                                parts[2].value_or(-1), parts[3].value_or(-1), parts[4].value_or(-1)));
    }
    return rewards;
}
