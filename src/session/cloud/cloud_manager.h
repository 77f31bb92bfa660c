// CloudManager: the calls to the game's own service. Each is a POST of JSON, signed with the access key of the session,
// and answers with a status; none throws. Statuses are those of HTTP, and two that are made here: 500 for a refusal or
// an unusable reply, 503 for no answer.
//
// A key that the service no longer takes (409) is renewed once, and the call repeated once, but not against the live
// service: there it means that the player has signed in elsewhere.
#pragma once

#include "core/config/remote_config.h"
#include "engine/http/http.h"
#include "engine/time/event.h"
#include "rules/shared/replies.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>

struct ServerData;

struct CloudReply
{
    int status = 503;
    bool isRefused = false;  // the service answered no
    std::string errorName{}; // none on success
    std::string detail{};    // of the error
};
template <class T>
struct CloudResult : CloudReply
{
    std::optional<T> result{};
};

using GameActionReply = CloudResult<Shared::GameActionResult>; // a refusal has the status 200, a name and no result

struct ScoreUser
{
    std::string userId;
    int score = 0;
    std::string name{};
    RECORD(userId, score, name);
};

class CloudManager
{
public:
    // A path that doesn't begin with "/" is one of the player's calls: "getfriendhome" is "/user/getfriendhome".
    template <class T>
    static Task<CloudResult<T>> OrvanePost(std::string path, JsonValue body = JsonObject(), std::string actionId = {})
    {
        CloudResult<T> reply;
        // `read` writes into this task's frame: that is safe, as the call ends with the task.
        const Reader read = [&reply](const JsonValue& result) {
            std::optional<T> value; // none when it can't be read
            ReadValue(result, value);
            reply.result = std::move(value);
        };
        static_cast<CloudReply&>(reply) = co_await Ask(std::move(path), std::move(body), read, std::move(actionId));
        co_return reply;
    }

    // Does a game action, which changes the player's save. Actions run one at a time, in the order of their calls.
    // `use` gets the reply before the next action is sent, so that the next one goes out with the new save.
    //
    // An action without an answer is sent once more, and if that stays silent, too, again when the player asks for the
    // same: the service knows it by an id, does it once and repeats its first answer. When he asks for something else,
    // or starts the game anew, the service is first asked what became of it: AnsweredLate brings the reply, as the next
    // action needs its save. If he has asked for the same again by then, the reply is that call's.
    //
    // When another player signs in meanwhile, the action is neither sent in his name nor does he get its save.
    static Task<GameActionReply> GameAction(std::string path, JsonValue body,
                                            std::function<void(const GameActionReply&)> use = {});
    static inline Event<const std::string& /*path*/, const JsonValue& /*body*/, const GameActionReply&> AnsweredLate;

    // Keeps game actions out while the guard lives. Before that, it is settled what became of an unanswered one.
    static Task<AsyncLock::Guard> Turn();

    // ---- Other players, for the arena. None or false when the service did not answer.

    static Task<std::unique_ptr<ServerData>> ReadPublic(std::string userId); // what he shows of his save
    static Task<std::optional<std::vector<ScoreUser>>> GetUsersByScore(int minScore, int maxScore, bool ignoreDate);
    static Task<bool> UpdateScore(int score); // the player's own
    static Task<bool> UpdateDate();           // notes that the player is still active

    // The configuration that the game gets from the service each time it enters the lobby.
    static Task<::RemoteConfig::Reply> RemoteConfig();

    // ---- The session: from a key that the backend gave out until ClearSession.

    static Task<bool> GetKey(); // gets the key and signs in with it
    static void ClearSession();
    static const std::string& AccessKey() { return accessKey; }
    // Whether that session still runs, so that answers to its calls count.
    static bool IsCurrentOrvaneSession(std::string_view uid, std::string_view session);
    static inline Event<> SessionCleared;

    // ---- Who the player is in the chat, which knows him by the identity service. The backend vouches for him there.

    static std::string ChatSessionUserId_Game(); // empty without a session
    static Task<bool> EnsureChatIdentity_Game(); // whether he is signed in; answers at once for a minute
    static void RefreshChatProfile_Game();       // call it when his name or guild has changed

    // ---- For calls of their own form

    static HttpHeaders DefaultHeaders();
    static std::string GetTableVersionHeader();
    static Task<> Wait(); // pauses when a distant service got many calls in the last minute
    // Tells the makers of a failed call.
    static void ReportOrvaneFailure(const std::string& path, int status, const std::string& errorName,
                                    std::string_view detail);
    static std::string DescribeException(const std::exception& exception);

private:
    using Reader = std::function<void(const JsonValue& result)>;

    static Task<CloudReply> Ask(std::string path, JsonValue body, Reader read, std::string actionId);
    static Task<HttpReply> SendOrvaneRequest(std::string url, std::string body, std::string label,
                                             std::string actionId = {});
    // Renews the key once if it is refused.
    static Task<HttpReply> SendWithKey(std::string url, std::string body, std::string label, std::string actionId = {});
    static Task<bool> TryRefreshAccessKeyForNonLive(std::string uid, std::string old); // whether there is another now
    static Task<bool> SignInBacknd();
    static Task<> LogLogin();
    static Task<bool> AuthenticateChat_Game(std::string uid, std::string session);

    static inline std::string accessKey;
};
