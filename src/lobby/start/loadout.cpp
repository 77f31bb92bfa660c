#include "lobby/start/loadout.h"

#include "core/config/remote_config.h"
#include "core/local/local_saving.h"
#include "engine/device/log.h"
#include "engine/lists.h"
#include "rules/guild/guild_statue_helper.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/save/server_data.h"
#include "rules/stats/stat_type.h"
#include "rules/units/unit_helper.h"
#include "session/api/leaderboards.h"
#include "session/guild/guild_cache.h"

namespace {

using Preset = UserEquipped::Preset;

std::vector<KelmirData::Kelmir> EquippedParts(const Preset& preset)
{
    std::vector<KelmirData::Kelmir> parts;
    for (const std::vector<int64_t>* slots : {&preset.kelmirs, &preset.creatures, &preset.pipes})
        for (const int64_t id : *slots)
            if (const KelmirData::Kelmir* part = id < 0 ? nullptr : KelmirData::info().GetKelmir(id))
                parts.push_back(*part);
    return parts;
}

std::vector<OutGameData::Union> Unions(const Preset& preset)
{
    std::vector<OutGameData::Union> unions;
    for (const UnitType type : preset.GetUnionHeroes())
        if (const HeroData::Hero* hero = HeroData::info().GetHero(type); hero && hero->l >= HeroHelper::UNION_LV)
            unions.push_back({type, HeroHelper::GetUnionGrade(hero->l)});
    return unions;
}

std::vector<UnitData::Unit> OwnedMercenaries()
{
    std::vector<UnitData::Unit> units;
    for (const UnitData::Unit& unit : UnitData::info().units)
        if (UnitHelper::GetUnitSort(unit.t) == UnitSort::Unit)
            units.push_back(unit);
    return units;
}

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
    UserEquipped& equipped = LocalSaving::GetEquipped();
    const Preset preset = equipped.GetPreset();
    const UnitType hero = preset.heroType;
    const MapHelper::Data& map = MapHelper::GetData(mapId);

    OutGameData data = EmptyLoadout(mapId, level);
    if (const MapData::Map* played = MapData::info().GetMap(mapId, level))
        data._stagePlayCnt = played->w;
    if (const HeroData::Hero* owned = HeroData::info().GetHero(hero))
        data._hero = *owned;
    data.skinID = preset.GetSkinID(hero);
    for (const HeroData::Skin& skin : HeroData::info().l_s)
        data.allSkins.push_back(skin.id);
    data.SetUnits(OwnedMercenaries(), equipped.GetEquippedUnits(hero));
    for (const ItemData::Item* item : ItemHelper::GetEquippedItems(equipped))
        data.l_items.push_back(*item);
    data.l_sortLevels = ItemData::info().l_sortLevels;
    if (map.Type == MapType::Arena) {
        data.l_def = MapData::info().arena.l_def;
        data.l_atk = MapData::info().arena.l_atk;
    } else {
        data.l_kelmir = EquippedParts(preset);
        data.l_ab = HeroData::info().l_ab2;
        data.l_union = Unions(preset);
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

    std::vector<UnitData::Unit> units = OwnedMercenaries();
    std::vector<UnitType> towers;
    for (int place = static_cast<int>(PickPhase::Tower_1); place <= static_cast<int>(PickPhase::Tower_6); ++place) {
        const auto phase = static_cast<PickPhase>(place);
        const FusionPlayerInfo::Unit& tower = offers.GetTower(phase, picks.GetPick(phase));
        AddOnce(towers, tower.t);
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
        const auto own = API::GetMyRank(board, data->tier);
        const auto topTen = API::GetTop10MinScore(board, data->tier);
        for (const API::RankEntry& entry : co_await own) {
            const std::optional<RankData> record = Json::Parse<RankData>(entry.extraData);
            if (record && API::IsValidRankData(board, *record))
                data->_record = record->r;
            else
                Log::Warning("Invalid my rank ignored: {} record={} map={}", static_cast<int>(board),
                             record ? record->r : -1, record ? EnumName(record->t) : "");
        }
        data->_top10MinScore = co_await topTen;
    } catch (const std::exception& failure) {
        Log::Warning("The board of map {} can't be read: {}", data->mapId, failure.what());
    }
}

std::vector<OutGameData::Buff> GuildBuffs(MapType type)
{
    const GuildInfo* guild = GuildCache::Get();
    if (!guild || !guild->statueData)
        return {};
    const GuildStatueData& collection = *guild->statueData;
    const bool isDungeon = type == MapType::GuildDungeon;
    std::vector<OutGameData::Buff> buffs;
    const auto add = [&](const GuildCollectionItem& item) {
        const StatType stat = GuildStatueHelper::GetBuff(item.t).first;
        const bool isOfDungeon = stat >= StatType::Guild_Hero_Atk_Per_Up && stat <= StatType::Guild_Point_Per;
        if (item.l > 0 && stat != StatType{} && (isOfDungeon ? isDungeon : !isDungeon && type != MapType::Multi))
            buffs.push_back({stat, GuildStatueHelper::GetBuffValue(item.t, item.l)});
    };
    for (const GuildCollectionItem& statue : collection.s) // only the one on display
        if (statue.t == collection.es)
            add(statue);
    for (const std::vector<GuildCollectionItem>* list : {&collection.p, &collection.a})
        for (const GuildCollectionItem& item : *list)
            add(item);
    return buffs;
}
