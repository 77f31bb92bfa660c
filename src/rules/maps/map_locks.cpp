/*
 * Decides from the saved wins which maps and levels a player may enter; a won normal stage opens
 * the next stage and the modes that name it.
 */
#include "rules/maps/map_locks.h"

#include "rules/save/map_data.h"

int MapLocks::GetOpeningStage(MapType mode)
{
    return ModeRules::Of(mode).opensWith.value_or(0);
}

bool MapLocks::IsOpen(const MapHelper::Data& map, const MapData& progress)
{
    // Stages below 1 count as won, so stage 1 and a mode with opensWith 0 need no win; a mode that
    // is neither lesson nor stage and has no opensWith stays closed.
    const auto isWon = [&progress](int stage) { return stage < 1 || progress.IsStageClear(MapType::Normal, stage); };
    if (map.NotOpen)
        return false;
    const ModeRules& mode = map.mode();
    if (mode.isLesson) // costs nothing, so each is there until it is won
        return !progress.IsStageClear(map.Type, map.Stage);
    if (mode.IsStage())
        return isWon(map.Stage - 1);
    return mode.opensWith && isWon(*mode.opensWith);
}

bool MapLocks::IsLevelOpen(int mapId, int level, const MapData& progress)
{
    const auto isWon = [&](const MapData::Map& played) {
        return played.id == mapId && played.level + 1 == level && played.w > 0;
    };
    return level == 0 || std::ranges::any_of(progress.l_maps, isWon);
}
