// StatManager: every bonus of a battle, by side and type. The loadout fills it when the battle scene starts; offers,
// synergies, curses and merges change it. Fighters ask it and keep nothing of their own.
#pragma once

#include "field/records/stat_store.h"

class OakBarrel;
struct Loadout;
enum class UnitType : int32_t;

class StatManager final : public Component
{
public:
    static inline SceneInstance<StatManager> instance;

    // ---- Questions. Outside battles, and for stats that the side lacks, they give false or the default.
    static bool IsStat(StatType type, Team team);
    static bool IsStat(StatType type, Team team, int id); // global ones do not count
    static float GetStatValue(StatType type, Team team, int index = 0, float defaultValue = 0, bool multiply = false);
    // The sum of the stats for this id and for everybody.
    static float GetStatValueWithID(StatType type, Team team, int id, int index = 0, float defaultValue = 0,
                                    bool multiply = false);
    static const std::vector<Stat>& GetStats(StatType type, Team team);

    // ---- Changes; each raises StatChanged.
    static void AddStat(StatType type, Team team, Stat stat); // adds up with one of the same id
    static void SetStat(StatType type, Team team, Stat stat); // replaces one of the same id
    static void RemoveStat(StatType type, Team team, int id);

    // ---- For modes whose fights each begin alike
    static void Keep();    // what both sides have now …
    static void Restore(); // … comes back, in place of what they have gained since

    static StatStore CalCulateStats(const Loadout& loadout); // what the player built up outside battles

    void OnCreated() override;

private:
    static const StatStore& Store();

    // The rules that some stats bring along; they stand in stat_rules.cpp.
    void UnitMerged();
    void UnitCombined();
    void OakBarrelBroken(const OakBarrel* barrel);
    void UnitCountChanged(UnitType, Team team);

    StatStore store;
    std::optional<StatStore> kept;
};
