#include "client.h"

#include "rules/shared/replies.h"

Client::Client(const std::filesystem::path& folder)
    : now(ServerNow().Date().AddHours(8)), service(folder / "service.db")
{
    const auto result = [this](const std::string& call, const std::string& body = "{}") {
        JsonValue reply;
        Json::Read(Account(call, body), reply);
        return reply["json"];
    };
    token = result("guest")["token"].Text();
    id = result("user")["row"]["gamerId"].Text();
    key = result("function", R"({"name":"GetKey","parameters":{}})")["result"].Text();
    if (!Act("ensureuserdata"))
        throw std::runtime_error("the service makes no save");
}

std::string Client::Account(const std::string& call, const std::string& body)
{
    return Post("/account/" + call, body).body;
}

HttpReply Client::Post(const std::string& path, const std::string& body)
{
    HttpReply reply = service.Answer({.method = "POST",
                                      .path = path,
                                      .headers = {{"AccountToken", token},
                                                  {"Token", key},
                                                  {"UserId", id},
                                                  {"Version", "1.6.7"},
                                                  {"UpdateCount", std::to_string(save.updateCount)}},
                                      .body = body},
                                     now);
    ServerData::SetCurrent(&save); // the service has looked at its own
    return reply;
}

bool Client::Act(const std::string& action, const std::string& body)
{
    const HttpReply reply = Post("/user/" + action, body);
    Shared::RemoteResponse<Shared::GameActionResult> read;
    if (reply.status != 200 || Json::Read(reply.body, read) != JsonRead::Done || !read.Result)
        return false;
    ServerData fresh;
    Json::Read(read.Result->Data, fresh);
    save = std::move(fresh);
    return true;
}
