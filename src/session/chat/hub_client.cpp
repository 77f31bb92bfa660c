/*
 * Keeps a signed-in connection to a hub and restores it after it has dropped. ConnectAsync and
 * each round of Reconnect go through SignIn, which opens a link, authenticates on it, and only
 * then makes it the present one. When that link closes, Renew sees to it that Reconnect runs, with
 * growing pauses, until it is connected, meets a final refusal or is stopped by Dispose. News for
 * the owner is posted through Tell and dropped once the client is disposed.
 */
#include "session/chat/hub_client.h"

#include "engine/device/log.h"

#include <random>

namespace {

float Stretch(float seconds)
{
    static std::minstd_rand chance(std::random_device{}()); // not the game's random source, or replays would differ
    // A pause of 2 seconds becomes 2 to 3, so that clients which lost the hub together don't all
    // return together.
    return seconds * std::uniform_real_distribution<float>(1, 1.5f)(chance);
}

} // namespace

HubClient::HubClient(std::string newHub, std::string newLogName, HubAccess newAccess, HubPauses newPauses)
    : logName(std::move(newLogName)), hub(std::move(newHub)), access(std::move(newAccess)), pauses(newPauses)
{
}

Task<ChatAuthResult> HubClient::ConnectAsync()
{
    return SignIn();
}

void HubClient::Dispose()
{
    disposed = true;
    connected = false;
    link = nullptr;
    reconnecting.Stop();
}

void HubClient::Tell(std::function<void()> call)
{
    // The weak pointer lets the client go while a call is queued; the lock then keeps it alive
    // during the call, which holds a bare `this`.
    Post([weak = weak_from_this(), call = std::move(call)] {
        if (const auto self = weak.lock(); self && !self->disposed)
            call();
    });
}

void HubClient::SetConnected(bool isConnected)
{
    if (std::exchange(connected, isConnected) == isConnected)
        return;
    Tell([this, isConnected] {
        if (OnConnectionChanged)
            OnConnectionChanged(isConnected);
    });
}

Task<ChatAuthResult> HubClient::SignIn()
{
    const auto self = shared_from_this();
    const ChatAuthResult overtaken{.Error = ChatAuthError::kNoConnection};
    const ChatAuthRequest request = co_await access.request();
    if (disposed)
        co_return overtaken;
    const std::shared_ptr<HubLink> opened = co_await HubLink::Open(access.address(), hub);
    if (disposed) // before signing in, which would end the player's newer connection
        co_return overtaken;
    opened->onPush = [this](int32_t method, const JsonValue& argument) { OnPush(method, argument); };
    // Only the present link may start a reconnect, not one that is still signing in or has been
    // replaced.
    opened->onClosed = [this, from = opened.get()] {
        if (from == link.get())
            Renew();
    };
    ChatAuthResult result;
    try {
        result = co_await opened->Call<ChatAuthResult>("AuthAsync", request);
    } catch (const RpcFailure&) {
        if (!disposed) // else nobody waits for the answer any more
            throw;
    }
    if (disposed)
        co_return overtaken;
    if (!result.Ok) {
        Log::Warning("{} 인증 실패: error={}", logName, result.Error);
        co_return result;
    }
    // A link that closed while signing in was ignored by onClosed, as it wasn't the present one
    // yet, so it has to be caught here.
    if (!opened->IsOpen())
        throw RpcFailure({RpcStatus::kNoConnection, "the connection has ended"});
    link = opened;
    OnSignedIn(result);
    SetConnected(true);
    Log::Info("{} 접속됨 uid={} nick={}", logName, result.Uid, result.Nickname);
    co_return result;
}

void HubClient::Renew()
{
    link = nullptr;
    SetConnected(false);
    if (!reconnecting.IsDone())
        return; // the running one goes on
    Log::Warning("{} 연결 끊김 — 자동 재접속 시작", logName);
    reconnecting = Reconnect();
}

Task<> HubClient::Reconnect()
{
    const auto self = shared_from_this();
    // With 1 as the first pause and 5 as the longest, the pauses are 1, 2, 4, 5, 5, each then
    // stretched.
    for (float pause = pauses.first;; pause = std::min(pause * 2, pauses.longest)) {
        co_await Delay(Stretch(pause), Clock::Real);
        try {
            const ChatAuthResult result = co_await SignIn();
            if (ChatAuthError::IsFinal(result.Error)) {
                Log::Warning("{} 재접속 중단: error={}", logName, result.Error);
                Tell([this, error = result.Error] {
                    if (OnGivenUp)
                        OnGivenUp(error);
                });
                co_return;
            }
            if (result.Ok)
                co_await Rejoin();
            // Asks `connected` and not the result, because the link may have closed again during
            // Rejoin; then the loop goes on.
            if (connected) {
                Log::Info("{} 재접속 완료", logName);
                co_return;
            }
        } catch (const std::exception& failure) {
            Log::Warning("{} 재접속 실패(재시도 예정): {}", logName, failure.what());
            link = nullptr;
            SetConnected(false);
        }
    }
}
