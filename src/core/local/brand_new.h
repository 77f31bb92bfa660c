// What the lobby marks on goods: new ones until the player has looked at them.
#pragma once

#include "engine/json/record.h"
#include "engine/lists.h"
#include "rules/kelmir/kelmir_types.h"
#include "rules/units/unit_types.h"

#include <span>
#include <vector>

struct GuildStatueData;
struct ServerData;

struct BrandNew
{
    // Newest first.
    std::vector<int64_t> l_newItem;
    std::vector<int64_t> l_lockItem; // of earlier versions, until the save has them
    std::vector<UnitType> l_newUnit;
    std::vector<UnitType> l_newHero;
    std::vector<int64_t> l_newKelmir;
    std::vector<int64_t> l_lockKelmir;
    std::vector<int> l_seenGuildCollection;
    bool guildCollectionInited = false; // what was owned at the first visit counts as seen
    bool seenUnion = false;
    RECORD(l_newItem, l_lockItem, l_newUnit, l_newHero, l_newKelmir, l_lockKelmir, l_seenGuildCollection,
           guildCollectionInited, seenUnion);

    void Check() {}
    void Save() const; // and tells the lobby

    void AddItem(int64_t id) { Mark(l_newItem, id); }
    bool IsItemNew(int64_t id) const { return Contains(l_newItem, id); }
    void RemoveItem(int64_t id) { Unmark(l_newItem, id); }
    void RemoveAllItem();

    void AddKelmir(int64_t id) { Mark(l_newKelmir, id); }
    bool IsKelmirNew(int64_t id) const { return Contains(l_newKelmir, id); }
    void RemoveKelmir(int64_t id) { Unmark(l_newKelmir, id); }
    void RemoveAllKelmir(KelmirSort sort);

    void AddUnit(UnitType t) { Mark(l_newUnit, t); }
    bool IsUnitNew(UnitType t) const { return Contains(l_newUnit, t); }
    void RemoveUnit(UnitType t) { Unmark(l_newUnit, t); }

    void AddHero(UnitType t); // not the one that everybody starts with
    bool IsHeroNew(UnitType t) const { return Contains(l_newHero, t); }
    bool IsHeroNew() const { return !l_newHero.empty(); }
    void RemoveHero(UnitType t) { Unmark(l_newHero, t); }

    // Drop what the player no longer owns.
    void CheckRemovedItem(std::span<const int64_t> ownedIds);
    void CheckRemovedKelmir(std::span<const int64_t> ownedIds);
    void CheckRemovedUnit(std::span<const UnitType> owned);
    void CheckRemovedHero(std::span<const UnitType> owned);
    void ForgetLocks(const ServerData& save); // those that it has

    bool IsGuildCollectionNew(int id) const { return !Contains(l_seenGuildCollection, id); }
    void SeeGuildCollection(int id) { Mark(l_seenGuildCollection, id); }
    void ClearGuildCollection();
    void InitGuildCollectionIfNeeded(const GuildStatueData& collection);
    void SeeUnion();

private:
    template <class T>
    void Mark(std::vector<T>& list, T value)
    {
        if (Contains(list, value))
            return;
        list.insert(list.begin(), value);
        Save();
    }
    template <class T>
    void Unmark(std::vector<T>& list, T value)
    {
        if (std::erase(list, value) > 0)
            Save();
    }
};
