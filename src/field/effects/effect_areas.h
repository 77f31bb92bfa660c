// Effects that tell who is inside them.
#pragma once

#include "field/effects/effect_base.h"
#include "field/effects/ticking_area.h"

// Reports what enters and leaves.
class Ef_Collider2D : public EffectBase
{
public:
    using OnCollider = std::function<void(Collider&)>;

    virtual void SetTrigger(OnCollider enter, OnCollider exit = {});
    void EnableTrigger(bool enable);

    void OnTriggerEnter(Collider& own, Collider& other) override;
    void OnTriggerExit(Collider& own, Collider& other) override;

private:
    OnCollider onTriggerEnter2D, onTriggerExit2D;
};

// Reports each fighter inside at once and then every `tick` seconds. Settings that change while it is shown also apply
// to those who are inside already.
class Ef_Collider2D_PerSecond final : public EffectBase
{
public:
    void SetDuration(float seconds) { duration = seconds; } // 0 is endless
    void SetTick(float seconds) { tick = seconds; }
    void SetCallBack(TickingArea::Report newCallBack) { callBack = std::move(newCallBack); }

    void Show(Ef_Type newType, Object* parent) override;

    void OnFrame() override;
    void OnTriggerEnter(Collider& own, Collider& other) override;
    void OnTriggerExit(Collider& own, Collider& other) override;

private:
    TickingArea area;
    TickingArea::Report callBack;
    float duration = 0;
    float tick = 1;
};

// Two hands that turn about the hero and report what they sweep over.
class Ef_Synergy_16 final : public EffectBase
{
public:
    static void Describe(TypeBuilder<Ef_Synergy_16>& type);

    void SetEnable(bool silver, bool golden, Ef_Collider2D::OnCollider newOnTriggered);

    void OnFrame() override;
    void OnTriggerEnter(Collider& own, Collider& other) override;

private:
    Ref<Object> _golden, _silver;
    float speed = 2;
    Ef_Collider2D::OnCollider onTriggered;
};
