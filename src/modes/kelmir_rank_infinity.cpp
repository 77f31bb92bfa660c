/*
 * Runs an endless field through the InGameTimer event. OnCreated subscribes to it, and each event
 * rewrites the clock; once the current wave equals the final one, an event on a full minute also
 * goes to MinuteOver, which summons an object, on some minutes a boss, and later raises the
 * enemies' strength. The record is read straight from WaveManager's timer, so this class keeps no
 * time of its own.
 */
#include "modes/kelmir_rank_infinity.h"

#include "battle/buffs/buff_manager.h"
#include "battle/game/game_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/events/event_manager.h"
#include "engine/time/timer.h"
#include "field/records/team.h"
#include "rules/main_ui_helper.h"
#include "rules/pick.h"
#include "rules/units/unit_helper.h"

const AtStart kelmirRankInfinity{[] { Types::Add<Kelmir_Rank_Infinity>(); }};

namespace {

UnitType AnyOf(UnitSort sort) // that is released; or None
{
    const std::vector<UnitType> types = UnitHelper::GetAllUnitsBySort(sort, false);
    return types.empty() ? UnitType::None : PickOne(types);
}

// Kind and strength come from different places: the type is drawn from the released bosses, while
// hit points, attack and speed are those of the final wave's boss. If either is missing, nothing
// is summoned.
void SummonBoss(Vec2 place)
{
    const UnitType type = AnyOf(UnitSort::Boss);
    const Wave* wave = WaveManager::GetFinalBossWave();
    const Wave::Mon* strength = wave ? wave->GetBoss() : nullptr;
    if (type != UnitType::None && strength)
        UnitManager::SummonMonster(
            type, kEnemy, place,
            ExtraData{.drop = false, .hp = strength->hp, .att = strength->atk, .moveSpeed = wave->moveSpeed});
}

void SummonObject(Vec2 place)
{
    constexpr int kBrings = 1001; // what it calls, if it is one that calls monsters
    const UnitType type = AnyOf(UnitSort::EnemyObject);
    if (type == UnitType::None)
        return;
    ExtraData extra = UnitManager::GetExtraData(type, 1, 1, false);
    extra.monEtc = kBrings;
    UnitManager::SummonMonster(type, kEnemy, place, extra);
}

} // namespace

void Kelmir_Rank_Infinity::Describe(TypeBuilder<Kelmir_Rank_Infinity>& type)
{
    type.Base<Map>();
    FIELDS(type, tTimer);
}

int64_t Kelmir_Rank_Infinity::GetRecord(EndResult)
{
    return WaveManager::GetTimer();
}

Vec2 Kelmir_Rank_Infinity::GetSummonPosition()
{
    return RandomOnEdge();
}

void Kelmir_Rank_Infinity::OnCreated()
{
    tTimer->text = "00:00";
    EventManager::Add_Event(UEventType::InGameTimer, this, &Kelmir_Rank_Infinity::InGameTimer);
}

void Kelmir_Rank_Infinity::OnFirstFrame()
{
    Map::OnFirstFrame();
    GameManager::Play_BGM();
    NextFrame(this, 1, BuffManager::AddStartBuffs);
}

void Kelmir_Rank_Infinity::InGameTimer(int seconds)
{
    constexpr int kMinute = 60;
    tTimer->text = MainUiHelper::GetTimeString(seconds);
    if (seconds % kMinute == 0 && WaveManager::wave == WaveManager::finalWave)
        MinuteOver(seconds / kMinute);
}

void Kelmir_Rank_Infinity::MinuteOver(int minute)
{
    constexpr int kBossEvery = 3, kGrowsFrom = 20;
    // Minutes 3, 6 and 9 bring a boss besides the object that each minute brings.
    if (minute % kBossEvery == 0)
        SummonBoss(GetSummonPosition());
    SummonObject(GetMapRandPositionWithOutNavObstacle());
    if (minute < kGrowsFrom)
        return;
    // Computed anew from the minute, not added up: 1.2 at minute 20, 1.5 at 21, 4.2 at 30.
    const float strength = 1.2f + 0.3f * static_cast<float>(minute - kGrowsFrom);
    SetHPUp(strength);
    SetATKUp(strength);
}
