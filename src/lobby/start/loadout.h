// Who and what goes into a battle: from the save, as the current preset of this device chooses.
#pragma once

#include "battle/session/out_game_data.h"

OutGameData MakeLoadout(int mapId, int level);

// What the guild's collection gives on that kind of map.
std::vector<OutGameData::Buff> GuildBuffs(MapType type);
