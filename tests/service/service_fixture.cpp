/*
 * Runs a service in a folder of its own and speaks to it over HTTP as a game does. NewPlayer signs
 * in a guest, fetches his key and loads his save. After that Act sends a request with the player's
 * update count and takes the new count and save from the answer, while Send leaves the player as
 * he was, so refusals and repeats can be looked at. Change edits the save held by the player and
 * writes it whole into the database, so it has to be current, or what the service stored since
 * would be undone.
 */
#include "service/service_fixture.h"

#include "engine/assets/asset_root.h"
#include "engine/lists.h"
#include "paths.h"
#include "rules/maps/map_locks.h"

ServiceTest::ServiceTest()
{
    SetAssetRoot(GAME_ASSETS);
}

ServiceTest::~ServiceTest()
{
    // The service has to end before the folder with its database is removed.
    service.reset();
    std::filesystem::remove_all(folder);
    Loop::Reset();
}

HttpReply ServiceTest::Post(const std::string& path, HttpHeaders headers, const std::string& body)
{
    HttpReply reply;
    // The task and the target are parameters, so the coroutine keeps them itself and doesn't
    // depend on the lambda. A failed connection fails the test and leaves the reply empty.
    const auto take = [](Task<HttpReply> from, HttpReply* to) -> Task<> {
        try {
            *to = co_await from;
        } catch (const std::exception& failure) {
            ADD_FAILURE() << failure.what();
        }
    };
    const Task<> task = take(Http::Post(service->Address() + path, std::move(headers), body), &reply);
    // Nobody else drives the loop, so it is stepped here until the answer has come.
    while (!task.IsDone())
        Loop::Step();
    return reply;
}

JsonValue ServiceTest::Account(const Player& player, const std::string& call, const std::string& body)
{
    JsonValue reply;
    Json::Read(Post("/account/" + call, {{"AccountToken", player.token}}, body).body, reply);
    return reply;
}

std::string ServiceTest::Function(const Player& player, const std::string& name, const std::string& parameters)
{
    const std::string body = R"({"name":")" + name + R"(","parameters":)" + parameters + "}";
    return std::string(Account(player, "function", body)["json"]["result"].Text());
}

std::string ServiceTest::Bridge(const Player& player, const std::string& action)
{
    return Function(player, "GetKeyNew", R"({"action":")" + action + R"("})");
}

ServiceTest::Player ServiceTest::NewPlayer()
{
    Player player;
    // The order matters: the token is needed to ask for the id and the key, and these for the
    // first refresh, which brings the save.
    player.token = Account(player, "guest")["json"]["token"].Text();
    player.id = Account(player, "user")["json"]["row"]["gamerId"].Text();
    GetKey(player);
    Refresh(player);
    return player;
}

HttpHeaders ServiceTest::HeadersOf(const Player& player, const std::string& version)
{
    return {{"Token", player.key}, {"UserId", player.id}, {"Version", version}, {"UpdateCount", player.updateCount}};
}

HttpReply ServiceTest::PostAs(const Player& player, const std::string& path, const std::string& body)
{
    return Post(path, HeadersOf(player), body);
}

ServiceTest::Answer ServiceTest::Send(Player& player, const std::string& path, const std::string& body)
{
    const HttpReply reply = PostAs(player, "/user/" + path, body);
    Answer answer{.status = reply.status, .error = "None", .detail = {}, .result = {}};
    Shared::RemoteResponse<Shared::GameActionResult> read;
    // A reply that isn't 200 or can't be read becomes something like "HTTP 409", so it is never
    // taken for "None".
    if (reply.status != 200 || Json::Read(reply.body, read) != JsonRead::Done)
        return answer.error = "HTTP " + std::to_string(reply.status), answer;
    answer.error = read.Code.ToString();
    answer.detail = read.Message.Text();
    if (read.Result)
        answer.result = *read.Result;
    return answer;
}

void ServiceTest::Take(Player& player, const Answer& answer)
{
    // A failed assertion leaves just this function, with the player unchanged, and the test goes
    // on.
    ASSERT_EQ(answer.error, "None") << answer.detail;
    player.updateCount = std::to_string(answer.result.UpdateCount);
    ASSERT_EQ(Json::Read(answer.result.Data, player.save), JsonRead::Done);
}

void ServiceTest::Act(Player& player, const std::string& path, const std::string& body)
{
    Take(player, Send(player, path, body));
}

void ServiceTest::Unlock(Player& player, int map)
{
    const MapHelper::Data& data = MapHelper::GetData(map);
    // A normal stage needs the one before it, so map 12, the second stage, needs stage 1. The
    // first needs 0, that is nothing.
    const int stage = data.Type == MapType::Normal ? data.Stage - 1 : MapLocks::GetOpeningStage(data.Type);
    if (stage > 0)
        Change(player, [stage](ServerData& save) {
            FindOrAdd(save.MapData.l_maps, MapHelper::GetMapID(MapType::Normal, stage), &MapData::Map::id).w = 1;
        });
}

void ServiceTest::Begin(Player& player, int map, double minutes)
{
    Unlock(player, map);
    Act(player, "gamestart", Start(map));
    if (MapHelper::GetData(map).mode().isForTwo) // the partner is there
        Database(folder / "service.db").Do("DELETE FROM match_entry WHERE user = ?", player.id);
    // The start is moved back instead of waiting. Negative minutes put it into the future.
    Change(player,
           [minutes](ServerData& save) { save.GameStartTicks -= static_cast<int64_t>(minutes * TimeSpan::kMinute); });
}

void ServiceTest::EndArenaBattle()
{
    Database(folder / "service.db").Execute("UPDATE arena_battle SET begun = 0");
}

// The battle's name tells a repeat from a new result: the same one brings the earlier answer
// again.
std::string ServiceTest::Won(int map, const std::string& battle)
{
    GameResult result;
    result.clear = true;
    result.mapID = map;
    result.wave = 20;
    result.battleId = battle;
    return R"({"result":)" + Json::Write(result) + "}";
}

// The edit is made on the player's own copy first, so the test and the database agree afterwards.
void ServiceTest::Change(Player& player, const std::function<void(ServerData&)>& edit)
{
    edit(player.save);
    Database(folder / "service.db").Do("UPDATE save SET data = ? WHERE user = ?", Json::Write(player.save), player.id);
}
