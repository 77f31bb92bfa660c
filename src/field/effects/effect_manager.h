// EffectManager: the pool of a battle's effects.
#pragma once

#include "core/pool/pool_generic.h"
#include "field/effects/ef_tr.h"
#include "field/effects/effect_base.h"

extern template class PoolGeneric<EffectBase, Ef_Type>;

class EffectManager final : public PoolGeneric<EffectBase, Ef_Type>
{
public:
    static inline SceneInstance<EffectManager> instance;

    // Shown below the parent. Null outside battles and when the kind has no template, or one of another class.
    static EffectBase* Create(Ef_Type type, Object* parent);
    template <class T>
    static T* Create(Ef_Type type, Object* parent)
    {
        return dynamic_cast<T*>(Create(type, parent));
    }
    // At a position in the world, attached to no fighter.
    template <class T = EffectBase>
    static T* CreateAt(Ef_Type type, Vec2 position)
    {
        T* created = Create<T>(type, EfTr::GetTr(EfTrType::World));
        if (created)
            created->SetPos(position);
        return created;
    }

    void OnCreated() override { instance.Set(this); }

private:
    friend class EffectBase;
    static void Return(EffectBase& effect);
};
