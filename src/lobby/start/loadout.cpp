/*
 * Builds the data with which a battle starts. Both versions of MakeLoadout begin with
 * EmptyLoadout, which fills in the map, the tier and a few values from the save and the
 * configuration; one then adds the equipped preset, the other the picks of a match. ReadBoard
 * completes such data with the player's record and the top-ten score, and relies on the map and
 * tier set before.
 */
#include "lobby/start/loadout.h"

#include "core/config/remote_config.h"
#include "core/local/local_saving.h"
#include "engine/device/log.h"
#include "engine/lists.h"
#include "rules/maps/map_helper.h"
#include "rules/save/server_data.h"
#include "session/api/leaderboards.h"

namespace {

OutGameData EmptyLoadout(int mapId, int level)
{
    OutGameData data;
    data.mapId = mapId;
    data.level = level;
    data.tier = QuestData::info().GetTier(MapHelper::GetRankType(mapId));
    data.ReviveNew = RemoteConfig::ReviveNew();
    data._appleOwned = CostData::info().GetReward(RewardType::Apple);
    return data;
}

} // namespace

OutGameData MakeLoadout(int mapId, int level)
{
    OutGameData data = EmptyLoadout(mapId, level);
    // Assigns only the Loadout part of the object. The map, tier and other values from
    // EmptyLoadout stay, and an assignment to the whole object would wipe them out.
    static_cast<Loadout&>(data) = Loadout::Equipped(LocalSaving::GetEquipped(), data.mapType());
    if (const MapData::Map* played = MapData::info().GetMap(mapId, level))
        data._stagePlayCnt = played->w;
    if (data.mode().isDuel) {
        data.l_def = MapData::info().arena.l_def;
        data.l_atk = MapData::info().arena.l_atk;
    }
    return data;
}

ItemData::Item PickedWeapon(ItemType type)
{
    return {0, type, ItemGrade::Normal, 1, 0, {}};
}

OutGameData MakeLoadout(int mapId, const FusionPlayerInfo& offers, const PickInfo& picks)
{
    OutGameData data = EmptyLoadout(mapId, 0);
    const FusionPlayerInfo::Hero& hero = offers.h.at(picks.GetPick(PickPhase::Hero));
    data._hero = {hero.t, hero.l, 0, 0};
    data.skinID = hero.s;
    data.l_items = {PickedWeapon(offers.i.at(picks.GetPick(PickPhase::Item_1))),
                    PickedWeapon(offers.i2.at(picks.GetPick(PickPhase::Item_2)))};

    std::vector<UnitData::Unit> units = Loadout::OwnedMercenaries();
    std::vector<UnitType> towers;
    // Counts through the phases as numbers, so Tower_1 to Tower_6 must stay consecutive in
    // PickPhase.
    for (int place = static_cast<int>(PickPhase::Tower_1); place <= static_cast<int>(PickPhase::Tower_6); ++place) {
        const auto phase = static_cast<PickPhase>(place);
        const FusionPlayerInfo::Unit& tower = offers.GetTower(phase, picks.GetPick(phase));
        // The same type picked in two phases enters the towers once, but both offers still count
        // for the comparison below.
        AddOnce(towers, tower.t);
        // Points into units, which may move when it grows. That is harmless here, because
        // push_back runs only when nothing was found.
        auto* known = FindEntry(units, tower.t, &UnitData::Unit::t);
        if (!known) // offers are filled up with units that he doesn't own
            units.push_back({tower.t, tower.l, 1});
        else
            known->l = std::max(known->l, tower.l);
    }
    data.SetUnits(std::move(units), std::move(towers));
    return data;
}

Task<> ReadBoard(OutGameData* data)
{
    const RankType board = MapHelper::GetRankType(data->mapId);
    if (board == RankType{})
        co_return;
    try {
        // Both requests are under way before the first wait, so the second doesn't have to wait
        // for the answer to the first.
        const auto own = API::GetMyRank(board, data->tier);
        const auto topTen = API::GetTop10MinScore(board, data->tier);
        for (const API::RankEntry& entry : co_await own) {
            const std::optional<RankData> record = Json::Parse<RankData>(entry.extraData);
            // An entry that can't be parsed or doesn't fit the board is logged, with -1 if it was
            // unreadable, and leaves _record as it is. Of several valid entries the last one
            // counts.
            if (record && API::IsValidRankData(board, *record))
                data->_record = record->r;
            else
                Log::Warning("Invalid my rank ignored: {} record={} map={}", static_cast<int>(board),
                             record ? record->r : -1, record ? EnumName(record->t) : "");
        }
        data->_top10MinScore = co_await topTen;
    } catch (const std::exception& failure) {
        // What was read before the failure stays: _record can be set although the top-ten score is
        // missing.
        Log::Warning("The board of map {} can't be read: {}", data->mapId, failure.what());
    }
}
