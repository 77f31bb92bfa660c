/*
 * Lets a creature trail after the hero. SetBody creates its figure from the chart's prefab;
 * OnFrame looks for a path to the hero every 2 to 4 seconds and walks it corner by corner,
 * switching between Move and Idle.
 */
#include "battle/roster/in_game_creature.h"

#include "battle/fighters/battle_entity.h"
#include "battle/roster/unit_manager.h"
#include "engine/animation/animator.h"
#include "engine/random/random.h"
#include "engine/time/time.h"
#include "rules/charts/chart_manager.h"

const AtStart inGameCreature{[] { Types::Add<InGame_Creature>(); }};

void InGame_Creature::SetBody(KelmirType type)
{
    const auto figure = ChartManager::GetData(Chart::Chart_Kelmir, type, "Prefab");
    creature = Instantiate(figure, object);
    if (creature)
        animator = creature->Get<Animator>();
}

void InGame_Creature::OnFrame()
{
    constexpr float kSpeed = 3, kNearCorner = 0.2f;
    timer -= Time::Delta();
    // The hero is looked up only once the timer has run out; while there is none, the search is
    // repeated each frame.
    if (const BattleEntity* hero = timer <= 0 ? UnitManager::GetHero() : nullptr) {
        timer = Random::Float(2, 4);
        path.Clear();
        cornerIndex = 0;
        Play(Navigation::FindPath(object->Position(), hero->GetTargetPos(), path) ? "Move" : "Idle");
    }
    if (path.corners.empty())
        return;
    Vec2 way = path.corners[cornerIndex] - object->Position();
    // A corner counts as reached from 0.2 units away, as steps seldom end exactly on it: at 60
    // frames a second one is 0.05 units.
    if (way.Length() <= kNearCorner) {
        if (cornerIndex + 1 == path.corners.size()) {
            path.Clear();
            Play("Idle");
            return;
        }
        way = path.corners[++cornerIndex] - object->Position();
    }
    // A purely vertical way keeps the last facing.
    if (creature && way.x != 0)
        creature->SetMirrored(way.x < 0);
    object->SetPosition(object->Position() + way.Normalized() * kSpeed * Time::Delta());
}

void InGame_Creature::Play(const char* state)
{
    if (animator)
        animator->Play(state);
}
