// Aura: crowd control for whoever stands in an area, for as long as it does. The owner says who gets what.
//
// What it gave ends with the area too, and another area that still holds the fighter gives its own again.
#pragma once

#include "battle/fighters/battle_entity.h"

#include <functional>

class Aura final : public Component
{
public:
    using Gifts = std::function<std::vector<CC>(const BattleEntity& inside)>;

    void SetGifts(Gifts newGifts) { gifts = std::move(newGifts); }
    void SetSize(float factor) { object->SetLocalScale(factor); } // of its template's
    std::vector<BattleEntity*> GetInside() const;

    void OnDisabled() override;
    void OnTriggerEnter(Collider& own, Collider& other) override;
    void OnTriggerExit(Collider& own, Collider& other) override;

private:
    struct Given
    {
        FighterRef fighter;
        CrowdControl type;
        int source;
    };

    void Give(BattleEntity& fighter);
    void TakeBack(const std::vector<Given>& gone);

    Gifts gifts;
    std::vector<Given> given;
};

// A kind of unit that has one around it.
template <class Kind>
class AuraUnit : public Kind
{
public:
    static void Describe(TypeBuilder<AuraUnit>& type)
    {
        type.template Base<Kind>();
        FIELDS(type, aura);
    }

    void OnCreated() override
    {
        Kind::OnCreated();
        aura->SetGifts([this](const BattleEntity& inside) { return GetGifts(inside); });
    }

protected:
    virtual std::vector<CC> GetGifts(const BattleEntity&) const { return {}; }

    Ref<Aura> aura;
};
