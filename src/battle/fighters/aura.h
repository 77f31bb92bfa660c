// Aura: crowd control for everybody in an area, for as long as they stay there. The owner says who gets what.
//
// When the area ends, so does what it gave. Another area around the same fighter then gives its own again.
#pragma once

#include "battle/fighters/battle_entity.h"

#include <functional>

class Aura final : public Component
{
public:
    using Gifts = std::function<std::vector<CC>(const BattleEntity& inside)>;

    void SetGifts(Gifts newGifts) { gifts = std::move(newGifts); }
    void SetSize(float factor) { object->SetLocalScale(factor); } // relative to its template's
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

// A kind of unit that has an aura around it.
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
