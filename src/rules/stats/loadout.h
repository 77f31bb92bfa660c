// Loadout: what a player has built up outside battles and takes into one, and the stats that come of it. The game
// fights with them, and the service pays by them.
#pragma once

#include "rules/guild/guild_statue_data.h"
#include "rules/maps/map_types.h"
#include "rules/save/hero_data.h"
#include "rules/save/item_data.h"
#include "rules/save/kelmir_data.h"
#include "rules/save/unit_data.h"
#include "rules/stats/stat.h"

#include <unordered_map>
#include <vector>

struct Loadout
{
    struct Union
    {
        UnitType hero{};
        int grade = 0;
    };
    struct Buff
    {
        StatType type{};
        float value = 0;
    };

    HeroData::Hero _hero; // without a type: nobody has filled this record yet
    int skinID = 0;
    std::vector<int> allSkins; // every owned one
    std::vector<ItemData::Item> l_items;
    std::vector<ItemData::SortLevel> l_sortLevels;
    std::vector<UnitData::Unit> l_units; // owned ones and the rest of the equipped ones' merge lines
    std::vector<UnitType> e_units;
    std::unordered_map<UnitType, UnitData::Unit> dictUnits; // l_units by type, and the rest of their lines
    std::vector<HeroData::Ability> l_ab;
    std::vector<KelmirData::Kelmir> l_kelmir;
    std::vector<Union> l_union;

    int guildLevel = 0;
    bool guildDailyChecked = false;
    std::vector<Buff> guildStatueBuffs; // those that count on this map

    // From the current save, as the preset chooses. What strengthens heroes stays outside the arena.
    static Loadout Equipped(UserEquipped& equipped, MapType mode);
    static std::vector<UnitData::Unit> OwnedMercenaries();

    // Drops units that are not released and adds the merge lines of the equipped ones, at their level.
    void SetUnits(std::vector<UnitData::Unit> units, std::vector<UnitType> equipped);
    int GetUnitLv(UnitType type) const; // 1 for a unit that was not brought
    int GetSortLv(ItemSort sort) const;

    void SetGuildStatues(const GuildStatueData& collection, MapType mode);

    std::vector<Stat> GetStats() const; // several may have one type and id
    float GetMoreGold() const;          // percent that it adds to what waves pay
};
