/*
 * Passes trigger events of pooled effects on to callbacks given by whoever shows them.
 * Ef_Collider2D forwards them directly, the per-second kind keeps a TickingArea that OnFrame
 * steps, and Ef_Synergy_16 reports entering only.
 */
#include "field/effects/effect_areas.h"

#include "engine/call.h"

const AtStart effectAreas{[] { Types::Add<Ef_Collider2D, Ef_Collider2D_PerSecond, Ef_Synergy_16>(); }};

// ---- Ef_Collider2D

void Ef_Collider2D::SetTrigger(OnCollider enter, OnCollider exit)
{
    onTriggerEnter2D = std::move(enter);
    onTriggerExit2D = std::move(exit);
}

void Ef_Collider2D::EnableTrigger(bool enable)
{
    object->GetBelow<Collider>()->SetEnabled(enable);
}

void Ef_Collider2D::OnTriggerEnter(Collider&, Collider& other)
{
    Call(onTriggerEnter2D, other);
}

void Ef_Collider2D::OnTriggerExit(Collider&, Collider& other)
{
    Call(onTriggerExit2D, other);
}

// ---- Ef_Collider2D_PerSecond

void Ef_Collider2D_PerSecond::Show(Ef_Type newType, Object* parent)
{
    // Those inside during the last use are forgotten before the object becomes active again.
    area.Clear();
    EffectBase::Show(newType, parent);
}

void Ef_Collider2D_PerSecond::OnFrame()
{
    // Zero skips the countdown. When time runs out, the effect hides without a last Step and the
    // duration stays at zero or below, which counts as endless, so a timed effect needs
    // SetDuration for each use.
    if (duration > 0 && (duration -= Time::Delta()) <= 0)
        return Hide();
    area.Step(tick, callBack);
}

void Ef_Collider2D_PerSecond::OnTriggerEnter(Collider&, Collider& other)
{
    area.Enter(other);
}

void Ef_Collider2D_PerSecond::OnTriggerExit(Collider&, Collider& other)
{
    area.Exit(other);
}

// ---- Ef_Synergy_16

void Ef_Synergy_16::Describe(TypeBuilder<Ef_Synergy_16>& type)
{
    type.Base<EffectBase>();
    FIELDS(type, _golden, _silver, speed);
}

void Ef_Synergy_16::SetEnable(bool silver, bool golden, Ef_Collider2D::OnCollider newOnTriggered)
{
    onTriggered = std::move(newOnTriggered);
    _silver->SetActive(silver);
    _golden->SetActive(golden);
}

void Ef_Synergy_16::OnFrame()
{
    const auto turn = [this](Object& hand, float perSecond) {
        hand.SetLocalRotation(std::fmod(hand.LocalRotation() + speed * perSecond * Time::Delta(), 360.0f));
    };
    // At speed 2 this is 120 degrees a second, a full turn in three seconds; the golden one takes
    // half that.
    turn(*_silver, 60);
    turn(*_golden, 120);
}

void Ef_Synergy_16::OnTriggerEnter(Collider&, Collider& other)
{
    Call(onTriggered, other);
}
