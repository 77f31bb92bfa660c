// The guild's channel. The player's guild is known in three places, and each hears of a change in its own time: the
// guild's pages, his chat identity from the game's service (OV::GuildId), and the chat's sign-in
// (OV::ChatGuildId_Game). He is in the channel while the last two agree.
#include "engine/device/log.h"
#include "engine/text/strings.h"
#include "engine/time/time.h"
#include "rules/shared/guild_marks.h"
#include "session/chat/channels.h"
#include "session/ov/ov.h"

namespace {

constexpr double kDisputeSeconds = 60;

std::string_view FittingKey();
ChatChannel channel(ChatRules::kGuild, GameChatSession::GuildChanged_Game, GameChatSession::GuildChanged_Game,
                    FittingKey, "Str_ChatGuildSendFailed");
std::string guildId; // whose lines are kept; empty: none's
// Does for the guild what the generation does for the whole chat: a request keeps the number, and
// a later change makes it outdated.
int binding = 0;     // counts the changes of guildId
Task<bool> joining;

struct Dispute // the chat was asked again, and still has the player in another guild
{
    std::string guild, chatGuild;
    double until = 0;
} dispute;

std::string_view FittingKey()
{
    return guildId.empty() ? "Str_ChatGuildNotMember" : channel.lines.Newest() ? "" : "Str_ChatGuildNoMessages";
}

void Bind(const std::string& newGuildId)
{
    // An unchanged guild leaves everything alone, so EnsureGuildAsync_Game can call this each time
    // without losing the lines.
    if (guildId == newGuildId)
        return;
    guildId = newGuildId;
    ++binding;
    joining = {}; // the old task runs on, and finds that it is no longer wanted
    channel.Reset();
}

bool IsCurrent(int request)
{
    // The guild is compared too, because the player's identity may name another one before Bind
    // has been called for it.
    return request == binding && GameChatSession::IsEnabled() && guildId == OV::GuildId();
}

bool IsOfGuild(const ChatMessage& line)
{
    // Lines that start with kRefresh are kept out of the list, whether they come singly or in a
    // history.
    return line.Channel == channel.name && !guildId.empty() && line.GuildId == guildId &&
           !line.Text.starts_with(GuildMarks::kRefresh);
}

void Enter(std::vector<ChatMessage> history)
{
    std::erase_if(history, [](const ChatMessage& line) { return !IsOfGuild(line); });
    channel.Enter(history);
}

void OnConnectionChanged(bool isConnected)
{
    // Without a guild, the coming and going of the connection leaves the channel and its status as
    // they are.
    if (!guildId.empty())
        channel.OnConnectionChanged(isConnected);
}

const Subscription subscriptions[] = {
    OV::OnChatMessage.Add([](const ChatMessage& line) {
        if (IsOfGuild(line))
            channel.Take(line);
    }),
    OV::OnChatConnectionChanged.Add(&OnConnectionChanged),
    OV::OnChatGivenUp.Add([] { OnConnectionChanged(false); }),
    OV::OnChatChannelRejoined.Add([](const std::string& name, const std::vector<ChatMessage>& history) {
        // A history that comes after a reconnect is taken only if the chat signed him in for the
        // guild whose lines are kept.
        if (name == channel.name && guildId == OV::ChatGuildId_Game())
            Enter(history);
    }),
};

bool DoesChatAgree()
{
    // Two empty IDs agree as well: the player is in no guild, and the chat knows it.
    return OV::ChatGuildId_Game() == OV::GuildId();
}

// Has the chat look up the player's guild. Should that not help, he signs in anew, but not time and again: it
// interrupts his other channels.
Task<bool> SettleGuild()
{
    if (DoesChatAgree())
        co_return true;
    // Holds only for the same pair of guilds. A dispute noted at second 100 stops new attempts
    // until 160, but if either ID changes at 110, the next attempt goes ahead.
    if (dispute.guild == OV::GuildId() && dispute.chatGuild == OV::ChatGuildId_Game() &&
        Time::RealNow() < dispute.until)
        co_return false;
    try {
        // A failure here is only logged, since signing in anew is tried next anyway.
        co_await OV::ChatRefreshNickname();
    } catch (const std::exception& failure) {
        Log::Warning("[Chat] 길드 소속 fresh 조회 실패: {}", failure.what());
    }
    if (DoesChatAgree())
        co_return true;
    OV::ChatDisconnect();
    const bool isJoined = co_await GameChatSession::EnsureGlobalAsync();
    if (!isJoined)
        co_return false;
    // Noted only after a new sign-in that worked and still disagrees. When the connection itself
    // failed, the next call may try again at once.
    if (!DoesChatAgree())
        dispute = {OV::GuildId(), OV::ChatGuildId_Game(), Time::RealNow() + kDisputeSeconds};
    co_return DoesChatAgree();
}

Task<bool> Join(int request)
{
    try {
        const bool isAgreed = co_await SettleGuild();
        if (!IsCurrent(request))
            co_return false;
        // Reached when he has left his guild and the chat had yet to learn of it: that is settled
        // now, and there is nothing to join.
        if (guildId.empty())
            co_return false;
        if (isAgreed) {
            channel.status.Set("Str_ChatJoining");
            const std::vector<ChatMessage> history = co_await OV::ChatJoinGuild();
            // The connection may have ended during the wait. Entering then would show him in a
            // channel that he is no longer connected to.
            if (!IsCurrent(request) || !OV::ChatConnected())
                co_return false;
            Enter(history);
            co_return true;
        }
    } catch (const std::exception& failure) {
        Log::Warning("[Chat] The guild's channel was not joined: {}", failure.what());
    }
    if (IsCurrent(request))
        channel.status.Set("Str_ChatGuildJoinFailed");
    co_return false;
}

Task<bool> Send(std::string text)
{
    if (!GameChatSession::IsEnabled())
        co_return false;
    // The guild for which the line was written. Connecting and joining can take a while, and the
    // line must not reach the members of another guild.
    const std::string readers = OV::GuildId();
    if (readers.empty()) {
        channel.status.Set("Str_ChatGuildNotMember");
        co_return false;
    }
    text = Chat::Sendable(text, channel.status);
    if (text.empty())
        co_return false;
    const bool isReady = co_await GameChatSession::EnsureGuildAsync_Game();
    if (!isReady || readers != guildId) // he has changed guilds meanwhile
        co_return false;
    const std::function<bool()> isWanted = [request = binding] { return IsCurrent(request); };
    co_return co_await channel.Send(std::move(text), isWanted);
}

} // namespace

void Chat::ResetGuild()
{
    Bind("");
    dispute = {};
}

Chat::Preview Chat::GuildPreview()
{
    const ChatMessage* newest = channel.lines.Newest();
    if (!newest)
        return {};
    return {newest->UnixMs, PreviewOf(*newest, "Str_ChatGuild")};
}

Task<bool> GameChatSession::EnsureGuildAsync_Game()
{
    if (!IsEnabled() || !Chat::HasPlayer(channel.status))
        co_return false;
    // Comes before the test for readiness, so that after a change of guild the old lines are gone
    // and `binding` is the new one when Join takes it.
    Bind(OV::GuildId());
    if (IsGuildReady_Game())
        co_return true;
    // With no guild on either side there is nothing to do. If only the chat still names one, the
    // call goes on, so that SettleGuild can correct it.
    if (guildId.empty() && DoesChatAgree()) {
        channel.status.Settle();
        co_return false;
    }
    const bool isJoined = co_await EnsureGlobalAsync();
    if (!isJoined) {
        // While the channel is returning by itself, its status is left as it is.
        if (!channel.IsReturning())
            channel.status.Set("Str_ChatServerConnectionFailed");
        co_return false;
    }
    if (joining.IsDone())
        joining = Join(binding);
    co_return co_await joining;
}

Task<bool> GameChatSession::RefreshGuildMembershipAsync_Game()
{
    // Unbinding first makes the Bind that follows count as a change even for the same guild:
    // `binding` goes from 4 to 5 and then 6, and a running join is outdated. It also ends a
    // dispute, so the chat is asked again at once.
    Chat::ResetGuild();
    return EnsureGuildAsync_Game();
}

bool GameChatSession::IsGuildReady_Game()
{
    return IsEnabled() && !guildId.empty() && guildId == OV::GuildId() && DoesChatAgree() && channel.IsIn();
}

bool GameChatSession::IsGuildConnecting_Game()
{
    return !joining.IsDone();
}

std::string GameChatSession::GuildStatusText_Game()
{
    return channel.status.Text();
}

std::vector<ChatMessage> GameChatSession::GetGuildMessages_Game()
{
    return channel.lines.All();
}

std::string GameChatSession::GetGuildDisplayText_Game(const ChatMessage& message)
{
    // Marks mean something only in the guild's channel; the same characters in another channel are
    // shown as they stand.
    const size_t mark = message.Channel == channel.name ? GuildMarks::Of(message.Text).size() : 0;
    return message.Text.substr(mark);
}

bool GameChatSession::IsGuildPreviewLatest_Game()
{
    const int64_t time = Chat::GuildPreview().unixMs;
    // Ties follow the order in PreviewText: at equal times the guild wins over the global channel
    // and loses to a whisper.
    return time && time >= Chat::GlobalPreview().unixMs && time > Chat::WhisperPreview().unixMs;
}

int GameChatSession::GuildSendContextGeneration_Game()
{
    return binding;
}

bool GameChatSession::IsCurrentGuildSendContext_Game(int generation, const std::string& userId)
{
    return IsCurrent(generation) && userId == OV::UserId();
}

Task<bool> GameChatSession::SendGuildAsync_Game(std::string text)
{
    text = GetSafeDisplayText(text); // turns "<SYS>" into a mark, too
    // Marks at the start are taken off until none is left, so that a typed line can't pass for one
    // from SendGuildNotice. "<SYS> <SYS> hi" ends as "hi"; a line of marks alone ends empty.
    std::string_view typed = Trim(text);
    while (!GuildMarks::Of(typed).empty())
        typed = Trim(typed.substr(GuildMarks::Of(typed).size()));
    return Send(std::string(typed));
}

Task<bool> GameChatSession::SendGuildNotice(std::string_view mark, std::string text)
{
    return Send(std::string(mark) + text);
}
