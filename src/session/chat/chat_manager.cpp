/*
 * Keeps the chat connected from the frame loop and turns the guild's lines into rows for display.
 * OnFrame notices a new account or guild, tells of a guild change that is due, and starts Connect
 * once the last run has ended and the pause is over. Arriving lines pass through OnGuildLine,
 * where a mark from another member can schedule a reload, while RefreshGuildHistory rebuilds the
 * whole list. Until Init has run, OnFrame does nothing.
 */
#include "session/chat/chat_manager.h"

#include "core/events/event_manager.h"
#include "core/popups/toast_manager.h"
#include "engine/device/log.h"
#include "rules/shared/guild_marks.h"
#include "rules/text/date_time.h"
#include "session/api/guilds.h"
#include "session/chat/game_chat_session.h"
#include "session/cloud/cloud_manager.h"
#include "session/guild/guild_cache.h"
#include "session/ov/ov.h"

namespace {

constexpr double kRefreshSeconds = 5;
constexpr double kChangeSeconds = 3; // no member can make the others read the guild more often than this

ChatMessageData Convert(const ChatMessage& line)
{
    const std::string_view mark = GuildMarks::Of(line.Text);
    ChatMessageData data;
    data.nickname = GameChatSession::GetSafeDisplayText(line.Nickname);
    data.message = GameChatSession::GetSafeDisplayText(GameChatSession::GetGuildDisplayText_Game(line));
    data.time = DateTime::FromUnixMilliseconds(line.UnixMs).ToLocal().ToText("yyyy-MM-dd HH:mm");
    data.isMe = GameChatSession::IsMine(line);
    // True for whatever mark the line carries, so a highlight or a change has this flag besides
    // its own.
    data.isSystem = !mark.empty();
    data.isHighlight = mark == GuildMarks::kHighlight;
    data.isRefresh = mark == GuildMarks::kChange;
    return data;
}

// Each step returns at once when there is nothing to do. The identity comes first, since his name or guild may be new.
Task<> Connect()
{
    const bool isIdentified = co_await CloudManager::EnsureChatIdentity_Game();
    if (!isIdentified)
        co_return;
    const bool isJoined = co_await GameChatSession::EnsureGlobalAsync();
    if (!isJoined)
        co_return;
    // The results of these two aren't looked at: one that fails doesn't hold up the other's turn,
    // and gets another try in a later run.
    co_await GameChatSession::EnsureWhisperAsync_Game();
    co_await GameChatSession::EnsureGuildAsync_Game();
}

// Takes the text by value, so that the coroutine owns it after SendMessage has returned.
Task<> SendTyped(std::string message)
{
    const bool isSent = co_await GameChatSession::SendGuildAsync_Game(std::move(message));
    if (!isSent)
        Toast("Str_ChatSendFailed");
}

} // namespace

void ChatManager::OnCreated()
{
    isRunning = true;
}

void ChatManager::OnRemoved()
{
    isRunning = false;
}

void ChatManager::Init()
{
    // JoinGuildChannel calls Init each time, and without this guard every call would subscribe
    // again and handle each line once more.
    if (std::exchange(isInitialized, true))
        return;
    GameChatSession::GuildChanged_Game.Add(this, [this] { RefreshGuildHistory(); });
    OV::OnChatMessage.Add(this, [this](const ChatMessage& line) { OnGuildLine(line); });
    OV::OnUserChanged.Add(this, [this] { // a guild may have let him in or expelled him meanwhile
        // Waits until the cache holds a guild or reports IsOutside. Before that, the remembered
        // guild may be empty merely because nothing has been read.
        if (OV::GuildId() != guild && (GuildCache::Get() || GuildCache::IsOutside()))
            ReloadGuild();
    });
}

ChatManager* ChatManager::Connected()
{
    return exists() && instance().isConnected() ? &instance() : nullptr;
}

bool ChatManager::isConnected() const
{
    return GameChatSession::IsGuildReady_Game();
}

void ChatManager::JoinGuildChannel()
{
    Init();
    CloudManager::RefreshChatProfile_Game();
    // Lets the next frame connect without waiting out the rest of the five seconds.
    refreshAt = 0;
}

// The name itself isn't used: raising the count of profile changes makes the identity step fetch
// it anew.
void ChatManager::UpdateNickname(const std::string&)
{
    JoinGuildChannel();
}

// ---- Staying connected

void ChatManager::OnFrame()
{
    if (!isInitialized)
        return;
    // Signing out counts as well, since the id is then empty, so one account's lines don't remain
    // for the next.
    if (const std::string userId = CloudManager::ChatSessionUserId_Game(); userId != account) {
        account = userId;
        history.clear();
        GameChatSession::ResetForLogout();
        refreshAt = 0;
    }
    const GuildInfo* own = GuildCache::Get();
    if (const std::string present = own ? own->inDate : ""; present != guild) {
        guild = present;
        JoinGuildChannel();
    }
    const double now = Time::RealNow();
    // Zero means that no reload is pending.
    if (changeAt && now >= changeAt)
        TellGuildChanged();

    GameChatSession::RefreshAvailabilityFromProgress();
    // One Connect runs at a time: a run that takes longer than the pause delays the next until it
    // has ended.
    if (!GameChatSession::IsEnabled() || !connecting.IsDone() || now < refreshAt)
        return;
    refreshAt = now + kRefreshSeconds;
    connecting = Connect();
}

// ---- The guild's lines

void ChatManager::OnGuildLine(const ChatMessage& line)
{
    if (line.Channel != ChatRules::kGuild)
        return;
    const std::string_view mark = GuildMarks::Of(line.Text);
    if (!GameChatSession::IsMine(line) && (mark == GuildMarks::kRefresh || mark == GuildMarks::kChange))
        ReloadGuild();
    // A kRefresh line is only a signal and raises no message, whereas a kChange line does both.
    if (mark != GuildMarks::kRefresh)
        OnMessageReceived.Raise(Convert(line));
}

void ChatManager::ReloadGuild()
{
    // Requests close together merge into one. After a reload at 100, requests at 101 and 102 both
    // give 103; one at 110 gives 110, so it is due on the next frame.
    changeAt = std::max(Time::RealNow(), changeTold + kChangeSeconds);
}

void ChatManager::TellGuildChanged()
{
    // Cleared before the event is raised, so a request made by a listener is kept for a later
    // frame instead of being wiped.
    changeTold = std::exchange(changeAt, 0);
    EventManager::Invoke_Event(UEventType::GuildChanged);
    API::RefreshGuildCache();
}

void ChatManager::RefreshGuildHistory()
{
    // Refills the list that messageHistory() hands out, so references to its rows don't outlive
    // this call.
    history.clear();
    for (const ChatMessage& line : GameChatSession::GetGuildMessages_Game())
        history.push_back(Convert(line));
    OnHistoryLoaded.Raise();
}

// ---- Sending

void ChatManager::SendMessage(std::string message)
{
    SendTyped(std::move(message));
}

void ChatManager::SendSystemMessage(const std::string& message)
{
    GameChatSession::SendGuildNotice(GuildMarks::kSystem, message);
}

void ChatManager::SendHighlightMessage(const std::string& message)
{
    GameChatSession::SendGuildNotice(GuildMarks::kHighlight, message);
}

void ChatManager::SendSystemRefreshMessage(const std::string& message)
{
    GameChatSession::SendGuildNotice(GuildMarks::kChange, message);
}

void ChatManager::SendRefreshMessage()
{
    GameChatSession::SendGuildNotice(GuildMarks::kRefresh, "");
}
