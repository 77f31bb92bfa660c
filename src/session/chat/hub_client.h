// HubClient: a player's lasting connection to a hub. It opens a stream and signs in; when the stream breaks it does so
// again, after pauses that double up to the longest, each stretched by up to half so that not all players of a
// restarted service come at once. It gives up when the hub does not take the player any more.
#pragma once

#include "rules/shared/chat_records.h"
#include "session/chat/hub_link.h"

// Where the hub is, and with what to sign in. Both are asked at every attempt, as a restarted service may have moved.
struct HubAccess
{
    std::function<std::string()> address;
    std::function<Task<ChatAuthRequest>()> request;
};

struct HubPauses // seconds
{
    float first = 2, longest = 60;
};

class HubClient : public std::enable_shared_from_this<HubClient>
{
public:
    virtual ~HubClient() = default;

    // The first attempt; called once. The answer may be a refusal. Throws when nobody answers.
    Task<ChatAuthResult> ConnectAsync();
    void Dispose(); // for good, without raising events
    bool Connected() const { return connected; }

    // Called in the frame after it happened.
    std::function<void(bool isConnected)> OnConnectionChanged;
    std::function<void(int error)> OnGivenUp;

protected:
    HubClient(std::string newHub, std::string newLogName, HubAccess newAccess, HubPauses newPauses = {});

    template <class Result, class... Arguments>
    Task<Result> Call(std::string method, Arguments... arguments)
    {
        if (!connected)
            throw RpcFailure({RpcStatus::kNoConnection, "not connected"});
        return link->Call<Result>(std::move(method), std::move(arguments)...);
    }
    void Tell(std::function<void()> call); // in the next frame, unless it is disposed of by then
    void Renew();                          // treats the connection as broken

    const std::string logName;
    bool disposed = false;

private:
    virtual void OnSignedIn(const ChatAuthResult&) {}
    virtual void OnPush(int32_t method, const JsonValue& argument) = 0;
    virtual Task<> Rejoin() { co_return; } // called after a break; throws to have the connection made anew

    Task<ChatAuthResult> SignIn();
    Task<> Reconnect();
    void SetConnected(bool isConnected);

    const std::string hub;
    const HubAccess access;
    const HubPauses pauses;
    std::shared_ptr<HubLink> link;
    bool connected = false;
    Task<> reconnecting; // one at a time
};
