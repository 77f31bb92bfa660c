#include "rules/maps/map_locks.h"

#include "engine/lists.h"
#include "rules/save/map_data.h"

namespace {

using enum MapType;

// Modes that aren't here can't be entered.
constexpr struct Opening
{
    MapType mode;
    int stage;
} kOpenings[] = {{GuildDungeon, 0}, // for members
                 {Strategy, 3},     {Arena, 3},        {Multi, 4},      {Rank_Infinity, 5}, {Tarkov, 8},
                 {Rank_Jelly, 10},  {Rank_Pigeon, 15}, {Crocodile, 20}, {Rank_Ghost, 25},   {Rank_Defense, 30}};

} // namespace

int MapLocks::GetOpeningStage(MapType mode)
{
    const Opening* opening = FindEntry(kOpenings, mode, &Opening::mode);
    return opening ? opening->stage : 0;
}

bool MapLocks::IsOpen(const MapHelper::Data& map, const MapData& progress)
{
    const auto isWon = [&progress](int stage) { return stage < 1 || progress.IsStageClear(Normal, stage); };
    if (map.NotOpen)
        return false;
    switch (map.Type) {
    case Tuto: // costs nothing, so each lesson is there until it is won
        return !progress.IsStageClear(Tuto, map.Stage);
    case Normal:
        return isWon(map.Stage - 1);
    default:
        const Opening* opening = FindEntry(kOpenings, map.Type, &Opening::mode);
        return opening && isWon(opening->stage);
    }
}

bool MapLocks::IsLevelOpen(int mapId, int level, const MapData& progress)
{
    const auto isWon = [&](const MapData::Map& played) {
        return played.id == mapId && played.level + 1 == level && played.w > 0;
    };
    return level == 0 || std::ranges::any_of(progress.l_maps, isWon);
}
