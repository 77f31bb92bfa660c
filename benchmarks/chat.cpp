// A full service: 1,000 players in the chat, and what one line costs in a channel of 300. Aims: under 100 MB for the
// players, under 50 ms until the last one has the line. The players' side is in the measured time, too.
#include "../tests/frames.h"
#include "engine/assets/asset_root.h"
#include "engine/device/application.h"
#include "engine/http/http.h"
#include "engine/http/listen.h"
#include "engine/json/json.h"
#include "rules/shared/account_reply.h"
#include "rules/shared/chat_records.h"
#include "rules/shared/replies.h"
#include "session/chat/hub_link.h"
#include "session/local_service.h"

#include <benchmark/benchmark.h>
#include <unistd.h>

#include <fstream>

namespace {

// Must agree with the newAccounts number that Crowd writes into service.json, because each player
// begins as a guest account of his own.
constexpr int kPlayers = 1000;

// Runs one service with a thousand signed-in links. The constructor brings all of them into the
// chat, Say sends one line and waits for its pushes, and PlayersMegabytes compares the service's
// memory with what it took before the links.
class Crowd : Frames
{
public:
    Crowd()
    {
        Http::AllowManyFiles();
        SetAssetRoot(GAME_ASSETS);
        std::filesystem::create_directories(folder);
        // The stream is a temporary, so the file is written and closed at the end of this
        // statement, before the service starts on the folder.
        std::ofstream(folder / "service.json") << R"({"newAccounts": 1000})";
        service = std::make_unique<LocalService>(folder);
        for (int i = 0; i < kPlayers; ++i)
            identities.push_back(Wait(MakePlayer(service->Address(), i)));
        // Taken when the accounts exist but nobody is linked yet, so that the later difference
        // leaves out what the accounts themselves cost.
        emptyMegabytes = Megabytes();
        std::vector<Task<std::shared_ptr<HubLink>>> entering;
        // All of them start before the first is awaited, so the entries overlap. The accounts
        // above were made one by one.
        for (const Identity& identity : identities)
            entering.push_back(Enter(identity));
        for (const auto& task : entering)
            players.push_back(Wait(task));
        // Set after everybody is in, so pushes from the joining are not counted. Every push
        // counts, whatever its target.
        for (const auto& player : players)
            player->onPush = [this](int32_t, const JsonValue&) { ++heard; };
    }
    // The links go before the service they are connected to, and the folder goes once no service
    // uses it.
    ~Crowd()
    {
        players.clear();
        service.reset();
        std::filesystem::remove_all(folder);
        Loop::Reset();
    }

    // One of the first, who are in full channels.
    void Say(size_t player)
    {
        // Cleared before the call: pushes can arrive while the reply is still awaited, and
        // clearing later would lose them.
        heard = 0;
        const auto sent = players[player]->Call<ChatSendResult>("SendWithHeroAsync", std::string("global"),
                                                                std::string(40, 'x'), 101);
        if (!Wait(sent).Ok)
            throw std::runtime_error("refused");
        // Pushes on all links add up, so the sender's channel must be full, his own link included,
        // for the count to be reached.
        while (heard < ChatRules::kMostPlayers)
            Step();
    }
    double PlayersMegabytes() const { return Megabytes() - emptyMegabytes; }

private:
    struct Identity
    {
        std::string id, token, endpoint;
    };

    // Takes its arguments by value, because the coroutine outlives the temporaries that callers
    // build for the address and body.
    static Task<JsonValue> Ask(std::string url, HttpHeaders headers, JsonValue body)
    {
        const HttpReply reply = co_await Http::Post(url, headers, Json::Write(body));
        JsonValue answer;
        Json::Read(reply.body, answer);
        co_return answer;
    }
    // Each answer feeds the next call: the guest's token opens the account calls, these give the
    // id, the access key and the profile, and the last two prove the player to the call that hands
    // out the chat token and endpoint.
    static Task<Identity> MakePlayer(std::string address, int number)
    {
        const auto account = [&address](const char* call, const std::string& token, const JsonValue& body) {
            return Ask(address + "/account/" + call, {{Shared::kAccountToken, token}}, body);
        };
        const auto function = [&](const std::string& token, const char* name, const JsonValue& parameters) {
            return account("function", token, JsonObject{{"name", name}, {"parameters", parameters}});
        };
        const JsonValue guest = co_await account("guest", "", JsonObject());
        const std::string token = guest["json"]["token"].ToText();
        const JsonObject name{{"nickname", "Player" + std::to_string(number)}};
        co_await account("nickname", token, name);
        const JsonValue user = co_await account("user", token, JsonObject());
        const std::string id = user["json"]["row"]["gamerId"].ToText();
        const JsonValue key = co_await function(token, "GetKey", JsonObject());
        const JsonObject action{{"action", "GetChatProfile"}};
        const JsonValue profile = co_await function(token, "GetKeyNew", action);
        const HttpHeaders headers{
            {Shared::kAccessKey, key["json"]["result"].ToText()}, {"UserId", id}, {"Version", Application::kVersion}};
        const JsonObject proof{{"proof", profile["json"]["result"]}};
        const JsonValue identity = co_await Ask(address + "/user/getchatcustomtoken", headers, proof);
        co_return Identity{id, identity["Result"]["Token"].ToText(), identity["Result"]["Endpoint"].ToText()};
    }
    static Task<std::shared_ptr<HubLink>> Enter(Identity identity)
    {
        const std::shared_ptr<HubLink> link = co_await HubLink::Open(identity.endpoint, "IChatHub");
        const ChatAuthRequest request{"", identity.token, identity.id, "Korean"};
        const auto result = co_await link->Call<ChatAuthResult>("AuthAsync", request);
        if (!result.Ok)
            throw std::runtime_error("not signed in");
        co_await link->Call<ChatGlobalJoinResult>("JoinGlobalAsync", 0);
        co_return link;
    }

    // Resident pages times the page size, in millions of bytes: 25,000 pages of 4,096 bytes are
    // 102.4. The list holds children of the calling thread, so the service must have been started
    // on this one.
    static double Megabytes() // of the service, this program's only child
    {
        int child = 0;
        std::ifstream("/proc/thread-self/children") >> child;
        std::ifstream status("/proc/" + std::to_string(child) + "/statm");
        double all = 0, resident = 0;
        status >> all >> resident;
        return resident * static_cast<double>(sysconf(_SC_PAGESIZE)) / 1e6;
    }

    // In memory: what waiting for the disk costs is no part of it.
    const std::filesystem::path folder = "/dev/shm/chat-benchmark-" + std::to_string(getpid());
    std::unique_ptr<LocalService> service;
    std::vector<Identity> identities;
    std::vector<std::shared_ptr<HubLink>> players;
    double emptyMegabytes = 0;
    int heard = 0;
};

void ChatLine(benchmark::State& state)
{
    Crowd crowd;
    // Senders take turns: with 300 places and 500 iterations, the first 200 speak twice and the
    // others once.
    size_t next = 0;
    for (auto _ : state)
        crowd.Say(next++ % ChatRules::kMostPlayers); // nobody may say much in a while
    state.counters["playersMB"] = crowd.PlayersMegabytes();
}
// Real time, because the service works in another process, whose processor time would not show
// here.
BENCHMARK(ChatLine)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(500);

} // namespace
