// The numbered global channels, of which the player is in one. The chat's connection is made by joining one, so the
// other channels call EnsureGlobalAsync first. After a new connection the player returns to the channel where he was.
#include "engine/device/log.h"
#include "session/chat/channels.h"
#include "session/chat/hooks.h"
#include "session/cloud/cloud_manager.h"
#include "session/ov/ov.h"

namespace {

std::string_view FittingKey();
ChatChannel channel(ChatRules::kGlobal, GameChatSession::MessagesChanged, GameChatSession::StatusChanged, FittingKey,
                    "Str_ChatSendFailed");
// Filled by OnLine while IsEntering holds, because the lines of the new channel may come before
// the answer that names it. Enter sorts them out.
std::vector<ChatMessage> early; // lines of a channel that the player is just entering
int number = 0, population = 0;
// The channel asked for while SwitchGlobalChannelAsync waits, else 0. Another switch or a send is
// refused meanwhile.
int switchingTo = 0;
Task<bool> connecting;
// Handed over only when connecting. Once the player's language differs, IsReady turns false and
// the next Connect starts a new connection.
std::string language; // of his lines, as the service was told

std::string_view FittingKey()
{
    return number == 0 ? "Str_ChatWaiting" : channel.lines.Newest() ? "" : "Str_ChatNoMessages";
}

void Enter(const ChatGlobalJoinResult& result)
{
    // Coming back to the same channel keeps the lines already there; another channel starts empty.
    if (result.ChannelNumber != number)
        channel.lines.Clear();
    number = result.ChannelNumber;
    population = result.Population;
    // Needs the new `number`. On a move from 3 to 5, an early line of 5 is added and one of 7 is
    // dropped; the exchange empties the list either way.
    for (const ChatMessage& line : std::exchange(early, {}))
        if (line.GlobalChannelNumber == number)
            channel.lines.Add(line);
    channel.Enter(result.History);
    GameChatSession::GlobalChannelChanged.Raise();
    Chat::ReturnToCoop();
}

bool IsEntering()
{
    return switchingTo || channel.IsReturning() || !connecting.IsDone();
}

void OnLine(const ChatMessage& line)
{
    if (line.Channel != channel.name)
        return;
    // A line without a channel number counts as one of the present channel. One with another
    // number is kept only while he is entering, else dropped.
    if (line.GlobalChannelNumber == 0 || line.GlobalChannelNumber == number)
        channel.Take(line);
    else if (IsEntering())
        early.push_back(line);
}

const Subscription subscriptions[] = {
    OV::OnChatMessage.Add(&OnLine),
    OV::OnChatConnectionChanged.Add([](bool isConnected) { channel.OnConnectionChanged(isConnected); }),
    OV::OnChatGivenUp.Add([] { channel.OnConnectionChanged(false); }),
    OV::OnChatGlobalChannelRejoined.Add(&Enter),
    // The player's identity is renewed every minute. That isn't shown while he is in the chat.
    SessionHooks::ChatStatus.Add([](const std::string& key) {
        if (!GameChatSession::IsReady())
            channel.status.Set(key);
    }),
};

Task<bool> Connect(int request)
{
    // The language can't be changed on a running connection here, so the old one has to end before
    // ChatConnect below is given the new one.
    if (language != OV::Language())
        OV::ChatDisconnect();
    // The connection is being restored already, and joining now would cross that. Enter is then
    // called through OnChatGlobalChannelRejoined.
    if (channel.IsReturning()) {
        channel.status.Set("Str_ChatReconnectingServer");
        co_return false;
    }
    channel.status.Set("Str_ConnectChatServer");
    try {
        if (!OV::ChatConnected()) {
            language = OV::Language();
            const bool isConnected = co_await OV::ChatConnect(language);
            if (!isConnected)
                throw std::runtime_error("refused");
        }
        // Asked again after each wait: a reset or a change of player may have come meanwhile, and
        // then this answer must touch neither lines nor status.
        if (!Chat::IsCurrent(request))
            co_return false;
        // After a lost connection `number` is still the channel where he was; after a reset it is
        // 0.
        const ChatGlobalJoinResult result = co_await OV::ChatJoinGlobalChannel(number);
        if (!Chat::IsCurrent(request))
            co_return false;
        if (!result.Ok) {
            channel.status.Set("Str_ChatJoinFailed");
            co_return false;
        }
        Enter(result);
    } catch (const std::exception& failure) {
        // A request that is no longer wanted fails silently, since the status by now belongs to a
        // newer one.
        if (Chat::IsCurrent(request)) {
            Log::Warning("[Chat] No connection: {}", failure.what());
            channel.status.Set("Str_ChatServerConnectionFailed");
        }
        co_return false;
    }
    // Not awaited: the whispers join on their own, and whether they succeed doesn't change the
    // result for the global channel.
    GameChatSession::EnsureWhisperAsync_Game();
    co_return true;
}

std::string_view SwitchFailure(int error)
{
    switch (error) {
    case ChatJoinError::kNoChannel:
        return "Str_ChatChannelClosed";
    case ChatJoinError::kFull:
        return "Str_ChatSelectedChannelFull";
    case ChatJoinError::kTooSoon:
        return "Str_ChatSwitchCooldown";
    default:
        return "Str_ChatChannelMoveFailed";
    }
}

} // namespace

void Chat::ResetGlobal()
{
    connecting = {}; // the old task runs on, and finds that it is no longer wanted
    early.clear();
    number = population = switchingTo = 0;
    channel.Reset();
    GameChatSession::GlobalChannelChanged.Raise();
}

Chat::Preview Chat::GlobalPreview()
{
    const ChatMessage* newest = channel.lines.Newest();
    return newest ? Preview{newest->UnixMs, PreviewOf(*newest, "")} : Preview{};
}

Task<bool> GameChatSession::EnsureGlobalAsync()
{
    if (IsReady())
        co_return true;
    if (!IsEnabled())
        co_return false;
    const bool isIdentified = co_await CloudManager::EnsureChatIdentity_Game();
    if (!isIdentified)
        co_return false;
    // The chat may have been switched off during the wait. HasPlayer has to come before
    // Generation() below, as it may reset and so raise it.
    if (!IsEnabled() || !Chat::HasPlayer(channel.status))
        co_return false;
    // Callers that come while a connection is being made wait for the same task, so there is one
    // attempt at a time.
    if (connecting.IsDone())
        connecting = Connect(Chat::Generation());
    co_return co_await connecting;
}

bool GameChatSession::IsReady()
{
    return Chat::IsCurrent(Chat::Generation()) && channel.IsIn() && language == OV::Language();
}

bool GameChatSession::IsConnecting()
{
    return !connecting.IsDone();
}

std::string GameChatSession::StatusText()
{
    return channel.status.Text();
}

std::vector<ChatMessage> GameChatSession::GetGlobalMessages()
{
    return channel.lines.All();
}

int GameChatSession::CurrentGlobalChannelNumber()
{
    return number;
}

int GameChatSession::CurrentGlobalChannelPopulation()
{
    return population;
}

bool GameChatSession::IsSwitchingGlobalChannel()
{
    return switchingTo != 0;
}

int GameChatSession::GlobalSendContextGeneration_Game()
{
    return Chat::Generation();
}

bool GameChatSession::IsCurrentGlobalSendContext_Game(int generation, const std::string& userId)
{
    return Chat::IsCurrent(generation) && userId == OV::UserId();
}

Task<std::vector<ChatGlobalChannelInfo>> GameChatSession::GetGlobalChannelsAsync()
{
    std::vector<ChatGlobalChannelInfo> channels;
    const bool isJoined = co_await EnsureGlobalAsync();
    if (!isJoined)
        co_return channels;
    // Taken after joining, because EnsureGlobalAsync may itself reset when the player has changed.
    const int request = Chat::Generation();
    try {
        channels = co_await OV::ChatGetGlobalChannels();
    } catch (const std::exception& failure) {
        Log::Warning("[Chat] No list of channels: {}", failure.what());
        if (Chat::IsCurrent(request))
            channel.status.Set("Str_ChatLoadChannelsFailed");
    }
    // A list that was asked for before a reset or for another player is not handed out.
    if (!Chat::IsCurrent(request))
        channels.clear();
    co_return channels;
}

Task<bool> GameChatSession::SwitchGlobalChannelAsync(int channelNumber)
{
    // While he is in channel 3, asking for 3 gives true at once, and asking for 0 gives false
    // without a word to the service.
    if (!IsEnabled() || channelNumber < 1 || channelNumber == number)
        co_return IsEnabled() && channelNumber == number;
    const bool isJoined = co_await EnsureGlobalAsync();
    if (!isJoined)
        co_return false;
    // Tested after the wait, during which another call may have begun a switch of its own.
    if (switchingTo)
        co_return false;
    const int request = Chat::Generation();
    switchingTo = channelNumber;
    GlobalChannelChanged.Raise();
    ChatGlobalJoinResult result;
    try {
        result = co_await OV::ChatSwitchGlobalChannel(channelNumber);
    } catch (const std::exception& failure) {
        Log::Warning("[Chat] The channel stays: {}", failure.what());
    }
    // Only the generation counts here. If the chat is merely no longer current without a reset,
    // switchingTo must still be put back below, or later switches and sends would be refused.
    if (request != Chat::Generation()) // a reset has ended the switch, too
        co_return false;
    switchingTo = 0;
    if (result.Ok)
        Enter(result);
    else {
        // The early lines were meant for a channel that he didn't enter.
        early.clear();
        channel.status.Set(SwitchFailure(result.Error));
        GlobalChannelChanged.Raise();
    }
    co_return result.Ok;
}

Task<bool> GameChatSession::SendGlobalAsync(std::string text)
{
    return Chat::SendGlobal(std::move(text), [] { return true; });
}

Task<bool> Chat::SendGlobal(std::string text, std::function<bool()> isStillWanted)
{
    if (!GameChatSession::IsEnabled() || !isStillWanted())
        co_return false;
    text = Sendable(text, channel.status);
    if (text.empty())
        co_return false;
    if (switchingTo) {
        channel.status.Set("Str_ChatWaitForChannelSwitch");
        co_return false;
    }
    const bool isJoined = co_await GameChatSession::EnsureGlobalAsync();
    if (!isJoined)
        co_return false;
    // Takes the generation after joining, so a reset made on the way there doesn't void the line.
    // One made from here on does, and so does a caller who no longer wants it.
    const std::function<bool()> isWanted = [request = Generation(), isStillWanted] {
        return IsCurrent(request) && isStillWanted();
    };
    co_return co_await channel.Send(std::move(text), isWanted);
}
