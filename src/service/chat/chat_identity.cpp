// Who a player is in the chat: the bridge signs his profile, and the game's own service gives a token for it, with
// which he signs in to the identity service.
#include "service/chat/chat_identity.h"

#include "engine/json/json.h"
#include "rules/text/server_zone.h"
#include "service/account/accounts.h"
#include "service/account/cloud_functions.h"
#include "service/account/secrets.h"
#include "service/guilds/guilds.h"
#include "service/hubs/hub.h"

using Shared::ChatIdentity;
using Shared::ChatProfile;

namespace {

// Both bounds are inclusive: a profile aged 120,000 ms still counts and one aged 120,001 doesn't.
// One dated up to 30,000 ms ahead is accepted too.
constexpr int64_t kLongestAge = 120'000, kMostAhead = 30'000; // milliseconds

int64_t Now(const Call& call)
{
    return ServerZone::ToUtc(call.now).ToUnixMilliseconds();
}

// Signing and checking both build their text here, so fields and order must stay the same for
// both. The first line keeps a profile's signature from matching that of a token, whose text
// starts differently.
std::string SignedText(const ChatProfile& profile)
{
    return "ChatProfile\n" + profile.userId + "\n" + profile.nickname + "\n" + std::to_string(profile.issuedAt);
}

std::string GetChatProfile(Call& call, const JsonValue&)
{
    ChatProfile profile{.userId = call.userId,
                        .nickname = Accounts::GetNickname(call.database, call.userId),
                        .signature = {},
                        .issuedAt = Now(call)};
    if (profile.nickname.empty())
        throw Refusal{Shared::OVErrors::UserNotExist};
    // The signature comes last because it covers the other three fields.
    profile.signature = Secrets::Sign(call.database, SignedText(profile));
    return Json::Write(profile);
}
const BridgeAction getChatProfile{"GetChatProfile", &GetChatProfile};

// What the signature of a token covers. Tokens have the form "<user id>.<signature>".
std::string TokenText(Database& database, const std::string& userId)
{
    const auto account = database.Get<std::string>("SELECT key FROM account WHERE id = ? AND key <> ''", userId);
    // An empty text stands for an account that doesn't exist or has no key. The key is part of
    // what is signed, so a new key ends older tokens without any list of them.
    return account ? "ChatToken\n" + userId + "\n" + *account : "";
}

ChatIdentity GetChatCustomToken(Call& call, const std::string& proof)
{
    ChatProfile profile;
    const bool isRead = Json::Read(proof, profile) == JsonRead::Done;
    const int64_t age = Now(call) - profile.issuedAt;
    // The proof has to name the caller himself. A failed read is tested first, so the age worked
    // out from an unread profile decides nothing.
    if (!isRead || profile.userId != call.userId || age > kLongestAge || age < -kMostAhead ||
        !Secrets::IsSigned(call.database, SignedText(profile), profile.signature))
        throw Refusal{Shared::OVErrors::SignInFail};
    return {.Token = call.userId + "." + Secrets::Sign(call.database, TokenText(call.database, call.userId)),
            .Nickname = Accounts::GetNickname(call.database, call.userId),
            .GuildId = Guilds::Of(call.database, call.userId),
            .Endpoint = Hubs::Endpoint()};
}
const Route getToken{"/user/getchatcustomtoken", &GetChatCustomToken, "proof"};

} // namespace

std::optional<std::string> ChatTokens::UserOf(Database& database, std::string_view token)
{
    // Without a dot, find gives npos and the whole token becomes the id. The equal sizes below
    // reveal that, and they must be compared before substr, which would throw when it starts past
    // the end. In "42.abc" the id is 42 and the signature starts at index 3.
    const std::string userId(token.substr(0, token.find('.')));
    const std::string text = TokenText(database, userId);
    if (text.empty() || userId.size() == token.size() ||
        !Secrets::IsSigned(database, text, token.substr(userId.size() + 1)))
        return std::nullopt;
    return userId;
}
