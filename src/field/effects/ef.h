// Ef: the effects on one fighter. A kind is shown at the fighter's child of that name. Without one it stands over the
// fighter's hit points or at its feet, as the effect's template says. Several of a kind may be live at a time.
#pragma once

#include "engine/objects/ref.h"

class EffectBase;
class Object;
enum class Ef_Type : int32_t;

class Ef final : public Referable
{
public:
    explicit Ef(Object& newOwner) : owner(newOwner) {}

    Object* GetTr(Ef_Type type) { return Get(type).place; } // none when the fighter has no child of that name
    EffectBase* ShowEf(Ef_Type type);
    template <class T>
    T* ShowEf(Ef_Type type)
    {
        return dynamic_cast<T*>(ShowEf(type));
    }

    bool IsEf(Ef_Type type) const { return GetEf(type); }
    EffectBase* GetEf(Ef_Type type) const; // the one that has been there for longest, or none
    void HideEf(Ef_Type type);
    void HideAll(); // the fighter has died or begins anew

private:
    friend class EffectBase;

    struct Kind
    {
        Ef_Type type;
        Ref<Object> place; // the fighter's child of that name, if there is one
        std::vector<Ref<EffectBase>> live{};
    };
    Kind& Get(Ef_Type type);
    void Remove(EffectBase& effect);

    Object& owner;
    Ref<Object> top;         // the fighter's hit point bar, found when first needed
    std::vector<Kind> kinds; // those that were ever asked for
};
