/*
 * Adds nine component types to Types in a single call at program start, before any object needs
 * them.
 */
#include "battle/fighters/figure.h"
#include "battle/fighters/follow_hero.h"
#include "battle/fighters/hp_bar.h"
#include "battle/fighters/tower.h"
#include "battle/fighters/trigger_2d.h"
#include "battle/fighters/unit.h"

const AtStart fighters{
    [] { Types::Add<Figure, FollowHero, HpBar, Nexus, Stay2D, Tower, TowerManager, Trigger2D, Unit>(); }};
