/*
 * Keeps, for one owner, a record per kind of effect: the place where it is shown and the effects
 * now alive there. The record is made on first use, and ShowEf, the hide calls and Remove all work
 * on its list.
 */
#include "battle/effects/ef.h"

#include "battle/effects/effect_manager.h"

Object* Ef::GetTr(Ef_Type type)
{
    return Get(type).place;
}

Ef::Kind& Ef::Get(Ef_Type type)
{
    const auto found = std::ranges::find(kinds, type, &Kind::type);
    if (found != kinds.end())
        return *found;
    // The search runs once per kind. Without a child of that name the effect is shown at the owner
    // itself.
    Object* place = owner.FindBelow(EnumName(type));
    return kinds.emplace_back(Kind{type, place ? place : &owner});
}

EffectBase* Ef::ShowEf(Ef_Type type)
{
    EffectBase* effect = EffectManager::Create(type, GetTr(type));
    if (effect) {
        effect->holder = this;
        Get(type).live.emplace_back(effect);
    }
    return effect;
}

EffectBase* Ef::GetEf(Ef_Type type) const
{
    for (const Kind& kind : kinds)
        if (kind.type == type)
            for (const Ref<EffectBase>& effect : kind.live)
                if (effect)
                    return effect;
    return nullptr;
}

void Ef::HideEf(Ef_Type type)
{
    // A copy, because Remove erases from the list itself while effects go. The newest is hidden
    // first.
    const std::vector<Ref<EffectBase>> live = Get(type).live;
    for (size_t i = live.size(); i-- > 0;)
        if (live[i])
            live[i]->Hide();
}

void Ef::HideAll()
{
    for (size_t kind = 0; kind < kinds.size(); ++kind) {
        const std::vector<Ref<EffectBase>> live = std::exchange(kinds[kind].live, {});
        for (size_t i = live.size(); i-- > 0;)
            if (live[i])
                live[i]->Kill();
    }
}

void Ef::Remove(EffectBase& effect)
{
    // Also clears out entries whose effect no longer exists.
    std::erase_if(Get(effect.GetEfType()).live, [&](const auto& live) { return !live || live == &effect; });
}
