// For tests of players with streams to the service's hubs.
#pragma once

#include "frames.h"
#include "rules/shared/account_reply.h"
#include "rules/shared/chat_records.h"
#include "service_fixture.h"
#include "session/chat/hub_link.h"

// Lets a test act for a player on a hub's stream and wait for the outcome. Identify trades a proof
// from the player's bridge for a chat token and leaves the address in endpoint, so it has to run
// before Open. SignIn then presents the id and token on the opened stream.
class HubFixture : public ServiceTest, protected Frames
{
protected:
    // The status with which a call was refused, or 0.
    template <class T>
    static int StatusOf(Task<T> task)
    {
        int status = 0;
        // The task is a parameter, not a capture, so the coroutine's own frame keeps it.
        const auto take = [](Task<T> from, int* to) -> Task<> {
            try {
                co_await from;
            } catch (const RpcFailure& failure) {
                *to = failure.code;
            }
        };
        const Task<> taken = take(task, &status);
        // The coroutine writes through a pointer to status, so this can't return before it is
        // done.
        while (!taken.IsDone())
            Step();
        return status;
    }

    Shared::ChatIdentity Identify(const Player& player)
    {
        const std::string proof = Bridge(player, "GetChatProfile");
        Shared::RemoteResponse<Shared::ChatIdentity> reply;
        Json::Read(
            PostAs(player, "/user/getchatcustomtoken", Json::Write(JsonValue(JsonObject{{"proof", proof}}))).body,
            reply);
        endpoint = reply.Result.value().Endpoint;
        return *reply.Result;
    }
    std::shared_ptr<HubLink> Open(const std::string& hub) { return Wait(HubLink::Open(endpoint, hub)); }
    ChatAuthResult SignIn(HubLink& link, const std::string& id, const std::string& token)
    {
        const ChatAuthRequest request{"", token, id, "Korean"};
        return Wait(link.Call<ChatAuthResult>("AuthAsync", request));
    }

    std::string endpoint; // known once a player has his chat identity
};
