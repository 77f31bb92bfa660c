// Who a player is in the chat: the bridge signs his profile, and the game's own service gives a token for it, with
// which he signs in to the identity service.
#include "engine/json/json.h"
#include "engine/time/time.h"
#include "service/account/accounts.h"
#include "service/account/cloud_functions.h"
#include "service/account/secrets.h"

using Shared::ChatIdentity;
using Shared::ChatProfile;

namespace {

constexpr int64_t kLongestAge = 120'000, kMostAhead = 30'000; // milliseconds

std::string SignedText(const ChatProfile& profile)
{
    return "ChatProfile\n" + profile.userId + "\n" + profile.nickname + "\n" + std::to_string(profile.issuedAt);
}

std::string GetChatProfile(Call& call, const JsonValue&)
{
    ChatProfile profile{.userId = call.userId,
                        .nickname = Accounts::GetNickname(call.database, call.userId),
                        .signature = {},
                        .issuedAt = Time::UtcMilliseconds()};
    if (profile.nickname.empty())
        throw Refusal{Shared::OVErrors::UserNotExist};
    profile.signature = Secrets::Sign(call.database, SignedText(profile));
    return Json::Write(profile);
}
const BridgeAction getChatProfile{"GetChatProfile", &GetChatProfile};

struct Proof
{
    std::string proof;
    RECORD(proof);
};

ChatIdentity GetChatCustomToken(Call& call, const Proof& body)
{
    ChatProfile profile;
    const bool isRead = Json::Read(body.proof, profile) == JsonRead::Done;
    const int64_t age = Time::UtcMilliseconds() - profile.issuedAt;
    if (!isRead || profile.userId != call.userId || age > kLongestAge || age < -kMostAhead ||
        !Secrets::IsSigned(call.database, SignedText(profile), profile.signature))
        throw Refusal{Shared::OVErrors::SignInFail};
    const std::string signedPart = call.userId + "." + std::to_string(Time::UtcMilliseconds() / 1000);
    return {.Token = signedPart + "." + Secrets::Sign(call.database, signedPart),
            .Nickname = Accounts::GetNickname(call.database, call.userId),
            .GuildId = {}};
}
const Route getToken{"/user/getchatcustomtoken", &GetChatCustomToken};

} // namespace
