// What won stages give besides the pay of their battles.
#include "rules/charts/chart_manager.h"
#include "rules/maps/battle_pay.h"
#include "rules/maps/map_helper.h"
#include "rules/save/game_result.h"
#include "service/actions/action.h"

namespace {

// ---- Sweeps: the pay of a win without the battle

void SweepStage(Player& player, int mapId)
{
    const MapHelper::Data* map = MapHelper::FindData(mapId);
    const MapData::Map* record = player.save.MapData.GetMap(mapId);
    // Needs a record of this map in the save, and a sweep price above zero: a map whose `Sotang`
    // is 0 can't be swept at all.
    player.Require(map && !map->NotOpen && map->Type == MapType::Normal && map->Sotang > 0 && record && record->w > 0);
    player.Charge(RewardType::Sotang, map->Sotang);
    player.Charge(RewardType::Ticket, map->Sotang2);

    // Builds the result of a battle that did not take place, so that the pay comes from the same
    // calculation. Just the map and the wave of the player's record are filled in; the other
    // fields keep their defaults.
    GameResult win;
    win.mapID = map->id;
    win.wave = record->wv;
    player.Grant(BattlePay::GetPayOfWaves(win, 0));
    player.Grant({.t = RewardType::RandScroll, .c = 1}); // as every second battle brings two
}
const Action sweep{"sotang", &SweepStage, "parserID"};

// ---- Rooms of the normal stages

void GetNormalMapReward(Player& player, int mapId)
{
    const MapHelper::Data* map = MapHelper::FindData(mapId);
    MapData::Map* record = player.save.MapData.GetMap(mapId);
    player.Require(map && map->Type == MapType::Normal && record);
    const ChartRow& row = ChartManager::GetChart(Chart::Chart_MapManager).Row(mapId);
    bool any = false;
    for (int step = 0; step < record->rc; ++step) {
        const std::string column = "Reward_" + std::to_string(step + 1);
        // Steps count from 0 and columns from 1: step 0 reads Reward_1. ReceiveReward has to stay
        // last in the condition, so that it isn't called for a step without a gift in the chart.
        if (!row.HasKey(column) || !row.HasValue(column) || !record->ReceiveReward(step))
            continue;
        player.Grant(Reward::GetReward(row.Text(column)));
        any = true;
    }
    // When no step had anything to give, the call is refused instead of answered with nothing.
    player.Require(any);
}
const Action getNormalMapReward{"getnormalmapreward", &GetNormalMapReward, "mapId"};

// ---- Levels of the strategy mode

void GetStrategyMapReward(Player& player, int level)
{
    constexpr int64_t kGold = 500; // a level
    MapData::Map* record = player.save.MapData.GetMap(MapHelper::GetMapID(MapType::Strategy), level);
    // `l_r` serves as the mark of a claim here: it must be empty, and the entry pushed below makes
    // a second claim fail.
    player.Require(record && record->w > 0 && record->l_r.empty());
    record->l_r.push_back(0);
    // The record's level counts from 0: level 0 pays 500 gold, level 4 pays 2500.
    player.Grant({.t = RewardType::Gold, .c = kGold * (record->level + 1)});
}
const Action getStrategyMapReward{"getstrategymapreward", &GetStrategyMapReward, "level"};

} // namespace
