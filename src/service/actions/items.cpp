// Equipment: giving it away, merging three into one, and the levels of the slots, which all items of a slot share.
#include "engine/lists.h"
#include "rules/items/item_helper.h"
#include "rules/shared/weapon_awakening.h"
#include "service/actions/action.h"

#include <ranges>
#include <set>
#include <unordered_set>

namespace {

using Item = ItemData::Item;

// The request for selling and for merging three items. For a merge the order of ids matters: the
// first is the piece that is improved.
struct Items
{
    std::vector<int64_t> ids;
    std::vector<int64_t> lockedIds; // of older games, which keep their locks on the device
    std::optional<::UserEquipped> userEquipped;
    RECORD(ids, lockedIds, userEquipped);
};

// All or nothing: every item is checked before the first is removed. The copies come in the order
// of the save, not of the request, and stay valid after the removal.
std::vector<Item> TakeSpare(Player& player, const Items& body) // removes them; refuses locked or worn ones
{
    const ::UserEquipped& presets = player.Presets(body.userEquipped);
    ItemData& owned = player.save.ItemData;
    const std::unordered_set<int64_t> ids(body.ids.begin(), body.ids.end());
    std::vector<Item> taken;
    for (const Item& item : owned.l_items2) {
        if (!ids.contains(item.id))
            continue;
        player.Require(ItemHelper::GetItemSort(item.t) != ItemSort::None && item.awakening == 0 &&
                       !presets.IsItemEquippedAnyPreset(item.id) && !owned.IsLocked(item.id) &&
                       !Contains(body.lockedIds, item.id));
        taken.push_back(item);
    }
    // Unknown and repeated ids both show up as a difference in size: for 5, 5 and 7, two items are
    // taken but three were named.
    player.Require(!taken.empty() && taken.size() == body.ids.size());
    owned.RemoveItem(body.ids);
    return taken;
}

void SellItem(Player& player, const Items& body)
{
    player.CheckPrices();
    int64_t gold = 0;
    // Added up by slot, so that each slot leads to a single grant.
    std::map<ItemSort, int64_t> scrolls;
    for (const Item& item : TakeSpare(player, body)) {
        gold += ItemHelper::GetSellGold(item.g);
        scrolls[ItemHelper::GetItemSort(item.t)] += ItemHelper::GetSellScrolls(item.g);
    }
    // Through Grant, so gold that the player can't hold goes to him by mail.
    player.Grant({.t = RewardType::Gold, .c = gold});
    for (const auto& [sort, count] : scrolls)
        player.Grant({.t = RewardType::ItemScroll, .id = static_cast<int>(sort), .c = count});
}
const Action sellItem{"sellitem", &SellItem};

void LockItem(Player& player, int64_t id, bool isLocked)
{
    player.Require(player.save.ItemData.GetItem(id));
    player.save.SetLocks({id}, {}, isLocked);
}
const Action lockItem{"lockitem", &LockItem, "id", "isLocked"};

// ---- Merging

// The piece that is improved keeps its abilities; the others are its material.
const Item& AddMerged(Player& player, const Item& improved)
{
    player.Count(Act::MergeItems);
    // The grade must be below Divine, which both callers check. They also pass copies: improved is
    // read again after AddItem, when a reference into the owned items might no longer hold.
    Item& made = player.save.ItemData.AddItem(improved.t, static_cast<ItemGrade>(static_cast<int>(improved.g) + 1), 1);
    // The old abilities have to be in place before MakeExtraAbilities works on the new piece.
    made.e = improved.e;
    made.MakeExtraAbilities();
    return made;
}

void MergeItem(Player& player, const Items& body)
{
    player.Require(body.ids.size() == 3);
    const std::vector<Item> merged = TakeSpare(player, body);
    // Always found, because TakeSpare refuses unless every named id was taken.
    const Item& improved = *FindEntry(merged, body.ids.front(), &Item::id);
    player.Require(improved.g < ItemGrade::Divine && std::ranges::all_of(merged, [&improved](const Item& item) {
                       return item.t == improved.t && item.g == improved.g;
                   }));
    player.Show(AddMerged(player, improved));
}
const Action mergeItem{"mergeitem", &MergeItem};

void MergeAllItem(Player& player, ItemGrade highest, const std::optional<::UserEquipped>& userEquipped,
                  std::vector<int64_t> lockedIds)
{
    player.Require(highest >= ItemGrade::Normal && highest < ItemGrade::Divine);
    const ::UserEquipped& presets = player.Presets(userEquipped);
    ItemData& owned = player.save.ItemData;
    // Locks kept on the device and locks in the save count alike.
    lockedIds.insert(lockedIds.end(), owned.l_lock.begin(), owned.l_lock.end());
    // New items take their ids from seq, so every id from here on belongs to a piece made below.
    const int64_t firstMade = owned.seq;
    // From the lowest grade upwards, so that pieces made in one round can be material in the next:
    // nine alike of grade 0 can become three of grade 1 and then one of grade 2.
    for (int grade = 0; grade <= static_cast<int>(highest); ++grade) {
        std::vector<int64_t> used;
        std::vector<Item> improved;
        for (const auto& triple :
             ItemHelper::GetMixAbleList(owned.l_items2, static_cast<ItemGrade>(grade), lockedIds, presets)) {
            // Copied before RemoveItem, since the triples only point into the list that it
            // changes.
            improved.push_back(*triple.back()); // the oldest: the player may never have seen the others' abilities
            for (const Item* item : triple)
                used.push_back(item->id);
        }
        owned.RemoveItem(used);
        for (const Item& item : improved)
            AddMerged(player, item);
    }
    for (const Item& item : std::views::reverse(owned.l_items2)) // without those that were merged again
        if (item.id >= firstMade)
            player.Show(item);
}
const Action mergeAllItem{"mergeallitem", &MergeAllItem, "grade", "userEquipped", "lockedIds"};

// ---- Levels

void ChargeScrolls(Player& player, ItemSort sort, int count)
{
    const ItemData::ItemScroll* scrolls = player.save.ItemData.GetItemScroll(sort);
    // No entry for the slot counts as no scrolls. A price of 0 passes even then.
    if (count > 0 && (!scrolls || scrolls->c < count))
        throw Refusal{Shared::OVErrors::NotEnoughItem};
    player.save.ItemData.RemoveItemScroll(sort, count);
}

// The best grade owned in the slot decides. With no item there it is 1, so LvUpSort can't raise an
// empty slot from level 1.
int HighestLevel(const ItemData& owned, ItemSort sort) // that an item of this slot can use
{
    int highest = 1;
    for (const Item& item : owned.l_items2)
        if (ItemHelper::GetItemSort(item.t) == sort)
            highest = std::max(highest, ItemHelper::GetMaxLv(item.g));
    return highest;
}

void LvUpSort(Player& player, ItemSort sort, int count)
{
    ItemData& owned = player.save.ItemData;
    const int level = owned.GetSortLv(sort);
    // Compared as a difference, so that a huge count can't overflow in level + count. At level 10
    // with a highest of 20, up to 10 levels are allowed.
    player.Require(count > 0 && count <= HighestLevel(owned, sort) - level);
    player.Charge(RewardType::Gold, ItemHelper::GetNeedGold(level, level + count));
    ChargeScrolls(player, sort, ItemHelper::GetScrollNeedCount(level, level + count));
    owned.SetSortLv(sort, level + count);
    // Counts the levels, not the requests.
    player.Count(Act::LevelSlot, count);
}
const Action lvUpSort{"lvupsort", &LvUpSort, "sort", "cnt"};

// Returns the whole price of the way from level 1 to this one.
void GiveBackLevels(Player& player, ItemSort sort, int level)
{
    player.GiveBackGold(ItemHelper::GetNeedGold(1, level));
    player.Grant(
        {.t = RewardType::ItemScroll, .id = static_cast<int>(sort), .c = ItemHelper::GetScrollNeedCount(1, level)});
}

void RollBackSort(Player& player, ItemSort sort)
{
    ItemData& owned = player.save.ItemData;
    const int level = owned.GetSortLv(sort);
    player.Require(level > 1);
    // Charged before the levels are paid back, so the player must already own the fee and can't
    // take it from the refund.
    player.Charge(RewardType::Gold, ItemHelper::GetRollBackNeedGold(level));
    GiveBackLevels(player, sort, level);
    owned.SetSortLv(sort, 1);
}
const Action rollBackSort{"rollbacksort", &RollBackSort, "sort"};

// Once, for saves whose items have levels of their own: the slot takes the highest, and the others are paid back.
void MigrateSortLv(Player& player)
{
    ItemData& owned = player.save.ItemData;
    player.Require(!owned.migrated_sortLv);
    owned.migrated_sortLv = true;
    for (Item& item : owned.l_items2) {
        const ItemSort sort = ItemHelper::GetItemSort(item.t);
        // The slot holds the highest level so far, and the lower of the two is paid back each
        // time. From slot level 1, items of 5, 3 and 8 leave the slot at 8, with refunds for 1, 3
        // and 5.
        const int slot = owned.GetSortLv(sort);
        owned.SetSortLv(sort, std::max(slot, item.l));
        GiveBackLevels(player, sort, std::min(slot, item.l));
        item.l = 1;
    }
}
const Action migrateSortLv{"migratesortlv", &MigrateSortLv};

// ---- Awakening

struct Awaken
{
    int64_t targetId = 0;
    // This and expectedScrollCost are what the player was shown; they are compared with the save
    // and the rules and never used as the price.
    int expectedLevel = 0;
    std::vector<int64_t> materialIds, lockedIds;
    int expectedScrollCost = 0;
    std::optional<::UserEquipped> userEquipped;
    RECORD(targetId, expectedLevel, materialIds, lockedIds, expectedScrollCost, userEquipped);
};

void AwakenWeapon(Player& player, const Awaken& body)
{
    using Rule = Shared::WeaponAwakeningRule;
    ItemData& owned = player.save.ItemData;
    const Item* target = owned.GetItem(body.targetId);
    player.Require(target);
    const int level = target->awakening;
    const ItemSort sort = ItemHelper::GetItemSort(target->t);
    // The slot must first have reached the highest level that the grade of the target allows.
    if (!Rule::IsEligible(static_cast<int>(target->g), static_cast<int>(sort)) || !Rule::CanAdvance(level) ||
        owned.GetSortLv(sort) < ItemHelper::GetMaxLv(target->g))
        throw Refusal{Shared::OVErrors::WeaponAwakeningUnavailable};
    // Also stops a repeated request: the first one has raised the level, so the expected one no
    // longer matches.
    if (level != body.expectedLevel || Rule::ScrollCost(level) != body.expectedScrollCost)
        throw Refusal{Shared::OVErrors::WeaponAwakeningStale};

    const ::UserEquipped& presets = player.Presets(body.userEquipped);
    // As a set, so that an id named twice makes it smaller than the list and is refused below.
    const std::set<int64_t> materials(body.materialIds.begin(), body.materialIds.end());
    const bool fits = std::ranges::all_of(materials, [&](int64_t id) {
        const Item* item = owned.GetItem(id);
        return item && id != target->id && item->t == target->t && item->g == target->g && item->awakening == 0 &&
               !presets.IsItemEquippedAnyPreset(id) && !owned.IsLocked(id) && !Contains(body.lockedIds, id);
    });
    if (!fits || materials.size() != body.materialIds.size() ||
        static_cast<int>(materials.size()) != Rule::MaterialCount(level))
        throw Refusal{Shared::OVErrors::WeaponAwakeningInvalidMaterial};

    // The last step that can refuse for want of scrolls, so it comes before the materials are
    // removed.
    ChargeScrolls(player, sort, Rule::ScrollCost(level));
    owned.RemoveItem(body.materialIds);
    // Looked up again, because the removal may have moved the items and target may no longer point
    // to this one.
    ++owned.GetItem(body.targetId)->awakening;
}
const Action awakenWeapon{"awakenweapon", &AwakenWeapon};

} // namespace
