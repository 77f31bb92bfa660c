// What the source files of GameChatSession share. Nobody else includes it.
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

    void Set(std::string_view newKey); // the text's key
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

    // ---- Whether the player is in the channel. He leaves it when its connection ends. A connection that only broke
    // restores itself and brings him back, which is waited for rather than connecting anew.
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
    int connection = 0; // on which the player entered the channel
    bool isBroken = false;
};

namespace Chat {

// ---- The chat belongs to one player until it is reset. Answers to what was asked before a reset count no more.

bool HasPlayer(ChatStatus& status); // false while nobody is signed in, which the status then tells
int Generation();
bool IsCurrent(int generation);

// ---- Sending

ChatSendLimit& SendLimit(); // of the present player
// The text as it is sent. Empty when it is blank, or when the player has sent too much, which the status then tells.
std::string Sendable(std::string_view text, ChatStatus& status);
// For a line whose answer was lost with the connection: once that is back, the lines tell whether this one has arrived.
// Gives up after a minute. Nothing could be sent before that anyway.
Task<> WhileAway(std::function<bool()> isAway);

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
