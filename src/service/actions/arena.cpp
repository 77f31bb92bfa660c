// The arena: line-ups, and the score. The client fights there alone, so it tells only that it began (-1) and that it
// won.
#include "rules/units/unit_helper.h"
#include "service/actions/action.h"

namespace {

const Schema schema{R"(
    CREATE TABLE IF NOT EXISTS arena_battle ( -- begun and not won yet
        user TEXT PRIMARY KEY REFERENCES account (id) ON DELETE CASCADE
    ) WITHOUT ROWID)"};

struct Difference
{
    int diff = 0;
    RECORD(diff);
};

// A battle costs a point when it begins, so that leaving it is a defeat, and a win brings two. The score's timer keeps
// the same count, and ends with the week.
void UpdateArenaScore(Player& player, const Difference& body)
{
    constexpr int kBegun = -1, kWon = 2;
    int& score = player.save.MapData.arena.score;
    CostData& counters = player.save.CostData;
    if (counters.GetTimerCount(TimerType::Arena_Score, player.now) == 0)
        score = 0; // a new week
    player.Require(body.diff == kBegun || body.diff == kWon);
    Database& database = player.call.database;
    if (body.diff == kBegun)
        database.Do("INSERT OR REPLACE INTO arena_battle (user) VALUES (?)", player.call.userId);
    else
        player.Require(database.Do("DELETE FROM arena_battle WHERE user = ?", player.call.userId) == 1);
    score = std::max(score + body.diff, 0);
    counters.ResetTimer(TimerType::Arena_Score);
    counters.DoTimer(TimerType::Arena_Score, player.now, score);
}
const Action updateArenaScore{"updatearenascore", &UpdateArenaScore};

struct LineUp
{
    ArenaData data;
    ArenaType type{};
    int idx = 0;
    RECORD(data, type, idx);
};

bool IsOwned(ServerData& save, const ArenaData::Unit& unit, bool isHero)
{
    const auto hasLevel = [&](const auto* owned) { return owned && owned->l == unit.l; };
    return isHero ? hasLevel(save.HeroData.GetHero(unit.t)) : hasLevel(save.UnitData.GetUnit(unit.t));
}

void SaveArenaData(Player& player, const LineUp& body)
{
    constexpr int kFieldWidth = 600, kFieldHeight = 700; // from its middle, in hundredths
    constexpr size_t kMostUnits = UnitHelper::ARENA_POINT_MAX + 1;
    const std::vector<ArenaData::Unit>& units = body.data.l_units;
    player.Require((body.type == ArenaType::Defense || body.type == ArenaType::Attack) && body.idx == 0 &&
                   !units.empty() && units.size() <= kMostUnits);
    int points = 0;
    for (const ArenaData::Unit& unit : units) {
        const bool isHero = &unit == &units.back();
        player.Require(IsOwned(player.save, unit, isHero) && std::abs(unit.x) <= kFieldWidth &&
                       std::abs(unit.y) <= kFieldHeight);
        points += isHero ? 0 : 1 << static_cast<int>(UnitHelper::GetUnitGrade(unit.t));
    }
    player.Require(points <= UnitHelper::ARENA_POINT_MAX);
    player.save.MapData.SetArenaData(body.data, body.type, body.idx);
}
const Action saveArenaData{"savearenadata", &SaveArenaData};

} // namespace
