/*
 * Gives crowd control to fighters that enter and notes in `given` what each accepted. Leaving or
 * switching off the area takes exactly those entries back, after which other auras around the
 * fighter give theirs anew.
 */
#include "battle/fighters/aura.h"

#include "battle/roster/unit_manager.h"
#include "engine/physics/collider.h"

const AtStart aura{[] { Types::Add<Aura>(); }};

std::vector<BattleEntity*> Aura::GetInside() const
{
    std::vector<BattleEntity*> inside;
    for (const Collider* contact : object->Get<Collider>()->Contacts())
        if (BattleEntity* fighter = UnitManager::GetUnitByCollider(*contact))
            inside.push_back(fighter);
    return inside;
}

void Aura::Give(BattleEntity& fighter)
{
    // Nothing is given until the owner has called SetGifts.
    if (!gifts)
        return;
    for (const CC& gift : gifts(fighter))
        if (fighter.AddCC(gift))
            given.push_back({&fighter, gift.type, gift.id});
}

void Aura::TakeBack(const std::vector<Given>& gone)
{
    for (const Given& gift : gone) {
        // That life is over; the pooled object may already be fighting in another.
        if (!gift.fighter)
            continue;
        // Removal goes by type and source alone, so it can also end what another aura gave under
        // the same pair. Hence the loop below.
        gift.fighter->RemoveCC(gift.type, gift.source);
        for (const Collider* contact : gift.fighter->GetCollider2D()->Contacts())
            if (Aura* other = contact->object->Get<Aura>(); other && other != this && other->ActiveAndEnabled())
                other->Give(*gift.fighter);
    }
}

void Aura::OnTriggerEnter(Collider&, Collider& other)
{
    if (BattleEntity* fighter = UnitManager::GetUnitByCollider(other))
        Give(*fighter);
}

void Aura::OnTriggerExit(Collider&, Collider& other)
{
    const BattleEntity* fighter = UnitManager::GetUnitByCollider(other);
    std::vector<Given> gone;
    std::erase_if(given, [&](const Given& gift) {
        // Entries of fighters that have died since are swept out as well; TakeBack skips them.
        if (gift.fighter && gift.fighter != fighter)
            return false;
        gone.push_back(gift);
        return true;
    });
    TakeBack(gone);
}

// An area that is switched off isn't told who leaves it.
void Aura::OnDisabled()
{
    // `given` is emptied first, so the aura starts without old entries when it is switched on
    // again.
    TakeBack(std::exchange(given, {}));
}
