// Effects whose end or key moment starts something.
#pragma once

#include "field/effects/effect_base.h"

class LayoutElement;

// Warns where a boss will land: a ring grows to its full size, then the boss is there.
class Ef_Boss_01_Landing final : public EffectBase
{
public:
    static void Describe(TypeBuilder<Ef_Boss_01_Landing>& type);

    void SetTimer(float duration, Action landed);

    void OnCreated() override;

private:
    Ref<Object> trTimer;
    Vec2 vInit; // the ring's full size
};

// Marks where a monster comes out of the ground; it comes when the clip calls AnimationFinished.
class Ef_MonPosition final : public EffectBase
{
public:
    static void Describe(TypeBuilder<Ef_MonPosition>& type);

    void SetCallBack(Action newCallback) { callback = std::move(newCallback); }
    void AnimationFinished();

private:
    Action callback;
};

// Calls its owner at a certain moment of its clip, as when a blow lands.
class EffectSpecialCallBack final : public EffectBase
{
public:
    static void Describe(TypeBuilder<EffectSpecialCallBack>& type);

    void SetSpecialCallBack(Action callBack) { onSpecial = std::move(callBack); }
    void Animation_Special();

    void Show(Ef_Type newType, Object* parent) override;

private:
    Action onSpecial;
};

// A place in a row of the HUD that has its width only while the effect in it is shown.
class EfLayout final : public Component
{
public:
    static void Describe(TypeBuilder<EfLayout>& type);

    void ChildOnOffNotify(bool isOn);

private:
    Ref<LayoutElement> layoutElement;
    float preferedWidth = 0;
};

class EffectBaseOnOffNotify final : public EffectBase
{
public:
    void OnEnabled() override { Notify(true); }
    void OnDisabled() override { Notify(false); }
    void OnParentChanged() override;

private:
    void Notify(bool isOn);

    Ref<EfLayout> efLayout;
};
