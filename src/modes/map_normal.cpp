/*
 * Runs a stage through two unit events that OnCreated subscribes to. A boss that appears switches
 * the music, and in the final wave also brings a popup and a sound; a boss that returns either
 * clears the map or, when no other living boss is left, brings the field's music back. IsDecisive
 * settles which deaths count.
 */
#include "modes/map_normal.h"

#include "battle/buffs/buff_manager.h"
#include "battle/fighters/battle_entity.h"
#include "battle/game/game_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/events/event_manager.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/sound/sound_manager.h"
#include "engine/time/timer.h"
#include "field/records/team.h"
#include "rules/maps/map_helper.h"

#include <algorithm>

const AtStart mapNormal{[] { Types::Add<Map_Normal, Map_Strategy>(); }};

void Map_Normal::OnCreated()
{
    EventManager::Add_Event(UEventType::UnitCreated, this, &Map_Normal::UnitCreated);
    EventManager::Add_Event(UEventType::UnitReturned, this, &Map_Normal::UnitReturned);
}

void Map_Normal::OnFirstFrame()
{
    Map::OnFirstFrame();
    GameManager::Play_BGM();
    const MapHelper::Data& data = MapHelper::GetData(GameManager::outData().mapId);
    LayWalls(data.MapData); // before the ground is built, some frames from now

    NextFrame(this, 1, BuffManager::AddStartBuffs);
}

Vec2 Map_Normal::GetSummonPosition()
{
    return RandomOnEdge();
}

void Map_Normal::UnitCreated(const BattleEntity* fighter)
{
    if (fighter->GetSort() != UnitSort::Boss)
        return;
    Sound_Manager::Play_BGM("BGM_Boss");
    if (WaveManager::wave != WaveManager::finalWave)
        return;
    PopUpManager::ShowPopUp(PopUpState::Popup_BossTime);
    Sound_Manager::Play_Sound("BossTime");
}

// Narrows the base rule to the type of boss that the current wave names, so other bosses on the
// field don't decide the stage. Without wave data or a boss in it, the base rule alone counts.
bool Map_Normal::IsDecisive(const BattleEntity& enemy) const
{
    const Wave* wave = WaveManager::instance ? WaveManager::instance->GetWaveData(WaveManager::wave) : nullptr;
    const Wave::Mon* boss = wave ? wave->GetBoss() : nullptr;
    return Map::IsDecisive(enemy) && (!boss || boss->t == enemy.unitType);
}

void Map_Normal::UnitReturned(const BattleEntity* fallen)
{
    if (fallen->GetSort() != UnitSort::Boss)
        return;
    std::vector<BattleEntity*> left = UnitManager::GetUnits(kEnemy);
    std::erase_if(left, [fallen](const BattleEntity* enemy) {
        return enemy == fallen || enemy->IsDead() || enemy->GetSort() != UnitSort::Boss;
    });
    const auto isDecisive = [this](const BattleEntity* boss) { return IsDecisive(*boss); };
    const bool isLastWave = WaveManager::instance && WaveManager::instance->IsFinalWave();
    // With two decisive bosses, the first death leaves one in the list and clears nothing; the
    // second clears the map.
    if (isLastWave && isDecisive(fallen) && std::ranges::none_of(left, isDecisive))
        ClearMap();
    else if (left.empty())
        GameManager::Play_BGM();
}
