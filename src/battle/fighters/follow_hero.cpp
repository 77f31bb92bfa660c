#include "battle/fighters/follow_hero.h"

#include "battle/fighters/unit.h"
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
    // On a grid the enemy may stand farther from the hero than units may go. They would be called back from the fight
    // again and again.
    if (!hero || UnitManager::HasGrid())
        return;
    if (Distance(unit->GetPos(), hero->GetPos()) > distance)
        unit->RecallToHero();
}
