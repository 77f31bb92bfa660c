/*
 * Registers the managers of buffs, game, statistics, stats and synergies together, through one
 * static object.
 */
#include "battle/buffs/buff_manager.h"
#include "battle/session/game_manager.h"
#include "battle/session/statistics_manager.h"
#include "battle/stats/stat_manager.h"
#include "battle/synergies/synergy_manager.h"

const AtStart session{[] { Types::Add<BuffManager, GameManager, StatisticsManager, StatManager, SynergyManager>(); }};
