// WhisperClient_Game: the connection for whispers. While it is broken, calls answer Error 1 at once.
#pragma once

#include "session/chat/hub_client.h"

class WhisperClient_Game : public HubClient
{
public:
    explicit WhisperClient_Game(HubAccess newAccess) : HubClient("IWhisperHub_Game", "[Whisper]", std::move(newAccess))
    {
    }

    // Asks the hub; the answers begin with Ok and Error.
    template <class Result, class... Arguments>
    Task<Result> Ask(std::string method, Arguments... arguments)
    {
        return Call<Result>(std::move(method), std::move(arguments)...);
    }

    std::function<void(const WhisperMessage_Game&)> OnMessage;

private:
    void OnPush(int32_t method, const JsonValue& argument) override
    {
        if (method == MethodId("OnWhisperMessage") && OnMessage)
            OnMessage(Packed::Read<WhisperMessage_Game>(argument));
    }
};
