// The way to the chat's identity service: the backend signs who the player is, the game's service gives a token for
// that, and the identity service signs him in with the token. A minute later his name and guild are asked for anew.
#include "core/account/account.h"
#include "core/sdk/identity_sdk.h"
#include "engine/device/log.h"
#include "engine/json/json.h"
#include "engine/text/strings.h"
#include "session/backend/bridge.h"
#include "session/chat/hooks.h"
#include "session/cloud/cloud_manager.h"
#include "session/ov/ov.h"

namespace {

constexpr double kFresh = 60, kHold = 5, kLongHold = 60; // seconds
constexpr int kNotFound = 404;

struct ChatState
{
    std::string session; // in which the player was signed in
    int known = 0;       // changes of his name or guild that the chat has heard of
    double refreshAt = 0;
    double retryAt = 0; // after a failure
};
ChatState state;
int changes = 0;

bool IsSignedIn(const std::string& uid)
{
    const std::optional<IdentityUser> user = Sdk::identity->User();
    return user && user->id == uid;
}

// The profile's age is judged by the service alone, as the clock of a device may be wrong.
void CheckProfile(const Bridge::Answer& answer, const std::string& uid)
{
    if (!answer)
        throw std::runtime_error("no profile: " + answer.refusal);
    Shared::ChatProfile profile;
    const bool isRead = Json::Read(answer.payload, profile) == JsonRead::Done;
    if (!isRead || profile.userId != uid || Trim(profile.nickname).empty() || profile.signature.empty())
        throw std::runtime_error("unusable profile");
}

} // namespace

std::string CloudManager::ChatSessionUserId_Game()
{
    return accessKey.empty() || !Orvane::Account ? "" : Orvane::Account->UserId;
}

void CloudManager::RefreshChatProfile_Game()
{
    ++changes;
}

Task<bool> CloudManager::EnsureChatIdentity_Game()
{
    static const Subscription endsWithSession = SessionCleared.Add([] { state = {}; });
    static Task<bool> running; // shared by all who ask meanwhile
    const std::string uid = ChatSessionUserId_Game();
    if (uid.empty()) {
        SessionHooks::ChatStatus.Raise("Str_ChatLoginRequired");
        co_return false;
    }
    if (state.session == accessKey && state.known == changes && IsSignedIn(uid) && Time::RealNow() < state.refreshAt)
        co_return true;
    if (running.IsDone()) {
        if (Time::RealNow() < state.retryAt)
            co_return false;
        running = AuthenticateChat_Game(uid, accessKey);
    }
    const bool isDone = co_await running;
    co_return isDone&& uid == ChatSessionUserId_Game() && IsSignedIn(uid);
}

Task<bool> CloudManager::AuthenticateChat_Game(std::string uid, std::string session)
{
    RunToEnd(); // even if its caller ends: others wait for it, too
    SessionHooks::ChatStatus.Raise("Str_ConnectChatServer");
    double hold = kHold;
    const int known = changes;
    try {
        const Bridge::Answer profile = co_await Bridge::Call("GetChatProfile", {}, Backend::Caller::Background);
        if (!IsCurrentOrvaneSession(uid, session))
            co_return false;
        CheckProfile(profile, uid);

        const JsonObject body{{"proof", profile.payload}};
        const auto identity = co_await OrvanePost<Shared::ChatIdentity>("getchatcustomtoken", body);
        if (!IsCurrentOrvaneSession(uid, session))
            co_return false;
        if (identity.status == kNotFound) // this service has no chat
            hold = kLongHold;
        if (!identity.result || identity.result->Token.empty())
            throw std::runtime_error("no token: " + identity.errorName);

        if (state.session != session || !IsSignedIn(uid)) {
            co_await Sdk::identity->SignInWithCustomToken(identity.result->Token);
            if (!IsCurrentOrvaneSession(uid, session) || !IsSignedIn(uid)) {
                Sdk::identity->SignOut();
                co_return false;
            }
        }
        state = {.session = session, .known = known, .refreshAt = Time::RealNow() + kFresh};
        OV::ChatEndpoint = identity.result->Endpoint;
        OV::ApplyChatIdentity_Game(identity.result->Nickname, identity.result->GuildId);
        co_return true;
    } catch (const std::exception& failure) {
        Log::Warning("[Chat] Identity bridge failed: {}", failure.what());
    }
    state.retryAt = Time::RealNow() + hold;
    SessionHooks::ChatStatus.Raise("Str_ChatServerConnectionFailed");
    co_return false;
}
