/*
 * Deploys at most one waiting card of the player every half second. OnFrame looks for a card that
 * is off the stage and still has somebody alive, ChoosePlace rates the free corners around the
 * nexus, and Place moves the card's units there and puts them on stage. Without a map, a nexus
 * position or a tile manager nothing is placed.
 */
#include "modes/defense_placer.h"

#include "battle/fighters/battle_entity.h"
#include "battle/maps/map_manager.h"
#include "battle/roster/tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "core/events/event_manager.h"
#include "engine/lists.h"
#include "engine/time/time.h"
#include "field/records/team.h"

#include <algorithm>
#include <limits>
#include <span>

const AtStart defensePlacer{[] { Types::Add<DefensePlacer>(); }};

namespace {

constexpr float kPeriod = 0.5f; // seconds between two cards, as quick as a player
constexpr float kGuard = 3.5f;  // from the nexus

float NearestUnit(Vec2 point)
{
    float nearest = std::numeric_limits<float>::max();
    for (const BattleEntity* unit : UnitManager::GetUnits(kPlayer))
        if (unit->GetSort() == UnitSort::Unit)
            nearest = std::min(nearest, Distance(unit->GetPos(), point));
    return nearest;
}

Vec2 ChoosePlace(std::span<const Vec2> free, Vec2 nexus)
{
    // A corner within 3.5 of the nexus scores its gap to the nearest unit, never below zero; a
    // farther one scores its negative distance. So a crowded corner inside, with 0.5, still beats
    // one at distance 4, with -4.
    const auto worth = [nexus](Vec2 corner) {
        const float distance = Distance(corner, nexus);
        return distance <= kGuard ? NearestUnit(corner) : -distance;
    };
    return *std::ranges::max_element(free, {}, worth);
}

void Place(FieldUnitData& card, Vec2 corner)
{
    // Members keep their offsets from the first one, whose position is copied before anybody
    // moves. Without a first one, the offsets cancel out and all stay where they are.
    const BattleEntity* first = UnitManager::GetUnit(kPlayer, card.l_id.front());
    const Vec2 from = first ? first->GetPos() : corner;
    for (BattleEntity* member : UnitManager::GetMembers(card))
        member->SetPos(corner + member->GetPos() - from);
    UnitManager::PutOnStage(card, true);
}

} // namespace

void DefensePlacer::OnFrame()
{
    second -= Time::Delta();
    const auto nexus = MapManager::GetMap() ? MapManager::GetMap()->GetNexusPos() : std::nullopt;
    if (second > 0 || !nexus || !TileManager::instance)
        return;
    second = kPeriod;
    const auto& cards = UnitManager::GetMyCards();
    const auto* waiting = FindIf(
        cards, [](const auto& card) { return !card->onStage && !card->exceed && !UnitManager::IsAllDead(*card); });
    if (!waiting) // mostly; to look for free places takes long
        return;
    if (const std::vector<Vec2> free = TileManager::instance->GetBuildAblePositions(); !free.empty())
        Place(**waiting, ChoosePlace(free, *nexus));
}
