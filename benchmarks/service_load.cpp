// A hundred players at once, beside many others who are only stored: their actions, and the looks at boards, opponents
// and mail that a lobby takes. First they ask without a pause, which gives the requests a second, then twice a second
// each, which gives how long an answer takes. Aim: half of them within 20 ms, however many accounts there are.
#include "engine/assets/asset_root.h"
#include "engine/crypto/crypto.h"
#include "engine/device/application.h"
#include "engine/http/http.h"
#include "engine/json/json.h"
#include "engine/storage/database.h"
#include "engine/time/loop.h"
#include "rules/main_ui_helper.h"
#include "rules/quests/quest_types.h"
#include "rules/save/server_data.h"
#include "rules/shared/account_reply.h"
#include "session/local_service.h"

#include <benchmark/benchmark.h>
#include <unistd.h>

#include <algorithm>
#include <thread>

namespace {

namespace fs = std::filesystem;

constexpr int kClients = 100;
constexpr size_t kRequests = 30; // of each

// Stores the accounts behind the service's back; the first hundred have the key of their number.
void Store(Database& database, int accounts)
{
    ServerData save;
    save.InitializeNewAccount(DateTime::UtcNow(), "1.6.7");
    const std::string text = Json::Write(save);
    const std::string season = MainUiHelper::GetSundayNight(DateTime::UtcNow().AddHours(9)).ToText("yyyy-MM-dd");
    const std::string now = DateTime::UtcNow().AddHours(9).ToJsonText();
    // One transaction for everything: with five rows an account, 50,000 accounts make 250,000
    // inserts that would otherwise each be committed alone.
    Database::Transaction transaction(database);
    for (int i = 0; i < accounts; ++i) {
        // The clients send their plain id as key and token, so its Sha256 is stored. These names
        // must match those ServiceLoad gives its clients.
        const std::string id = "player" + std::to_string(i), key = i < kClients ? Crypto::Sha256(id) : "";
        database.Do("INSERT INTO account (id, kind, identity, nickname, created, token, key) "
                    "VALUES (?, 1, ?, ?, ?, ?, ?)",
                    id, id, id, now, key, key);
        database.Do("INSERT INTO save (user, data) VALUES (?, ?)", id, text);
        // Scores go from 0 to 199 and repeat, so many players are level: five on each score with
        // 1,000 accounts, 250 with 50,000.
        database.Do("INSERT INTO opponent (user, score, date) VALUES (?, ?, ?)", id, i % 200, now);
        for (const RankType ranking : {RankType::Rank_Arena, RankType::Rank_Infinity})
            database.Do("INSERT INTO board (ranking, user, tier, season, score) VALUES (?, ?, 7, ?, ?)", ranking, id,
                        season, i % 200);
    }
    transaction.Commit();
}

struct Look
{
    const char* path;
    const char* body;
};
// Two of the six are actions that change the save, with different values so that each one changes
// something. In 30 requests a client goes through the table five times and so makes ten changes.
constexpr Look kLooks[] = {
    {"/user/changecountry", R"({"lan":10})"},        {"/account/posts", R"({"kind":2})"},
    {"/user/changecountry", R"({"lan":11})"},        {"/score/users", R"({"minScore":0,"maxScore":1000})"},
    {"/account/find", R"({"nickname":"PLAYER77"})"}, {"/account/board-own", R"({"board":"Rank_Infinity_7"})"},
};

// Outlives a single PlayAll, because the second round must go on with the count that the first has
// reached.
struct Client
{
    std::string id;
    int64_t updateCount = 0;
};

// The address is a copy, as the coroutine runs on after the call. The client and the list are only
// pointed to and must stay in place until the task is done.
Task<> Play(std::string address, Client* client, float pause, std::vector<double>* milliseconds)
{
    const auto& id = client->id;
    // Serves twice: it spreads the start over one pause and picks the first look. An offset of 50
    // waits 0.26 s at a pause of 0.5 s and begins with the third look; without a pause nobody
    // waits.
    const size_t offset = std::hash<std::string>()(id) % 97; // so that they don't ask in step
    co_await Delay(pause * static_cast<float>(offset) / 97, Clock::Real);
    for (size_t i = 0; i < kRequests; ++i) {
        const Look& look = kLooks[(i + offset) % std::size(kLooks)];
        const HttpHeaders headers{{Shared::kAccessKey, id},
                                  {Shared::kAccountToken, id},
                                  {"UserId", id},
                                  {"Version", Application::kVersion},
                                  {"UpdateCount", std::to_string(client->updateCount)}};
        const std::string url = address + look.path, body = look.body;
        // Taken after the headers and texts are made. The time runs until this coroutine goes on,
        // so it includes the wait for the next step of the loop.
        const auto start = std::chrono::steady_clock::now();
        const HttpReply reply = co_await Http::Post(url, headers, body);
        const std::chrono::duration<double, std::milli> took = std::chrono::steady_clock::now() - start;
        milliseconds->push_back(took.count());
        // Throwing ends this player's round, and the requests he no longer reaches are missing
        // from the number PlayAll checks.
        if (reply.status != 200 || reply.body.find("Mismatch") != reply.body.npos)
            throw std::runtime_error(look.path + (": " + reply.body));
        // Compared as text, since two plain pointers would compare addresses. Only this action
        // raises the count the service expects next.
        client->updateCount += std::string_view(look.path) == "/user/changecountry";
        // Counted from the answer, so the real rate is a little under two a second: with answers
        // of 20 ms, one request every 520 ms.
        co_await Delay(pause, Clock::Real);
    }
}

// How long each answer took.
std::vector<double> PlayAll(const std::string& address, std::vector<Client>& clients, float pause)
{
    std::vector<double> milliseconds;
    std::vector<Task<>> playing;
    for (Client& client : clients)
        playing.push_back(Play(address, &client, pause, &milliseconds));
    auto last = std::chrono::steady_clock::now();
    while (!std::ranges::all_of(playing, &Task<>::IsDone)) {
        std::this_thread::sleep_for(std::chrono::microseconds(50)); // the transfers need the lock of posted calls
        const auto now = std::chrono::steady_clock::now();
        // Passes the real seconds since the previous step, as exchange returns the old time while
        // storing the new one.
        Loop::Step(std::chrono::duration<float>(now - std::exchange(last, now)).count());
    }
    // A task that failed also counts as done, so it shows here: 100 clients with 30 requests must
    // have left 3,000 times.
    if (milliseconds.size() != kClients * kRequests)
        throw std::runtime_error("some requests failed");
    // Sorted so that the caller can read shares of the requests by index.
    std::ranges::sort(milliseconds);
    return milliseconds;
}

void ServiceLoad(benchmark::State& state)
{
    SetAssetRoot(GAME_ASSETS);
    const fs::path folder = fs::path("/var/tmp") / ("service-load-" + std::to_string(getpid()));
    {
        const LocalService empty(folder); // makes the tables
    }
    {
        // The braces close the database before the service opens it.
        Database database(folder / "service.db");
        Store(database, static_cast<int>(state.range(0)));
    }
    auto service = std::make_unique<LocalService>(folder);
    std::vector<Client> clients;
    for (int i = 0; i < kClients; ++i)
        clients.push_back({.id = "player" + std::to_string(i)});
    for (auto _ : state)
        PlayAll(service->Address(), clients, 0);
    // Holds for exactly one iteration, which is what the registration asks for; more would need
    // this multiplied.
    state.SetItemsProcessed(kClients * kRequests); // requests a second
    // The second round, outside the timed loop, with the same clients.
    const std::vector<double> milliseconds = PlayAll(service->Address(), clients, 0.5f);
    state.counters["ms_half"] = milliseconds[milliseconds.size() / 2];
    // Index 2970 of 3,000, so 29 answers come after it in the list.
    state.counters["ms_slowest_of_100"] = milliseconds[milliseconds.size() * 99 / 100];
    service.reset();
    fs::remove_all(folder);
}
// The arguments are the stored accounts and must not be fewer than kClients, or some clients would
// have no account.
BENCHMARK(ServiceLoad)->Arg(1000)->Arg(50'000)->Iterations(1)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace
