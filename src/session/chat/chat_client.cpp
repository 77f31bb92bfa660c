/*
 * Turns the chat hub's calls into coroutines and keeps what is needed to restore the player's
 * place after a break: the set of joined channels and the number of the global one. Successful
 * joins fill the set, LeaveAsync and a refused rejoin take from it, and Rejoin walks it to enter
 * each channel again and tell the listeners. The global calls share a flag on whether the hub
 * knows numbered channels: a kNoSuchMethod answer clears it, and a sign-in or an answered
 * JoinGlobalAsync sets it again.
 */
#include "session/chat/chat_client.h"

#include "engine/device/log.h"

namespace {

// The Error of a switch on a hub without numbered channels. It is made here and doesn't come from
// the hub.
constexpr int32_t kNoNumbers = 5;

// Stands in for the hub's list when the hub can't give one. The number must match the one that
// JoinGlobalAsync sets in its fallback.
std::vector<ChatGlobalChannelInfo> OnlyChannel()
{
    return {{.ChannelNumber = 1}};
}

} // namespace

void ChatClient::OnSignedIn(const ChatAuthResult& result)
{
    auth = result;
    // Numbered calls are tried anew after each sign-in, even if the hub refused them before.
    numberedGlobalChannelsSupported = true;
}

void ChatClient::OnPush(int32_t method, const JsonValue& argument)
{
    if (method == MethodId("OnMessage") && OnMessage)
        OnMessage(Packed::Read<ChatMessage>(argument));
}

// ---- Channels

Task<std::vector<ChatMessage>> ChatClient::JoinAsync(std::string channel)
{
    // Keeps the client alive while the coroutine is suspended, since members are used after the
    // co_await.
    const auto self = shared_from_this();
    if (!Connected())
        co_return std::vector<ChatMessage>();
    if (channel == ChatRules::kGlobal) {
        // Asks for the number held last, 0 at first. A refusal gives an empty list, which the
        // caller can't tell from a channel without lines.
        ChatGlobalJoinResult result = co_await JoinGlobalAsync(globalChannelNumber);
        co_return result.Ok ? std::move(result.History) : std::vector<ChatMessage>();
    }
    std::vector<ChatMessage> lines = co_await Call<std::vector<ChatMessage>>("JoinAsync", channel);
    // Not reached when the call throws, so a channel that was never entered isn't joined again
    // after a break.
    joined.insert(channel);
    co_return lines;
}

Task<ChatGlobalJoinResult> ChatClient::JoinGlobalAsync(int preferredChannel)
{
    const auto self = shared_from_this();
    if (!Connected())
        co_return ChatGlobalJoinResult{.Error = ChatAuthError::kNoConnection};
    ChatGlobalJoinResult result;
    try {
        result = co_await Call<ChatGlobalJoinResult>("JoinGlobalAsync", preferredChannel);
        numberedGlobalChannelsSupported = true;
    } catch (const RpcFailure& failure) {
        // Only a missing method leads to the fallback. Other failures go to the caller, with the
        // set and the number unchanged.
        if (failure.code != RpcStatus::kNoSuchMethod)
            throw;
        numberedGlobalChannelsSupported = false;
    }
    // C++ allows no co_await inside a catch block, so the handler only clears the flag and the
    // plain join is made here.
    if (!numberedGlobalChannelsSupported) {
        const std::string channel = ChatRules::kGlobal;
        result.History = co_await Call<std::vector<ChatMessage>>("JoinAsync", channel);
        result.Ok = true;
        result.ChannelNumber = 1;
    }
    if (result.Ok) {
        // The hub's number counts, not the wished one: with 0 asked and 3 given, 3 is kept and
        // asked for after a break.
        globalChannelNumber = result.ChannelNumber;
        joined.insert(ChatRules::kGlobal);
    }
    co_return result;
}

Task<ChatGlobalJoinResult> ChatClient::SwitchGlobalAsync(int channelNumber)
{
    const auto self = shared_from_this();
    if (!Connected())
        co_return ChatGlobalJoinResult{.Error = ChatAuthError::kNoConnection};
    if (numberedGlobalChannelsSupported) {
        try {
            const auto result = co_await Call<ChatGlobalJoinResult>("SwitchGlobalAsync", channelNumber);
            if (result.Ok)
                globalChannelNumber = result.ChannelNumber;
            co_return result;
        } catch (const RpcFailure& failure) {
            if (failure.code != RpcStatus::kNoSuchMethod)
                throw;
            // From now on a switch answers kNoNumbers without asking the hub, until the flag is
            // set again.
            numberedGlobalChannelsSupported = false;
        }
    }
    co_return ChatGlobalJoinResult{.Error = kNoNumbers};
}

Task<std::vector<ChatGlobalChannelInfo>> ChatClient::GetGlobalChannelsAsync()
{
    const auto self = shared_from_this();
    if (!Connected())
        co_return std::vector<ChatGlobalChannelInfo>();
    if (numberedGlobalChannelsSupported) {
        try {
            co_return co_await Call<std::vector<ChatGlobalChannelInfo>>("GetGlobalChannelsAsync");
        } catch (const RpcFailure& failure) {
            if (failure.code != RpcStatus::kNoSuchMethod)
                throw;
            numberedGlobalChannelsSupported = false;
        }
    }
    co_return OnlyChannel();
}

Task<> ChatClient::LeaveAsync(std::string channel)
{
    joined.erase(channel); // even if the hub isn't reached
    if (Connected())
        co_await Call<void>("LeaveAsync", channel);
}

// ---- Lines

Task<ChatAuthResult> ChatClient::RefreshNicknameAsync()
{
    const auto self = shared_from_this();
    if (!Connected())
        co_return ChatAuthResult{.Error = ChatAuthError::kNoConnection};
    const auto result = co_await Call<ChatAuthResult>("RefreshNicknameAsync");
    // A refusal goes to the caller, but the earlier identity stays in place.
    if (result.Ok)
        auth = result;
    co_return result;
}

Task<ChatSendResult> ChatClient::SendAsync(std::string channel, std::string text)
{
    if (!Connected())
        co_return ChatSendResult{.Error = ChatAuthError::kNoConnection};
    co_return co_await Call<ChatSendResult>("SendAsync", channel, text);
}

Task<ChatSendResult> ChatClient::SendWithHeroAsync(std::string channel, std::string text, int heroId)
{
    if (!Connected())
        co_return ChatSendResult{.Error = ChatAuthError::kNoConnection};
    co_return co_await Call<ChatSendResult>("SendWithHeroAsync", channel, text, heroId);
}

// ---- After a break

Task<> ChatClient::Rejoin()
{
    // A copy, because the set can change during the co_awaits below: LeaveAsync and the handler
    // erase from it, and that could invalidate an iterator in use.
    const std::vector<std::string> channels(joined.begin(), joined.end());
    for (const std::string& channel : channels) {
        if (channel == ChatRules::kGlobal) {
            co_await RejoinGlobal();
            continue;
        }
        try {
            const auto lines = co_await Call<std::vector<ChatMessage>>("JoinAsync", channel);
            Tell([this, channel, lines] {
                if (OnChannelRejoined)
                    OnChannelRejoined(channel, lines);
            });
        } catch (const RpcFailure& failure) {
            // With the connection gone, the failure ends the whole run and the channel stays in
            // the set for the next one. With it intact, the hub has refused just this channel, so
            // it is forgotten and the loop goes on.
            if (!Connected())
                throw;
            Log::Warning("[Chat] {} is closed to the player now: {}", channel, failure.what()); // he has left the guild
            joined.erase(channel);
        }
    }
}

Task<> ChatClient::RejoinGlobal()
{
    const ChatGlobalJoinResult result = co_await JoinGlobalAsync(globalChannelNumber);
    // Unlike a refusal of another channel, this one isn't caught in Rejoin: it ends the run before
    // the channels that sort after the global one, and the global one stays in the set.
    if (!result.Ok)
        throw std::runtime_error(fmt::format("전체 채널 재입장 실패: error={}", result.Error));
    Tell([this, result] {
        if (OnGlobalChannelRejoined)
            OnGlobalChannelRejoined(result);
        if (OnChannelRejoined)
            OnChannelRejoined(ChatRules::kGlobal, result.History);
    });
}
