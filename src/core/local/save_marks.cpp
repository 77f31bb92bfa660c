/*
 * Passes changes in the save on to the device's marks and equipment. Single additions and removals
 * go straight to BrandNew. SaveChecked compares everything with the full save: it equips starter
 * goods and then drops marks whose goods are gone. The records are fetched inside each call, so
 * they are those of the player signed in at that moment.
 */
#include "core/local/save_marks.h"

#include "core/local/local_saving.h"
#include "rules/save/server_data.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

namespace {

// The pointer to member serves as the function of transform, so the ids keep the order of the
// owned list.
template <class T, class V>
std::vector<V> Collect(const std::vector<T>& owned, V T::*id)
{
    std::vector<V> ids(owned.size());
    std::ranges::transform(owned, ids.begin(), id);
    return ids;
}

// What newer tables have withdrawn stands in no list of the lobby, so nobody could take its mark away.
template <class T>
std::vector<UnitType> CollectShown(const std::vector<T>& owned)
{
    std::vector<UnitType> types = Collect(owned, &T::t);
    std::erase_if(types, [](UnitType t) {
        // The sort is tested first, so GetData is never asked about a type without one.
        return UnitHelper::GetUnitSort(t) == UnitSort::None || !UnitHelper::GetData(t).Available;
    });
    return types;
}

} // namespace

void SaveMarks::ItemAdded(int64_t id)
{
    LocalSaving::GetBrandNew().AddItem(id);
}

void SaveMarks::ItemsRemoved(const std::vector<int64_t>& ids)
{
    BrandNew& marks = LocalSaving::GetBrandNew();
    // An id without a mark changes nothing and causes no save.
    for (const int64_t id : ids)
        marks.RemoveItem(id);
}

void SaveMarks::KelmirAdded(int64_t id)
{
    LocalSaving::GetBrandNew().AddKelmir(id);
}

void SaveMarks::KelmirsRemoved(const std::vector<int64_t>& ids)
{
    BrandNew& marks = LocalSaving::GetBrandNew();
    for (const int64_t id : ids)
        marks.RemoveKelmir(id);
}

void SaveMarks::UnitAdded(UnitType t)
{
    LocalSaving::GetBrandNew().AddUnit(t);
}

void SaveMarks::HeroAdded(UnitType t)
{
    LocalSaving::GetBrandNew().AddHero(t);
}

void SaveMarks::SaveChecked(const ServerData& save, const StarterGoods& starterGoods)
{
    UserEquipped& equipped = LocalSaving::GetEquipped();
    BrandNew& marks = LocalSaving::GetBrandNew();
    // Used twice: to check the equipment now and to trim the marks below.
    const std::vector<int64_t> parts = Collect(save.KelmirData.l_h3, &KelmirData::Kelmir::id);
    equipped.CheckAllKelmir(parts); // first, so that a slot is free for the starter part
    if (starterGoods.weapon) {
        equipped.EquipItem(ItemSort::MainWeapon, *starterGoods.weapon);
        // Clears the new marks of all items, not just that of the weapon.
        marks.RemoveAllItem();
    }
    if (starterGoods.kelmir)
        equipped.EquipKelmir(KelmirSort::Kelmir, *starterGoods.kelmir);
    marks.CheckRemovedItem(Collect(save.ItemData.l_items2, &ItemData::Item::id));
    marks.CheckRemovedKelmir(parts);
    // A withdrawn unit counts as not owned here, so its mark falls even though the save still has
    // it.
    marks.CheckRemovedUnit(CollectShown(save.UnitData.units));
    marks.CheckRemovedHero(CollectShown(save.HeroData.l_h));
    marks.ForgetLocks(save);
}
