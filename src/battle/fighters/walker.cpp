/*
 * Gives a fighter its senses, its way and its looks, and leaves the decisions to derived classes.
 * OnCreated ties the range circle to the two trigger handlers, which keep rangeUnits up to date.
 * FindMonster decides when to look for an enemy and calls FindEnemy, and FindNearest offers the
 * best candidate. Movement runs along path with cornerIndex as its place in it, so the two are
 * reset together.
 */
#include "battle/fighters/walker.h"

#include "battle/fighters/aura.h"
#include "battle/fighters/battle_helper.h"
#include "battle/fighters/figure.h"
#include "battle/fighters/unit_range.h"
#include "battle/roster/unit_manager.h"
#include "engine/animation/animator.h"
#include "engine/lists.h"
#include "engine/physics/physics.h"
#include "field/effects/hp_bar.h"

void Walker::Describe(TypeBuilder<Walker>& type)
{
    FIELDS(type, hpBar, unitRange, spr);
}

void Walker::OnCreated()
{
    rg = object->Get<Body>();
    circleCollider2D = object->Get<Collider>();
    animator = object->Get<Animator>();
    unitRange->SetCallBack([this](Collider& other) { OnTriggerEnter2DWithUnit(other); },
                           [this](Collider& other) { OnTriggerExit2DWithUnit(other); });
}

float Walker::Value(int number) const
{
    // Numbers count from 1 here but from 0 in the row, so Value(1) asks for entry 0.
    return UnitManager::GetData(unitType).GetValue(number - 1);
}

// ---- Whom it goes for

void Walker::FindMonster()
{
    // A lost target skips the timer and leads to a search in the same call. Otherwise the current
    // target is kept until the interval has run out.
    const bool hasLost = target.IsGone() || (target && target->IsDead());
    if (!hasLost) {
        directionChangeInterval -= Time::Delta();
        if (directionChangeInterval > 0)
            return;
        directionChangeInterval = GetDirectionChangeInterval();
    }
    FindEnemy();
}

BattleEntity* Walker::FindNearest()
{
    // Enemies in range go first. The whole field is searched only when there are none, and then
    // those who can't be targeted have to be sorted out here.
    std::vector<BattleEntity*> from = GetValidRangeUnits();
    if (from.empty()) {
        from = UnitManager::GetUnits(EnemyTeam());
        std::erase_if(from, [](const BattleEntity* enemy) { return enemy->IsNotTargetAble(); });
    }
    return BattleHelper::FindBestTargetSingle(this, from, GetPos());
}

// ---- The range circle

void Walker::OnTriggerEnter2DWithUnit(Collider& other)
{
    BattleEntity* fighter = UnitManager::GetUnitByCollider(other);
    if (!fighter || fighter->team == team || fighter->IsNotTargetAble())
        return;
    // A fighter may be reported more than once, and a second entry would outlast it in the list.
    // EnemyCame is called either way.
    if (!Contains(rangeUnits, fighter, &FighterRef::Get))
        rangeUnits.emplace_back(fighter);
    EnemyCame();
}

void Walker::OnTriggerExit2DWithUnit(Collider& other)
{
    if (rangeUnits.empty())
        return;
    const BattleEntity* fighter = UnitManager::GetUnitByCollider(other);
    // References to fighters that no longer exist are swept out along with the one that left, so
    // they can't keep the list from becoming empty.
    std::erase_if(rangeUnits, [fighter](const FighterRef& inside) { return !inside || inside == fighter; });
    if (rangeUnits.empty() && !BattleEntity::IsDead()) // a fighter that only counts as dead fights on
        SetState(State::Idle);
}

// ---- On the way

void Walker::ResetPath()
{
    path.Clear();
    cornerIndex = 0;
}

// A boss may stand inside an obstacle, where no path begins or ends. Then the nearest free ground counts.
Vec2 Walker::GroundOf(const BattleEntity& fighter)
{
    // If no free ground lies within this distance, the boss's own place is used after all.
    constexpr float kDeepest = 2;
    const Vec2 place = fighter.GetTargetPos();
    return fighter.GetSort() == UnitSort::Boss ? Navigation::Nearest(place, kDeepest).value_or(place) : place;
}

Vec2 Walker::FollowPath(float speed)
{
    // The path must have a corner, as it is read without a test. The lower bound keeps a corner
    // reachable when speed or frame time is close to zero. At speed 2 and 0.02 seconds, a corner
    // nearer than 0.04 counts as reached.
    const float step = std::max(speed * Time::Delta(), 0.01f);
    Vec2 way = path.corners[cornerIndex] - GetPos();
    if (way.LengthSquared() < step * step) {
        // The index stops at the last corner, so calls after the arrival keep returning the rest
        // of the way to it.
        cornerIndex = std::min(cornerIndex + 1, path.corners.size() - 1);
        way = path.corners[cornerIndex] - GetPos();
        Look(way);
    }
    return way;
}

void Walker::Teleport(Vec2 position)
{
    rg->Teleport(position);
}

// ---- Looks

void Walker::Look(Vec2 direction)
{
    // A NaN would fail the comparison below, turn the figure to the right and be stored as its
    // direction.
    if (std::isnan(direction.x))
        return;
    // A direction with no sideways part faces right. The figure is mirrored only when the side
    // changes, while vLookDir takes every new direction.
    if (const Dir facing = direction.x < 0 ? Dir::Left : Dir::Right; facing != dir) {
        dir = facing;
        spr->object->SetMirrored(dir == Dir::Left);
    }
    vLookDir = direction;
}

void Walker::SetHp(float hp)
{
    BattleEntity::SetHp(hp);
    // The bar shows the ratio read back after the base class has set the health, not the number
    // passed in.
    hpBar->SetHp(GetHpRatio());
}

void Walker::SetHpBarPoisoned(bool poisoned)
{
    hpBar->SetPoisoned(poisoned);
}

void Walker::ColorChanged()
{
    spr->SetColor(color);
}

void Walker::ShowRange(bool show)
{
    unitRange->ShowRange(show);
}

void Walker::SetPreview()
{
    // With both colliders off, the figure neither gets hit nor finds enemies.
    circleCollider2D->SetEnabled(false);
    unitRange->SetActive(false);
    object->SetLocalPosition({});
    hpBar->Show(false);
    animator->realTime = true;
    for (const Aura* aura : object->AllBelow<Aura>())
        aura->object->SetActive(false);
}
