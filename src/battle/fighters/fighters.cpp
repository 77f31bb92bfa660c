#include "battle/battle.h"
#include "battle/fighters/figure.h"
#include "battle/fighters/follow_hero.h"
#include "battle/fighters/hp_bar.h"
#include "battle/fighters/trigger_2d.h"
#include "battle/fighters/unit.h"

void RegisterFighters()
{
    Types::Add<Figure>("Figure");
    Types::Add<FollowHero>("FollowHero");
    Types::Add<HpBar>("HpBar");
    Types::Add<Stay2D>("Stay2D");
    Types::Add<Trigger2D>("Trigger2D");
    Types::Add<Unit>("Unit");
}
