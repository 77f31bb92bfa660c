/*
 * Posts named calls to the account service and turns every outcome into a Reply. Ask does the
 * request itself; Call, the logins and EndLogin build on it and differ in which troubles they
 * raise through Troubled. A guest or provider login stores its token in the preferences, from
 * where Ask reads it for each later call. The stored token and the counter `ending` let Login tell
 * the player's own sign-out from a sign-in elsewhere.
 */
#include "session/backend/backend.h"

#include "engine/device/log.h"
#include "engine/http/http.h"
#include "engine/json/json.h"
#include "engine/storage/preferences.h"
#include "engine/text/strings.h"
#include "session/backend/orvane_config.h"

namespace {

constexpr const char* kTokenKey = "BackendToken";
constexpr const char* kGuestKey = "BackendGuest"; // secrets with blanks between; a last one allows a new guest

constexpr int kUnauthorised = 401, kServerError = 500, kUnavailable = 503;

// A failed login leaves the former token in place.
void KeepLogin(const Backend::Reply& reply)
{
    if (!reply.IsSuccess())
        return;
    Preferences::Set(kTokenKey, reply.json["token"].Text());
    Preferences::FlushToDisk(); // without his secret a guest could never sign in again
}

int ending = 0; // running calls of EndLogin

// Refused logins are left to the caller; Troubled is raised for other troubles only.
Task<Backend::Reply> AskForLogin(std::string name, JsonValue body)
{
    const Backend::Reply reply = co_await Backend::Ask(std::move(name), std::move(body));
    const Backend::Trouble trouble = Backend::TroubleOf(reply);
    if (trouble != Backend::Trouble::None && trouble != Backend::Trouble::OtherDevice &&
        trouble != Backend::Trouble::Blocked)
        Backend::Troubled.Raise(trouble);
    co_return reply;
}

} // namespace

// The named errors come before the status, so a 503 that says maintenance isn't taken for a
// ServerError, while the 503 of "NoServer" is. Other refusals below 500 give None.
Backend::Trouble Backend::TroubleOf(const Reply& reply)
{
    if (reply.statusCode == kNoAnswer)
        return Trouble::NoConnection;
    if (reply.errorCode == Shared::kMaintenance)
        return Trouble::Maintenance;
    if (reply.errorCode == Shared::kTooMany)
        return Trouble::TooManyRequests;
    if (reply.errorCode == Shared::kBadToken) // a login ends only by a newer one
        return Trouble::OtherDevice;
    if (reply.errorCode == Shared::kBlocked)
        return Trouble::Blocked;
    return reply.statusCode >= kServerError ? Trouble::ServerError : Trouble::None;
}

Task<Backend::Reply> Backend::Ask(std::string name, JsonValue body)
{
    Reply reply;
    std::string domain;
    if (!OrvaneConfig::TryGetDomain(domain)) {
        reply = {.statusCode = kUnavailable, .errorCode = "NoServer", .message = {}, .json = {}};
    } else {
        try {
            HttpHeaders headers{{Shared::kAccountToken, Preferences::GetText(kTokenKey)}};
            // A plain name such as "login" goes to "/account/login" below the domain; one that
            // starts with a slash is taken as the whole path.
            const std::string url = domain + (name.starts_with('/') ? "" : "/account/") + name;
            const HttpReply answer = co_await Http::Post(url, std::move(headers), Json::Write(body), kPatience);
            std::string fault;
            // The service's own refusals are read from the body, which has a status of its own;
            // any HTTP status but 200 therefore counts as a fault on the way.
            if (answer.status != 200 || Json::Read(answer.body, reply, &fault) != JsonRead::Done)
                reply = {.statusCode = kServerError, // the answer didn't come from the service
                         .errorCode = "UnreadableAnswer",
                         .message = {}, // empty, as a player may see it
                         .json = {}};
        } catch (const std::exception& failure) {
            reply = {.statusCode = kNoAnswer, .errorCode = "NoAnswer", .message = failure.what(), .json = {}};
        }
    }
    if (!reply.IsSuccess())
        Log::Warning("[Backend] {} failed: {} {} {}", name, reply.statusCode, reply.errorCode, reply.message);
    co_return reply;
}

Task<Backend::Reply> Backend::Call(std::string name, JsonValue body, Caller caller)
{
    // Noted before the request, as the stored token may be gone or replaced when the answer comes.
    const Login login;
    const Reply reply = co_await Ask(std::move(name), std::move(body));
    const Trouble trouble = TroubleOf(reply);
    const bool hasLeft = trouble == Trouble::OtherDevice && login.HasEnded();
    const bool isLost = trouble == Trouble::NoConnection || trouble == Trouble::ServerError;
    // Only lost answers are kept quiet for a background call; maintenance or a block is raised for
    // it too.
    if (trouble != Trouble::None && !hasLeft && !(isLost && caller == Caller::Background))
        Troubled.Raise(trouble);
    co_return reply;
}

Task<std::optional<std::string>> Backend::Function(std::string name, JsonObject parameters, Caller caller)
{
    const JsonObject body{{"name", name}, {"parameters", std::move(parameters)}};
    const Reply reply = co_await Call("function", body, caller);
    const JsonValue* result = reply.IsSuccess() ? reply.json.Find("result") : nullptr;
    co_return result ? std::optional(result->ToText()) : std::nullopt;
}

Task<Backend::Reply> Backend::LoginWithToken()
{
    // Answered here without a request. Its status of 400 is no Trouble, so nothing is raised and
    // the caller can offer another login.
    if (Preferences::GetText(kTokenKey).empty())
        co_return Reply{.statusCode = 400, .errorCode = "NoToken", .message = {}, .json = {}};
    co_return co_await AskForLogin("login", JsonObject());
}

// Who is refused may be known again, as when the service ran with another folder for a while. So all guests of this
// device are tried before there is a new one, for whom an empty secret asks.
Task<Backend::Reply> Backend::LoginAsGuest()
{
    const std::string known = Preferences::GetText(kGuestKey);
    Reply reply;
    // With "a b " the secrets a and b are tried, then the empty one behind the last blank, which
    // asks for a new guest. With "a b" no new guest is made.
    for (const std::string_view secret : Split(known, ' ')) {
        const JsonObject body{{"guest", std::string(secret)}};
        reply = co_await AskForLogin("guest", body);
        // A new secret is added behind the blank: "a b " and c give "a b c". If a known one is
        // accepted, trimming removes the blank, and with it the leave for a new guest.
        if (reply.IsSuccess())
            Preferences::Set(kGuestKey, Trim(secret.empty() ? known + reply.json["guest"].ToText() : known));
        // Only a refused secret leads to the next one. After a lost answer or a server error,
        // going on could sign in a different guest or make a new one.
        if (reply.statusCode != kUnauthorised)
            break;
    }
    // Its flush also writes the guest secrets that were set above.
    KeepLogin(reply);
    co_return reply;
}

Task<Backend::Reply> Backend::LoginWithProvider(std::string provider, std::string token)
{
    const JsonObject body{{"provider", provider}, {"token", token}};
    const Reply reply = co_await AskForLogin("federation", body);
    KeepLogin(reply);
    co_return reply;
}

Task<Backend::Reply> Backend::EndLogin(std::string call, bool isDone)
{
    struct Ending
    {
        Ending() { ++ending; }
        ~Ending() { --ending; }
    };
    RunToEnd();
    Reply reply;
    {
        // Counts for as long as the backend is asked. Nothing is awaited between its end and the
        // deletion of the token below, so other calls that come back see the login as ended
        // without a gap.
        const Ending scope;
        reply = co_await Ask(call);
        if (const Trouble trouble = TroubleOf(reply);
            trouble == Trouble::NoConnection || trouble == Trouble::ServerError) {
            reply = co_await Ask(call);
            isDone = true; // if the login is unknown now, the first call has ended it
        }
    }
    if (isDone && TroubleOf(reply) == Trouble::OtherDevice)
        reply = {};
    if (reply.IsSuccess()) {
        // Only the token goes; the guest secrets stay, so the same guest can sign in again.
        Preferences::Delete(kTokenKey);
        Preferences::FlushToDisk();
    } else if (const Trouble trouble = TroubleOf(reply); trouble != Trouble::None)
        Troubled.Raise(trouble);
    co_return reply;
}

void Backend::AllowNewGuest()
{
    // Trimmed first, so that repeated calls leave a single blank at the end.
    Preferences::Set(kGuestKey, std::string(Trim(Preferences::GetText(kGuestKey))) + " ");
    Preferences::FlushToDisk();
}

Backend::Login::Login() : token(Preferences::GetText(kTokenKey)) {}

bool Backend::Login::HasEnded() const
{
    // A call made without a token also counts as ended, so its refusal isn't told as a sign-in on
    // another device.
    return ending > 0 || token.empty() || token != Preferences::GetText(kTokenKey);
}
