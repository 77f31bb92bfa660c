/*
 * Samples the battle every frame and keeps running sums, from which the getters derive averages on
 * request. A counted frame adds its length to the total time, the same length times the number of
 * living enemies to a second sum, and to a third when few are alive.
 */
#include "battle/session/battle_meter.h"

#include "battle/fighters/battle_helper.h"
#include "battle/heroes/hero.h"
#include "battle/maps/map_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/events/event_manager.h"

const AtStart battleMeter{[] { Types::Add<BattleMeter>(); }};

float BattleMeter::GetMonsters() const
{
    // Five enemies for 2 seconds and one for another 2 give 12 / 4 = 3; without counted time the
    // answer is 0.
    return seconds > 0 ? static_cast<float>(monsters / seconds) : 0;
}

float BattleMeter::GetCalm() const
{
    return seconds > 0 ? static_cast<float>(calm / seconds) : 0;
}

void BattleMeter::OnCreated()
{
    instance.Set(this);
    EventManager::Add_Event(UEventType::GameStateChanged, this, &BattleMeter::GameStateChanged);
}

void BattleMeter::OnFrame()
{
    constexpr size_t kFew = 3;
    // Stands before the early return, so the hero's low point also counts in frames that the
    // averages leave out.
    if (const Hero* hero = UnitManager::GetHero(); hero && !hero->IsDead())
        lowestHp = std::min(lowestHp, hero->GetHpRatio());
    const Map* map = MapManager::GetMap();
    if (!map || map->_isOpen || map->IsDecided() || WaveManager::furthestWave < 2)
        return;
    const size_t alive = UnitManager::GetUnits(BattleHelper::GetEnemyTeam()).size();
    seconds += Time::Delta();
    monsters += Time::Delta() * static_cast<double>(alive);
    if (alive <= kFew)
        calm += Time::Delta();
}
