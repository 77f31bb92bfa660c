#include "service/actions/reports.h"

#include "rules/charts/chart_manager.h"
#include "rules/maps/battle_pay.h"
#include "rules/maps/map_helper.h"
#include "rules/maps/map_locks.h"
#include "rules/maps/rank_record.h"
#include "service/actions/deeds.h"
#include "service/actions/finds.h"
#include "service/entries.h"
#include "service/settings.h"

#include <limits>

namespace {

constexpr int kFastestClock = 2; // the player may let a battle run at this speed

// A stage on one field.
bool IsPlainStage(const MapHelper::Data& map)
{
    return map.Type == MapType::Normal && map.Kelmir == Chart::None;
}

// The longest a battle can last. Timed modes end by themselves, a stage with its table of waves. Of hundreds of others,
// by strong teams and weak ones, none took 310 seconds on the way to a boss, 1,900 in an endless run, 1,200 in another
// or 5,600 in a siege.
int64_t GetLongest(const MapHelper::Data& map)
{
    constexpr int kLate = 30, kToBoss = 600, kRun = 1500, kEndless = 2100, kSiege = 7200;
    using enum ModeRules::Rooms;
    const ModeRules& mode = map.mode();
    if (mode.IsTimed())
        return BattlePay::kTimedField + kLate;
    if (mode.record == ModeRules::Record::Seconds)
        return kSiege;
    if (!IsPlainStage(map))
        return mode.rooms == AsDrawn || mode.rooms == Ranked ? kToBoss : mode.rooms == Endless ? kEndless : kRun;
    int lastBoss = 0;
    for (const ChartRow& row : ChartManager::GetChart(*FindChart(map.Parser)))
        lastBoss = std::max(lastBoss, row.Int("Time"));
    return lastBoss + map.BossTimer + kLate;
}

int64_t GetHighestRecord(const MapHelper::Data& map, const GameResult& result, int64_t seconds)
{
    // Only the battle knows the damage. Of more than a hundred of the strongest teams that the tables allow, none has
    // dealt a third of this a second, nor more than a scratch before the boss was there.
    constexpr int64_t kGhost = 20'000'000'000, kGhostComes = 12;
    constexpr int64_t kJelly = 10'000'000, kJellyComes = 40; // in points of 10,000
    constexpr int64_t kMostPoints = 1'000'000'000;           // in modes without a board
    using enum ModeRules::Record;
    switch (map.mode().record) {
    case Stage:
        return RankRecord::Normal_ToRecord(map.Stage, result.wave, 0);
    case RoomAndSeconds:
        return RankRecord::Infinity_ToRecord(GetMostRooms(seconds, 1), result.time);
    case Rooms:
        return GetMostRooms(seconds, 2);
    case Seconds:
        return result.time;
    case Kills:
        return kMostBossesASecond * seconds;
    case Points:
        return kJelly * std::max<int64_t>(seconds - kJellyComes, 0);
    case Damage:
        return kGhost * std::max<int64_t>(seconds - kGhostComes, 0);
    case None:
    case GuildPoints:
        break;
    }
    return kMostPoints;
}

// The last wave that can have come by then, or 0 in a mode without waves. In runs through rooms the next room opens as
// soon as the last monster has fallen, so a strong team is far ahead of the table's times.
int GetWave(const MapHelper::Data& map, int64_t seconds)
{
    constexpr int64_t kPhase = 5, kPhases = 5; // of the strategy mode, whose levels have no tables
    if (map.mode().isPhased)
        return static_cast<int>(std::min(seconds / kPhase, kPhases));
    if (map.Kelmir != Chart::None)
        seconds *= 2;
    int wave = 0;
    if (MapHelper::GetLastWave(map) > 0)
        for (const ChartRow& row : ChartManager::GetChart(*FindChart(map.Parser)))
            if (row.Int("Time") <= seconds)
                wave = std::max(wave, row.Int("Wave"));
    return wave;
}

// Runs through rooms end before the last wave of their tables; a stage ends in it, or one earlier by a wrong clock.
bool CanBeWon(const MapHelper::Data& map, int64_t seconds)
{
    constexpr int kShortest = 15, kShortestTimed = BattlePay::kTimedField * 3 / 4;
    const int last = MapHelper::GetLastWave(map);
    return seconds >= (map.mode().IsTimed() ? kShortestTimed : kShortest) &&
           GetWave(map, seconds) >= (IsPlainStage(map) ? last - 1 : (last + 1) / 2);
}

} // namespace

bool HasBegun(const Player& player, int mapId)
{
    return !MapHelper::GetData(mapId).mode().isForTwo || !Entries::Has(player.call.database, player.call.userId, mapId);
}

int64_t GetMostSeconds(const Player& player)
{
    const double passed = (player.now - DateTime(player.save.GameStartTicks)).TotalSeconds();
    return GetMostSeconds(player.save.GameStartMapId,
                          passed < 0 || Settings::isDeveloper ? std::numeric_limits<double>::infinity() : passed);
}

int64_t GetMostSeconds(int mapId, double passed)
{
    const auto longest = static_cast<double>(GetLongest(MapHelper::GetData(mapId)));
    return static_cast<int64_t>(std::min(kFastestClock * passed, longest));
}

GameResult GetPlausible(Player& player, GameResult result)
{
    const MapHelper::Data& map = MapHelper::GetData(result.mapID);
    player.Require(result.wave >= 0 && result.room >= 0 && result.time >= 0, "PlayMap.Range");
    player.Require(!map.mode().isDuel, "PlayMap.Arena"); // its fights cost nothing, and only change its score
    player.Require(result.level < map.mode().levels && MapLocks::IsLevelOpen(map.id, result.level, player.save.MapData),
                   "PlayMap.Level");
    // Cut rather than refused: the clock may have been corrected during the battle.
    const int64_t seconds = GetMostSeconds(player);
    result.time = static_cast<int>(std::min<int64_t>(result.time, seconds));
    result.clear &= CanBeWon(map, seconds);
    constexpr int kRoomWaves = 3;
    result.wave = std::min(result.wave, GetWave(map, seconds));
    result.room = IsPlainStage(map) ? MapHelper::GetGiftsOfWaves(map, result.wave)
                                    : std::min(result.room, 1 + result.wave / kRoomWaves);
    result.record = std::clamp<int64_t>(result.record, 0, GetHighestRecord(map, result, seconds));
    result.mapEtc = 0; // no mode uses it
    result.ads = std::clamp(result.ads, 0, 1);
    if (!player.save.HeroData.GetHero(result.heroType)) // the player doesn't own it
        result.heroType = UnitType::None;
    result.moreGold = player.save.GameStartMoreGold;
    result.ReadOlder();
    result.found = GetBelievable(result, static_cast<int>(seconds));
    return result;
}

int64_t GetHighestRecordYet(Player& player)
{
    GameResult best;
    best.mapID = player.save.GameStartMapId;
    best.time = best.wave = std::numeric_limits<int>::max();
    best.record = std::numeric_limits<int64_t>::max();
    return HasBegun(player, best.mapID) ? GetPlausible(player, best).record : 0;
}
