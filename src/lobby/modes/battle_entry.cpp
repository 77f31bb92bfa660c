/*
 * Holds the checks and choices that the ways into a battle share. Start goes on only if HasTickets
 * passes, then hands map and level to the loading scene and changes to it. The stage functions
 * compare the player's records with the map tables to find where he should go next, and ShowLock
 * turns the same tables into a lock and its text. No state is kept here, so each answer is worked
 * out anew.
 */
#include "lobby/modes/battle_entry.h"

#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "core/scenes/scene_manager.h"
#include "core/shop/shop_helper.h"
#include "lobby/boards/popup_ranking.h"
#include "lobby/shop/popup_item_list.h"
#include "lobby/start/loading_scene.h"
#include "rules/maps/map_locks.h"
#include "rules/save/server_data.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/api/battle_actions.h"

#include <algorithm>

int BattleEntry::GetTicket(int mapId)
{
    return API::HasPaid(mapId) ? 0 : MapHelper::GetData(mapId).Ticket;
}

bool BattleEntry::HasTickets(int mapId)
{
    const MapHelper::Data* map = MapHelper::FindData(mapId);
    if (!map || map->NotOpen) {
        Toast(map ? "Str_ModeClosed" : "Warning_Fix"); // newer tables have withdrawn it
        return false;
    }
    // A battle that is already paid for costs 0 here, so it passes with no tickets left.
    const bool hasThem = CostData::info().GetTicket(ServerClock::Now()) >= GetTicket(mapId);
    if (!hasThem)
        ShopHelper::NoCost({.t = RewardType::Ticket});
    return hasThem;
}

void BattleEntry::Start(int mapId, int level)
{
    if (!HasTickets(mapId))
        return;
    // Comes first, because the change of scene below carries neither map nor level.
    LoadingScene::SetMapId(mapId, level);
    SceneManager::ChangeScene_Sync(eSceneType::Loading);
}

int BattleEntry::NewestStageMap()
{
    const MapData::Map* highest = nullptr;
    for (const MapData::Map& played : MapData::info().l_maps) {
        const MapHelper::Data* map = MapHelper::FindData(played.id);
        if (map && map->Type == MapType::Normal && (!highest || played.id > highest->id))
            highest = &played;
    }
    if (!highest)
        return MapHelper::GetMapID(MapType::Normal);
    const auto find = [](int mapId) {
        const MapHelper::Data* map = MapHelper::FindData(mapId);
        return map && map->Type == MapType::Normal ? map : nullptr;
    };
    // If 12 is the highest played and won, 13 is tried; if 13 is no normal map, or 12 isn't won,
    // 12 stays. The second `find` can't give null, since the loop above took only ids of normal
    // maps.
    const MapHelper::Data* next = highest->w > 0 ? find(highest->id + 1) : nullptr;
    const MapHelper::Data* newest = next ? next : find(highest->id);
    // Ends at an open stage or where the id before is no normal map, so the result can still be a
    // closed stage.
    while (newest->NotOpen && find(newest->id - 1)) // stages can be closed for a while
        newest = find(newest->id - 1);
    return newest->id;
}

int BattleEntry::DefaultStageMap()
{
    // Whoever replays the stage just before the newest wants to go on; one who went further back is there on purpose.
    constexpr int kFurtherBack = 2;
    const int newest = NewestStageMap();
    MapData& progress = MapData::info();
    const MapData::Map* record = progress.GetMap(newest);
    // Without a record the newest stage is unplayed and the one before counts as highest. With
    // newest 20 unplayed, highest is 19: a last stage of 17 is kept, while 18 leads to 20.
    const int highest = record ? newest : newest - 1;
    const MapHelper::Data* last = MapHelper::FindData(progress.p_s);
    const bool isThere = last && last->Type == MapType::Normal && !last->NotOpen;
    return isThere && last->id <= highest - kFurtherBack ? last->id : newest;
}

bool BattleEntry::IsWon(int mapId)
{
    const MapData::Map* record = MapData::info().GetMap(mapId);
    return record && record->w > 0;
}

int BattleEntry::NextTutorialMap()
{
    if (MapData::info().IsStageClear(MapType::Normal, 1)) // who has won a stage needs no lessons
        return 0;
    const std::vector<int> maps = MapHelper::GetTutorialMapIds();
    // The order of the list decides. A map without a record counts as not won.
    const auto next = std::ranges::find_if_not(maps, IsWon);
    return next == maps.end() ? 0 : *next;
}

bool BattleEntry::ShowLock(MapType mode, Object& lock, Label& tLock)
{
    const MapHelper::Data* map = MapHelper::FindData(MapHelper::GetMapID(mode));
    // `isClosed` stands first in the `||`, so `*map` is read only when there is a map.
    const bool isClosed = !map || map->NotOpen, isLocked = isClosed || !MapLocks::IsOpen(*map, MapData::info());
    lock.SetActive(isLocked);
    tLock.text = isClosed ? Lan::Get("Str_ModeClosed")
                          : Format(Lan::Get("Str_Unlock_Stage_Condition"), MapLocks::GetOpeningStage(mode));
    return isLocked;
}

void BattleEntry::ShowRank(RankType board)
{
    PopUpManager::ShowPopUp<Popup_Ranking>()->ShowRank(board);
}

void BattleEntry::ShowItems(int mapId)
{
    PopUpManager::ShowPopUp<Popup_ItemList>()->ShowItemList(MapHelper::GetData(mapId).Acquisition);
}
