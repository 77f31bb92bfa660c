/*
 * Plays the part of a game client against a service that lives in the same process. The
 * constructor makes a guest account and its save; after that each action goes through Act, which
 * replaces save with the one in the reply. Requests pass through Post, which adds the account's
 * headers and hands over now as the time, so the caller moves the clock by changing now.
 */
#include "client.h"

#include "engine/device/application.h"
#include "rules/shared/replies.h"
#include "service/entries.h"
#include "service/saves.h"

Client::Client(const std::filesystem::path& folder)
    : now(ServerNow().Date().AddHours(8)), service(folder / "service.db")
{
    const auto ask = [this](const std::string& call, const std::string& body = "{}") {
        JsonValue reply;
        Json::Read(Account(call, body), reply);
        return reply["json"];
    };
    // The order matters: each answer is kept in a member that Post sends as a header with the next
    // request.
    token = ask("guest")["token"].Text();
    id = ask("user")["row"]["gamerId"].Text();
    key = ask("function", R"({"name":"GetKey","parameters":{}})")["result"].Text();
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
                                                  {"Version", Application::kVersion},
                                                  {"UpdateCount", std::to_string(save.updateCount)}},
                                      .body = body},
                                     now);
    ServerData::SetCurrent(&save); // the service has made its own copy the current one
    return reply;
}

bool Client::Act(const std::string& action, const std::string& body)
{
    const HttpReply reply = Post("/user/" + action, body);
    Shared::RemoteResponse<Shared::GameActionResult> read;
    if (reply.status != 200 || Json::Read(reply.body, read) != JsonRead::Done || !read.Result)
        return false;
    // Reading into an empty save keeps old values from surviving where the reply leaves a field
    // out. The move fills the same object, so the pointer given to SetCurrent stays valid.
    ServerData fresh;
    Json::Read(read.Result->Data, fresh);
    save = std::move(fresh);
    result = read.Result->Result;
    return true;
}

void Client::Change(const std::function<void(ServerData&)>& edit)
{
    edit(save);
    service.Data().Do("UPDATE save SET data = ? WHERE user = ?", Json::Write(save), id);
    Saves::Forget(id);
}

void Client::FoundGuild(const GuildStatueData& collection)
{
    constexpr const char* kGuild = "guild";
    // ?1 is bound once and used twice, so the id and the name are both kGuild.
    service.Data().Do(
        "INSERT INTO guild (id, name, master, country, places, collection) VALUES (?1, ?1, ?2, 1, 10, ?3)", kGuild, id,
        Json::Write(collection));
    service.Data().Do("INSERT INTO guild_member (user, guild, joined) VALUES (?, ?, '')", id, kGuild);
}

void Client::MeetPartner(int mapId)
{
    Entries::Use(service.Data(), id, mapId);
}
