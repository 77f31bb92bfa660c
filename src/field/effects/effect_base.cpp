/*
 * Carries an effect from Show to its return to the pool. End kills the motion, leaves the fighter
 * and runs the callbacks before it gives the object back, so they still find it in place.
 */
#include "field/effects/effect_base.h"

#include "field/effects/ef.h"
#include "field/effects/ef_tr.h"
#include "field/effects/effect_manager.h"

const AtStart effectBase{[] { Types::Add<EffectBase>(); }};

void EffectBase::Describe(TypeBuilder<EffectBase>& type)
{
    FIELDS(type, overhead);
    OPERATIONS(type, Hide);
}

void EffectBase::Show(Ef_Type newType, Object* parent)
{
    efType = newType;
    shown = true;
    object->SetParent(parent, Object::Keep::LocalPlace);
    object->SetLocalPosition({});
    object->SetLocalRotation(0);
    object->SetLocalScale(1);
    object->SetActive(true);
}

EffectBase* EffectBase::AddCallBack(Action callBack)
{
    onFinished.push_back(std::move(callBack));
    return this;
}

void EffectBase::Detach()
{
    object->SetParent(EfTr::GetTr(EfTrType::World));
}

void EffectBase::End()
{
    // Hiding twice, or from a callback, must not return the object to the pool twice.
    if (!std::exchange(shown, false))
        return;
    ++life;
    motion.Kill();
    Finished();
    object->SetActive(false);
    EffectManager::Return(*this);
}

void EffectBase::Finished()
{
    if (Ef* fighter = std::exchange(holder, nullptr)) {
        Detach();
        fighter->Remove(*this);
    }
    // Taken out first, so no callback runs twice if one ends the effect again.
    const std::vector<Action> calls = std::exchange(onFinished, {});
    for (const Action& call : calls)
        call();
}
