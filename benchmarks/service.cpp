// One game action from the request to its answer, with a save of 3,000 items. A folder in memory leaves out what
// waiting for the disk costs.
#include "engine/assets/asset_root.h"
#include "engine/device/application.h"
#include "engine/http/http.h"
#include "engine/json/json.h"
#include "engine/storage/database.h"
#include "engine/time/loop.h"
#include "rules/save/server_data.h"
#include "rules/shared/account_reply.h"
#include "rules/shared/replies.h"
#include "session/local_service.h"

#include <benchmark/benchmark.h>
#include <unistd.h>

#include <thread>

namespace {

namespace fs = std::filesystem;

constexpr int kItems = 3000;

// One guest account on a service of its own. The constructor signs it in and fills its save, after
// which Act can be called again and again.
class Client
{
public:
    explicit Client(const fs::path& parent) : folder(parent / ("service-benchmark-" + std::to_string(getpid())))
    {
        SetAssetRoot(GAME_ASSETS);
        service = std::make_unique<LocalService>(folder);
        // The order counts: Account sends the token, which the guest call provides, and Act needs
        // both the id and the key.
        token = Account("guest")["token"].ToText();
        id = Account("user")["row"]["gamerId"].ToText();
        key = Account("function", R"({"name":"GetKey"})")["result"].ToText();

        Shared::RemoteResponse<Shared::UserBlobResult> created;
        Json::Read(Act("ensureuserdata", "{}"), created);
        ServerData save;
        // Data is JSON text inside the JSON answer, hence the second reading.
        Json::Read(created.Result->Data, save);
        for (int i = 0; i < kItems; ++i)
            save.ItemData.AddItem(ItemType{111}, ItemGrade::Legendary, 1);
        // Stores the larger save directly, past the running service. The connection is a temporary
        // and closes at the end of the statement.
        Database(folder / "service.db").Do("UPDATE save SET data = ? WHERE user = ?", Json::Write(save), id);
    }
    ~Client()
    {
        service.reset();
        fs::remove_all(folder);
    }

    // Sends the number of actions done so far: 0 for the one in the constructor, 1 for the first
    // measured one. It goes up only after success; an action without a save in its answer throws
    // before that.
    std::string Act(const std::string& action, const std::string& body)
    {
        const std::string answer = Post("/user/" + action,
                                        {{Shared::kAccessKey, key},
                                         {"UserId", id},
                                         {"Version", Application::kVersion},
                                         {"UpdateCount", std::to_string(updateCount)}},
                                        body)
                                       .body;
        // A text search is enough to tell success, and spares the measured time the parsing of
        // 3,000 items.
        if (answer.find(R"("Data":"{)") == answer.npos)
            throw std::runtime_error(action + ": " + answer);
        ++updateCount;
        return answer;
    }

private:
    HttpReply Post(const std::string& path, HttpHeaders headers, const std::string& body)
    {
        HttpReply reply;
        // Hands the answer to the local reply, which stays alive because the loop below waits for
        // the task.
        const auto take = [](Task<HttpReply> from, HttpReply* to) -> Task<> { *to = co_await from; };
        const Task<> taken = take(Http::Post(service->Address() + path, std::move(headers), body), &reply);
        while (!taken.IsDone()) {
            std::this_thread::sleep_for(std::chrono::microseconds(50)); // the transfer needs the lock of posted calls
            Loop::Step();
        }
        return reply;
    }
    // Account calls wrap their answer in a json member, which is taken off here.
    JsonValue Account(const std::string& call, const std::string& body = "{}")
    {
        JsonValue reply;
        Json::Read(Post("/account/" + call, {{Shared::kAccountToken, token}}, body).body, reply);
        return reply["json"];
    }

    const fs::path folder;
    std::unique_ptr<LocalService> service;
    std::string token, id, key;
    int64_t updateCount = 0;
};

void Action(benchmark::State& state, const char* folder)
{
    // The library may run this function several times to find its number of iterations. Each run
    // gets a fresh client, and the folder name can be the same because the destructor has removed
    // the last one.
    Client client(folder);
    for (auto _ : state)
        client.Act("changecountry", R"({"lan":10})");
    state.SetItemsProcessed(state.iterations()); // actions a second
}

void ServiceAction(benchmark::State& state)
{
    Action(state, "/var/tmp");
}
void ServiceActionWithoutDisk(benchmark::State& state)
{
    Action(state, "/dev/shm");
}
// Real time, since this process mostly sleeps while the service works.
BENCHMARK(ServiceAction)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(ServiceActionWithoutDisk)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace
