// What players see of each other.
#include "engine/device/log.h"
#include "engine/json/json.h"
#include "rules/save/server_data.h"
#include "session/cloud/cloud_manager.h"

// The save arrives as JSON text inside the JSON reply, so it is parsed twice: OrvanePost gets the
// string, and Json::Read fills the save from it. A half-filled save never gets out, as anything
// but Done gives null.
Task<std::unique_ptr<ServerData>> CloudManager::ReadPublic(std::string userId)
{
    const JsonObject body{{"userId", userId}};
    const auto reply = co_await OrvanePost<std::string>("/user/readpublic", body);
    auto save = std::make_unique<ServerData>();
    std::string fault = "empty";
    if (!reply.result || Json::Read(*reply.result, *save, &fault) != JsonRead::Done) {
        if (reply.result)
            Log::Warning("The public save of {} cannot be read: {}", userId, fault);
        co_return nullptr;
    }
    co_return save;
}

// An empty list is an answer, too; none means that the call failed or its list couldn't be read.
Task<std::optional<std::vector<ScoreUser>>> CloudManager::GetUsersByScore(int minScore, int maxScore, bool ignoreDate)
{
    const JsonObject body{{"minScore", minScore}, {"maxScore", maxScore}, {"ignoreDate", ignoreDate}};
    const auto reply = co_await OrvanePost<std::vector<ScoreUser>>("/score/users", body);
    co_return reply.result;
}

// Only 200 counts as sent; a refusal has the status 500 and gives false.
Task<bool> CloudManager::UpdateScore(int score)
{
    const JsonObject body{{"score", score}};
    co_return (co_await OrvanePost<JsonValue>("/score/update", body)).status == 200;
}

Task<bool> CloudManager::UpdateDate()
{
    co_return (co_await OrvanePost<JsonValue>("/score/date")).status == 200;
}
