/*
 * Edits the marks of new goods and stores the record when something in it has changed. The bulk
 * operations here work like Mark and Unmark in the header: they alter the lists in memory first
 * and call Save last. Save writes the whole record, announces InventoryChanged and sets the
 * NewHero ticker from what is left of the hero list.
 */
#include "core/local/brand_new.h"

#include "core/badges/ui_ticker.h"
#include "core/events/event_manager.h"
#include "core/events/lobby_events.h"
#include "core/local/local_saving.h"
#include "rules/guild/guild_statue_data.h"
#include "rules/heroes/hero_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/save/server_data.h"

#include <unordered_set>

namespace {

// The counts are joined with +, so each list is trimmed even when an earlier one has lost
// something; || would stop there. With owned {1, 2} a list {3, 1} becomes {1} and the result is
// true. An empty owned clears the lists.
template <class T, class... Lists>
bool DropOthers(std::span<const T> owned, Lists&... lists)
{
    const std::unordered_set<T> kept(owned.begin(), owned.end());
    return (std::erase_if(lists, [&](T value) { return !kept.contains(value); }) + ...) > 0;
}

} // namespace

void BrandNew::Save() const
{
    LocalSaving::Store(*this);
    LobbyEvents::AddCallBack(UEventType::InventoryChanged);
    UiTicker::SetTicker(TickerType::NewHero, IsHeroNew());
}

void BrandNew::RemoveAllItem()
{
    if (l_newItem.empty())
        return;
    l_newItem.clear();
    Save();
}

void BrandNew::RemoveAllKelmir(KelmirSort sort)
{
    const auto isOfSort = [sort](int64_t id) {
        // An id without a part counts as KelmirType::None, so its mark goes only when the sort of
        // that type is asked for.
        const KelmirData::Kelmir* part = KelmirData::info().GetKelmir(id);
        return KelmirHelper::GetSort(part ? part->t : KelmirType::None) == sort;
    };
    if (std::erase_if(l_newKelmir, isOfSort) > 0)
        Save();
}

void BrandNew::AddHero(UnitType t)
{
    if (t != HeroHelper::First_Hero)
        Mark(l_newHero, t);
}

void BrandNew::CheckRemovedItem(std::span<const int64_t> ownedIds)
{
    if (DropOthers(ownedIds, l_newItem, l_lockItem))
        Save();
}

void BrandNew::CheckRemovedKelmir(std::span<const int64_t> ownedIds)
{
    if (DropOthers(ownedIds, l_newKelmir, l_lockKelmir))
        Save();
}

void BrandNew::CheckRemovedUnit(std::span<const UnitType> owned)
{
    if (DropOthers(owned, l_newUnit))
        Save();
}

void BrandNew::CheckRemovedHero(std::span<const UnitType> owned)
{
    if (DropOthers(owned, l_newHero))
        Save();
}

void BrandNew::ForgetLocks(const ServerData& save)
{
    const auto areKept = [](const auto& goods) { return [&goods](int64_t id) { return goods.IsLocked(id); }; };
    // Both erasures have to run, hence + and not ||.
    if (std::erase_if(l_lockItem, areKept(save.ItemData)) + std::erase_if(l_lockKelmir, areKept(save.KelmirData)) > 0)
        Save();
}

void BrandNew::ClearGuildCollection()
{
    if (!guildCollectionInited && l_seenGuildCollection.empty())
        return;
    l_seenGuildCollection.clear();
    // Lets the next InitGuildCollectionIfNeeded count what is owned by then as seen.
    guildCollectionInited = false;
    Save();
}

void BrandNew::InitGuildCollectionIfNeeded(const GuildStatueData& collection)
{
    // The flag is set even when nothing is owned. Ids go straight into the list, since
    // SeeGuildCollection would save for each of them.
    if (std::exchange(guildCollectionInited, true))
        return;
    for (const auto* owned : {&collection.s, &collection.p, &collection.a})
        for (const GuildCollectionItem& item : *owned)
            if (item.l >= 1)
                AddOnce(l_seenGuildCollection, item.t);
    Save();
}

void BrandNew::SeeUnion()
{
    if (!std::exchange(seenUnion, true))
        Save();
}
