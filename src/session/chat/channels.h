// What the source files of GameChatSession know of each other. Nobody else includes it.
#pragma once

#include "session/chat/game_chat_session.h"
#include "session/chat/line_cache.h"
#include "session/chat/send_limit.h"

// The text that a channel shows in place of its lines: what is wrong or under way, else what fits the channel.
class ChatStatus
{
public:
    using FittingKey = std::string_view (*)(); // empty: nothing to say

    ChatStatus(Event<>& newChanged, FittingKey newFitting) : changed(newChanged), fitting(newFitting)
    {
        all.push_back(this);
    }
    ChatStatus(const ChatStatus&) = delete;

    void Set(std::string_view newKey); // of the text
    void Settle() { Set(""); }         // all is well
    std::string Text() const;

    static void CountDown(); // the seconds of "too many messages", in all of them

private:
    bool IsLimit() const { return key == ChatSendLimit::kKnown || key == ChatSendLimit::kUnknown; }

    Event<>& changed;
    FittingKey fitting;
    std::string key;

    static inline std::vector<ChatStatus*> all;
};

// A channel of the chat's connection.
class ChatChannel
{
public:
    ChatChannel(const char* newName, Event<>& newLinesChanged, Event<>& statusChanged, ChatStatus::FittingKey fitting,
                std::string_view newSendFailed)
        : name(newName), status(statusChanged, fitting), linesChanged(newLinesChanged), sendFailed(newSendFailed)
    {
    }

    const std::string name;
    ChatStatus status;
    LineCache<ChatMessage> lines;

    // ---- Whether the player is in it. That ends with its connection. One that only broke restores itself and brings
    // him back: he waits for that rather than to connect anew.
    void Enter(const std::vector<ChatMessage>& history);
    void Leave() { connection = 0; }
    bool IsIn() const;
    bool IsReturning() const;
    void OnConnectionChanged(bool isConnected);

    void Take(const ChatMessage& line); // a new one
    void Reset();

    // False when the line did not go out, or is no longer wanted when the answer comes.
    Task<bool> Send(std::string text, std::function<bool()> isWanted);

private:
    Event<>& linesChanged;
    std::string_view sendFailed;
    int connection = 0; // on which he entered it
    bool isBroken = false;
};

namespace Chat {

// ---- The chat belongs to one player until it is reset. Each reset makes what was asked before worth nothing.

bool HasPlayer(ChatStatus& status); // false, and the status tells it, while nobody is signed in
int Generation();
bool IsCurrent(int generation);

// ---- Sending

ChatSendLimit& SendLimit(); // of the present player
// The text as it goes out. Empty: there is nothing to send, or he has sent too much, and the status tells it.
std::string Sendable(std::string_view text, ChatStatus& status);
// Of a line whose answer was lost with the connection: whether it is among the later ones when the connection is back.
// Nothing can be sent until then, so nobody waits for this in vain.
Task<bool> HasArrived(std::string text, int64_t after, std::function<bool()> isAway,
                      std::function<std::vector<ChatMessage>()> lines);

// ---- Lines for the lobby

struct Preview
{
    int64_t unixMs = 0; // 0: there is none
    std::string text;
};
std::string ShownName(std::string_view nickname);
std::string PreviewOf(const ChatMessage& line, std::string_view label); // as the player may see it

Task<bool> SendGlobal(std::string text, std::function<bool()> isStillWanted);

Preview GlobalPreview();
Preview GuildPreview();
Preview WhisperPreview();
Preview NoticePreview();

// ---- For the reset

void ResetGlobal();
void ResetGuild();
void ResetCoop();
void ResetWhispers();
void ClearNotices();
void ResetAnnouncements();

void ReturnToCoop(); // after a new connection, if the player was there

} // namespace Chat
