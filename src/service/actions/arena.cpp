// The arena: line-ups, and the score. The client fights alone, and reports only that a battle has begun (-1) or was
// won (2).
#include "rules/maps/arena_field.h"
#include "rules/maps/map_helper.h"
#include "rules/units/unit_helper.h"
#include "service/actions/action.h"

namespace {

const Schema schema{"arena", R"(
    CREATE TABLE IF NOT EXISTS arena_battle ( -- begun and not won yet
        user TEXT PRIMARY KEY REFERENCES account (id) ON DELETE CASCADE
    ) WITHOUT ROWID)",
                    "ALTER TABLE arena_battle ADD COLUMN begun INTEGER NOT NULL DEFAULT 0"};

void CheckIsOpen(const Player& player)
{
    player.Require(player.MayFight(MapHelper::GetMapID(MapType::Arena)));
}

// A battle costs a point when it begins, so that leaving it is a defeat, and a win brings two. The score's timer keeps
// the same count, and ends with the week.
void UpdateArenaScore(Player& player, int difference)
{
    constexpr int kBegun = -1, kWon = 2;
    constexpr double kShortest = 1.5; // seconds; strong teams win at once, but the start and end signs take longer
    CheckIsOpen(player);
    int& score = player.save.MapData.arena.score;
    player.Require(difference == kBegun || difference == kWon);
    Database& database = player.call.database;
    if (difference == kBegun)
        database.Do("INSERT OR REPLACE INTO arena_battle (user, begun) VALUES (?, ?)", player.call.userId,
                    player.now.Ticks());
    else
        player.Require(database.Do("DELETE FROM arena_battle WHERE user = ? AND begun NOT BETWEEN ? AND ?",
                                   player.call.userId, player.now.AddSeconds(-kShortest).Ticks(),
                                   player.now.Ticks()) == 1);
    score = std::max(score + difference, 0);
    CostData& counters = player.save.CostData;
    counters.ResetTimer(TimerType::Arena_Score);
    counters.DoTimer(TimerType::Arena_Score, player.now, score);
}
const Action updateArenaScore{"updatearenascore", &UpdateArenaScore, "diff"};

// The level at which the player has a unit: his own, or that of one in its merge line. 0 for none.
int GetLevel(ServerData& save, UnitType type)
{
    if (const UnitData::Unit* own = save.UnitData.GetUnit(type))
        return own->l;
    int lv = 0;
    for (const UnitData::Unit& unit : save.UnitData.units)
        if (UnitHelper::IsInLine(type, unit.t))
            lv = std::max(lv, unit.l);
    return lv;
}

// Levels are those of the save, whatever the client says.
void SaveArenaData(Player& player, ArenaData lineUp, ArenaType type, int idx)
{
    const auto isWithin = [](int place, int edge) { return place >= -edge && place <= edge; };
    constexpr size_t kMostUnits = UnitHelper::ARENA_POINT_MAX + 1;
    CheckIsOpen(player);
    std::vector<ArenaData::Unit>& units = lineUp.l_units;
    player.Require((type == ArenaType::Defense || type == ArenaType::Attack) && idx == 0 && !units.empty() &&
                   units.size() <= kMostUnits);
    int points = 0;
    for (ArenaData::Unit& unit : units) {
        player.Require(isWithin(unit.x, ArenaField::kMostX) && isWithin(unit.y, ArenaField::kMostY));
        if (&unit == &units.back()) {
            const HeroData::Hero* hero = player.save.HeroData.GetHero(unit.t);
            player.Require(hero && unit.t != UnitType::Hero_201); // that hero may not enter
            unit.l = hero->l;
            continue;
        }
        unit.l = GetLevel(player.save, unit.t);
        player.Require(unit.l > 0 &&
                       std::ranges::count(units, unit.t, &ArenaData::Unit::t) <= UnitHelper::GetArenaCards(unit.l));
        points += UnitHelper::GetArenaPoints(unit.t);
    }
    player.Require(points <= UnitHelper::ARENA_POINT_MAX);
    player.save.MapData.SetArenaData(std::move(lineUp), type, idx);
}
const Action saveArenaData{"savearenadata", &SaveArenaData, "data", "type", "idx"};

} // namespace
