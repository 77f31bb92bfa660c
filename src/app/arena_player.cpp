/*
 * Waits until the arena is prepared, places a line-up drawn from the player's cards within the
 * point limit, starts the fight, and ends the battle with its result.
 */
#include "app/arena_player.h"

#include "battle/fighters/battle_helper.h"
#include "battle/game/game_manager.h"
#include "battle/roster/unit_manager.h"
#include "engine/time/timer.h"
#include "modes/arena.h"
#include "modes/arena_line_up.h"
#include "rules/pick.h"
#include "rules/units/unit_helper.h"

namespace {

ArenaData DrawLineUp()
{
    constexpr int kColumns = 5, kRows = 3, kApart = 200, kFront = -200;
    const auto& cards = UnitManager::GetMyCards();
    ArenaData lineUp;
    int points = UnitHelper::ARENA_POINT_MAX;
    for (int place = 0; place < kColumns * kRows; ++place) {
        // Cards are not taken out of the draw, so a type can come up several times. One that costs
        // more than the points left leaves its place empty, and the next place draws again.
        const UnitType type = PickOne(cards)->t;
        if (UnitHelper::GetArenaPoints(type) > points)
            continue;
        points -= UnitHelper::GetArenaPoints(type);
        // Places fill row by row: place 0 is at (-400, -200), and place 7, the middle of the
        // second row, at (0, -400).
        lineUp.l_units.push_back(
            {.t = type, .x = (place % kColumns - kColumns / 2) * kApart, .y = kFront - place / kColumns * kApart});
    }
    return lineUp;
}

} // namespace

void PlayArena()
{
    Kelmir_Arena* arena = Kelmir_Arena::instance;
    if (!arena)
        return;
    // Static, as the timer has to outlive this call and the callback stops it by name.
    static Timer waiting;
    waiting = EveryFrame(arena, [arena] {
        if (!arena->IsPrepared())
            return;
        waiting.Stop();
        ArenaLineUp::Place(BattleHelper::GetMyTeam(), DrawLineUp());
        arena->OnClick_Battle();
    });
    arena->Fought.Add([](bool isWon) { GameManager::GameEnd(isWon ? EndResult::Win : EndResult::Defeat); });
}
