// Battles: the ticket at their start, and the pay for their result. The client fights alone and reports; what it
// reports counts only as far as the tables and the time that has passed allow it.
#include "engine/crypto/crypto.h"
#include "rules/charts/chart_manager.h"
#include "rules/guild/guild_rules.h"
#include "rules/maps/battle_pay.h"
#include "rules/maps/map_helper.h"
#include "rules/maps/map_locks.h"
#include "rules/maps/rank_record.h"
#include "rules/save/game_result.h"
#include "rules/shop/shop_rules.h"
#include "rules/stats/loadout.h"
#include "service/account/newcomers.h"
#include "service/actions/action.h"
#include "service/actions/deeds.h"
#include "service/actions/finds.h"
#include "service/boards/boards.h"
#include "service/entries.h"
#include "service/guilds/guilds.h"
#include "service/settings.h"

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

constexpr int kFastestClock = 2; // the player may let a battle run at this speed

// A stage on one field.
bool IsPlainStage(const MapHelper::Data& map)
{
    return map.Type == MapType::Normal && map.Kelmir == Chart::None;
}

// The longest a battle can last. Timed modes end by themselves, a stage with its table of waves. Of hundreds of others,
// by strong teams and weak ones, none took 300 seconds on the way to a boss, 1,100 in a longer run or 5,500 in a siege.
int64_t GetLongest(const MapHelper::Data& map)
{
    constexpr int kLate = 30, kToBoss = 600, kRun = 1500, kSiege = 7200;
    using enum ModeRules::Rooms;
    const ModeRules& mode = map.mode();
    if (mode.IsTimed())
        return BattlePay::kTimedField + kLate;
    if (mode.record == ModeRules::Record::Seconds)
        return kSiege;
    if (!IsPlainStage(map))
        return mode.rooms == AsDrawn || mode.rooms == Ranked ? kToBoss : kRun;
    int lastBoss = 0;
    for (const ChartRow& row : ChartManager::GetChart(*FindChart(map.Parser)))
        lastBoss = std::max(lastBoss, row.Int("Time"));
    return lastBoss + map.BossTimer + kLate;
}

// How long the battle can have lasted by its own clock, which may run faster. The player is believed when the service's
// clock was set back meanwhile, and developers are, as they can call waves early.
int64_t GetMostSeconds(const Player& player)
{
    const int64_t longest = GetLongest(MapHelper::GetData(player.save.GameStartMapId));
    const double passed = (player.now - DateTime(player.save.GameStartTicks)).TotalSeconds();
    return passed < 0 || Settings::isDeveloper
               ? longest
               : static_cast<int64_t>(std::min<double>(kFastestClock * passed, static_cast<double>(longest)));
}

// The next room opens with the death of a boss, which comes half a minute after the hero.
int GetMostRooms(int64_t seconds, int players)
{
    constexpr int64_t kRooms = 36, kFastest = 30;
    return static_cast<int>(std::min(kRooms, 1 + players * seconds / kFastest));
}

int64_t GetHighestRecord(const MapHelper::Data& map, const GameResult& result, int64_t seconds)
{
    // Only the battle knows the damage. Of more than a hundred of the strongest teams that the tables allow, none has
    // dealt a tenth of this a second, nor more than a scratch before the boss was there.
    constexpr int64_t kGhost = 20'000'000'000, kGhostComes = 12;
    constexpr int64_t kJelly = 10'000'000, kJellyComes = 40; // in points of 10,000
    constexpr int64_t kMostPoints = 1'000'000'000;           // in modes without a board
    using enum ModeRules::Record;
    switch (map.mode().record) {
    case Stage:
        return RankRecord::Normal_ToRecord(map.Stage, result.wave, 0);
    case RoomAndSeconds:
        return RankRecord::Infinity_ToRecord(GetMostRooms(seconds, 1), result.time);
    case Rooms:
        return GetMostRooms(seconds, 2);
    case Seconds:
        return result.time;
    case Kills:
        return kMostBossesASecond * seconds;
    case Points:
        return kJelly * std::max<int64_t>(seconds - kJellyComes, 0);
    case Damage:
        return kGhost * std::max<int64_t>(seconds - kGhostComes, 0);
    case None:
    case GuildPoints:
        break;
    }
    return kMostPoints;
}

// The last wave that can have come by then, or 0 in a mode without waves. In runs through rooms the next room opens as
// soon as the last monster has fallen, so a strong team is far ahead of the table's times.
int GetWave(const MapHelper::Data& map, int64_t seconds)
{
    constexpr int64_t kPhase = 5, kPhases = 5; // of the strategy mode, whose levels have no tables
    if (map.mode().isPhased)
        return static_cast<int>(std::min(seconds / kPhase, kPhases));
    if (map.Kelmir != Chart::None)
        seconds *= 2;
    int wave = 0;
    if (MapHelper::GetLastWave(map) > 0)
        for (const ChartRow& row : ChartManager::GetChart(*FindChart(map.Parser)))
            if (row.Int("Time") <= seconds)
                wave = std::max(wave, row.Int("Wave"));
    return wave;
}

// Runs through rooms end before the last wave of their tables; a stage ends in it, or one earlier by a wrong clock.
bool CanBeWon(const MapHelper::Data& map, int64_t seconds)
{
    constexpr int kShortest = 15, kShortestTimed = BattlePay::kTimedField * 3 / 4;
    const int last = MapHelper::GetLastWave(map);
    return seconds >= (map.mode().IsTimed() ? kShortestTimed : kShortest) &&
           GetWave(map, seconds) >= (IsPlainStage(map) ? last - 1 : (last + 1) / 2);
}

// What the report says, as far as the tables and the time that has passed allow it.
GameResult GetPlausible(Player& player, GameResult result)
{
    const MapHelper::Data& map = MapHelper::GetData(result.mapID);
    player.Require(result.wave >= 0 && result.room >= 0 && result.time >= 0, "PlayMap.Range");
    player.Require(!map.mode().isDuel, "PlayMap.Arena"); // its fights cost nothing, and only change its score
    player.Require(result.level < map.mode().levels && MapLocks::IsLevelOpen(map.id, result.level, player.save.MapData),
                   "PlayMap.Level");
    // Cut rather than refused: the clock may have been corrected during the battle.
    const int64_t seconds = GetMostSeconds(player);
    result.time = static_cast<int>(std::min<int64_t>(result.time, seconds));
    result.clear &= CanBeWon(map, seconds);
    constexpr int kRoomWaves = 3;
    result.wave = std::min(result.wave, GetWave(map, seconds));
    result.room = IsPlainStage(map) ? MapHelper::GetGiftsOfWaves(map, result.wave)
                                    : std::min(result.room, 1 + result.wave / kRoomWaves);
    result.record = std::clamp<int64_t>(result.record, 0, GetHighestRecord(map, result, seconds));
    result.mapEtc = 0; // no mode uses it
    result.ads = std::clamp(result.ads, 0, 1);
    if (!player.save.HeroData.GetHero(result.heroType)) // the player doesn't own it
        result.heroType = UnitType::None;
    result.moreGold = player.save.GameStartMoreGold;
    result.ReadOlder();
    result.found = GetBelievable(result, static_cast<int>(seconds));
    return result;
}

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

// A match has begun when both players were there, which used up their entries. Waiting for a partner is no battle.
bool HasBegun(const Player& player, int mapId)
{
    return !MapHelper::GetData(mapId).mode().isForTwo || !Entries::Has(player.call.database, player.call.userId, mapId);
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
