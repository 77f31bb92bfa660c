// What a battle asks of the service: leave to begin, and pay for its result.
#pragma once

#include "rules/save/game_result.h"
#include "rules/save/map_data.h"
#include "session/api/api.h"

namespace API {

// Takes the ticket. Options and presets that were changed on this device go along.
Task<ApiCallBack> GameStart(int mapId);
bool HasPaid(int mapId); // for a battle that never began, so the next start there is free
void KeepUnusedEntry();  // when no result waits to be sent: a start in the save has led to no battle
// `list` holds the map packs to offer. The same result may be sent again: it is paid once. `etc` is 1 when its mode has
// been dropped: he gets his tickets back instead.
Task<ApiCallBack> PlayMap(GameResult result);

inline constexpr Operation<int> Sotang{"sotang", "parserID"}; // the pay of a cleared stage without a battle
inline constexpr Operation<int> GetNormalMapReward{"getnormalmapreward", "mapId"};
inline constexpr Operation<int> GetStrategyMapReward{"getstrategymapreward", "level"};
inline constexpr Operation<int> UpdateArenaScore{"updatearenascore", "diff"};
inline constexpr Operation<ArenaData, ArenaType, int> SaveArenaData{"savearenadata", "data", "type", "idx"};

// For the log: what a result that was not taken reports, and its missions, of which long lists are cut.
std::string GetGameResultLog(const GameResult& result);
std::string GetMissionLog(const std::vector<GameResult::Mission>& missions);

} // namespace API
