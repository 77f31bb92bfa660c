/*
 * Takes effects from the scene's pool and shows them before handing them out; an effect that ends
 * without a manager is simply not pooled.
 */
#include "field/effects/effect_manager.h"

const AtStart effectManager{[] { Types::Add<EffectManager, EfTr>(); }};

template class PoolGeneric<EffectBase, Ef_Type>;

EffectBase* EffectManager::Create(Ef_Type type, Object* parent)
{
    EffectBase* created = instance ? instance->Get(type) : nullptr;
    if (created)
        created->Show(type, parent);
    return created;
}

void EffectManager::Return(EffectBase& effect)
{
    if (instance)
        instance->PoolGeneric::Return(effect, effect.GetEfType());
}
