// EffectBase: a short-lived picture of the battle: a spark, a number, a sign. EffectManager hands it out, whoever shows
// it places it, and its own clip, timer or tween ends it:
//
//     EffectManager::Create(Ef_Type::Ef_LevelUp, hero)->AddCallBack([] { … });
//     enemy->ShowEf(Ef_Type::Ef_Stun);                   // at the fighter's place for that kind; see ef.h
//
// The object is used again afterwards: whoever keeps one across frames compares `life`.
#pragma once

#include "engine/objects/component.h"
#include "engine/time/tween.h"
#include "field/effects/ef_type.h"

#include <functional>

class Ef;

class EffectBase : public Component
{
public:
    using Action = std::function<void()>;

    static void Describe(TypeBuilder<EffectBase>& type);

    int life = 0;          // goes up each time it ends
    bool overhead = false; // over its fighter's head instead of at its feet

    virtual void Show(Ef_Type newType, Object* parent); // at the parent's origin, unscaled; null is the scene
    virtual void Hide() { End(); }
    virtual void Kill() { End(); } // its fighter is gone; kinds that outlast it override this

    EffectBase* AddCallBack(Action callBack); // called once, when the effect ends
    void Detach();                            // from its fighter, without moving

    Ef_Type GetEfType() const { return efType; }
    void Look(Vec2 direction) { object->LookAlong(direction); }
    Vec2 GetPos() const { return object->Position(); }
    void SetPos(Vec2 position) { object->SetPosition(position); }
    bool IsActive() const { return object->ActiveSelf(); }
    void MultiplyScale(float scale) { object->SetLocalScale(vScaleInit * scale); } // relative to its template's size

    void OnCreated() override { vScaleInit = object->LocalScale(); }

protected:
    void End();      // back to the pool
    void Finished(); // leaves the fighter and runs the callbacks

    Tween motion; // ends with the effect

private:
    friend class Ef;

    Ef_Type efType{};
    Vec2 vScaleInit;
    bool shown = false; // not ended yet
    Ref<Ef> holder;
    std::vector<Action> onFinished;
};
