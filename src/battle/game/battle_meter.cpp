/*
 * Samples the battle once a frame and keeps only running sums; the averages are worked out when
 * Get is called. The hero's health is watched from the first frame, the crowd only while its
 * conditions hold. The end comes by event and keeps its default until then.
 */
#include "battle/game/battle_meter.h"

#include "battle/fighters/battle_entity.h"
#include "battle/maps/map_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/events/event_manager.h"
#include "field/records/team.h"

const AtStart battleMeter{[] { Types::Add<BattleMeter>(); }};

BattleFeel BattleMeter::Get() const
{
    // Without measured seconds 0 / 0 would give NaN.
    const auto perSecond = [this](double sum) { return seconds > 0 ? static_cast<float>(sum / seconds) : 0; };
    return {.end = end,
            .levels = GameManager::Indata().lv,
            .lowestHp = lowestHp,
            .monsters = perSecond(monsters),
            .calm = perSecond(calm)};
}

void BattleMeter::OnCreated()
{
    instance.Set(this);
    EventManager::Add_Event(UEventType::GameStateChanged, this, &BattleMeter::GameStateChanged);
}

void BattleMeter::OnFrame()
{
    constexpr size_t kFew = 3;
    if (const BattleEntity* hero = UnitManager::GetHero(); hero && !hero->IsDead())
        lowestHp = std::min(lowestHp, hero->GetHpRatio());
    const Map* map = MapManager::GetMap();
    if (!map || map->_isOpen() || map->IsDecided() || WaveManager::furthestWave < 2)
        return;
    const size_t alive = UnitManager::GetUnits(kEnemy).size();
    seconds += Time::Delta();
    // Weighted by time: 10 monsters for 2 seconds, then 4 for 1, give 24 / 3 = 8.
    monsters += Time::Delta() * static_cast<double>(alive);
    if (alive <= kFew)
        calm += Time::Delta();
}
