/*
 * Tests what one player of a match tells the other. ReadMatch runs a record's Check after parsing
 * and drops the record when it fails, so code behind it can count on two offers in each phase and
 * on levels within 1 to 100. Which types are valid is asked of the unit and item helpers.
 */
#include "rules/match/match_records.h"

#include "engine/lists.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

namespace {

constexpr int kOffers = 2; // in each phase
constexpr int kMostUnitTypes = 200, kMostCards = 10'000;

bool IsUnit(UnitType type, UnitSort sort)
{
    return std::ranges::any_of(UnitHelper::GetData(),
                               [&](const UnitRow& row) { return row.t == type && row.Sort == sort; });
}

bool AreWeapons(const std::vector<ItemType>& items, ItemSort sort)
{
    return items.size() == kOffers &&
           std::ranges::all_of(items, [&](ItemType item) { return ItemHelper::GetItemSort(item) == sort; });
}

} // namespace

const FusionPlayerInfo::Unit& FusionPlayerInfo::GetTower(PickPhase phase, int pick) const
{
    // pick goes down only at towers of this phase, since && stops at the others; so pick 1 gives
    // the second one in list order. After Check, picks 0 and 1 are found for each tower phase.
    for (const Unit& unit : t)
        if (unit.p == phase && pick-- == 0)
            return unit;
    throw std::out_of_range("no such tower");
}

bool FusionPlayerInfo::Check() const
{
    const auto isHero = [](const Hero& hero) {
        const std::vector<int> skins = HeroHelper::GetSkinList(hero.t);
        return IsUnit(hero.t, UnitSort::Hero) && hero.l >= 1 && hero.l <= 100 &&
               (hero.s == 0 || Contains(skins, hero.s));
    };
    if (id < 1 || h.size() != kOffers || !std::ranges::all_of(h, isHero) || !AreWeapons(i, ItemSort::MainWeapon) ||
        !AreWeapons(i2, ItemSort::SubWeapon))
        return false;
    const auto isTower = [](const Unit& unit) {
        return IsUnit(unit.t, UnitSort::Unit) && unit.l >= 1 && unit.l <= 100;
    };
    for (PickPhase phase = PickPhase::Tower_1; phase <= PickPhase::Tower_6;
         phase = static_cast<PickPhase>(static_cast<int>(phase) + 1))
        if (std::ranges::count(t, phase, &Unit::p) != kOffers)
            return false;
    return std::ranges::all_of(t, isTower);
}

bool RpcPick::Check() const
{
    return phase >= PickPhase::Hero && phase < PickPhase::Max && idx >= 0 && idx < kOffers;
}

bool PickInfo::Check() const
{
    // A shorter list passes, but phase and place must agree, because GetPick uses the phase as
    // index. A tenth entry would need the phase Max, which RpcPick::Check refuses.
    for (size_t place = 0; place < l.size(); ++place)
        if (!l[place].Check() || l[place].phase != static_cast<PickPhase>(place))
            return false;
    return true;
}

bool RpcUnitChanged::Check() const
{
    // An empty list passes. The size is tested first, so that an overlong list costs no lookups.
    return units.size() <= kMostUnitTypes && std::ranges::all_of(units, [](const Unit& unit) {
               return IsUnit(unit.t, UnitSort::Unit) && unit.c > 0 && unit.c <= kMostCards;
           });
}
