// What won stages give besides the pay of their battles.
#include "rules/charts/chart_manager.h"
#include "rules/maps/battle_pay.h"
#include "rules/maps/map_helper.h"
#include "rules/save/game_result.h"
#include "service/actions/action.h"

namespace {

// ---- Sweeps: the pay of a win without the battle

struct Sweep
{
    int parserID = 0; // a map
    RECORD(parserID);
};

void SweepStage(Player& player, const Sweep& body)
{
    const MapHelper::Data* map = MapHelper::FindData(body.parserID);
    const MapData::Map* record = player.save.MapData.GetMap(body.parserID);
    player.Require(map && map->Type == MapType::Normal && map->Sotang > 0 && record && record->w > 0);
    player.Charge(RewardType::Sotang, map->Sotang);
    player.Charge(RewardType::Ticket, map->Sotang2);

    GameResult win;
    win.mapID = map->id;
    win.wave = record->wv;
    player.Grant(BattlePay::GetPayOfWaves(win, 0));
    player.Grant({.t = RewardType::RandScroll, .c = 1}); // as every second battle brings two
}
const Action sweep{"sotang", &SweepStage};

// ---- Rooms of the normal stages

struct Stage
{
    int mapId = 0;
    RECORD(mapId);
};

void GetNormalMapReward(Player& player, const Stage& body)
{
    const MapHelper::Data* map = MapHelper::FindData(body.mapId);
    MapData::Map* record = player.save.MapData.GetMap(body.mapId);
    player.Require(map && map->Type == MapType::Normal && record);
    const ChartRow& row = ChartManager::GetChart(Chart::Chart_MapManager).Row(body.mapId);
    bool any = false;
    for (int step = 0; step < record->rc; ++step) {
        const std::string column = "Reward_" + std::to_string(step + 1);
        if (!row.HasKey(column) || !row.HasValue(column) || !record->ReceiveReward(step))
            continue;
        player.Grant(Reward::GetReward(row.Text(column)));
        any = true;
    }
    player.Require(any);
}
const Action getNormalMapReward{"getnormalmapreward", &GetNormalMapReward};

// ---- Levels of the strategy mode

struct Level
{
    int level = 0;
    RECORD(level);
};

void GetStrategyMapReward(Player& player, const Level& body)
{
    constexpr int64_t kGold = 500; // a level
    MapData::Map* record = player.save.MapData.GetMap(MapHelper::GetMapID(MapType::Strategy), body.level);
    player.Require(record && record->w > 0 && record->l_r.empty());
    record->l_r.push_back(0);
    player.Grant({.t = RewardType::Gold, .c = kGold * (record->level + 1)});
}
const Action getStrategyMapReward{"getstrategymapreward", &GetStrategyMapReward};

} // namespace
