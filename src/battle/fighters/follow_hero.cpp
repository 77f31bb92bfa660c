#include "battle/fighters/follow_hero.h"

#include "battle/fighters/unit.h"
#include "battle/heroes/hero.h"
#include "battle/roster/unit_manager.h"
#include "battle/session/game_manager.h"

void FollowHero::OnCreated()
{
    unit = object->GetAbove<Unit>();
}

void FollowHero::OnFrame()
{
    if (!unit || unit->IsLock())
        return;
    second -= Time::Delta();
    if (second > 0)
        return;
    second = 1;
    const BattleEntity* hero = UnitManager::GetHero();
    if (hero && GameManager::mapType() != MapType::Rank_Defense && Distance(unit->GetPos(), hero->GetPos()) > distance)
        unit->RecallToHero();
}
