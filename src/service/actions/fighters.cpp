// Levels of mercenaries and heroes, paid with their spare copies.
#include "rules/heroes/hero_helper.h"
#include "rules/units/unit_helper.h"
#include "service/actions/action.h"

namespace {

struct Fighter
{
    UnitType type{};
    RECORD(type);
};

template <class Owned> // a unit or a hero
void LevelUp(Player& player, Owned* fighter, int maxLevel, const auto& getNeed)
{
    player.CheckPrices();
    player.Require(fighter && fighter->l < maxLevel);
    const int need = getNeed(fighter->l);
    if (fighter->c < need)
        throw Refusal{Shared::OVErrors::NotEnoughItem};
    fighter->c -= need;
    ++fighter->l;
}

void LvUpUnit(Player& player, const Fighter& body)
{
    LevelUp(player, player.save.UnitData.GetUnit(body.type), UnitHelper::GetMaxLv(),
            [&](int lv) { return UnitHelper::GetNeedPiece(lv, UnitHelper::GetUnitInGrade(body.type)); });
    player.Count(Act::LevelUnit);
}
const Action lvUpUnit{"lvupunit", &LvUpUnit};

void LvUpHero(Player& player, const Fighter& body)
{
    LevelUp(player, player.save.HeroData.GetHero(body.type), HeroHelper::HERO_MAX_LV, &HeroHelper::GetNeedPiece);
    player.Count(Act::LevelHero);
}
const Action lvUpHero{"lvuphero", &LvUpHero};

// Once, for saves from before the present levels: what they cost comes back.
void ResetAllUnitLv(Player& player, const NoBody&)
{
    UnitData& units = player.save.UnitData;
    player.Require(!units.v2);
    units.v2 = true;
    for (UnitData::Unit& unit : units.units)
        for (; unit.l > 1; --unit.l)
            unit.c += UnitHelper::GetNeedPiece(unit.l - 1, UnitHelper::GetUnitInGrade(unit.t));
}
const Action resetAllUnitLv{"resetallunitlv", &ResetAllUnitLv};

} // namespace
