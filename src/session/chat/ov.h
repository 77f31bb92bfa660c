// OV: the player's way to the makers' own service. The chat's part of it: one connection to the channels and one for
// whispers, each replaced by the next connect and restored by itself when it breaks.
//
// Calls without a connection answer at once: Error 1, or nothing. Others end within half a minute; when the connection
// breaks meanwhile or the service refuses the call itself, they throw (RpcFailure, TaskTimedOut). All events come on
// the main thread, and from the present connection only.
#pragma once

#include "engine/time/event.h"
#include "engine/time/task.h"
#include "rules/shared/chat_records.h"
#include "rules/shared/errors.h"

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

class ChatClient;
class WhisperClient_Game;
struct HubAccess;

class OV
{
public:
    // ---- Who the player is there

    static std::string UserId();   // of the identity service; empty when nobody is signed in
    static std::string Language(); // the game's, as "Korean"
    static const std::string& Nickname() { return nickname; }
    static const std::string& GuildId() { return guildId; } // empty: in none
    static inline Event<> OnUserChanged;

    static inline Event<const Shared::OVError&> OnError;

    // ---- Connection to the channels

    static inline std::string ChatEndpoint; // "ipv4:127.0.0.1:7002"; counts from the next attempt on

    // False: refused, or nobody answers. It never throws.
    static Task<bool> ChatConnect(std::string sourceLanguage);
    static void ChatDisconnect(); // tells nobody
    static bool ChatConnected();
    static std::string ChatGuildId_Game();    // in which guild the chat has him
    static int ChatConnectionIdentity_Game(); // a new number for each connect, 0 without one

    // The chat reads his name and guild anew. True also when there is nothing to do.
    static Task<bool> ChatRefreshNickname();
    static void ApplyChatIdentity_Game(std::string newNickname, std::string newGuildId);

    static inline Event<const ChatMessage&> OnChatMessage;
    static inline Event<bool> OnChatConnectionChanged;
    // It broke and will not come back by itself: the service does not take the player any more. Connect anew.
    static inline Event<> OnChatGivenUp;
    // After a break: what the channel has now. The global one raises both, its own first.
    static inline Event<const std::string& /*channel*/, const std::vector<ChatMessage>&> OnChatChannelRejoined;
    static inline Event<const ChatGlobalJoinResult&> OnChatGlobalChannelRejoined;

    // ---- Channels: "global", "guild", "coop-recruitment" (ChatRules)

    static Task<std::vector<ChatMessage>> ChatJoinGlobal() { return ChatJoin(ChatRules::kGlobal); }
    static Task<ChatGlobalJoinResult> ChatJoinGlobalChannel(int preferredChannel); // 0: any
    static Task<ChatGlobalJoinResult> ChatSwitchGlobalChannel(int channelNumber);
    static Task<std::vector<ChatGlobalChannelInfo>> ChatGetGlobalChannels();
    static Task<std::vector<ChatMessage>> ChatJoinGuild() { return ChatJoin(ChatRules::kGuild); }
    static Task<std::optional<std::vector<ChatMessage>>> ChatJoinCoop_Game(); // none when the connection changed
    static Task<> ChatLeave(std::string channel);
    static Task<> ChatLeaveGlobal() { return ChatLeave(ChatRules::kGlobal); }
    static Task<> ChatLeaveGuild() { return ChatLeave(ChatRules::kGuild); }

    static Task<bool> ChatSend(std::string channel, std::string text); // without a portrait
    static Task<bool> ChatSendGlobal(std::string text) { return ChatSend(ChatRules::kGlobal, std::move(text)); }
    static Task<bool> ChatSendGuild(std::string text) { return ChatSend(ChatRules::kGuild, std::move(text)); }
    // `canSend` is asked once, right before the line goes out.
    static Task<ChatSendResult> ChatSendWithResult_Game(std::string channel, std::string text,
                                                        std::function<bool()> canSend = {});
    static Task<ChatSendResult> ChatSendGlobalWithResult_Game(std::string text)
    {
        return ChatSendWithResult_Game(ChatRules::kGlobal, std::move(text));
    }
    static Task<ChatSendResult> ChatSendGuildWithResult_Game(std::string text)
    {
        return ChatSendWithResult_Game(ChatRules::kGuild, std::move(text));
    }

    // ---- Whispers

    static Task<bool> WhisperConnect_Game(std::string sourceLanguage); // never throws
    static void WhisperDisconnect_Game();
    static bool WhisperConnected_Game();
    static inline Event<const WhisperMessage_Game&> OnWhisperMessage_Game;
    static inline Event<bool> OnWhisperConnectionChanged_Game; // false also from WhisperDisconnect_Game

    static Task<WhisperConversationListResult_Game> WhisperGetConversations_Game();
    static Task<WhisperOpenResult_Game> WhisperOpenConversation_Game(std::string targetUid, std::string targetNickname);
    static Task<WhisperSendResult_Game> WhisperSend_Game(std::string targetUid, std::string targetNickname,
                                                         std::string text);
    static Task<WhisperBlockResult_Game> WhisperSetBlocked_Game(std::string targetUid, std::string targetNickname,
                                                                bool blocked);
    static Task<WhisperMarkReadResult_Game> WhisperMarkRead_Game(std::string targetUid,
                                                                 std::string readThroughMessageId);

    // ---- Questions over HTTP. None of them throws.

    static Task<std::pair<std::string, Shared::OVError>> TranslateChat(std::string text, std::string targetLanguage,
                                                                       std::string sourceLanguage);
    // Those of exactly this name; none when the service does not answer.
    static Task<std::pair<std::optional<std::vector<ChatCandidate_Game>>, Shared::OVError>>
    SearchChatUser_Game(std::string nickname);
    static Task<std::optional<std::map<std::string, int>>> GetChatHeroIds_Game(std::vector<std::string> userIds);

private:
    static void HandleStatusCode(int status);

    static Task<> EndWithGame(); // both connections
    static HubAccess MakeHubAccess(std::string sourceLanguage);
    static bool IsBlocked(); // and will be until he signs in anew
    static void TakeRefusal(int error);
    static Task<bool> ChatRefreshNicknameForClient_Game(std::shared_ptr<ChatClient> client);
    static Task<std::vector<ChatMessage>> ChatJoin(std::string channel);
    static Task<bool> PrepareSend(std::shared_ptr<ChatClient> client);
    static int HeroId(); // whose portrait goes with his lines

    static inline std::string nickname, guildId;
    static inline std::shared_ptr<ChatClient> chatClient;
    static inline int chatConnectionCount = 0;
    static inline bool chatNicknameRefreshPending = false;
    static inline std::shared_ptr<WhisperClient_Game> whisperClient_Game;
};
