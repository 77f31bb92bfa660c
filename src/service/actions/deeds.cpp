/*
 * Limits what a client reports about its battle to what that battle can have yielded.
 * GetBelievableDeeds adds up the reports for each mission, asks GetMost for the limit, and keeps
 * the smaller number. GetMost looks first at the act of the battle's mode, then in kCountable,
 * whose functions work out a limit from the clock, the map and the result held in Battle. A
 * mission found in neither place counts nothing, so a new one that battles should count needs a
 * row there.
 */
#include "service/actions/deeds.h"

#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/quests/acts.h"
#include "rules/save/game_result.h"

#include <map>

namespace {

// Holds references, so the result must outlive it. The members are initialized in the order of
// their declaration, and each builds on earlier ones: the map on the result, the mode on the map,
// `isStage` on the mode. Reordering them would read members that aren't set yet.
struct Battle
{
    Battle(const GameResult& newResult, int newSeconds)
        : result(newResult), seconds(newSeconds), map(MapHelper::GetData(result.mapID)), mode(map.mode()),
          isStage(mode.IsStage() && !mode.isLesson)
    {
    }

    const GameResult& result;
    const int seconds;
    const MapHelper::Data& map;
    const ModeRules& mode;
    const bool isStage;
};

int Once(const Battle&)
{
    return 1;
}

template <int kSeconds> // at most one deed in so many seconds of the battle's clock
int OneIn(const Battle& battle)
{
    // Whole division, so an unfinished span counts nothing: OneIn<20> gives 2 for 59 seconds, and
    // 0 for 19.
    return battle.seconds / kSeconds;
}

int CountMonsters(const Battle& battle)
{
    constexpr int kKills = 6; // a second
    return kKills * battle.seconds;
}

// A stage on one field has its bosses in its table. Elsewhere each room has one, and in modes that count bosses the
// next one comes at once.
int CountBosses(const Battle& battle)
{
    constexpr int kRoom = 20, kWithoutBoss = 1; // kind of wave
    // This case comes first because bosses follow without a pause here: 60 seconds allow 120,
    // where the division below would allow 3.
    if (battle.mode.record == ModeRules::Record::Kills)
        return kMostBossesASecond * battle.seconds;
    if (!battle.isStage || battle.map.Kelmir != Chart::None)
        return battle.seconds / kRoom;
    int bosses = 0;
    // Only waves up to the one reached count, so a battle that ended in wave 12 can't claim the
    // boss of wave 20. The map's Parser must name an existing chart, as the result of FindChart is
    // dereferenced unchecked.
    for (const ChartRow& wave : ChartManager::GetChart(*FindChart(battle.map.Parser)))
        bosses += wave.Int("Kind") != kWithoutBoss && wave.Int("Wave") <= battle.result.wave;
    return bosses;
}

int PlayStage(const Battle& battle)
{
    return battle.isStage;
}
int WinStage(const Battle& battle)
{
    return battle.isStage && battle.result.clear;
}

int ReachStage(const Battle& battle)
{
    // The limit is the stage's id and not a number of deeds: winning the stage with id 30 gives
    // 30, and losing it gives 0.
    return WinStage(battle) * battle.map.id;
}
int ReachLesson(const Battle& battle)
{
    return battle.mode.isLesson && battle.result.clear ? battle.map.id : 0;
}
int CountMinutes(const Battle& battle)
{
    // Uses the time in the result, not the seconds passed to Battle. A battle of 119 seconds
    // counts one minute.
    return battle.result.time / 60;
}

// The most that a battle can count for each mission: twice what the best of a hundred teams did in the same time.
struct Countable
{
    // Both ends are included, and everything between them in the enum shares the limit. A mission
    // inserted there falls under that row too.
    MissionType first, last;
    int (*most)(const Battle& battle);
    bool isOfNewestHero = false;
};
constexpr Countable kCountable[] = {
    {Act::KillMonster, Act::KillMonster, &CountMonsters},
    {Act::KillBoss, Act::KillBoss, &CountBosses},
    {Act::KillBossWithRobots, Act::KillBossWithRobots, &CountBosses},
    {Act::MergeToRare, Act::MergeToRare, &OneIn<5>},
    {Act::MergeToUnique, Act::MergeToUnique, &OneIn<8>},
    {Act::MergeToLegend, Act::MergeToMystic, &OneIn<20>},
    {Act::ActivateMultiRace, Act::ActivateBird, &OneIn<15>},
    {Act::SummonHammerer, Act::SummonDrunkenMaster, &Once},
    {Act::PlayBattle, Act::PlayBattle, &Once},
    {Act::PlayStage, Act::PlayStage, &PlayStage},
    {Act::WinStage, Act::WinStage, &WinStage},
    {Act::ReachStage, Act::ReachStage, &ReachStage},
    {Act::ReachLesson, Act::ReachLesson, &ReachLesson},
    {Act::WatchAd, Act::WatchAd, &Once}, // for a revival
    {Act::NewestHero::KillMonster, Act::NewestHero::KillMonster, &CountMonsters, true},
    {Act::NewestHero::KillBoss, Act::NewestHero::KillBoss, &CountBosses, true},
    {Act::NewestHero::PlayStage, Act::NewestHero::PlayStage, &PlayStage, true},
    {Act::NewestHero::WinStage, Act::NewestHero::WinStage, &WinStage, true},
    {Act::NewestHero::PlayMinute, Act::NewestHero::PlayMinute, &CountMinutes, true},
};

int GetMost(MissionType mission, const Battle& battle)
{
    const ModeRules& mode = battle.mode;
    // Rows and acts for the newest hero apply only when the battle was fought with that hero.
    const bool isNewest = battle.result.heroType == HeroHelper::NEW_HERO;
    // A mode that isn't a stage may count its own act once. The test for None keeps a mode without
    // such an act from matching an empty mission.
    if (!mode.IsStage() && mission != MissionType::None &&
        (mission == mode.act || (isNewest && mission == mode.newHeroAct)))
        return 1;
    const auto* found = FindIf(kCountable, [mission, isNewest](const Countable& one) {
        return mission >= one.first && mission <= one.last && (isNewest || !one.isOfNewestHero);
    });
    return found ? found->most(battle) : 0;
}

} // namespace

std::vector<std::pair<MissionType, int>> GetBelievableDeeds(const GameResult& result, int seconds)
{
    const Battle battle(result, seconds);
    std::map<MissionType, int64_t> reported;
    // Entries for one mission are added up before the limit applies, or splitting a report would
    // multiply it: two entries of 300 kills in 60 seconds make 600 and are cut to 360. The sum has
    // 64 bits so that many large counts can't overflow, and negative counts are taken as zero.
    for (const GameResult::Mission& mission : result.listMission)
        reported[mission.t] += std::max(mission.c, 0);
    std::vector<std::pair<MissionType, int>> believed;
    // The smaller number never exceeds the int from GetMost, so the cast below loses nothing.
    // Missions left with zero are dropped.
    for (const auto& [mission, count] : reported)
        if (const auto counted = std::min<int64_t>(count, GetMost(mission, battle)); counted > 0)
            believed.emplace_back(mission, static_cast<int>(counted));
    return believed;
}
