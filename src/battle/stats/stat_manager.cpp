/*
 * Holds the bonuses of the running battle in one StatStore, answers questions about them and
 * announces changes. Questions go through Store, which copes with a missing instance. AddStat,
 * SetStat and RemoveStat change the store first and raise StatChanged afterwards, so listeners
 * already read the new values.
 */
#include "battle/stats/stat_manager.h"

#include "battle/game/game_manager.h"
#include "core/events/event_manager.h"
#include "engine/lists.h"
#include "field/records/team.h"
#include "rules/stats/stat_type.h"

const AtStart statManager{[] { Types::Add<StatManager>(); }};

const StatStore& StatManager::Store()
{
    // Stands in while there is no instance, so callers need no null check. It is static because
    // GetStats hands out a reference that must outlive the call.
    static const StatStore kNone;
    const StatManager* manager = instance;
    return manager ? manager->store : kNone;
}

bool StatManager::IsStat(StatType type, Team team)
{
    return Store().IsStat(type, team);
}

bool StatManager::IsStat(StatType type, Team team, int id)
{
    return Store().IsStat(type, team, id);
}

float StatManager::GetStatValue(StatType type, Team team, int index, float defaultValue, bool multiply)
{
    return Store().GetStatValue(type, team, {index, defaultValue, multiply});
}

float StatManager::GetStatValueWithID(StatType type, Team team, int id, int index, float defaultValue, bool multiply)
{
    return Store().GetStatValueWithID(type, team, id, {index, defaultValue, multiply});
}

const std::vector<Stat>& StatManager::GetStats(StatType type, Team team)
{
    return Store().GetStats(type, team);
}

void StatManager::AddStat(StatType type, Team team, Stat stat)
{
    if (!instance)
        return;
    // The argument overrides the type in the record, so the store and the event name the same one.
    stat.statType = type;
    instance->store.Add(team, std::move(stat));
    EventManager::Invoke_Event(UEventType::StatChanged, type, team, true);
}

void StatManager::SetStat(StatType type, Team team, Stat stat)
{
    if (!instance)
        return;
    stat.statType = type;
    instance->store.Set(team, std::move(stat));
    EventManager::Invoke_Event(UEventType::StatChanged, type, team, true);
}

void StatManager::RemoveStat(StatType type, Team team, int id)
{
    // The event is raised only if Remove returns true; its last argument is false here and true
    // after adding or setting.
    if (instance && instance->store.Remove(type, team, id))
        EventManager::Invoke_Event(UEventType::StatChanged, type, team, false);
}

void StatManager::Keep()
{
    if (instance)
        instance->kept = instance->store;
}

void StatManager::Restore()
{
    // Copies the snapshot rather than moving it, so one Keep serves any number of restores.
    // Without a Keep before it, nothing changes.
    if (instance && instance->kept)
        instance->store = *instance->kept;
}

StatStore StatManager::CalCulateStats(const Loadout& loadout)
{
    // Entries of these types stay separate even with equal ids: two of 5 remain two entries, where
    // other types merge them.
    constexpr StatType kRolledOneByOne[] = {StatType::Hero_DoubleAttPer, StatType::Hero_DoubleAttPer_Cri_Up};
    StatStore stats;
    for (Stat& stat : loadout.GetStats()) {
        const bool isApart = Contains(kRolledOneByOne, stat.statType);
        stats.Add(kPlayer, std::move(stat), isApart ? StatStore::Merge::Never : StatStore::Merge::SameId);
    }
    return stats;
}

void StatManager::OnCreated()
{
    // Filled before the instance is set, so nobody can reach a store that still lacks the
    // loadout's stats.
    store = CalCulateStats(GameManager::outData());
    instance.Set(this);

    EventManager::Add_Event(UEventType::UnitMerged, this, &StatManager::UnitMerged);
    EventManager::Add_Event(UEventType::UnitCombined, this, &StatManager::UnitCombined);
    EventManager::Add_Event(UEventType::OakBarrel_Broken, this, &StatManager::OakBarrelBroken);
    EventManager::Add_Event(UEventType::UnitCountChanged, this, &StatManager::UnitCountChanged);
}
