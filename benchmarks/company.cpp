// What friends and guilds ask of the service when it knows 20,000 players and 1,000 guilds: each line is one call,
// asked by another player each time, from the request to its answer. Aim: 10 ms at most.
#include "engine/assets/asset_root.h"
#include "engine/crypto/crypto.h"
#include "engine/device/application.h"
#include "engine/http/http.h"
#include "engine/json/json.h"
#include "engine/storage/database.h"
#include "engine/time/loop.h"
#include "rules/main_ui_helper.h"
#include "rules/save/server_data.h"
#include "rules/shared/account_reply.h"
#include "rules/shared/friends.h"
#include "session/local_service.h"

#include <benchmark/benchmark.h>
#include <unistd.h>

#include <thread>

namespace {

namespace fs = std::filesystem;
using Shared::FriendRule;

constexpr int kPlayers = 20'000, kGuilds = 1000;
constexpr int kWithGifts = 2000; // those who ask have friends of long standing

// Wraps round at both ends, so that neighbours exist for everybody: -1 gives player19999 and
// 20,003 gives player3. The number must not be below -kPlayers.
std::string Player(int number)
{
    return "player" + std::to_string((number + kPlayers) % kPlayers);
}
// Player 1007 belongs to guild7, like players 7 and 2007, which makes 20 members for each guild.
std::string GuildOf(int number)
{
    return "guild" + std::to_string(number % kGuilds);
}

// Each player has his neighbours by number as friends.
void StoreFriends(Database& database, DateTime now)
{
    // A count of whole days. The caller's time is nine hours ahead of UTC, so the day changes at
    // midnight of that clock.
    const int64_t today = now.Ticks() / TimeSpan::kDay;
    // Friendship is stored from both sides: player 3 gets a row for player 5 with j = 2, and
    // player 5 gets the one for player 3 when his own turn comes.
    for (int i = 0; i < kPlayers; ++i)
        for (int j = 1; j <= FriendRule::MaxFriends / 2; ++j)
            for (const std::string& other : {Player(i + j), Player(i - j)}) {
                database.Do("INSERT INTO friend (user, other, since) VALUES (?, ?, ?)", Player(i), other, now.Ticks());
                // One gift a day, going back from yesterday for the nearest five on either side.
                // For j above 5 everything moves on by a day, so their newest gift is from today,
                // and the players who ask find both cases among their friends.
                for (int day = 1; i < kWithGifts && day <= FriendRule::MaxHistory; ++day)
                    database.Do("INSERT INTO friend_gift (sender, receiver, day, time, dia, total) VALUES (?, ?, ?, ?, "
                                "9, 99)",
                                other, Player(i), today - day + (j > 5), now.AddDays(-day + (j > 5)).Ticks());
            }
    // The senders start a hundred numbers further on, so they are no friends yet as long as
    // MaxFriends / 2 stays below 100.
    for (int i = 0; i < kWithGifts; ++i)
        for (int j = 100; j < 100 + FriendRule::MaxIncomingRequests; ++j)
            database.Do("INSERT INTO friend_request (target, sender, time) VALUES (?, ?, ?)", Player(i), Player(i + j),
                        now.Ticks());
}

void StoreGuilds(Database& database, DateTime now)
{
    const std::string sunday = MainUiHelper::GetSundayNight(now).ToText("yyyy-MM-dd");
    // Replaces the row if the service that made the tables has already left one.
    database.Do("INSERT OR REPLACE INTO guild_week VALUES (1, ?)", sunday);
    // Numbered parameters are used twice: ?1 is id and name, ?3 is experience and dungeon score.
    // The score runs from 1 to 9999 and differs for each guild, as 37 and 9999 share no factor:
    // guild 1 has 38, guild 300 has 1102.
    for (int i = 0; i < kGuilds; ++i)
        database.Do(
            "INSERT INTO guild (id, name, master, country, places, exp, runes, dungeon) VALUES (?1, ?1, ?2, 21, "
            "50, ?3, 99999, ?3)",
            GuildOf(i), Player(i), i * 37 % 9999 + 1);
    // Player i below kGuilds lands in guild i, the one he was made master of above.
    for (int i = 0; i < kPlayers; ++i)
        database.Do("INSERT INTO guild_member (user, guild, joined, activity) VALUES (?, ?, ?, ?)", Player(i),
                    GuildOf(i), now.ToJsonText(), R"({"lan":23,"hero":101,"att":9,"lv":9,"mw":111,"sw":0,"sk":0})");
}

// One filled service for all the calls measured here. Filling it takes far more work than a call,
// so it is done once, and each benchmark goes on with the player after the last one asked.
class Town
{
public:
    // Built at the first call and destroyed at the end of the program, which stops the service and
    // removes its folder.
    static Town& Get()
    {
        static Town town;
        return town;
    }

    // By the next player.
    void Ask(const std::string& path, const std::string& body)
    {
        // Stays among the players who have gifts, requests and a key. The 200 calls of one
        // benchmark therefore come from 200 different players.
        const std::string id = Player(++last % kWithGifts);
        // The id itself is the key and the token: the constructor stored its Sha256 in both
        // columns.
        const HttpHeaders headers{{Shared::kAccessKey, id},
                                  {Shared::kAccountToken, id},
                                  {"UserId", id},
                                  {"Version", Application::kVersion},
                                  {"UpdateCount", std::to_string(updateCounts[id])}};
        HttpReply reply;
        // Copies the answer into the local reply. Both live until the loop below has seen the task
        // finish.
        const auto take = [](Task<HttpReply> from, HttpReply* to) -> Task<> { *to = co_await from; };
        const Task<> taken = take(Http::Post(service->Address() + path, headers, body), &reply);
        while (!taken.IsDone()) {
            std::this_thread::sleep_for(std::chrono::microseconds(50)); // the transfer needs the lock of posted calls
            Loop::Step();
        }
        // The two families of calls report refusal differently: an answer under /user/ must
        // contain a null error name, any other must not contain ERROR:.
        const bool isRefused = path.starts_with("/user/") ? reply.body.find(R"("Name":null)") == reply.body.npos
                                                          : reply.body.find("ERROR:") != reply.body.npos;
        if (reply.status != 200 || isRefused)
            throw std::runtime_error(path + ": " + reply.body);
        // Goes up by one if the answer carries a save, and is sent as UpdateCount with this
        // player's next request.
        updateCounts[id] += reply.body.find(R"("Data":"{)") != reply.body.npos;
    }

private:
    Town()
    {
        SetAssetRoot(GAME_ASSETS);
        {
            // Ends at the closing brace, so this service is gone before the tables are filled
            // directly.
            const LocalService empty(folder); // makes the tables
        }
        Database database(folder / "service.db");
        const DateTime now = DateTime(DateTime::UtcNow().AddHours(9).Ticks());
        ServerData save;
        save.InitializeNewAccount(now, "1.6.7");
        save.CostData.SetReward({.t = RewardType::Dia, .c = 1'000'000});
        constexpr int kFirstStage = 11;
        MapData::Map& won = save.MapData.l_maps.emplace_back();
        won.id = kFirstStage;
        won.w = 1;
        const std::string text = Json::Write(save);
        // One transaction for all rows; otherwise each insert would be a commit of its own. It
        // must be committed before the real service starts below.
        Database::Transaction transaction(database);
        for (int i = 0; i < kPlayers; ++i) {
            // Only those who ask need a key, so the hash is not worked out for the other 18,000.
            const std::string id = Player(i), key = i < kWithGifts ? Crypto::Sha256(id) : "";
            database.Do("INSERT INTO account (id, kind, identity, nickname, created, token, key) "
                        "VALUES (?1, 2, ?1, ?1, ?1, ?2, ?2)",
                        id, key);
            database.Do("INSERT INTO save (user, data) VALUES (?, ?)", id, text);
            // Presence is kept in UTC, so the nine hours added to now come off again.
            database.Do("INSERT INTO presence (user, time) VALUES (?, ?)", id, now.AddHours(-9).Ticks());
        }
        StoreFriends(database, now);
        StoreGuilds(database, now);
        transaction.Commit();
        service = std::make_unique<LocalService>(folder);
    }
    ~Town()
    {
        service.reset();
        fs::remove_all(folder);
    }

    const fs::path folder = fs::path("/var/tmp") / ("company-benchmark-" + std::to_string(getpid()));
    std::unique_ptr<LocalService> service;
    std::map<std::string, int64_t> updateCounts;
    int last = 0;
};

void Company(benchmark::State& state, const std::string& path, const std::string& body)
{
    // Fetched before the timed loop, so that the first benchmark does not count the filling.
    Town& town = Town::Get();
    for (auto _ : state)
        town.Ask(path, body);
}

struct Call
{
    const char* name;
    const char* path;
    const char* body;
};
// The start of the path decides which refusal check Ask applies. Names are searched in capitals
// although they are stored in small letters, so a hit needs a search that ignores case.
constexpr Call kCalls[] = {
    {"FriendHome", "/user/getfriendhome", "{}"},
    {"FriendRecommendations", "/user/getfriendrecommendations", "{}"},
    {"SearchFriend", "/user/searchfriend", R"({"nickname":"PLAYER9999"})"},
    {"ClaimAllGifts", "/user/claimallfriendgifts", "{}"},
    {"SendAllGifts", "/user/sendallfriendgifts", "{}"},
    {"Guild", "/account/guild", "{}"},
    {"GuildInfo", "/account/guild-info", R"({"name":"GUILD77"})"},
    {"GuildList", "/account/guild-list", "{}"},
    {"SearchGuilds", "/account/guild-search", R"({"name":"GUILD7"})"},
    {"GuildMembers", "/account/guild-members", R"({"inDate":"guild7"})"},
    {"GuildRank", "/account/guild-rank", R"({"board":"Guild_1","count":50})"},
    {"GuildOwnRank", "/account/guild-own-rank", R"({"board":"Guild_1"})"},
    {"GuildDungeonOwnRank", "/account/guild-own-rank", R"({"board":"GuildDungeon_1"})"},
    {"GuildContribution", "/account/function",
     R"({"name":"GetKeyNew","parameters":{"action":"ApplyGuildContribution"}})"},
    {"GuildActivity", "/account/function",
     R"({"name":"GetKeyNew","parameters":{"action":"UpdateGuildActivity","activity":"{\"hero\":101}"}})"},
    {"GuildDonate", "/user/guilddonate", R"({"cnt":1})"},
    {"GuildDailyCheck", "/user/dotimer", R"({"timerType":47})"},
};

// The initialiser runs before main and so registers the calls in time, as the BENCHMARK macro does
// elsewhere. The value itself is of no interest.
const bool registered = [] {
    for (const Call& call : kCalls)
        benchmark::RegisterBenchmark((std::string("Company/") + call.name).c_str(), Company, call.path, call.body)
            ->Iterations(200)
            ->Unit(benchmark::kMillisecond)
            ->UseRealTime();
    return true;
}();

} // namespace
