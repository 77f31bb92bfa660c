// ChatClient: the connection to the channels. It remembers those that the player has joined, and joins them again after
// a break. While it is broken, calls answer at once: Error 1, or nothing.
#pragma once

#include "session/chat/hub_client.h"

#include <set>

class ChatClient : public HubClient
{
public:
    explicit ChatClient(HubAccess newAccess) : HubClient("IChatHub", "[Chat]", std::move(newAccess)) {}

    // Who the hub says he is; none before he has signed in.
    const std::optional<ChatAuthResult>& Auth() const { return auth; }
    int GlobalChannelNumber() const { return globalChannelNumber; }

    Task<std::vector<ChatMessage>> Join(std::string channel);
    Task<ChatGlobalJoinResult> JoinGlobal(int preferredChannel); // 0: any
    Task<ChatGlobalJoinResult> SwitchGlobal(int channelNumber);
    Task<std::vector<ChatGlobalChannelInfo>> GetGlobalChannels();
    Task<ChatAuthResult> RefreshNickname(); // and guild
    Task<> Leave(std::string channel);
    Task<ChatSendResult> Send(std::string channel, std::string text);
    Task<ChatSendResult> SendWithHero(std::string channel, std::string text, int heroId);

    std::function<void(const ChatMessage&)> onMessage;
    std::function<void(const std::string& channel, const std::vector<ChatMessage>&)> onChannelRejoined;
    std::function<void(const ChatGlobalJoinResult&)> onGlobalChannelRejoined; // the one before comes after it, too

private:
    void OnSignedIn(const ChatAuthResult& result) override;
    void OnPush(int32_t method, const JsonValue& argument) override;
    Task<> Rejoin() override;
    Task<> RejoinGlobal();

    std::optional<ChatAuthResult> auth;
    std::set<std::string> joined;
    int globalChannelNumber = 0;
    bool hasNumbers = true; // a hub may have one global channel only, and says so when asked for a number
};
