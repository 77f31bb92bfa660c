#include "session/api/weekly_rank.h"

#include "core/account/account.h"
#include "core/local/local_saving.h"
#include "core/platform/global.h"
#include "core/platform/server_clock.h"
#include "core/scenes/scene_manager.h"
#include "engine/json/json.h"
#include "rules/save/server_data.h"
#include "rules/shared/rank_data.h"
#include "rules/text/format.h"
#include "session/api/api.h"

namespace {

constexpr double kInterval = 60; // seconds

struct Submitted
{
    std::string period; // of this player; a new one starts from nothing
    int64_t score = 0;
    DateTime at;
    bool isPending = false;
};
Submitted last;

void SyncPeriod(const Quests::WeeklyRank& weekly)
{
    const std::string period =
        Format("{0}|{1}|{2}|{3}", Orvane::Account->UserId, weekly.last, weekly.wk, static_cast<int>(weekly.tc));
    if (period != last.period)
        last = {.period = period, .at = {}};
}

std::string Entry(const Quests::WeeklyRank& weekly)
{
    const UserEquipped::Preset& preset = LocalSaving::GetEquipped().GetPreset();
    RankData::Lite entry;
    entry.h = preset.heroType;
    entry.sk = preset.GetSkinID(preset.heroType);
    entry.n = Orvane::Account->Nickname;
    entry.l = HeroData::info().GetAccountLv();
    entry.r = weekly.ts;
    entry.la = Global::GetLanguage();
    entry.uid = Orvane::Account->UserId;
    entry.ho = CostData::info().GetReward(RewardType::Title) > 0;
    return SimpleJson::Write(entry);
}

Task<bool> Submit(int64_t score, DateTime now, std::string entry)
{
    RunToEnd();
    const std::string period = last.period;
    const JsonObject body{{"extraData", entry}};
    const ApiCallBack done = co_await API::TryRunOrvaneGameAction("submitweeklyrankscore", body);
    if (done.success && period == last.period) {
        last.score = std::max(last.score, score);
        last.at = now;
        last.isPending = score < ServerData::Current().QuestData.weeklyRank.ts;
    }
    co_return done.success;
}

} // namespace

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
    running = Submit(weekly.ts, now, Entry(weekly));
    co_return co_await running;
}

Task<bool> API::TrySubmitPendingWeeklyRankScore()
{
    if (SceneManager::Current() == eSceneType::InGame)
        co_return false;
    co_return co_await TrySubmitWeeklyRankScore(std::exchange(last.isPending, false));
}
