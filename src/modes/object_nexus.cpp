/*
 * Turns enemy contact into damage to the nexus and reports its fall. OnTriggerEnter filters who
 * counts, TakeDamage lowers the hit points, and UpdateHp passes them to the bar, the label and the
 * listeners. Init must run first, since hp starts at 0.
 */
#include "modes/object_nexus.h"

#include "battle/fighters/battle_entity.h"
#include "engine/animation/animator.h"
#include "engine/call.h"
#include "engine/physics/collider.h"
#include "engine/text/label.h"
#include "field/effects/effect_manager.h"
#include "field/effects/hp_bar.h"
#include "rules/text/format.h"

const AtStart objectNexus{[] { Types::Add<Object_Nexus>(); }};

void Object_Nexus::Describe(TypeBuilder<Object_Nexus>& type)
{
    OPTIONAL_FIELDS(type, hpBar, tHp, anim);
}

void Object_Nexus::Init(std::function<void()> destroyed)
{
    onDestroyed = std::move(destroyed);
    hp = MAX_HP;
    isDead = false;
    if (hpBar) {
        hpBar->SetTeam(Team::A);
        hpBar->Show(true);
    }
    UpdateHp();
}

void Object_Nexus::UpdateHp()
{
    if (hpBar)
        hpBar->SetHp(static_cast<float>(hp) / MAX_HP);
    if (tHp)
        tHp->text = Format("<color=#FF5555>♥</color> {0} / {1}", hp, MAX_HP);
    OnHpChanged.Raise();
}

// Hit points stop at 0, so a boss's 5 on a remaining 3 gives 0. Listeners of OnHpChanged hear of
// the last hit before isDead is set.
void Object_Nexus::TakeDamage(int damage)
{
    hp = std::max(hp - damage, 0);
    UpdateHp();
    if (anim)
        anim->Play(hp > 0 ? "Hit" : "Dead");
    if (hp > 0 || isDead)
        return;
    // Set before the callback, so that damage dealt from within it can't call it again.
    isDead = true;
    Call(onDestroyed);
}

void Object_Nexus::OnTriggerEnter(Collider&, Collider& other)
{
    auto* enemy = other.object->GetAbove<BattleEntity>();
    if (isDead || !enemy || enemy->GetTeam() == Team::A || enemy->IsDead())
        return;
    TakeDamage(enemy->GetSort() == UnitSort::Boss ? DAMAGE_BOSS : DAMAGE_NORMAL);
    if (enemy->IsDead()) // the fall of the nexus has killed them all
        return;
    const Vec2 place = enemy->GetPos();
    enemy->Dead();
    EffectManager::CreateAt(Ef_Type::Ef_Death, place);
}
