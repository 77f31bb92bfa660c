#include "core/local/brand_new.h"

#include "core/badges/ui_ticker.h"
#include "core/events/event_manager.h"
#include "core/events/lobby_events.h"
#include "core/local/local_saving.h"
#include "engine/lists.h"
#include "rules/guild/guild_statue_data.h"
#include "rules/heroes/hero_helper.h"
#include "rules/kelmir/kelmir_helper.h"

#include <unordered_set>

namespace {

// These answer whether the list has changed.

template <class T>
bool Append(std::vector<T>& list, T value)
{
    if (Contains(list, value))
        return false;
    list.push_back(value);
    return true;
}

template <class T>
bool PutFirst(std::vector<T>& list, T value)
{
    if (Contains(list, value))
        return false;
    list.insert(list.begin(), value);
    return true;
}

template <class T>
bool Drop(std::vector<T>& list, T value)
{
    return std::erase(list, value) > 0;
}

template <class T>
bool DropOthers(std::vector<T>& list, std::span<const T> owned)
{
    if (list.empty())
        return false;
    const std::unordered_set<T> kept(owned.begin(), owned.end());
    return std::erase_if(list, [&](T value) { return !kept.contains(value); }) > 0;
}

void Switch(std::vector<int64_t>& locks, int64_t id)
{
    if (!Drop(locks, id))
        locks.push_back(id);
}

void DropAll(std::vector<int64_t>& locks, std::span<const int64_t> ids)
{
    for (const int64_t id : ids)
        Drop(locks, id);
}

} // namespace

void BrandNew::Save() const
{
    LocalSaving::Store(*this);
    LobbyEvents::AddCallBack(UEventType::InventoryChanged);
    UiTicker::SetTicker(TickerType::NewHero, IsHeroNew());
}

void BrandNew::AddItem(int64_t id)
{
    if (PutFirst(l_newItem, id))
        Save();
}

bool BrandNew::IsItemNew(int64_t id) const
{
    return Contains(l_newItem, id);
}

void BrandNew::RemoveItem(int64_t id)
{
    if (Drop(l_newItem, id))
        Save();
}

void BrandNew::RemoveAllItem()
{
    if (l_newItem.empty())
        return;
    l_newItem.clear();
    Save();
}

bool BrandNew::IsItemLock(int64_t id) const
{
    return Contains(l_lockItem, id);
}

void BrandNew::ChangeLock(int64_t id)
{
    Switch(l_lockItem, id);
    Save();
}

void BrandNew::RemoveLockItem(std::span<const int64_t> ids)
{
    DropAll(l_lockItem, ids);
    Save();
}

void BrandNew::AddKelmir(int64_t id)
{
    if (PutFirst(l_newKelmir, id))
        Save();
}

bool BrandNew::IsKelmirNew(int64_t id) const
{
    return Contains(l_newKelmir, id);
}

void BrandNew::RemoveKelmir(int64_t id)
{
    if (Drop(l_newKelmir, id))
        Save();
}

void BrandNew::RemoveAllKelmir(KelmirSort sort)
{
    const auto isOfSort = [sort](int64_t id) {
        const KelmirData::Kelmir* part = KelmirData::info().GetKelmir(id);
        return KelmirHelper::GetSort(part ? part->t : KelmirType::None) == sort;
    };
    if (std::erase_if(l_newKelmir, isOfSort) > 0)
        Save();
}

bool BrandNew::IsKelmirLock(int64_t id) const
{
    return Contains(l_lockKelmir, id);
}

void BrandNew::ChangeLockKelmir(int64_t id)
{
    Switch(l_lockKelmir, id);
    Save();
}

void BrandNew::RemoveLockKelmir(std::span<const int64_t> ids)
{
    DropAll(l_lockKelmir, ids);
    Save();
}

void BrandNew::AddUnit(UnitType t)
{
    if (Append(l_newUnit, t))
        Save();
}

bool BrandNew::IsUnitNew(UnitType t) const
{
    return Contains(l_newUnit, t);
}

void BrandNew::RemoveUnit(UnitType t)
{
    if (Drop(l_newUnit, t))
        Save();
}

void BrandNew::AddHero(UnitType t)
{
    if (t != HeroHelper::First_Hero && Append(l_newHero, t))
        Save();
}

bool BrandNew::IsHeroNew(UnitType t) const
{
    return Contains(l_newHero, t);
}

void BrandNew::RemoveHero(UnitType t)
{
    if (Drop(l_newHero, t))
        Save();
}

void BrandNew::CheckRemovedItem(std::span<const int64_t> ownedIds)
{
    const bool marksWent = DropOthers(l_newItem, ownedIds);
    if (DropOthers(l_lockItem, ownedIds) || marksWent)
        Save();
}

void BrandNew::CheckRemovedKelmir(std::span<const int64_t> ownedIds)
{
    const bool marksWent = DropOthers(l_newKelmir, ownedIds);
    if (DropOthers(l_lockKelmir, ownedIds) || marksWent)
        Save();
}

void BrandNew::CheckRemovedUnit(std::span<const UnitType> owned)
{
    if (DropOthers(l_newUnit, owned))
        Save();
}

void BrandNew::CheckRemovedHero(std::span<const UnitType> owned)
{
    if (DropOthers(l_newHero, owned))
        Save();
}

bool BrandNew::IsGuildCollectionNew(int id) const
{
    return !Contains(l_seenGuildCollection, id);
}

void BrandNew::SeeGuildCollection(int id)
{
    if (Append(l_seenGuildCollection, id))
        Save();
}

void BrandNew::ClearGuildCollection()
{
    if (!guildCollectionInited && l_seenGuildCollection.empty())
        return;
    l_seenGuildCollection.clear();
    guildCollectionInited = false;
    Save();
}

void BrandNew::InitGuildCollectionIfNeeded(const GuildStatueData& collection)
{
    if (std::exchange(guildCollectionInited, true))
        return;
    for (const auto* owned : {&collection.s, &collection.p, &collection.a})
        for (const GuildCollectionItem& item : *owned)
            if (item.l >= 1)
                Append(l_seenGuildCollection, item.t);
    Save();
}

void BrandNew::SeeUnion()
{
    if (!std::exchange(seenUnion, true))
        Save();
}
