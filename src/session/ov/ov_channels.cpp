// What OV does in the channels.
#include "core/local/local_saving.h"
#include "engine/device/log.h"
#include "session/chat/chat_client.h"
#include "session/ov/ov.h"

namespace {

// Reported when the hub could not be brought to read the new name, so the line was not sent.
constexpr int32_t kNoRefresh = 2;

} // namespace

// Read from the equipped preset at each call, so a change of hero shows from the next line on.
int OV::HeroId()
{
    return static_cast<int>(LocalSaving::GetEquipped().GetPreset().heroType);
}

// The local copy of the pointer keeps the client alive during the wait, even if a disconnect
// clears `chatClient` meanwhile. The other calls here do the same. Without a connection the list
// is empty.
Task<std::vector<ChatMessage>> OV::ChatJoin(std::string channel)
{
    if (const auto client = chatClient)
        co_return co_await client->JoinAsync(std::move(channel));
    co_return std::vector<ChatMessage>();
}

Task<ChatGlobalJoinResult> OV::ChatJoinGlobalChannel(int preferredChannel)
{
    if (const auto client = chatClient)
        co_return co_await client->JoinGlobalAsync(preferredChannel);
    co_return ChatGlobalJoinResult{.Error = ChatAuthError::kNoConnection};
}

Task<ChatGlobalJoinResult> OV::ChatSwitchGlobalChannel(int channelNumber)
{
    if (const auto client = chatClient)
        co_return co_await client->SwitchGlobalAsync(channelNumber);
    co_return ChatGlobalJoinResult{.Error = ChatAuthError::kNoConnection};
}

Task<std::vector<ChatGlobalChannelInfo>> OV::ChatGetGlobalChannels()
{
    if (const auto client = chatClient)
        co_return co_await client->GetGlobalChannelsAsync();
    co_return std::vector<ChatGlobalChannelInfo>();
}

Task<std::optional<std::vector<ChatMessage>>> OV::ChatJoinCoop_Game()
{
    const auto client = chatClient;
    // Also covers a null `client`: nothing is awaited since the copy was taken, so both are the
    // same.
    if (!ChatConnected())
        co_return std::nullopt;
    std::vector<ChatMessage> lines = co_await client->JoinAsync(ChatRules::kCoop);
    // Lines from a connection that was replaced or broke during the wait are dropped. None thus
    // differs from an empty list, which means a channel without lines.
    if (client != chatClient || !client->Connected())
        co_return std::nullopt;
    co_return lines;
}

Task<> OV::ChatLeave(std::string channel)
{
    if (const auto client = chatClient)
        co_await client->LeaveAsync(std::move(channel));
}

// ---- Lines

// The hub shows the name that it knows, so after a change it has to read the new one before the next line is sent.
Task<bool> OV::PrepareSend(std::shared_ptr<ChatClient> client)
{
    // Passes without a request only when the hub has signed him in, no refresh is pending and the
    // names agree. If the hub knows "A" and the nickname is now "B", it refreshes first. A failed
    // refresh stays pending, so the next line tries again.
    if (client->Auth() && !chatNicknameRefreshPending && client->Auth()->Nickname == nickname)
        co_return true;
    co_return co_await ChatRefreshNicknameForClient_Game(client);
}

Task<bool> OV::ChatSend(std::string channel, std::string text)
{
    const auto client = chatClient;
    if (!client)
        co_return false;
    const bool isReady = co_await PrepareSend(client);
    if (!isReady)
        co_return false;
    const ChatSendResult result = co_await client->SendAsync(std::move(channel), std::move(text));
    if (!result.Ok)
        Log::Warning("[Chat] 전송 실패: error={}", result.Error);
    co_return result.Ok;
}

Task<ChatSendResult> OV::ChatSendWithResult_Game(std::string channel, std::string text, std::function<bool()> canSend)
{
    const auto client = chatClient;
    if (!client)
        co_return ChatSendResult{.Error = ChatAuthError::kNoConnection};
    const bool isReady = co_await PrepareSend(client);
    // Must come before the test of `isReady`: a refresh also gives false when the client was
    // replaced, and that should be reported as a lost connection, not as kNoRefresh.
    if (client != chatClient)
        co_return ChatSendResult{.Error = ChatAuthError::kNoConnection};
    if (!isReady)
        co_return ChatSendResult{.Error = kNoRefresh};
    // Asked after the refresh, which may take a while, so that it judges the present state. A
    // refusal gives the same error as a missing connection.
    if (canSend && !canSend())
        co_return ChatSendResult{.Error = ChatAuthError::kNoConnection};
    const ChatSendResult result = co_await client->SendWithHeroAsync(std::move(channel), std::move(text), HeroId());
    if (!result.Ok)
        Log::Warning("[Chat] 전송 실패: error={}", result.Error);
    co_return result;
}
