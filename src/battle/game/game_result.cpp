// Makes the result of a battle, for the server and the player.
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/synergies/synergy_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/local/local_saving.h"
#include "engine/lists.h"
#include "engine/time/time.h"
#include "field/records/statistics_manager.h"
#include "field/records/team.h"
#include "rules/heroes/hero_helper.h"
#include "rules/quests/acts.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

// A row of the tables below: what happened in the battle, and the mission it counts for.
template <class T>
struct Counted
{
    T key;
    MissionType mission;
};

// With the usual rounding mode 2.5 becomes 2 and 3.5 becomes 4.
template <class Number>
Number Round(double value)
{
    return static_cast<Number>(std::nearbyint(value)); // halves to the even neighbour
}

// ---- Missions

class Missions
{
public:
    // Appends without looking for an earlier entry of the same mission.
    void Add(MissionType mission, int count) { list.push_back({mission, count}); }
    void AddForNewHero(MissionType mission, int count)
    {
        // The test for None lets AddMap pass a mode's act without checking it first; Add has no
        // such test.
        if (mission != MissionType::None && GameManager::outData()._hero.t == HeroHelper::NEW_HERO)
            Add(mission, count);
    }

    void AddKills(int monsters, int bosses)
    {
        if (monsters > 0) {
            Add(Act::KillMonster, monsters);
            AddForNewHero(Act::NewestHero::KillMonster, monsters);
        }
        // Without a boss the search for robots below would be wasted.
        if (bosses == 0)
            return;
        Add(Act::KillBoss, bosses);
        const std::vector<UnitType> available = UnitManager::GetAllAvailableUnits();
        const std::vector<UnitType> robots = SynergyManager::GetNeedUnits(SynergyType::Robotics);
        // One unit in common is enough, and then all the bosses count, not just those a robot has
        // killed.
        if (std::ranges::find_first_of(available, robots) != available.end())
            Add(Act::KillBossWithRobots, bosses);
        AddForNewHero(Act::NewestHero::KillBoss, bosses);
    }

    // A lesson counts only when cleared. A stage counts as played either way, and a victory adds
    // to that. Other modes count whether the battle was won or not.
    void AddMap(const OutGameData& loadout, bool clear)
    {
        const ModeRules& mode = loadout.mode();
        if (mode.isLesson) {
            if (clear)
                Add(Act::ReachLesson, loadout.mapId);
        } else if (mode.IsStage()) {
            if (clear) {
                // The count is the map's id here, not a number of times: clearing map 12 adds 12
                // to the entry, while WinStage gets 1.
                Add(Act::ReachStage, loadout.mapId);
                Add(Act::WinStage, 1);
                AddForNewHero(Act::NewestHero::WinStage, 1);
            }
            Add(Act::PlayStage, 1);
            AddForNewHero(Act::NewestHero::PlayStage, 1);
        } else {
            AddForNewHero(mode.newHeroAct, 1);
            if (mode.act != MissionType::None)
                Add(mode.act, 1);
        }
    }

    void AddUnits(const InGameData& battle)
    {
        constexpr Counted<UnitGrade> kMerges[] = {{UnitGrade::Rare, Act::MergeToRare},
                                                  {UnitGrade::Unique, Act::MergeToUnique},
                                                  {UnitGrade::Legend, Act::MergeToLegend},
                                                  {UnitGrade::Mystic, Act::MergeToMystic}};
        // Grades that aren't in the table are passed over, so their merges count for no mission.
        for (const auto& [grade, count] : battle._merge)
            for (const auto& [merged, mission] : kMerges)
                if (merged == grade)
                    Add(mission, count);
        Add(Act::PlayBattle, 1);
        if (battle._ads > 0)
            Add(Act::WatchAd, battle._ads);

        constexpr Counted<int> kSummoned[] = {
            {238, Act::SummonHammerer},  {239, Act::SummonGunblade},        {639, Act::SummonBoxingHare},
            {640, Act::SummonFireHydra}, {641, Act::SummonGuardianLion},    {643, Act::SummonRune},
            {644, Act::SummonSpiritOwl}, {645, Act::SummonChameleonGunner}, {646, Act::SummonDrunkenMaster}};
        // Counts once per battle, however often the unit was summoned.
        for (const auto& [unit, mission] : kSummoned)
            if (UnitManager::everSummonedUnits.contains(static_cast<UnitType>(unit)))
                Add(mission, 1);

        constexpr Counted<SynergyType> kSynergies[] = {{SynergyType::MultiRace, Act::ActivateMultiRace},
                                                       {SynergyType::MultiShot, Act::ActivateMultiShot},
                                                       {SynergyType::Mystery, Act::ActivateMystery},
                                                       {SynergyType::AngelFeather, Act::ActivateAngelFeather},
                                                       {SynergyType::Bird, Act::ActivateBird}};
        const SynergyManager::Counts& activated = SynergyManager::everActivatedSynergies();
        for (const auto& [synergy, mission] : kSynergies)
            if (const auto* found = FindValue(activated, synergy))
                Add(mission, *found);
    }

    std::vector<GameResult::Mission> list;
};

} // namespace

// A survival record of 95 with no wave time gives 95. A timed mode that has measured nothing and
// began 42.6 seconds ago gives 43. A mode that is neither timed nor survival returns its wave
// time, even if that is 0.
int GameManager::ResolveResultSeconds(MapType type, int waveSeconds, int64_t record)
{
    const ModeRules& mode = ModeRules::Of(type);
    int seconds = std::max(waveSeconds, 0);
    const bool isSurvival = mode.record == ModeRules::Record::Seconds;
    if (!mode.IsTimed() && !isSurvival)
        return seconds;
    // The record has 64 bits, so it is brought into the range of int before the cast; a negative
    // one counts as 0.
    if (isSurvival)
        seconds = std::max(seconds, static_cast<int>(std::clamp<int64_t>(record, 0, std::numeric_limits<int>::max())));
    const double start = outData().startTime;
    // Real time is the last resort: it also runs while the battle is paused. A start of 0 or less
    // can't be measured from.
    if (seconds >= 1 || start <= 0)
        return seconds;
    return std::max(seconds, Round<int>(std::max(Time::RealNow() - start, 0.0)));
}

// Also called by KeepResult while the battle goes on, so it must leave both records as they are
// and cope with a missing map or unit manager.
GameResult GameManager::GetResult(EndResult endResult)
{
    const OutGameData& loadout = outData();
    const InGameData& battle = Indata();
    Map* map = MapManager::GetMap();
    const UnitManager* units = UnitManager::instance;

    GameResult result;
    result.battleId = battle.battleId;
    result.clear = endResult == EndResult::Win;
    result.mapID = loadout.mapId;
    result.level = loadout.level;
    result.wave = std::max(WaveManager::wave, WaveManager::furthestWave); // the next room may begin with a lower wave
    result.heroType = loadout._hero.t;
    result.heroLv = loadout._hero.l;
    result.accountLv = loadout._accountLv;
    // Must come before the time, which in survival modes is taken from this record.
    result.record = MapManager::GetMapRecord(endResult);
    result.rank_p = loadout.rank;
    result.tier = loadout.tier;
    result.time = ResolveResultSeconds(loadout.mapType(), WaveManager::GetTotalTimer(), result.record);
    // Init grants one revival, so none left means that it has been used.
    result.revive = battle._revive_left == 0;
    result.autoPack = loadout._autoPack;

    // Without a map, room and mapEtc keep their defaults.
    if (map) {
        result.room = map->GetRooms(result.clear);
        result.mapEtc = map->GetEtc();
    }
    constexpr int kLastTutorial = 2;
    if (result.clear && loadout.mapId == kLastTutorial)
        LocalSaving::GetOption().OpenChat(true);
    // Copied, not moved: the battle may go on and store further results, and KeepResult adds an
    // open prize to this copy alone.
    result.found = battle.listRewards;
    result.moreGold = loadout.GetMoreGold();

    Missions missions;
    if (units)
        missions.AddKills(units->monKillCnt, units->bossKillCnt);
    missions.AddMap(loadout, result.clear);
    missions.AddUnits(battle);
    // Whole minutes only: 150 seconds count as 2, and 59 add no entry.
    if (result.time >= 60)
        missions.AddForNewHero(Act::NewestHero::PlayMinute, result.time / 60);
    result.listMission = std::move(missions.list);

    // Pairs of a unit's number and its kills, for the player's side only.
    for (const auto& [unit, kills] : StatisticsManager::GetKillCount(kPlayer))
        result.listEtc.push_back({static_cast<int>(unit), kills});
    return result;
}
