/*
 * Runs a web through its life: Show clears the state, Lay names the owner and the strength,
 * OnFrame counts the time down and hides it, and the trigger calls slow and poison those inside.
 * Lay has to come after Show, which empties the owner, and before the next OnFrame, which hides a
 * web without one.
 */
#include "characters/heroes/hero_314_web.h"

#include "battle/fighters/crowd_control.h"
#include "battle/roster/unit_manager.h"
#include "engine/animation/animator.h"
#include "engine/lists.h"
#include "engine/physics/collider.h"
#include "rules/main_ui_helper.h"

const AtStart hero314Web{[] { Types::Add<Ef_Hero_314_Web>(); }};

namespace {

constexpr float kClosingTime = 1;
constexpr float kSlowDuration = 0.3f; // renewed while the enemy is inside

} // namespace

void Ef_Hero_314_Web::Describe(TypeBuilder<Ef_Hero_314_Web>& type)
{
    type.Base<MapObj>();
    FIELDS(type, animator);
}

void Ef_Hero_314_Web::Show(MapObjType type, const Appearance& appearance)
{
    MapObj::Show(type, appearance);
    owner = {};
    poisoned.clear();
    offTriggered = false;
    animator->Play("On");
}

void Ef_Hero_314_Web::Lay(BattleEntity& hero, const Strength& newStrength)
{
    owner = &hero;
    strength = newStrength;
    lifeRemaining = strength.lifeTime;
}

void Ef_Hero_314_Web::OnFrame()
{
    if (!owner || owner->IsDead())
        return Hide();
    lifeRemaining -= Time::Delta();
    if (lifeRemaining <= 0)
        return Hide();
    // The exchange lets the closing animation start once only; with a lifetime of 6 it does so
    // after 5 seconds.
    if (lifeRemaining <= kClosingTime && !std::exchange(offTriggered, true))
        animator->Play("Off");
}

BattleEntity* Ef_Hero_314_Web::FindEnemy(const Collider& other) const
{
    BattleEntity* fighter = UnitManager::GetUnitByCollider(other);
    return owner && fighter && !fighter->IsDead() && fighter->GetTeam() != owner->GetTeam() ? fighter : nullptr;
}

void Ef_Hero_314_Web::OnTriggerEnter(Collider&, Collider& other)
{
    BattleEntity* enemy = FindEnemy(other);
    if (!enemy || Contains(poisoned, enemy, &FighterRef::Get))
        return;
    // Noted before the draw, so that leaving and coming back gives no second chance of poison.
    poisoned.emplace_back(enemy);
    if (MainUiHelper::Is_Lotto(strength.poisonChance))
        enemy->AddCC(
            CC::Poison(CrowdControl::Poison_ByHero314, strength.poisonDuration, strength.poisonDmgAmpPercent, owner));
}

void Ef_Hero_314_Web::OnTriggerStay(Collider&, Collider& other)
{
    // Each call renews the short slow, so it runs out by itself within 0.3 seconds of leaving and
    // needs no exit handler.
    if (BattleEntity* enemy = FindEnemy(other))
        enemy->AddCC(CC::Of(CrowdControl::Slow, CrowdControl::Slow_ByHero314, kSlowDuration, -strength.slowPercent));
}
