// Which battles are open to a player yet. The lobby shows it, and the service holds to it.
#pragma once

#include "rules/maps/map_helper.h"

struct MapData;

namespace MapLocks {

int GetOpeningStage(MapType mode); // the normal stage whose win opens it; 0 for modes that none opens
bool IsOpen(const MapHelper::Data& map, const MapData& progress);
bool IsLevelOpen(int mapId, int level, const MapData& progress); // from 0; the next one after a win

} // namespace MapLocks
