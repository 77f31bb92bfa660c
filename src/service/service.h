// The game's service: a program of its own that keeps every player's account and save in one SQLite file.
//
// Requests come in over HTTP and are answered one after another on the main thread, so the rules may keep tables,
// chance and the present save once for the whole process. A request is one transaction: what a handler throws undoes
// all of it.
//
// Each call defines itself where it is built, and no list elsewhere has to know it:
//     Reply Handle(Call& call, const Body& body);
//     const Route route{"/user/name", &Handle};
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

    // What is to follow once all that the call did has reached the disk.
    void OnCommit(std::function<void()> then) { onCommit.push_back(std::move(then)); }
    void Committed() const;

    std::string Header(std::string_view name) const; // empty when absent

    std::vector<std::function<void()>> onCommit{};
};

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

    template <class Result, class Body>
    Route(std::string_view path, Result (*handle)(Call&, const Body&), Need need = Key)
        : Route(path, Handler([handle](Call& call) {
                    const Body body = ReadBody<Body>(call.request.body);
                    if constexpr (std::is_void_v<Result>) {
                        handle(call, body);
                        return Json::Write(Shared::RemoteResponse<>());
                    } else {
                        Shared::RemoteResponse<Result> reply;
                        reply.Result = handle(call, body);
                        return Json::Write(reply);
                    }
                }),
                need)
    {
    }
    Route(std::string_view path, Handler handler, Need need = Key);

    template <class Body>
    static Body ReadBody(std::string_view text) // null and nothing are a body without members
    {
        Body body{};
        if (Json::Read(text, body) == JsonRead::Failed)
            throw Refusal{Shared::OVErrors::InvalidRequest};
        return body;
    }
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

struct NoBody
{
    void Describe(Members&) {}
};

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
