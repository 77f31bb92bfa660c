#include "battle/fighters/follow_hero.h"

#include "battle/fighters/unit.h"
#include "battle/heroes/hero.h"
#include "battle/roster/unit_manager.h"
#include "field/records/team.h"

const AtStart followHero{[] { Types::Add<FollowHero>(); }};

void FollowHero::OnCreated()
{
    unit = object->GetAbove<Unit>();
}

void FollowHero::OnFrame()
{
    if (!unit || unit->IsLock() || unit->team != kPlayer)
        return;
    second -= Time::Delta();
    if (second > 0)
        return;
    second = 1;
    const BattleEntity* hero = UnitManager::GetHero();
    // Where the player has given everybody his place, the enemy may stand farther from the hero than his units may go:
    // they would turn their backs on him again and again.
    if (!hero || UnitManager::HasGrid())
        return;
    if (Distance(unit->GetPos(), hero->GetPos()) > distance)
        unit->RecallToHero();
}
