/*
 * Converts between fighters on the field and a line-up in whole hundredths of a world unit. Read()
 * goes from field to line-up: a card becomes one entry at the middle of its members, and the hero
 * comes last. Place() goes the other way by matching types against waiting cards, so the cards
 * have to exist before it is called; PlaceOpponent() makes them itself.
 */
#include "modes/arena_line_up.h"

#include "battle/fighters/battle_entity.h"
#include "battle/game/game_manager.h"
#include "battle/roster/unit_manager.h"
#include "core/platform/constant.h"
#include "engine/lists.h"
#include "field/records/team.h"
#include "rules/maps/arena_field.h"
#include "rules/units/unit_helper.h"

namespace {

constexpr float kSaved = 100; // saved units in one world unit

ArenaData::Unit Entry(UnitType type, int lv, Vec2 position)
{
    // The cast drops what is finer than a hundredth, so 2.5 is saved as 250; then the clamp keeps
    // the place inside the field on both sides of zero.
    const auto save = [](float place, int most) { return std::clamp(static_cast<int>(place * kSaved), -most, most); };
    return {.t = type, .l = lv, .x = save(position.x, ArenaField::kMostX), .y = save(position.y, ArenaField::kMostY)};
}

Vec2 MiddleOf(const FieldUnitData& card)
{
    Vec2 sum;
    const auto members = UnitManager::GetMembers(card);
    for (const BattleEntity* member : members)
        sum += member->GetPos();
    // A card without members has no average; its own place stands in and avoids a division by
    // zero.
    return members.empty() ? card.p : sum / static_cast<float>(members.size());
}

void Put(FieldUnitData& card, Vec2 position)
{
    card.p = position;
    const auto offsets = Constant::summonPos(static_cast<int>(card.l_id.size()));
    for (size_t i = 0; BattleEntity * member : UnitManager::GetMembers(card)) {
        // Members beyond the offsets stand on the middle itself.
        member->SetPos(position + (i < offsets.size() ? offsets[i] : Vec2{}));
        ++i;
    }
    UnitManager::PutOnStage(card, true);
}

} // namespace

Vec2 ArenaLineUp::PlaceOf(const ArenaData::Unit& unit)
{
    return Vec2{static_cast<float>(unit.x), static_cast<float>(unit.y)} / kSaved;
}

int ArenaLineUp::GetPoints()
{
    int points = 0;
    for (const UnitManager::Card& card : UnitManager::GetMyCards())
        if (card->onStage)
            points += UnitHelper::GetArenaPoints(card->t);
    return points;
}

ArenaData ArenaLineUp::Read(BattleEntity& hero)
{
    const OutGameData& loadout = GameManager::outData();
    ArenaData lineUp;
    // Cards of a sort other than Unit are saved even when they aren't on stage.
    for (const UnitManager::Card& card : UnitManager::GetMyCards())
        if (card->onStage || UnitHelper::GetUnitSort(card->t) != UnitSort::Unit)
            lineUp.l_units.push_back(Entry(card->t, loadout.GetUnitLv(card->t), MiddleOf(*card)));
    lineUp.l_units.push_back(Entry(hero.unitType, loadout.GetUnitLv(hero.unitType), hero.GetPos()));
    return lineUp;
}

void ArenaLineUp::Place(Team team, const ArenaData& lineUp)
{
    const auto& cards = UnitManager::GetUnitCards(team);
    for (const ArenaData::Unit& unit : lineUp.l_units) {
        const auto* waiting =
            FindIf(cards, [&unit](const UnitManager::Card& card) { return card->t == unit.t && !card->onStage; });
        if (waiting)
            Put(**waiting, PlaceOf(unit));
    }
}

void ArenaLineUp::PlaceOpponent(const ArenaData& lineUp)
{
    // The old cards go first, or Place() could pick one of them that still waits.
    UnitManager::RemoveAllUnitCards(kEnemy);
    for (const ArenaData::Unit& unit : lineUp.l_units)
        UnitManager::AddEnemyUnitCard(unit.t, PlaceOf(unit));
    Place(kEnemy, lineUp);
}
