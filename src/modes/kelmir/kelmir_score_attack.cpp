/*
 * Divides a run into rooms with a mid-boss and a timed finish. WaveChanged acts on the last wave
 * and chooses by room type between SummonMidBoss and BeginScoring; OnFrame then counts the time
 * down and ends the game.
 */
#include "modes/kelmir/kelmir_score_attack.h"

#include "battle/game/game_manager.h"
#include "battle/waves/wave_manager.h"
#include "engine/time/time.h"
#include "rules/text/format.h"

#include <algorithm>
#include <cmath>

void Kelmir_ScoreAttack::Describe(TypeBuilder<Kelmir_ScoreAttack>& type)
{
    FIELDS(type, oScore, tTimer);
}

void Kelmir_ScoreAttack::OnCreated()
{
    Kelmir_RoomBosses::OnCreated();
    oScore->SetActive(false);
}

float Kelmir_ScoreAttack::GetRoomStrength() const
{
    constexpr float kGrowth = 1.5f; // with each room and each level of the mode
    // The first room at level 0 gives 1; room 3 at level 1 gives 1.5^3 = 3.375.
    return std::pow(kGrowth, static_cast<float>(kelmir.roomCount - 1 + GameManager::outData().level));
}

void Kelmir_ScoreAttack::UnitReturned(const BattleEntity* fallen)
{
    // Bosses that fall in the boss room must not open its doors: there only the clock ends the
    // fight.
    if (GetRoom().roomType != RoomType::Boss)
        Kelmir_RoomBosses::UnitReturned(fallen);
}

void Kelmir_ScoreAttack::WaveChanged()
{
    constexpr float kSeconds = 100;
    if (WaveManager::wave != WaveManager::finalWave)
        return;
    if (GetRoom().roomType != RoomType::Boss) {
        SummonMidBoss();
        return;
    }
    isScoring = true;
    leftTime = kSeconds;
    ShowTime();
    oScore->SetActive(true);
    BeginScoring();
}

void Kelmir_ScoreAttack::OnFrame()
{
    if (!IsScoring())
        return;
    leftTime -= Time::Delta();
    ShowTime();
    if (leftTime > 0)
        return;
    GameManager::GameEnd(EndResult::Win);
    // Stops the countdown, so that later frames do not end the game again.
    isScoring = false;
}

void Kelmir_ScoreAttack::ShowTime()
{
    // Rounded up, so 00:00 appears only when the time is over: 99.2 seconds show as 01:40.
    const int seconds = static_cast<int>(std::ceil(std::max(leftTime, 0.0f)));
    tTimer->text = Format("{0:00}:{1:00}", seconds / 60, seconds % 60);
}
