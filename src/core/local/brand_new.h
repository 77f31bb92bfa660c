// What the lobby marks on goods: new ones until the player has looked at them, and those he locked against selling.
#pragma once

#include "engine/json/record.h"
#include "rules/kelmir/kelmir_types.h"
#include "rules/units/unit_types.h"

#include <span>
#include <vector>

struct GuildStatueData;

struct BrandNew
{
    std::vector<int64_t> l_newItem; // newest first
    std::vector<int64_t> l_lockItem;
    std::vector<UnitType> l_newUnit;
    std::vector<UnitType> l_newHero;
    std::vector<int64_t> l_newKelmir; // newest first
    std::vector<int64_t> l_lockKelmir;
    std::vector<int> l_seenGuildCollection;
    bool guildCollectionInited = false; // what was owned at the first visit counts as seen
    bool seenUnion = false;
    RECORD(l_newItem, l_lockItem, l_newUnit, l_newHero, l_newKelmir, l_lockKelmir, l_seenGuildCollection,
           guildCollectionInited, seenUnion);

    void Check() {}
    void Save() const; // and tells the lobby

    void AddItem(int64_t id);
    bool IsItemNew(int64_t id) const;
    void RemoveItem(int64_t id);
    void RemoveAllItem();
    bool IsItemLock(int64_t id) const;
    void ChangeLock(int64_t id);
    void RemoveLockItem(std::span<const int64_t> ids);

    void AddKelmir(int64_t id);
    bool IsKelmirNew(int64_t id) const;
    void RemoveKelmir(int64_t id);
    void RemoveAllKelmir(KelmirSort sort);
    bool IsKelmirLock(int64_t id) const;
    void ChangeLockKelmir(int64_t id);
    void RemoveLockKelmir(std::span<const int64_t> ids);

    void AddUnit(UnitType t);
    bool IsUnitNew(UnitType t) const;
    void RemoveUnit(UnitType t);

    void AddHero(UnitType t); // not the one that everybody starts with
    bool IsHeroNew(UnitType t) const;
    bool IsHeroNew() const { return !l_newHero.empty(); }
    void RemoveHero(UnitType t);

    // Drop what the player no longer owns.
    void CheckRemovedItem(std::span<const int64_t> ownedIds);
    void CheckRemovedKelmir(std::span<const int64_t> ownedIds);
    void CheckRemovedUnit(std::span<const UnitType> owned);
    void CheckRemovedHero(std::span<const UnitType> owned);

    bool IsGuildCollectionNew(int id) const;
    void SeeGuildCollection(int id);
    void ClearGuildCollection();
    void InitGuildCollectionIfNeeded(const GuildStatueData& collection);
    void SeeUnion();
};
