// ChatClient: the connection to the channels. It remembers those that the player has joined, and joins them again after
// a break. While it is broken, calls answer at once: Error 1, or nothing.
#pragma once

#include "session/chat/hub_client.h"

#include <set>

class ChatClient : public HubClient
{
public:
    explicit ChatClient(HubAccess newAccess) : HubClient("IChatHub", "[Chat]", std::move(newAccess)) {}

    // Who the player is for the hub; none before he has signed in.
    const std::optional<ChatAuthResult>& Auth() const { return auth; }
    int GlobalChannelNumber() const { return globalChannelNumber; }

    Task<std::vector<ChatMessage>> JoinAsync(std::string channel);
    Task<ChatGlobalJoinResult> JoinGlobalAsync(int preferredChannel); // 0: any
    Task<ChatGlobalJoinResult> SwitchGlobalAsync(int channelNumber);
    Task<std::vector<ChatGlobalChannelInfo>> GetGlobalChannelsAsync();
    Task<ChatAuthResult> RefreshNicknameAsync(); // and guild
    Task<> LeaveAsync(std::string channel);
    Task<ChatSendResult> SendAsync(std::string channel, std::string text);
    Task<ChatSendResult> SendWithHeroAsync(std::string channel, std::string text, int heroId);

    std::function<void(const ChatMessage&)> OnMessage;
    std::function<void(const std::string& channel, const std::vector<ChatMessage>&)> OnChannelRejoined;
    std::function<void(const ChatGlobalJoinResult&)> OnGlobalChannelRejoined; // followed by OnChannelRejoined

private:
    void OnSignedIn(const ChatAuthResult& result) override;
    void OnPush(int32_t method, const JsonValue& argument) override;
    Task<> Rejoin() override;
    Task<> RejoinGlobal();

    std::optional<ChatAuthResult> auth;
    std::set<std::string> joined;
    int globalChannelNumber = 0;
    bool numberedGlobalChannelsSupported = true; // a hub that has only one says so when it is asked
};
