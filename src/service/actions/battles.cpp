// Battles: the ticket at their start, and the pay for their result, as far as reports.h believes it.
#include "engine/crypto/crypto.h"
#include "rules/charts/chart_manager.h"
#include "rules/guild/guild_rules.h"
#include "rules/maps/battle_pay.h"
#include "rules/maps/map_helper.h"
#include "rules/shop/shop_rules.h"
#include "rules/stats/loadout.h"
#include "service/account/newcomers.h"
#include "service/actions/action.h"
#include "service/actions/deeds.h"
#include "service/actions/reports.h"
#include "service/boards/boards.h"
#include "service/entries.h"
#include "service/guilds/guilds.h"

namespace {

const Schema schema{"battles", R"(
    CREATE TABLE IF NOT EXISTS last_battle (
        user TEXT PRIMARY KEY REFERENCES account (id) ON DELETE CASCADE,
        digest TEXT NOT NULL, -- of the last result that was paid
        answer TEXT NOT NULL
    ))"};

// ---- Start

// Takes what the map costs: tickets, and one of its limited visits.
void PayEntry(Player& player, const MapHelper::Data& map)
{
    if (map.mode().isForGuild)
        player.UseTimer(TimerType::GuildDungeon, GuildRules::MAX_PLAY_COUNT);
    if (map.Day > 0)
        player.UseTimer(TimerType::TimerType_Tarkov, map.Day);
    player.Charge(RewardType::Ticket, map.Ticket);
}

// Taken at the start, as the player's guild may change before the result. In a match everybody has the same gear.
float GetMoreGold(Player& player, MapType mode)
{
    if (ModeRules::Of(mode).isForTwo || !player.save.UserEquipped)
        return 0;
    Loadout loadout = Loadout::Equipped(*player.save.UserEquipped, mode);
    loadout.SetGuildStatues(Guilds::GetCollection(player.call.database, player.call.userId), mode);
    return loadout.GetMoreGold();
}

// `isPaid`: the game showed that the entry was paid before. Options and presets come when they were changed there.
void GameStart(Player& player, int mapId, bool isPaid, const std::optional<UserOption>& option,
               std::optional<UserEquipped> equipped)
{
    const MapHelper::Data* map = MapHelper::FindData(mapId);
    player.Require(player.MayFight(mapId), "GameStart.Map");
    if (equipped) {
        player.Require(!equipped->SanitizeForServerData(player.save), "GameStart.UserEquipped.unowned:");
        player.save.UserEquipped = std::move(equipped);
    }
    if (option) {
        player.save.UserOption = option;
        player.save.UserOption->Check();
    }
    Database& database = player.call.database;
    const std::string& user = player.call.userId;
    if (map->mode().isForGuild && Guilds::Of(database, user).empty())
        throw Refusal{Shared::OVErrors::NotGuildMember};
    if (!Entries::Has(database, user, map->id)) {
        player.CheckPrices(!isPaid);
        PayEntry(player, *map);
    }
    Entries::Keep(database, user, map->id);
    Boards::TakeLeague(player.call, player.save, MapHelper::GetRankType(mapId));
    player.save.GameStartTicks = player.now.Ticks();
    player.save.GameStartMapId = mapId;
    player.save.GameStartMoreGold = GetMoreGold(player, map->Type);
}
const Action gameStart{"gamestart", &GameStart, "mapId", "isPaid", "userOption", "userEquipped"};

// ---- Result

struct Paid
{
    std::vector<Reward> rewards;
    std::vector<ShopID> mapPackList; // packs to offer after this battle
    bool isModeGone = false;         // the battle isn't counted, and the rewards are the tickets for it
    RECORD(rewards, mapPackList, isModeGone);
};

// ---- Pay

void CountMissions(Player& player, const GameResult& result)
{
    for (const auto& [mission, count] : GetBelievableDeeds(result, static_cast<int>(GetMostSeconds(player)))) {
        player.Count(mission, count);
        if (mission == Act::KillMonster)
            player.save.CostData.KillMon(count, player.now);
    }
}

// A guild dungeon's record is what the player gathered for his guild: at most a point a second of its clock.
void PayGuildPoints(Player& player, int64_t gathered)
{
    constexpr int64_t kMostPoints = 1000;
    const int64_t most = std::min(GetMostSeconds(player), kMostPoints);
    player.Grant({.t = RewardType::GuildPoint, .c = std::clamp<int64_t>(gathered, 0, most)});
    player.Count(Act::PlayGuildDungeon);
}

// Packs for those who come back to a mode, and for stages won: one after a battle at most, and each is offered once.
std::vector<ShopID> OfferMapPack(ServerData& save, const GameResult& result)
{
    constexpr int kPlays[] = {1, 5, 15, 40}; // that bring the first, second … pack of a mode
    const MapHelper::Data& map = MapHelper::GetData(result.mapID);
    if (map.NotOpen)
        return {};
    int plays = 0;
    for (const MapData::Map& played : save.MapData.l_maps)
        if (const MapHelper::Data* data = MapHelper::FindData(played.id); data && data->Type == map.Type)
            plays += played.p;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Shop)) {
        const auto pack = static_cast<ShopID>(row.id);
        if (ShopRules::GetPackageType(pack) != ShopRules::PackageType::MapPack ||
            static_cast<MapType>(row.Int("Etc")) != map.Type || save.CostData.IsPackShown(pack))
            continue;
        const int step = row.Int("Etc2");
        const bool isReached = map.Type == MapType::Normal
                                   ? result.clear && map.Stage == step
                                   : step >= 1 && step <= std::ssize(kPlays) && plays >= kPlays[step - 1];
        if (isReached) {
            save.CostData.AddShownPack(pack);
            return {pack};
        }
    }
    return {};
}

void PayAndCount(Player& player, const GameResult& result)
{
    ServerData& save = player.save;
    const std::vector<Reward> pay =
        BattlePay::GetPay(result, {save.QuestData.p, MapHelper::GetMaxClearedNormalStageExp()});
    save.MapData.PlayMap(result);
    ++save.QuestData.p;
    ++(result.clear ? save.QuestData.w : save.QuestData.l);
    CountMissions(player, result);
    if (result.ads > 0)
        player.Count(Act::WatchAd);
    if (HeroData::Hero* hero = save.HeroData.GetHero(result.heroType))
        ++hero->p;
    if (result.revive)
        save.CostData.DoTimer(TimerType::Revive, player.now, 1);
    player.Grant(pay);
    if (MapHelper::GetData(result.mapID).mode().isForGuild)
        PayGuildPoints(player, result.record);
}

std::vector<ShopID> PayBattle(Player& player, const GameResult& told)
{
    const GameResult result = GetPlausible(player, told);
    if (HasBegun(player, result.mapID) && BattlePay::Counts(result)) {
        PayAndCount(player, result);
        Boards::TakePaid(player.call, player.save, MapHelper::GetRankType(result.mapID), result.record);
    }
    return OfferMapPack(player.save, result);
}

// An update has dropped what the map was made of, such as its waves: nobody can tell any more what the battle is worth.
void GiveTicketsBack(Player& player, int mapId)
{
    const ChartRow* map = ChartManager::GetChart(Chart::Chart_MapManager).Find(mapId);
    player.Require(map, "PlayMap.Map");
    player.Grant({.t = RewardType::Ticket, .c = map->Int("Ticket")});
}

void PlayMap(Player& player, const GameResult& told)
{
    ServerData& save = player.save;
    Database& database = player.call.database;
    const std::string digest = Crypto::Sha256(Json::Write(told));
    // The answer to this very result was lost on its way: the player gets it again, and nothing else.
    if (const auto last = database.Get<std::string>("SELECT answer FROM last_battle WHERE user = ? AND digest = ?",
                                                    player.call.userId, digest)) {
        player.result = *last;
        return;
    }
    player.Require(save.GameStartTicks != 0 && save.GameStartMapId == told.mapID, "PlayMap.NoStart");
    Paid paid;
    paid.isModeGone = !MapHelper::FindData(told.mapID);
    if (paid.isModeGone)
        GiveTicketsBack(player, told.mapID);
    else
        paid.mapPackList = PayBattle(player, told);
    paid.rewards = player.granted;
    Entries::Use(database, player.call.userId, told.mapID);
    save.GameStartTicks = 0;

    player.result = Json::Write(paid);
    database.Do("INSERT OR REPLACE INTO last_battle (user, digest, answer) VALUES (?, ?, ?)", player.call.userId,
                digest, player.result);
    Newcomers::Keep(database, player.call.userId);
}
const Action playMap{"playmap", &PlayMap, "result"};

} // namespace
