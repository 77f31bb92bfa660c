/*
 * Keeps, for each kind, the fighter's child of that name and references to the live effects.
 * ShowEf adds to the list, and an effect takes itself out through Remove as it ends.
 */
#include "field/effects/ef.h"

#include "engine/lists.h"
#include "field/effects/effect_manager.h"
#include "field/effects/hp_bar.h"

Ef::Kind& Ef::Get(Ef_Type type)
{
    if (auto* found = FindEntry(kinds, type, &Kind::type))
        return *found;
    // The child is looked up only here, so one added later isn't noticed. Growing `kinds` can move
    // its entries: don't keep a reference from an earlier Get across this.
    return kinds.emplace_back(Kind{type, owner.FindBelow(EnumName(type))});
}

EffectBase* Ef::ShowEf(Ef_Type type)
{
    Object* place = GetTr(type);
    EffectBase* effect = EffectManager::Create(type, place ? place : &owner);
    if (!effect)
        return nullptr;
    effect->holder = this;
    Get(type).live.emplace_back(effect);
    if (!place && effect->overhead) {
        if (!top)
            if (const auto* bar = owner.GetBelow<HpBar>())
                top = bar->object;
        effect->SetPos(top ? top->Position() : owner.Position());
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
    // A copy, as hiding an effect can call Remove, which erases from the list itself.
    const std::vector<Ref<EffectBase>> live = Get(type).live;
    for (size_t i = live.size(); i-- > 0;)
        if (live[i])
            live[i]->Hide();
}

void Ef::HideAll()
{
    // By index, as a callback run by Kill may add a kind.
    for (size_t kind = 0; kind < kinds.size(); ++kind) {
        const std::vector<Ref<EffectBase>> live = std::exchange(kinds[kind].live, {});
        for (size_t i = live.size(); i-- > 0;)
            if (live[i])
                live[i]->Kill();
    }
}

void Ef::Remove(EffectBase& effect)
{
    std::erase_if(Get(effect.GetEfType()).live, [&](const auto& live) { return !live || live == &effect; });
}
