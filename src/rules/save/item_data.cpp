/*
 * Creates, rolls, lists and removes equipment, and keeps the collection points, scrolls and slot
 * levels beside it. A new item passes through Make, which gives it an id from seq, rolls its
 * abilities and credits the collection; AddItem then also tells the save observer. Entries live in
 * vectors, so a returned reference or pointer holds only until its list changes.
 */
#include "rules/save/item_data.h"

#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/items/item_helper.h"
#include "rules/pick.h"
#include "rules/save/save_observer.h"
#include "rules/save/server_data.h"

#include <numeric>
#include <unordered_set>

void ItemData::Item::MakeExtraAbilities()
{
    // Counting the levels already present makes a repeated call add nothing. For a total of 6, an
    // empty list gets four abilities of level 1, then two levels go to random ones among them.
    int levels = std::accumulate(e.begin(), e.end(), 0, [](int sum, const ExtraAbility& a) { return sum + a.l; });
    for (const int total = static_cast<int>(std::min(g, ItemGrade::Divine)); levels < total; ++levels) {
        if (e.size() < kMostAbilities)
            e.push_back({ItemHelper::GetRandExtraAbilityStatType(), 1});
        else
            ++PickOne(e).l;
    }
}

void ItemData::Item::Reroll()
{
    // Without emptying the list first, the levels would already match the grade and nothing would
    // be rolled.
    e.clear();
    MakeExtraAbilities();
}

std::vector<Stat> ItemData::Item::GetExtraAbilities() const
{
    std::vector<Stat> stats;
    for (const ExtraAbility& ability : e) {
        const ChartRow* row = ChartManager::GetChart(Chart::Chart_ItemExtraAbility).Find(ability.i);
        if (!row) // newer tables have dropped it
            continue;
        // The level picks the column, so level 2 reads "Value_2", and each part of that cell
        // becomes one value of the stat.
        const std::string column = Format("Value_{0}", ability.l);
        std::vector<float> values;
        for (int part = 0; part < row->PartCount(column); ++part)
            values.push_back(row->Float(column, part));
        stats.emplace_back(static_cast<StatType>(row->Int("StatType")), Stat::STAT_GLOBAL, std::move(values),
                           std::vector{row->Int("Etc")});
    }
    return stats;
}

void ItemData::Describe(Members& m)
{
    // Storage is a constant, so it is written out but not read back.
    m("l_items2", l_items2)("seq", seq)("l_collections", l_collections)("l_itemScrolls", l_itemScrolls);
    m("l_sortLevels", l_sortLevels)("l_lock", l_lock)("migrated_sortLv", migrated_sortLv).WriteOnly("Storage", Storage);
}

ItemData& ItemData::info()
{
    return ServerData::Current().ItemData;
}

std::optional<int64_t> ItemData::Check()
{
    // A seq above zero means that an item was made before, so a player who has parted with every
    // item gets no second starter weapon.
    if (seq != 0)
        return std::nullopt;
    return Make(ItemType::Weapon_Basic, ItemGrade::Normal, 1).id;
}

ItemData::Item& ItemData::Make(ItemType t, ItemGrade g, int lv)
{
    Item item;
    item.id = seq++;
    item.t = t;
    item.g = g;
    item.l = lv == 0 ? 1 : lv;
    // The roll reads the grade, so the grade has to be set before this.
    item.MakeExtraAbilities();
    AddCollection(t, g);
    return *l_items2.insert(l_items2.begin(), std::move(item));
}

ItemData::Item& ItemData::AddItem(ItemType t, ItemGrade g, int lv)
{
    Item& item = Make(t, g, lv);
    SaveObserver::Of(this).ItemAdded(item.id);
    return item;
}

void ItemData::RemoveItem(const std::vector<int64_t>& ids)
{
    // The set lets one pass over the items suffice. Ids that match no item change nothing in the
    // list, yet the observer receives them too.
    const std::unordered_set<int64_t> removed(ids.begin(), ids.end()); // there may be tens of thousands
    std::erase_if(l_items2, [&](const Item& item) { return removed.contains(item.id); });
    SaveObserver::Of(this).ItemsRemoved(ids);
}

void ItemData::AddCollection(ItemType t, ItemGrade g)
{
    // Points are added when an item is made, and RemoveItem does not take them back.
    FindOrAdd(l_collections, t, &Collection::t).e += ChartManager::GetDataInt(Chart::Chart_Grade, g, "Collection");
}

void ItemData::RemoveItemScroll(ItemSort sort, int count)
{
    if (ItemScroll* scroll = GetItemScroll(sort))
        scroll->c -= count;
}

int ItemData::GetItemScrollCount(ItemSort sort)
{
    const ItemScroll* held = GetItemScroll(sort);
    return held ? held->c : 0;
}

int ItemData::GetSortLv(ItemSort sort) const
{
    const SortLevel* level = FindEntry(l_sortLevels, sort, &SortLevel::sort);
    // A slot without an entry counts as level 1, the same as the default of a new entry.
    return level ? level->l : 1;
}
