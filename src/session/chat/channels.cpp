/*
 * Keeps what the chat's channels have in common: the status text, the player's presence, the lines
 * and the sending. A channel counts as entered only on the connection noted in Enter, and events
 * of the connection change its status. Sendable checks a text before ChatChannel::Send takes it
 * out, and the outcome goes back into the limit that all channels share.
 */
#include "session/chat/channels.h"

#include "engine/device/log.h"
#include "engine/text/strings.h"
#include "engine/time/time.h"
#include "rules/text/as_seen.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "session/ov/ov.h"

// ---- ChatStatus

void ChatStatus::Set(std::string_view newKey)
{
    if (key == newKey)
        return;
    key = newKey;
    changed.Raise();
}

std::string ChatStatus::Text() const
{
    const int seconds = IsLimit() ? Chat::SendLimit().SecondsLeft(Time::RealNow()) : 0;
    if (seconds)
        return Format(Lan::Get(key), seconds);
    // When the seconds have run out, the limit's text gives way to the fitting one, though the key
    // is still set.
    const std::string_view shown = key.empty() || IsLimit() ? fitting() : key;
    return shown.empty() ? "" : Lan::Get(shown);
}

void ChatStatus::CountDown()
{
    static int told = 0;
    const int seconds = Chat::SendLimit().SecondsLeft(Time::RealNow());
    // Raised only when the number of seconds has changed, including the step to 0 that removes the
    // text.
    if (seconds == std::exchange(told, seconds))
        return;
    for (ChatStatus* status : all)
        if (status->IsLimit())
            status->changed.Raise();
}

// ---- ChatChannel

void ChatChannel::Enter(const std::vector<ChatMessage>& history)
{
    connection = OV::ChatConnectionIdentity_Game();
    isBroken = false;
    for (const ChatMessage& line : history)
        lines.Add(line);
    status.Settle();
    linesChanged.Raise();
}

bool ChatChannel::IsIn() const
{
    // A new connection has another identity, so an entry made on an earlier one no longer counts.
    return connection != 0 && connection == OV::ChatConnectionIdentity_Game() && OV::ChatConnected() && !isBroken;
}

bool ChatChannel::IsReturning() const
{
    return connection != 0 && connection == OV::ChatConnectionIdentity_Game() && !IsIn();
}

void ChatChannel::OnConnectionChanged(bool isConnected)
{
    if (isConnected && IsIn())
        return;
    // Once broken, the channel stays so even when the connection is back; only Enter clears it.
    // Until then IsReturning holds and the status says that it is rejoining.
    isBroken = isBroken || !isConnected;
    if (isConnected)
        status.Set(IsReturning() ? "Str_ChatRejoining" : "Str_ChatJoining");
    else
        status.Set(IsReturning() ? "Str_ChatReconnectingServer" : "Str_ChatDisconnected");
}

void ChatChannel::Take(const ChatMessage& line)
{
    if (!lines.Add(line))
        return;
    status.Settle();
    linesChanged.Raise();
}

void ChatChannel::Reset()
{
    Leave();
    lines.Clear();
    status.Settle();
    linesChanged.Raise();
}

Task<bool> ChatChannel::Send(std::string text, std::function<bool()> isWanted)
{
    // Noted before sending, so that an older line with the same words isn't taken for this one if
    // the answer is lost.
    const int64_t before = lines.Newest() ? lines.Newest()->UnixMs : 0;
    std::optional<ChatSendResult> answer;
    try {
        answer = co_await OV::ChatSendWithResult_Game(name, text, isWanted);
    } catch (const std::exception& failure) {
        Log::Warning("[Chat] No answer to a line: {}", failure.what());
    }
    if (!answer) {
        // Waiting ends when the player is back in the channel, when the line isn't wanted any
        // more, or when WhileAway gives up.
        const std::function<bool()> isAway = [this, isWanted] { return isWanted() && !IsIn(); };
        co_await Chat::WhileAway(isAway);
        answer.emplace().Ok = std::ranges::any_of(lines.All(), [&](const ChatMessage& line) {
            return line.UnixMs > before && line.Text == text && GameChatSession::IsMine(line);
        });
    }
    // Comes before the result is used: an answer for a line no longer wanted must not change the
    // limit or the status.
    if (!isWanted())
        co_return false;
    if (answer->Ok) {
        Chat::SendLimit().Accepted(Time::RealNow());
        co_return true;
    }
    if (answer->Error == ChatSendError::kNotInGuild || answer->Error == ChatSendError::kNotInChannel)
        Leave(); // the next Ensure… joins the channel again
    if (answer->Error == ChatSendError::kTooMany)
        status.Set(Chat::SendLimit().Refused(Time::RealNow()));
    else
        status.Set(answer->Error == ChatSendError::kNotInGuild ? "Str_ChatGuildNotMember" : sendFailed);
    co_return false;
}

// ---- Sending

ChatSendLimit& Chat::SendLimit()
{
    static std::string owner;
    static ChatSendLimit limit;
    // Another player starts with a fresh limit, as the sender before him used up only his own.
    if (owner != OV::UserId()) {
        owner = OV::UserId();
        limit = {};
    }
    return limit;
}

std::string Chat::Sendable(std::string_view text, ChatStatus& status)
{
    const std::string safe = GameChatSession::GetSafeDisplayText(text);
    // A blank text ends here, before the limit is asked, and leaves the status alone.
    if (IsBlank(safe))
        return "";
    if (const std::string_view refusal = SendLimit().Refusal(Time::RealNow()); !refusal.empty()) {
        status.Set(refusal);
        return "";
    }
    return std::string(Trim(safe));
}

Task<> Chat::WhileAway(std::function<bool()> isAway)
{
    constexpr double kPatience = 60; // seconds: after a break of twenty, the next try may come so late
    // The end is fixed when the wait begins, so it doesn't move with each check.
    const std::function<bool()> isWaiting = [isAway, end = Time::RealNow() + kPatience] {
        return isAway() && Time::RealNow() < end;
    };
    return While(isWaiting);
}
