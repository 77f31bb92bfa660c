// What the account service answers to every call: success and the result, or why not. Client and service share it.
//
// Calls are POSTs to /account/<name> with the token of the last login. "function" runs a cloud function: its body is a
// CloudFunction, its result {"result": text}.
#pragma once

#include "engine/json/record.h"

#include <string>

namespace Shared {

// errorCodes that any call may answer. With another errorCode the status means what the single call says.
inline constexpr const char* kMaintenance = "ServerMaintenance";     // with 503
inline constexpr const char* kBadToken = "BadUnauthorizedException"; // with 401: another login took its place
inline constexpr const char* kBlocked = "BlockedException";          // with 403: the player
inline constexpr const char* kTooMany = "TooManyRequestsException";  // with 429

struct AccountReply
{
    int statusCode = 200; // as of HTTP; each call gives its own meaning to some
    std::string errorCode{};
    std::string message{};
    JsonValue json{}; // the result
    RECORD(statusCode, errorCode, message, json);

    bool IsSuccess() const { return statusCode >= 200 && statusCode < 300; }
};

struct CloudFunction
{
    static constexpr const char* kCall = "/account/function";
    static constexpr const char* kGetKey = "GetKey";    // the access key for the game's calls
    static constexpr const char* kBridge = "GetKeyNew"; // its parameter "action" names what to do

    std::string name;
    JsonValue parameters{};
    RECORD(name, parameters);
};

// Before the name of a refusal in the bridge's result: "ERROR:Name" or "ERROR:Name:detail".
inline constexpr std::string_view kBridgeError = "ERROR:";

// The bridge's proof of who a player is, which the game's own service accepts for a short time.
struct ChatProfile
{
    std::string userId, nickname, signature;
    int64_t issuedAt = 0; // Unix time in milliseconds
    RECORD(userId, nickname, signature, issuedAt);
};

struct ChatIdentity // what the game's own service gives for it
{
    std::string Token, Nickname, GuildId;
    std::string Endpoint; // where the chat's hubs are
    RECORD_ANY_CASE(Token, Nickname, GuildId, Endpoint);
};

// Headers that prove who calls.
inline constexpr const char* kAccountToken = "AccountToken"; // to the account service, from its last login
inline constexpr const char* kAccessKey = "Token";           // to the game's calls

// The header by which a game action is known: the same again gets the first answer.
inline constexpr const char* kActionId = "ActionId";

} // namespace Shared
