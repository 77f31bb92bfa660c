// ChatManager: the guild's chat for the guild's screens, which know nothing else of the chat. It also keeps the whole
// chat connected: every few seconds it connects whatever isn't.
#pragma once

#include "core/pool/singleton_generate.h"
#include "engine/time/event.h"
#include "engine/time/task.h"
#include "rules/shared/chat_records.h"

#include <string>
#include <string_view>
#include <vector>

struct ChatMessageData // a line as the guild's screens show it
{
    std::string nickname, message;
    std::string time; // "2025-12-31 23:59", local time
    bool isMe = false;
    bool isSystem = false, isHighlight = false, isRefresh = false;
};

class ChatManager : public Singleton_Generate<ChatManager>
{
public:
    static bool exists() { return isRunning; }
    static ChatManager* Connected(); // none while nothing can be sent
    bool isConnected() const;
    const std::vector<ChatMessageData>& messageHistory() const { return history; } // the oldest first

    void Init(); // once there is a player; may be called again

    void JoinGuildChannel();                          // the player's guild may be another one now
    void LeaveGuildChannel() {}                       // its lines still come: other screens show them
    void UpdateNickname(const std::string& nickname); // the player has a new one

    // A failure is told to the player only when he wrote the line himself.
    void SendMessage(std::string message);
    void SendSystemMessage(const std::string& message);
    void SendHighlightMessage(const std::string& message);
    void SendSystemRefreshMessage(const std::string& message);
    void SendRefreshMessage();

    Event<const ChatMessageData&> OnMessageReceived; // each new line …
    Event<> OnHistoryLoaded;                         // … and the whole list, whenever it may have changed

    void OnCreated() override;
    void OnFrame() override;
    void OnRemoved() override;

private:
    void OnGuildLine(const ChatMessage& line);
    void RefreshGuildHistory();
    void ReloadGuild(); // soon
    void TellGuildChanged();

    static inline bool isRunning = false;

    std::vector<ChatMessageData> history;
    bool isInitialized = false;
    std::string account; // the player whose chat it is
    std::string guild;   // as the guild's pages know it
    Task<> connecting;
    double refreshAt = 0;
    double changeAt = 0, changeTold = 0; // when the guild is to be read anew, and was
};
