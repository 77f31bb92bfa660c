#include "battle/battle.h"
#include "battle/buffs/buff_manager.h"
#include "battle/session/game_manager.h"
#include "battle/session/statistics_manager.h"
#include "battle/stats/stat_manager.h"
#include "battle/synergies/synergy_manager.h"

void RegisterSession()
{
    Types::Add<BuffManager>("BuffManager");
    Types::Add<GameManager>("GameManager");
    Types::Add<StatisticsManager>("StatisticsManager");
    Types::Add<StatManager>("StatManager");
    Types::Add<SynergyManager>("SynergyManager");
}
