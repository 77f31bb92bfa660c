// Levels of mercenaries and heroes, paid with their spare copies.
#include "rules/heroes/hero_helper.h"
#include "rules/units/unit_helper.h"
#include "service/actions/action.h"

namespace {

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

void LvUpUnit(Player& player, UnitType type)
{
    LevelUp(player, player.save.UnitData.GetUnit(type), UnitHelper::GetMaxLv(),
            [&](int lv) { return UnitHelper::GetNeedPiece(lv, UnitHelper::GetUnitInGrade(type)); });
    player.Count(Act::LevelUnit);
}
const Action lvUpUnit{"lvupunit", &LvUpUnit, "type"};

void LvUpHero(Player& player, UnitType type)
{
    LevelUp(player, player.save.HeroData.GetHero(type), HeroHelper::HERO_MAX_LV, &HeroHelper::GetNeedPiece);
    player.Count(Act::LevelHero);
}
const Action lvUpHero{"lvuphero", &LvUpHero, "type"};

// Once, for saves from before the present kind of levels: the player gets back what the old levels cost.
void ResetAllUnitLv(Player& player)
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
