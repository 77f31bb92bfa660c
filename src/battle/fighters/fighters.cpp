#include "battle/battle.h"
#include "battle/fighters/figure.h"
#include "battle/fighters/follow_hero.h"
#include "battle/fighters/hp_bar.h"
#include "battle/fighters/tower.h"
#include "battle/fighters/trigger_2d.h"
#include "battle/fighters/unit.h"

void RegisterFighters()
{
    Types::Add<Figure>("Figure");
    Types::Add<FollowHero>("FollowHero");
    Types::Add<HpBar>("HpBar");
    Types::Add<Nexus>("Nexus");
    Types::Add<Stay2D>("Stay2D");
    Types::Add<Tower>("Tower");
    Types::Add<TowerManager>("TowerManager");
    Types::Add<Trigger2D>("Trigger2D");
    Types::Add<Unit>("Unit");
}
