// Equipment: owned items, collection points, upgrade scrolls and the level of each slot.
#pragma once

#include "engine/json/record.h"
#include "engine/lists.h"
#include "rules/items/item_types.h"
#include "rules/stats/stat.h"

#include <optional>
#include <vector>

struct ItemData
{
    struct ExtraAbility
    {
        int i = 0; // row of the extra-ability chart
        int l = 0; // level, from 1
        RECORD(i, l);
    };
    struct Item
    {
        static constexpr size_t kMostAbilities = 4;

        int64_t id = 0;
        ItemType t{};
        ItemGrade g{};
        int l = 0;
        int awakening = 0;
        std::vector<ExtraAbility> e; // their levels sum to the grade
        RECORD(id, t, g, l, awakening, e);

        void SetLv(int lv) { l = lv; }
        void MakeExtraAbilities(); // rolls as many levels as the grade still lacks
        void Reroll();
        void Reroll(const Item& toCopy) { e = toCopy.e; }
        std::vector<Stat> GetExtraAbilities() const;
    };
    struct Collection
    {
        ItemType t{};
        int e = 0; // points
        RECORD(t, e);
    };
    struct ItemScroll
    {
        ItemSort sort{};
        int c = 0;
        RECORD(sort, c);
    };
    struct SortLevel
    {
        ItemSort sort{};
        int l = 1;
        RECORD(sort, l);
    };

    static constexpr int Storage = 9999999;

    std::vector<Item> l_items2; // newest first
    int64_t seq = 0;            // the next item's id
    std::vector<Collection> l_collections;
    std::vector<ItemScroll> l_itemScrolls;
    std::vector<SortLevel> l_sortLevels;
    std::vector<int64_t> l_lock;  // ids of those that are neither sold nor used up
    bool migrated_sortLv = false; // the server moved the old levels of items to their slots

    void Describe(Members& m);

    static ItemData& info();

    std::optional<int64_t> Check(); // the starter weapon's id when it had to be made
    int GetStorageLeft() const { return Storage - static_cast<int>(l_items2.size()); }

    Item& AddItem(ItemType t, ItemGrade g, int lv);
    void RemoveItem(const std::vector<int64_t>& ids);
    Item* GetItem(int64_t id) { return FindEntry(l_items2, id, &Item::id); }
    const Item* GetItem(int64_t id) const { return FindEntry(l_items2, id, &Item::id); }
    bool IsLocked(int64_t id) const { return Contains(l_lock, id); }

    void AddCollection(ItemType t, ItemGrade g); // the points of one item of that grade
    Collection* GetCollection(ItemType t) { return FindEntry(l_collections, t, &Collection::t); }
    void AddItemScroll(ItemSort sort, int count) { FindOrAdd(l_itemScrolls, sort, &ItemScroll::sort).c += count; }
    void RemoveItemScroll(ItemSort sort, int count);
    ItemScroll* GetItemScroll(ItemSort sort) { return FindEntry(l_itemScrolls, sort, &ItemScroll::sort); }
    int GetItemScrollCount(ItemSort sort);
    int GetSortLv(ItemSort sort) const;
    void SetSortLv(ItemSort sort, int lv) { FindOrAdd(l_sortLevels, sort, &SortLevel::sort).l = lv; }

private:
    Item& Make(ItemType t, ItemGrade g, int lv);
};
