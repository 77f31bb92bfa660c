/*
 * Edits the player's loadouts and makes them fit what he owns. An edit of the current preset
 * fetches it through GetPreset, which creates it if needed and runs Check so that its slots exist
 * before they are written, and then calls Save. The const queries don't create a preset.
 * SanitizeForServerData cuts lists that are too long, lets Check pad the short ones and then tests
 * the entries against the owned heroes, units, items and Kelmir parts. Empty slots stay in the
 * lists as None or -1, because a position can carry meaning.
 */
#include "rules/save/user_equipped.h"

#include "engine/device/log.h"
#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/save/server_data.h"
#include "rules/units/unit_helper.h"

#include <set>

namespace {

using Preset = UserEquipped::Preset;

constexpr int64_t kNoId = -1;
constexpr size_t kUnitSlots = 7;
constexpr size_t kMostSkins = 100; // one for each hero, and there are fewer
constexpr size_t kItemSlots = ItemHelper::ITEM_EQUIP_MAX + 1;

// Ties a sort to the list in Preset that holds it and to that list's length. The loops over the
// table treat its rows alike, so a new sort needs a row here besides its list.
struct KelmirSlots
{
    KelmirSort sort;
    std::vector<int64_t> Preset::*ids;
    size_t count;
};
constexpr KelmirSlots kKelmirSlots[] = {
    {KelmirSort::Kelmir, &Preset::kelmirs, KelmirHelper::KELMIR_EQUIPPED_MAX},
    {KelmirSort::Creature, &Preset::creatures, KelmirHelper::CREATURE_EQUIPPED_MAX},
    {KelmirSort::Pipe, &Preset::pipes, KelmirHelper::PIPE_EQUIPPED_MAX},
};

template <class T>
void Pad(std::vector<T>& list, size_t count, T empty)
{
    if (list.size() < count)
        list.resize(count, empty);
}

template <class T>
bool Cut(std::vector<T>& list, size_t most)
{
    const bool isLonger = list.size() > most;
    list.resize(std::min(list.size(), most));
    return isLonger;
}

// Changes the first match only and does nothing without one. With the arguments swapped it fills a
// slot: EquipKelmir passes -1 as value and the id as empty.
template <class T>
void Empty(std::vector<T>& list, T value, T empty)
{
    if (const auto entry = std::ranges::find(list, value); entry != list.end())
        *entry = empty;
}

// Takes out what doesn't fit where it is, and tells whether there was any.
template <class T, class Fits>
bool EmptyUnfit(std::vector<T>& list, T empty, std::string_view kind, Fits fits)
{
    bool changed = false;
    for (size_t slot = 0; slot < list.size(); ++slot) {
        // Empty slots never reach the test, so one that remembers what it met doesn't take two
        // empty slots for duplicates.
        if (list[slot] == empty || fits(list[slot], slot))
            continue;
        Log::Warning("[UserEquipped] Unequip invalid {} {} slot={}", kind, static_cast<int64_t>(list[slot]), slot);
        list[slot] = empty;
        changed = true;
    }
    return changed;
}

bool IsSkinFit(const Preset::Skin& skin, const HeroData& heroes)
{
    const ChartRow* row = ChartManager::GetChart(Chart::Chart_Skin).Find(skin.s);
    return row && row->Int("HeroID") == static_cast<int>(skin.h) && heroes.IsSkin(skin.s);
}

// Of two entries for a hero the later one counts.
bool SanitizeSkins(std::vector<Preset::Skin>& skins, const HeroData& heroes)
{
    bool changed = false;
    std::set<UnitType> met;
    // Going backwards meets the later entry first, and erase moves only entries that were already
    // seen. From {hero A, skin 10}, {hero A, skin 11} the second stays and the first goes.
    for (size_t i = skins.size(); i-- > 0;) {
        Preset::Skin& skin = skins[i];
        if (UnitHelper::GetUnitSort(skin.h) != UnitSort::Hero || !met.insert(skin.h).second) {
            Log::Warning("[UserEquipped] Remove invalid skin slot hero={}", static_cast<int>(skin.h));
            skins.erase(skins.begin() + static_cast<ptrdiff_t>(i));
            changed = true;
        } else if (skin.s != 0 && !IsSkinFit(skin, heroes)) {
            Log::Warning("[UserEquipped] Unequip invalid skin id={} hero={}", skin.s, static_cast<int>(skin.h));
            skin.s = 0;
            changed = true;
        }
    }
    return changed;
}

bool IsHeroFit(UnitType t, const HeroData& owned)
{
    return UnitHelper::GetUnitSort(t) == UnitSort::Hero && owned.IsHero(t);
}

bool SanitizeHero(UnitType& hero, const HeroData& owned)
{
    if (IsHeroFit(hero, owned))
        return false;
    // With no owned hero the first hero is used, since front() needs an entry.
    const bool hasFirst = owned.l_h.empty() || owned.IsHero(HeroHelper::First_Hero);
    const UnitType replacement = hasFirst ? HeroHelper::First_Hero : owned.l_h.front().t;
    Log::Warning("[UserEquipped] Replace invalid hero {} with {}", static_cast<int>(hero),
                 static_cast<int>(replacement));
    // exchange returns the old hero. If he owns none and First_Hero was set already, nothing
    // changes and the result is false.
    return std::exchange(hero, replacement) != replacement;
}

bool SanitizeUnion(std::vector<UnitType>& heroes, const HeroData& owned)
{
    std::set<UnitType> met;
    return EmptyUnfit(heroes, UnitType::None, "union hero",
                      [&](UnitType hero, size_t) { return IsHeroFit(hero, owned) && met.insert(hero).second; });
}

bool IsUnitFit(UnitType t, const UnitData& owned)
{
    return UnitHelper::GetUnitSort(t) == UnitSort::Unit && owned.IsUnit(t);
}

// A basic unit if possible; None when the player has no other unit.
UnitType Replacement(const std::set<UnitType>& met, const UnitData& owned)
{
    std::vector<UnitType> candidates = UnitHelper::GetBasicUnits();
    for (const UnitData::Unit& unit : owned.units)
        candidates.push_back(unit.t);
    const auto* found = FindIf(candidates, [&](UnitType t) { return !met.contains(t) && IsUnitFit(t, owned); });
    return found ? *found : UnitType::None;
}

// An owned unit that no earlier slot has stays. A duplicate in an inactive slot is emptied; what
// else doesn't fit gets a replacement, or None if there is none. The set holds earlier slots only,
// so a replacement can take a type that stands in a later one. With A the only basic unit, A and B
// owned and X not, the active slots {X, A} become {A, A} and then {A, B}.
bool SanitizeUnits(std::vector<UnitType>& units, size_t active, const UnitData& owned)
{
    bool changed = false;
    std::set<UnitType> met;
    for (size_t slot = 0; slot < units.size(); ++slot) {
        const UnitType t = units[slot];
        if (t == UnitType::None)
            continue;
        const bool duplicate = met.contains(t);
        if (!duplicate && IsUnitFit(t, owned)) {
            met.insert(t);
            continue;
        }
        changed = true;
        if (duplicate && slot >= active) {
            Log::Warning("[UserEquipped] Unequip duplicate inactive unit {} slot={}", static_cast<int>(t), slot);
            units[slot] = UnitType::None;
            continue;
        }
        units[slot] = Replacement(met, owned);
        Log::Warning("[UserEquipped] Replace {} unit {} slot={} with {}", duplicate ? "duplicate" : "invalid",
                     static_cast<int>(t), slot, static_cast<int>(units[slot]));
        if (units[slot] != UnitType::None)
            met.insert(units[slot]);
    }
    return changed;
}

bool SanitizeItems(std::vector<int64_t>& items, const ItemData& owned)
{
    return EmptyUnfit(items, kNoId, "item", [&](int64_t id, size_t slot) {
        // The sort fits one slot only, so an item can't be in two.
        const ItemData::Item* item = owned.GetItem(id);
        // Slot 0 takes sort 1, slot 1 takes sort 2 and so on. An id in the extra last slot is
        // removed, as no sort belongs there.
        return item && slot < ItemHelper::ITEM_EQUIP_MAX &&
               ItemHelper::GetItemSort(item->t) == static_cast<ItemSort>(slot + 1);
    });
}

bool SanitizeKelmir(std::vector<int64_t>& ids, KelmirSort sort, const KelmirData& owned)
{
    std::set<int64_t> met;
    // An id that stands twice in the list keeps its first slot only.
    return EmptyUnfit(ids, kNoId, "kelmir", [&](int64_t id, size_t) {
        const KelmirData::Kelmir* part = owned.GetKelmir(id);
        return part && KelmirHelper::GetSort(part->t) == sort && met.insert(id).second;
    });
}

} // namespace

void Preset::Check()
{
    if (heroType == UnitType::None)
        heroType = HeroHelper::First_Hero;
    // Basic units are added only while the list has fewer than 7 entries. The padding below brings
    // it to 7, so a slot that the player empties later stays empty.
    for (const UnitType t : UnitHelper::GetBasicUnits())
        if (units.size() < kUnitSlots && !Contains(units, t) && UnitHelper::IsFirst(t))
            units.push_back(t);
    Pad(units, kUnitSlots, UnitType::None);
    Pad(items, kItemSlots, kNoId);
    for (const KelmirSlots& slots : kKelmirSlots)
        Pad(this->*slots.ids, slots.count, kNoId);
}

void Preset::EquipSkin(UnitType hero, int skinID)
{
    FindOrAdd(skins, hero, &Skin::h).s = skinID;
}

void Preset::ChangeItem(ItemSort sort, int64_t itemId)
{
    // Sort 0 wraps around to the largest size_t and fails the range test, so it changes nothing.
    // The write relies on Check having padded the items.
    const auto slot = static_cast<size_t>(sort) - 1;
    if (slot < ItemHelper::ITEM_EQUIP_MAX)
        items[slot] = itemId;
}

int Preset::GetSkinID(UnitType hero) const
{
    const Skin* skin = FindEntry(skins, hero, &Skin::h);
    return skin ? skin->s : 0;
}

std::vector<int64_t>* Preset::GetEquippedIds(KelmirSort sort)
{
    const auto* slots = FindEntry(kKelmirSlots, sort, &KelmirSlots::sort);
    return slots ? &(this->*slots->ids) : nullptr;
}

const std::vector<int64_t>* Preset::GetEquippedIds(KelmirSort sort) const
{
    return const_cast<Preset*>(this)->GetEquippedIds(sort);
}

bool Preset::SanitizeForServerData(const ServerData& data)
{
    // What is beyond the limits goes first, so it is neither tested nor logged. What Check fills
    // in doesn't count as a change.
    bool changed = Cut(skins, kMostSkins);
    changed |= Cut(units, kUnitSlots);
    changed |= Cut(l_u, HeroHelper::UNION_EQUIP_MAX);
    changed |= Cut(items, kItemSlots);
    for (const KelmirSlots& slots : kKelmirSlots)
        changed |= Cut(this->*slots.ids, slots.count);
    Check();
    changed |= SanitizeHero(heroType, data.HeroData);
    changed |= SanitizeUnion(l_u, data.HeroData);
    changed |= SanitizeSkins(skins, data.HeroData);
    // The hero must be settled before this: his count decides which unit slots are active, and so
    // whether a duplicate is replaced or emptied.
    const auto active = static_cast<size_t>(UnitHelper::GetEquippedUnitCount(heroType));
    changed |= SanitizeUnits(units, active, data.UnitData);
    changed |= SanitizeItems(items, data.ItemData);
    for (const KelmirSlots& slots : kKelmirSlots)
        changed |= SanitizeKelmir(this->*slots.ids, slots.sort, data.KelmirData);
    return changed;
}

void UserEquipped::Check()
{
    for (Preset& p : presets)
        p.Check();
}

bool UserEquipped::SanitizeForServerData(const ServerData& data)
{
    bool changed = Cut(presets, kMostPresets);
    // The operator |= calls its right side whatever the flag holds, so every preset is handled
    // even after a change.
    for (Preset& p : presets)
        changed |= p.SanitizeForServerData(data);
    return changed;
}

void UserEquipped::SetPreset(int idx)
{
    preset = idx;
    Save();
}

// The reference points into the vector, so it holds only until a preset is added or removed.
// Callers may index the padded lists at once, because Check has run.
Preset& UserEquipped::GetPreset()
{
    Preset& p = FindOrAdd(presets, preset, &Preset::id);
    p.Check();
    return p;
}

void UserEquipped::EquipHero(UnitType t)
{
    GetPreset().heroType = t;
    Save();
}

bool UserEquipped::IsHeroEquipped(UnitType t) const
{
    const Preset* p = FindPreset();
    // Without a preset the answer matches what GetPreset would create, one with the first hero.
    return t == (p ? p->heroType : HeroHelper::First_Hero);
}

void UserEquipped::EquipSkin(UnitType hero, int skinID)
{
    GetPreset().EquipSkin(hero, skinID);
    Save();
}

bool UserEquipped::IsSkinEquipped(int skinID) const
{
    const Preset* p = FindPreset();
    return p && FindEntry(p->skins, skinID, &Preset::Skin::s);
}

void UserEquipped::EquipUnit(UnitType t, UnitType prev, UnitType hero)
{
    Preset& p = GetPreset();
    const auto active = p.units.begin() + UnitHelper::GetEquippedUnitCount(hero);
    auto target = std::find(p.units.begin(), active, prev);
    if (target == active)
        target = std::find(p.units.begin(), active, UnitType::None);
    // Neither prev nor a free slot was found, so the last active slot is overwritten.
    if (target == active)
        --target;
    // Clearing the unit's old slot after the search keeps that slot from counting as free. With
    // {A, B}, putting B in place of A gives {B, None}.
    std::ranges::replace(p.units, t, UnitType::None);
    *target = t;
    Save();
}

std::vector<UnitType> UserEquipped::GetEquippedUnits(UnitType hero)
{
    Preset& p = GetPreset();
    return {p.units.begin(), p.units.begin() + UnitHelper::GetEquippedUnitCount(hero)};
}

void UserEquipped::EquipItem(ItemSort sort, int64_t id)
{
    GetPreset().ChangeItem(sort, id);
    Save();
}

bool UserEquipped::IsItemEquipped(int64_t id) const
{
    const Preset* p = FindPreset();
    return p && Contains(p->items, id);
}

bool UserEquipped::IsItemEquippedAnyPreset(int64_t id) const
{
    // Empty slots hold -1, so without the test of the id, -1 would count as equipped wherever a
    // slot is empty.
    return id >= 0 && std::ranges::any_of(presets, [id](const Preset& p) { return Contains(p.items, id); });
}

void UserEquipped::EquipKelmir(KelmirSort sort, int64_t id)
{
    if (std::vector<int64_t>* ids = GetPreset().GetEquippedIds(sort))
        Empty(*ids, kNoId, id);
    Save();
}

void UserEquipped::UnEquipKelmir(KelmirSort sort, int64_t id)
{
    if (std::vector<int64_t>* ids = GetPreset().GetEquippedIds(sort))
        Empty(*ids, id, kNoId);
    Save();
}

bool UserEquipped::IsKelmirEquipped(KelmirSort sort, int64_t id) const
{
    const Preset* p = FindPreset();
    const std::vector<int64_t>* ids = p ? p->GetEquippedIds(sort) : nullptr;
    return ids && Contains(*ids, id);
}

bool UserEquipped::IsKelmirEquippedAnyPreset(int64_t id) const
{
    return id >= 0 && std::ranges::any_of(presets, [id](const Preset& p) {
               return std::ranges::any_of(kKelmirSlots, [&](const KelmirSlots& s) { return Contains(p.*s.ids, id); });
           });
}

int UserEquipped::GetEquippedCount(KelmirSort sort) const
{
    const Preset* p = FindPreset();
    const std::vector<int64_t>* ids = p ? p->GetEquippedIds(sort) : nullptr;
    return ids ? static_cast<int>(ids->size() - static_cast<size_t>(std::ranges::count(*ids, kNoId))) : 0;
}

void UserEquipped::CheckAllKelmir(std::span<const int64_t> ownedIds)
{
    const auto isGone = [&](int64_t id) { return id != kNoId && !Contains(ownedIds, id); };
    size_t removed = 0;
    // Empty slots don't count as gone. The remaining parts move up and Check pads the end again:
    // with three slots and 5 gone, {5, 7, -1} becomes {7, -1} and then {7, -1, -1}.
    for (Preset& p : presets)
        for (const KelmirSlots& slots : kKelmirSlots)
            removed += std::erase_if(p.*slots.ids, isGone);
    if (removed > 0) {
        Check();
        Save();
    }
}

void UserEquipped::ChangeUnion(int idx, UnitType hero)
{
    if (idx < 0)
        return;
    std::vector<UnitType>& heroes = GetPreset().l_u;
    // The list grows as far as the index asks: 2 on an empty list gives three slots. The limit on
    // their number is applied in SanitizeForServerData.
    Pad(heroes, static_cast<size_t>(idx) + 1, UnitType::None);
    // The hero leaves his old slot before he takes the new one. The other way round, moving A to
    // slot 0 of {B, A} would give {A, A}, and Empty would clear slot 0.
    Empty(heroes, hero, UnitType::None);
    heroes[static_cast<size_t>(idx)] = hero;
    Save();
}

void UserEquipped::UnEquipUnion(UnitType hero)
{
    Preset& p = GetPreset();
    // Without this, a hero who isn't there would still cause a Save.
    if (!p.IsUnionEquipped(hero))
        return;
    Empty(p.l_u, hero, UnitType::None);
    Save();
}
