/*
 * Provides the arena's scores, opponents and saved line-ups in two forms. Make() chooses between
 * them: OnlineArena works through the account's service, while Practice keeps a score in memory
 * and invents line-ups. In OnlineArena, FindOpponents() also fills the names that NameOf() later
 * reads without asking the service again, so it has to run first.
 */
#include "modes/arena_service.h"

#include "battle/game/game_manager.h"
#include "battle/game/rank_upload.h"
#include "core/account/account.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "engine/device/application.h"
#include "engine/lists.h"
#include "engine/random/random.h"
#include "rules/charts/chart_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/pick.h"
#include "rules/save/counter_types.h"
#include "rules/save/server_data.h"
#include "rules/shared/rank_data.h"
#include "rules/units/unit_helper.h"
#include "session/api/battle_actions.h"
#include "session/cloud/cloud_manager.h"

#include <map>

namespace {

// ---- With an account

RankData Record()
{
    const OutGameData& loadout = GameManager::outData();
    RankData record;
    record.t = loadout.mapType();
    record.h = loadout._hero.t;
    record.h_l = loadout._hero.l;
    record.l = loadout._accountLv;
    record.n = loadout._nick;
    record.r = MapData::info().arena.score;
    record.v = Application::kVersion;
    record.uid = Orvane::Account->UserId;
    return record;
}

// ChangeScore() polls this to hold its caller back until the message is closed.
bool IsTelling()
{
    return PopUpManager::IsPopupShowing(PopUpState::Popup_Common);
}

class OnlineArena final : public ArenaService
{
public:
    int GetScore() const override // of this week
    {
        return CostData::info().GetTimerCount(TimerType::Arena_Score, ServerClock::Now());
    }

    Task<bool> ChangeScore(int diff) override
    {
        {
            // The inner block ends this wait before the message is awaited below; otherwise the
            // wait would last for as long as the player reads.
            const NetworkWait wait;
            const ApiCallBack changed = co_await API::UpdateArenaScore(diff);
            // A failure here leaves the leaderboard alone, and the caller may try the same change
            // again. After this point the answer is true whatever the leaderboard does, since a
            // second try would count the change twice.
            if (!changed.success)
                co_return false;
            const RankData record = Record();
            co_await RankUpload::UpdateRank(RankType::Rank_Arena, RankTier::Challenger, record);
        }
        // The score counts even if the leaderboard didn't take it. Then a message says so; the player reads it first.
        co_await While(IsTelling);
        co_return true;
    }

    Task<bool> Save(ArenaData lineUp, ArenaType side) override
    {
        const NetworkWait wait;
        const ApiCallBack saved = co_await API::SaveArenaData(lineUp, side, 0);
        // The score is passed on only once the line-up is stored.
        if (saved.success)
            CloudManager::UpdateScore(GetScore());
        co_return saved.success;
    }

    Task<std::optional<std::vector<std::string>>> FindOpponents() override
    {
        constexpr int kHighestScore = 1'000'000;
        const NetworkWait wait;
        const auto users = co_await CloudManager::GetUsersByScore(0, kHighestScore, true);
        if (!users)
            co_return std::nullopt;
        std::vector<std::string> ids;
        for (const ScoreUser& user : *users)
            if (user.userId != Orvane::Account->UserId) {
                // Id and name are kept together, so an id that this method hands out has an entry
                // for NameOf(). The player's own id gets neither.
                ids.push_back(user.userId);
                names[user.userId] = user.name;
            }
        co_return ids;
    }

    std::string NameOf(const std::string& userId) const override
    {
        const auto* found = FindValue(names, userId);
        // An id that was not found before gives an empty name, not an error.
        return found ? *found : "";
    }

    Task<std::optional<ArenaData>> GetDefence(std::string userId) override
    {
        const NetworkWait wait;
        const std::unique_ptr<ServerData> save = co_await CloudManager::ReadPublic(userId);
        // A player who has saved no defence counts as having none, just like one whose data can't
        // be read; the caller then goes on to the next.
        if (!save || save->MapData.arena.l_def.empty())
            co_return std::nullopt;
        ArenaData lineUp = save->MapData.arena.l_def.front();
        std::erase_if(lineUp.l_units, [](const ArenaData::Unit& unit) { // unknown here if his game is newer
            return !ChartManager::IsIDExist(Chart::Chart_Unit, unit.t);
        });
        // When the filter has removed all units, there is nobody to fight, so this too counts as
        // no defence.
        co_return lineUp.l_units.empty() ? std::nullopt : std::optional(std::move(lineUp));
    }

private:
    std::map<std::string, std::string> names; // by user id
};

// ---- Practice

class Practice final : public ArenaService
{
public:
    int GetScore() const override { return score; }

    Task<bool> ChangeScore(int diff) override
    {
        // The score stops at 0: a fight begun at 0 costs nothing, and winning it then leads to 2.
        score = std::max(score + diff, 0);
        co_return true;
    }
    Task<bool> Save(ArenaData, ArenaType) override { co_return true; }
    Task<std::optional<std::vector<std::string>>> FindOpponents() override
    {
        co_return std::vector<std::string>{"practice 1", "practice 2", "practice 3"};
    }

    std::string NameOf(const std::string& userId) const override { return userId; }

    // Some of the units that the player knows, for any number of points, and any hero.
    Task<std::optional<ArenaData>> GetDefence(std::string) override
    {
        // Distances are in the hundredths that line-ups are saved in, so units stand 2 world units
        // apart.
        constexpr int kColumns = 5, kRows = 3, kApart = 200, kFront = 200, kHero = 500;
        const std::vector<UnitData::Unit>& units = GameManager::outData().l_units;
        const std::vector<UnitType> heroes = HeroHelper::GetAllHeroesBySort();
        ArenaData lineUp;
        // The upper bound is exclusive, hence the + 1 to make the full limit possible.
        int points = Random::Int(1, UnitHelper::ARENA_POINT_MAX + 1);
        for (int place = 0; place < kColumns * kRows && points > 0; ++place) {
            const UnitType type = PickOne(units).t;
            // A unit that costs too much leaves its place empty, and the place is used up. So the
            // loop ends after 15 places at the latest, even if no unit fits the points that are
            // left.
            if (UnitHelper::GetArenaPoints(type) > points)
                continue;
            points -= UnitHelper::GetArenaPoints(type);
            // Place 7, for example, is column 2 of row 1: x = (2 - 2) * 200 = 0 and y = 200 + 1 *
            // 200 = 400.
            lineUp.l_units.push_back({.t = type,
                                      .l = 1,
                                      .x = (place % kColumns - kColumns / 2) * kApart,
                                      .y = kFront + place / kColumns * kApart});
        }
        // Half a column aside and between two rows, at 100 and 500, the hero shares no place with
        // a unit.
        lineUp.l_units.push_back({.t = PickOne(heroes), .l = 1, .x = kApart / 2, .y = kHero});
        co_return lineUp;
    }

private:
    int score = 0;
};

} // namespace

std::unique_ptr<ArenaService> ArenaService::Make()
{
    // Both are needed: OnlineArena reads the account's user id without checking for an account.
    if (Orvane::Account && ServerData::HasCurrent())
        return std::make_unique<OnlineArena>();
    return std::make_unique<Practice>();
}
