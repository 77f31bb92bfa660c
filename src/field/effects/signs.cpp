/*
 * Runs actions at the end or key moment of an effect, and gives an effect's place in a layout its
 * width. A tween's completion drives the landing ring; the other two actions wait for clip
 * operations. EffectBaseOnOffNotify reports being enabled or disabled to the EfLayout above it,
 * which sets the preferred width.
 */
#include "field/effects/signs.h"

#include "engine/call.h"
#include "engine/widgets/layout.h"

const AtStart signs{
    [] { Types::Add<Ef_Boss_01_Landing, Ef_MonPosition, EffectBaseOnOffNotify, EffectSpecialCallBack, EfLayout>(); }};

// ---- Ef_Boss_01_Landing

void Ef_Boss_01_Landing::Describe(TypeBuilder<Ef_Boss_01_Landing>& type)
{
    type.Base<EffectBase>();
    FIELDS(type, trTimer);
}

void Ef_Boss_01_Landing::OnCreated()
{
    EffectBase::OnCreated();
    vInit = trTimer->LocalScale();
}

void Ef_Boss_01_Landing::SetTimer(float duration, Action landed)
{
    trTimer->SetLocalScale(0);
    // A second call would otherwise leave two tweens scaling one ring.
    motion.Kill();
    motion = Tween::Scale(trTimer, vInit, duration).Ease(Ease::Linear).OnComplete([this, landed = std::move(landed)] {
        Call(landed);
        Hide();
    });
}

// ---- Ef_MonPosition

void Ef_MonPosition::Describe(TypeBuilder<Ef_MonPosition>& type)
{
    type.Base<EffectBase>();
    OPERATIONS(type, AnimationFinished);
}

void Ef_MonPosition::AnimationFinished()
{
    // Emptied and hidden first, so the action runs once and may set a new callback or show this
    // effect again.
    const Action call = std::exchange(callback, {});
    Hide();
    Call(call);
}

// ---- EffectSpecialCallBack

void EffectSpecialCallBack::Describe(TypeBuilder<EffectSpecialCallBack>& type)
{
    type.Base<EffectBase>();
    OPERATIONS(type, Animation_Special);
}

// The owner must call SetSpecialCallBack after this, or its action is lost.
void EffectSpecialCallBack::Show(Ef_Type newType, Object* parent)
{
    onSpecial = {}; // from the last use: not everybody who shows one sets a new one
    EffectBase::Show(newType, parent);
}

void EffectSpecialCallBack::Animation_Special()
{
    Call(onSpecial);
}

// ---- EfLayout

void EfLayout::Describe(TypeBuilder<EfLayout>& type)
{
    FIELDS(type, layoutElement, preferedWidth);
}

void EfLayout::ChildOnOffNotify(bool isOn)
{
    layoutElement->preferred.x = isOn ? preferedWidth : 0;
}

void EffectBaseOnOffNotify::OnParentChanged()
{
    // Without an EfLayout above the new parent, Notify does nothing.
    efLayout = object->GetAbove<EfLayout>();
    Notify(true);
}

void EffectBaseOnOffNotify::Notify(bool isOn)
{
    if (efLayout)
        efLayout->ChildOnOffNotify(isOn);
}
