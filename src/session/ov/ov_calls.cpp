// OV's calls over HTTP.
#include "engine/device/application.h"
#include "engine/device/log.h"
#include "engine/http/http.h"
#include "engine/text/strings.h"
#include "session/ov/ov.h"

using Shared::OVError;
namespace OVErrors = Shared::OVErrors;

namespace {

constexpr int kOldVersion = 426;
constexpr std::string_view kSignIn = "signin"; // answers with the key, which no log may hold

} // namespace

std::string OV::Url(const std::string& prefix, const std::string& method)
{
    return ServerDomain() + "/" + prefix + "/" + method;
}

Task<OVError> OV::RemoteUser(std::string method, JsonValue param)
{
    // The empty reader makes TakeReply pass over the result, so just the error comes back.
    return RemoteCall("user", std::move(method), std::move(param), {});
}

Task<OVError> OV::RemoteGuild(std::string method, JsonValue param)
{
    return RemoteCall("guild", std::move(method), std::move(param), {});
}

// Waits for its turn, posts, and hands the reply to TakeReply. A network failure or a timeout can
// be repeated as often as the player agrees, with the same method and parameters.
Task<OVError> OV::RemoteCall(std::string prefix, std::string method, JsonValue param, Reader read)
{
    // Holds the one place for a call. The destructor frees it on each way out: a return, the end
    // of a round, or a task that is dropped while it waits.
    struct Turn
    {
        Turn()
        {
            isBusy = true;
            OnBusy.Raise(true);
        }
        ~Turn()
        {
            OnBusy.Raise(false);
            isBusy = false;
        }
    };
    method = ToLower(method);
    while (true) {
        // Waits a frame even when nothing is running. Nothing is awaited between the test and
        // `turn`, so of several waiting calls just one gets through.
        do
            co_await NextFrame();
        while (isBusy);
        const Turn turn;
        std::string failure;
        try {
            const std::string url = Url(prefix, method);
            Log::Info("{}", url);
            // Built after the wait, so a call that queued behind a sign-in or an update sends the
            // values which that one left.
            HttpHeaders headers{{"Token", token},
                                {"UserId", UserId()},
                                {"Version", Application::kVersion},
                                {"TableVersion", tableVersion},
                                {"UpdateCount", std::to_string(updateCount)},
                                {"Nickname", Http::PercentEncode(nickname)},
                                {"GuildId", guildId}};
            const HttpReply reply = co_await Http::Post(url, std::move(headers), Json::Write(param));
            Log::Info("StatusCode : {}, responseString : {}", Http::StatusName(reply.status),
                      method == kSignIn ? "(secret)" : reply.body);
            // What TakeReply throws lands in the last handler below and becomes Unknown. The
            // player isn't asked then, as the service has already answered.
            co_return TakeReply(reply, read);
        } catch (const HttpFailure& fault) {
            failure = fault.what();
            Log::Error("NetworkError : {}", failure);
        } catch (const TaskTimedOut& fault) {
            failure = fault.what();
            Log::Error("NetworkError(Timeout) : {}", failure);
        } catch (const std::exception& fault) {
            Log::Error("Error : {}", fault.what());
            co_return Fail(OVErrors::Unknown, fault.what());
        }
        // C++ allows no co_await inside a handler, so the handlers just keep the text and the
        // question comes here. `turn` is still held meanwhile: other calls wait until the player
        // has answered.
        bool isAgain = false;
        if (OnRetryPrompt)
            isAgain = co_await OnRetryPrompt(OVErrors::NetworkError, failure);
        if (!isAgain)
            co_return OVErrors::NetworkError;
    }
}

// Judges the status first and the body second. Throws when the body can't be read or doesn't fit
// the status; RemoteCall catches that.
OVError OV::TakeReply(const HttpReply& reply, const Reader& read)
{
    HandleStatusCode(reply.status);
    if (reply.status == kOldVersion)
        return OVErrors::VersionMismatch;
    const std::string status = Http::StatusName(reply.status);
    if (Trim(reply.body).empty()) {
        Log::Error("Error : Empty response body (status: {})", status);
        return OVErrors::Unknown;
    }
    Shared::RemoteResponse<JsonValue> response;
    std::string fault;
    if (Json::Read(reply.body, response, &fault) != JsonRead::Done)
        throw std::runtime_error(fault);
    const bool isSuccess = reply.status >= 200 && reply.status < 300;
    // For example, a 502 with a readable body but no error code would otherwise pass as success.
    if (response.Code == OVErrors::None && !isSuccess)
        throw std::runtime_error(status); // the answer isn't the service's own
    // Comes before the test of the code, so an answer can hold both a value and an error. Callers
    // have to look at the error.
    if (read && response.Result && !response.Result->IsNull())
        read(*response.Result);
    if (response.Code != OVErrors::None) {
        Log::Error("Error : {} {}", response.Code.ToString(), response.Message.ToText());
        return Fail(response.Code, response.Message);
    }
    OnRemoteResult(response);
    return OVErrors::None;
}

void OV::OnRemoteResult(const Shared::RemoteResponse<>& reply)
{
    // Set anew by each successful reply, while `guild` keeps its old value when a reply has none.
    hasToldGuild = reply.Guild.has_value();
    if (reply.User) {
        // Goes out as a header with the next call. Count and data are both stored before the
        // event, so listeners already read the new ones.
        ++updateCount;
        user = reply.User;
        OnUserChanged.Raise();
    }
    if (reply.Guild) {
        guild = reply.Guild;
        OnGuildChanged.Raise();
    }
}

OVError OV::Fail(const OVError& error, const JsonValue& detail)
{
    OnError.Raise(error, detail);
    return error;
}
