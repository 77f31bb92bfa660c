// What the account service answers to every call: success and the result, or why not. Client and service share it.
#pragma once

#include "engine/json/record.h"

#include <string>

namespace Shared {

struct AccountReply
{
    int statusCode = 200; // as of HTTP; each call gives its own meaning to some
    std::string errorCode{};
    std::string message{};
    JsonValue json{}; // the result
    RECORD(statusCode, errorCode, message, json);

    bool IsSuccess() const { return statusCode >= 200 && statusCode < 300; }
};

// Headers that prove who calls.
inline constexpr const char* kAccountToken = "AccountToken"; // to the account service, from its last login
inline constexpr const char* kAccessKey = "Token";           // to the game's calls

} // namespace Shared
