// The channel in which players look for partners. It is joined once the player has asked for it.
#include "core/platform/server_clock.h"
#include "engine/device/log.h"
#include "session/chat/channels.h"
#include "session/clock/server_manager.h"
#include "session/ov/ov.h"

namespace {

// Declared ahead because the channel's constructor takes it, while its body reads that channel
// through GetCoopMessages_Game.
std::string_view FittingKey();
ChatChannel channel(ChatRules::kCoop, GameChatSession::CoopChanged_Game, GameChatSession::CoopChanged_Game, FittingKey,
                    "Str_ChatSendFailed");
// Stays set when a join fails, so that ReturnToCoop can try again. Only ResetCoop clears it.
bool isRequested = false;
Task<bool> joining;

std::string_view FittingKey()
{
    // Judged by the filtered list, so a channel with nothing but outdated invitations counts as
    // empty.
    return GameChatSession::GetCoopMessages_Game().empty() ? "Str_ChatCoopEmpty" : "";
}

void OnConnectionChanged(bool isConnected)
{
    // Before the player has asked for this channel, breaks and returns of the connection leave its
    // status alone.
    if (isRequested)
        channel.OnConnectionChanged(isConnected);
}

// Held for the program's whole run. The handlers for lines and rejoins get those of other channels
// too, hence the checks of the name.
const Subscription subscriptions[] = {
    OV::OnChatMessage.Add([](const ChatMessage& line) {
        if (line.Channel == channel.name)
            channel.Take(line);
    }),
    OV::OnChatConnectionChanged.Add(&OnConnectionChanged),
    OV::OnChatGivenUp.Add([] { OnConnectionChanged(false); }),
    OV::OnChatChannelRejoined.Add([](const std::string& name, const std::vector<ChatMessage>& history) {
        if (name == channel.name)
            channel.Enter(history);
    }),
};

Task<bool> Join(int request)
{
    channel.status.Set("Str_ChatJoining");
    // Tells a failed join, which leaves it without a value, from a channel that was entered but
    // has no lines yet.
    std::optional<std::vector<ChatMessage>> history;
    try {
        history = co_await OV::ChatJoinCoop_Game();
    } catch (const std::exception& failure) {
        Log::Warning("[Chat] The partners' channel was not joined: {}", failure.what());
    }
    // The player may have changed during the wait. An outdated run then touches neither lines nor
    // status, as both belong to the newer player.
    if (!Chat::IsCurrent(request))
        co_return false;
    if (history)
        channel.Enter(*history);
    else if (OV::ChatConnected()) // else the status already tells of the broken connection
        channel.status.Set("Str_ChatJoinFailed");
    co_return history.has_value();
}

} // namespace

void Chat::ResetCoop()
{
    isRequested = false;
    joining = {}; // the old task runs on, and finds that it is no longer wanted
    channel.Reset();
}

void Chat::ReturnToCoop()
{
    if (isRequested && !channel.IsReturning())
        GameChatSession::EnsureCoopAsync_Game();
}

Task<bool> GameChatSession::EnsureCoopAsync_Game()
{
    if (!IsEnabled())
        co_return false;
    const bool hasPlayer = Chat::HasPlayer(channel.status);
    isRequested = true; // so he joins as soon as there is a connection
    if (!hasPlayer)
        co_return false;
    const bool isJoined = co_await EnsureGlobalAsync();
    if (!isJoined) {
        if (!channel.IsReturning())
            channel.status.Set("Str_ChatServerConnectionFailed");
        co_return false;
    }
    if (IsCoopReady_Game())
        co_return true;
    // Callers who come during a join wait for the same task, so the hub is asked once. The
    // generation is taken at the start, which lets Join notice a reset in the meantime.
    if (joining.IsDone())
        joining = Join(Chat::Generation());
    co_return co_await joining;
}

bool GameChatSession::IsCoopReady_Game()
{
    return IsReady() && channel.IsIn();
}

std::string GameChatSession::CoopStatusText_Game()
{
    return channel.status.Text();
}

std::vector<ChatMessage> GameChatSession::GetCoopMessages_Game()
{
    constexpr double kLongestSearch = 60; // minutes; older invitations lead to rooms that are gone
    std::vector<ChatMessage> lines = channel.lines.All();
    // Filters a copy; the channel keeps its lines. The time of writing is converted first, so that
    // it can be subtracted from the server's clock. A line from 13:00 is still there at 14:00,
    // with exactly 60 minutes, and gone at 14:01.
    std::erase_if(lines, [now = ServerClock::Now()](const ChatMessage& line) {
        const DateTime written = ServerManager::ConvertToKr(DateTime::FromUnixMilliseconds(line.UnixMs));
        return (now - written).TotalMinutes() > kLongestSearch;
    });
    return lines;
}

Task<bool> GameChatSession::SendCoopAsync_Game(std::string text, std::function<bool()> canSend)
{
    // An empty canSend means that there is no condition, here and in isWanted.
    if (!IsEnabled() || (canSend && !canSend()))
        co_return false;
    // Checked before the channel is joined, so a text that can't be sent doesn't set off a join or
    // mark the channel as requested.
    text = Chat::Sendable(text, channel.status);
    if (text.empty())
        co_return false;
    const bool isReady = co_await EnsureCoopAsync_Game();
    if (!isReady)
        co_return false;
    // The room may have closed while the join was awaited, and the player may change while the
    // line is being sent. So each call of isWanted asks again, against the generation noted after
    // the join.
    const std::function<bool()> isWanted = [request = Chat::Generation(), canSend] {
        return Chat::IsCurrent(request) && (!canSend || canSend());
    };
    co_return co_await channel.Send(std::move(text), isWanted);
}
