// The game's service: a program of its own that keeps every player's account and save in one SQLite file.
//
// Requests come in over HTTP and are answered one after another on the main thread, so the rules may keep tables,
// chance and the present save once for the whole process. A request is one transaction: what a handler throws undoes
// all of it.
//
// Each call defines itself where it is built, and no list elsewhere has to know it. The names are those of the members
// that its parameters have in the caller's JSON; without any the one parameter is a record of them all:
//     Reply Search(Call& call, const std::string& nickname);
//     const Route search{"/user/search", &Search, "nickname"};
// The kinds of call, each for its own use:
//     Route         a question or a deed of a signed-in player that leaves his save alone (friends, boards)
//     Action        what changes his save: one after another, each once (actions/action.h)
//     AccountCall   logins, guilds and posts, which answer with a status and a row (account/accounts.h)
//     BridgeAction  what joins those to the game's own calls (account/cloud_functions.h)
//     HubMethod     what players say and hear while they are connected (hubs/hub.h)
#pragma once

#include "engine/http/http_server.h"
#include "engine/json/json.h"
#include "engine/storage/database.h"
#include "rules/shared/replies.h"
#include "rules/text/server_zone.h"

#include <functional>
#include <string>
#include <string_view>

// Turns a request down; the caller gets the name as the reply's code, and the detail as its message.
struct Refusal
{
    Shared::OVError code;
    std::string detail{};
};

// Turns a request down with an HTTP status: who asks has no right to.
struct Unauthorised
{
    int status = 409; // the key is not valid any more
};

struct Call
{
    Database& database;
    const HttpRequest& request;
    const DateTime now;   // of the service's clock
    std::string userId{}; // whose key came with the request; the caller's own words about it don't count

    // Runs `then` once all that the call did has reached the disk.
    void OnCommit(std::function<void()> then) { onCommit.push_back(std::move(then)); }
    void Committed() const;

    std::string Header(std::string_view name) const; // empty when absent

    std::vector<std::function<void()>> onCommit{};
};

// Calls a handler with what the body has for its parameters. An empty body and null have no members.
template <class Caller, class Result, class... Parameters, class... Names>
auto FromBody(Result (*handle)(Caller&, Parameters...), Names... names)
{
    static_assert(sizeof...(Names) == sizeof...(Parameters) || (sizeof...(Names) == 0 && sizeof...(Parameters) == 1));
    return [=](Caller& caller, std::string_view body) {
        std::tuple<std::decay_t<Parameters>...> arguments;
        const auto read = [&](const JsonValue& json) {
            if (sizeof...(Names) == sizeof...(Parameters) && !json.IsObject())
                throw JsonError("a body has members");
            const auto take = [&](auto&... values) {
                if constexpr (sizeof...(Names) > 0)
                    (ReadValue(json[names], values), ...);
                else
                    (ReadValue(json, values), ...);
            };
            std::apply(take, arguments);
        };
        if (json_detail::Read(body, read, nullptr) == JsonRead::Failed)
            throw Refusal{Shared::OVErrors::InvalidRequest};
        return std::apply([&](const auto&... values) { return handle(caller, values...); }, arguments);
    };
}

// A call of players: unless it says otherwise, its Token header holds the access key.
class Route
{
public:
    using Handler = std::function<std::string(Call&)>; // from and to JSON
    enum Need : uint8_t
    {
        Always, // for everybody, also while the service is closed
        Login,  // for everybody
        Key     // of a player, who is then in `call.userId`
    };

    template <class Result, class... Parameters, class... Names>
    Route(std::string_view path, Need need, Result (*handle)(Call&, Parameters...), Names... names)
        : Route(path, need, [run = FromBody(handle, names...)](Call& call) {
              if constexpr (std::is_void_v<Result>) {
                  run(call, call.request.body);
                  return Json::Write(Shared::RemoteResponse<>());
              } else {
                  Shared::RemoteResponse<Result> reply;
                  reply.Result = run(call, call.request.body);
                  return Json::Write(reply);
              }
          })
    {
    }
    template <class Result, class... Parameters, class... Names>
    Route(std::string_view path, Result (*handle)(Call&, Parameters...), Names... names)
        : Route(path, Key, handle, names...)
    {
    }
    Route(std::string_view path, Need need, Handler handler);
};

// Tables that the subject of a file keeps, made when the service starts. What changes later is one more step at the
// end, SQL or a function, so that the file of a player who comes from an older version grows with it; steps that were
// published never change.
//     const Schema schema{"posts", "CREATE TABLE IF NOT EXISTS post (…)", "ALTER TABLE post ADD COLUMN …"};
class Schema
{
public:
    struct Step
    {
        std::function<void(Database&)> run;
        Step(const char* sql) : run([sql](Database& database) { database.Execute(sql); }) {}
        Step(void (*newRun)(Database&)) : run(newRun) {}
    };
    template <class... Steps>
    explicit Schema(const char* subject, Steps... steps) : Schema(subject, std::vector<Step>{Step(steps)...})
    {
    }
    Schema(const char* subject, std::vector<Step> steps);
};

inline constexpr size_t kMostOfStrangers = 16 << 10; // bytes that are read of who hasn't signed in

DateTime ServerNow(); // in the ServerZone

class Service
{
public:
    explicit Service(const std::filesystem::path& file); // of all that it stores

    HttpReply Answer(const HttpRequest& request, DateTime now = ServerNow());
    Database& Data() { return database; }

private:
    Database database;
};
