// OV: the player's connection to the makers' own service, with a sign-in of its own beside the game's. The game uses it
// for the chat. Other calls are for programs without the game's session, which call Init, SignIn and Start first.
//
// The chat has one connection to the channels and one for whispers, each replaced by the next connect and restored by
// itself when it breaks. Calls without a connection answer at once: Error 1, or nothing. Others end within half a
// minute; when the connection breaks meanwhile or the service refuses the call itself, they throw (RpcFailure,
// TaskTimedOut). All events come on the main thread, and from the present connection only.
#pragma once

#include "engine/json/json.h"
#include "engine/time/event.h"
#include "engine/time/task.h"
#include "rules/shared/chat_records.h"
#include "rules/shared/replies.h"
#include "session/backend/orvane_config.h"

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

class ChatClient;
class WhisperClient_Game;
struct GuildInfo;
struct HttpReply;
struct HubAccess;

enum class SignInType : int32_t
{
    None,
    Guest,
    Google,
    Apple
};

class OV
{
    using OVError = Shared::OVError;

public:
    template <class T>
    using Answer = std::pair<std::optional<T>, OVError>; // OVErrors::None: it went well

    // ---- Who the player is for that service

    static std::string UserId();   // of the identity service; empty when nobody is signed in
    static std::string Language(); // the game's, as "Korean"
    static const std::string& Nickname() { return nickname; }
    static const std::string& GuildId() { return guildId; } // empty: in none
    static inline Event<> OnUserChanged;

    // What the service told last; none before it did.
    static const std::optional<Shared::UserData>& User() { return user; }
    static const std::optional<Shared::GuildData>& Guild() { return guild; }
    static inline Event<> OnGuildChanged;

    static inline Event<const OVError&, const JsonValue& /*detail*/> OnError;

    // ---- Calls over HTTP: one at a time, in no certain order. None throws.

    static inline Event<bool> OnBusy;
    // Asks the player whether to try once more when the service can't be reached.
    static inline std::function<Task<bool>(OVError, std::string message)> OnRetryPrompt;

    template <class T>
    static Task<Answer<T>> RemoteUser(std::string method, JsonValue param = {})
    {
        return RemoteCall<T>("user", std::move(method), std::move(param));
    }
    static Task<OVError> RemoteUser(std::string method, JsonValue param = {});
    template <class T>
    static Task<Answer<T>> RemoteGuild(std::string method, JsonValue param = {})
    {
        return RemoteCall<T>("guild", std::move(method), std::move(param));
    }
    static Task<OVError> RemoteGuild(std::string method, JsonValue param = {});

    // ---- Start

    struct BootstrapInfo
    {
        std::string minVersion, maxVersion; // empty: any
        bool running = false;
        int64_t openTime = 0;
        std::string serverUrlDev, serverUrlLive;
        RECORD_ANY_CASE(minVersion, maxVersion, running, openTime, serverUrlDev, serverUrlLive);
    };
    // Finds out whether this version may play, and with which server.
    static Task<OVError> Init();
    static Task<std::optional<BootstrapInfo>> GetBootstrap(); // throws when there is no readable answer
    // After the sign-in: loads the shared tables that the program brings, and then newer ones from the service.
    static Task<OVError> Start();
    static Task<OVError> Connect() { return RemoteUser("Connect"); }
    static Task<Answer<std::map<std::string, std::string>>> GetTables();
    static void LoadLocalTables(const std::string& version);
    static Task<Answer<DateTime>> GetServerTime() { return RemoteUser<DateTime>("GetServerTime"); }

    // ---- Signing in: to the identity service, and with its token to this one

    static Task<OVError> QuickSignIn(); // as the player whom the identity service still knows
    static Task<OVError> SignIn(SignInType type);
    static Task<OVError> LinkAccount(SignInType type); // gives a guest an account that he can use elsewhere
    static bool IsGuest();
    static Task<OVError> DeleteUser();
    static Task<OVError> ChangeNickname(std::string newNickname);

    // ---- Messages while the game is closed. Whether the player wants them is stored on the device.

    static bool IsPushSubscribed();
    static bool IsOsPushAuthorized();
    static Task<> InitPush(); // tells the push service what he chose
    static Task<bool> SetPushSubscribed(bool enabled);
    static Task<bool> TogglePushSubscribed() { return SetPushSubscribed(!IsPushSubscribed()); }

    // ---- Guilds, named by when they were founded; mail, ranks and notices

    static Task<Answer<GuildInfo>> GetGuildInfo(); // the player's own
    static Task<Answer<std::string>> CreateGuild(std::string guildName);
    static Task<OVError> RequestJoinGuild(std::string newGuildId);
    static Task<Answer<std::vector<Shared::GuildMember>>> GetGuildRequests();
    static Task<OVError> HandleGuildRequest(std::string userId, bool accept);
    static Task<OVError> KickGuildMember(std::string userId);
    // The cursor is the last guild of the page before. The service knows one direction.
    static Task<Answer<std::vector<GuildInfo>>> GetGuildList(std::string cursor, std::string direction);
    static Task<Answer<std::vector<GuildInfo>>> SearchGuild(std::string byId, std::string byName);
    static Task<OVError> LeaveGuild();
    static Task<Answer<Shared::LeaderboardResult>> GetRanks(std::string leaderboardId);
    static Task<Answer<std::vector<Shared::Mail>>> GetMails();
    static Task<Answer<Shared::Mail>> ReadMail(std::string mailId); // and gives its rewards
    static Task<Answer<std::vector<Shared::Mail>>> ReadAllMails();  // except those with a choice
    static Task<Answer<std::vector<Shared::Notice>>> GetNotices();

    // ---- Connection to the channels

    // Such as "127.0.0.1:7002". The service tells it; one in the settings takes precedence. Used by the next attempt.
    static inline std::string ChatEndpoint;

    static HubAccess MakeHubAccess(std::string sourceLanguage); // to any of the service's hubs, as this player

    // False when it was refused or nobody answered. Never throws.
    static Task<bool> ChatConnect(std::string sourceLanguage);
    static void ChatDisconnect(); // raises no event
    static bool ChatConnected();
    static std::string ChatGuildId_Game();    // the player's guild as the chat knows it
    static int ChatConnectionIdentity_Game(); // a new number for each connect, 0 without one

    // Has the chat read the player's name and guild anew. True also when there is nothing to do.
    static Task<bool> ChatRefreshNickname();
    static void ApplyChatIdentity_Game(std::string newNickname, std::string newGuildId);

    static inline Event<const ChatMessage&> OnChatMessage;
    static inline Event<bool> OnChatConnectionChanged;
    // The connection broke and will not come back by itself, as the service has refused the player. Connect anew.
    static inline Event<> OnChatGivenUp;
    // After a break: the lines that the channel has now. The global channel raises both events, the second one first.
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
    // Players with exactly this name; none when the service does not answer.
    static Task<std::pair<std::optional<std::vector<ChatCandidate_Game>>, Shared::OVError>>
    SearchChatUser_Game(std::string nickname);
    static Task<std::optional<std::map<std::string, int>>> GetChatHeroIds_Game(std::vector<std::string> userIds);

private:
    using Reader = std::function<void(const JsonValue& result)>;

    template <class T>
    static Task<Answer<T>> RemoteCall(std::string prefix, std::string method, JsonValue param)
    {
        Answer<T> answer;
        // `read` writes into this task's frame: that is safe, as the call ends with the task.
        const Reader read = [&answer](const JsonValue& result) { ReadValue(result, answer.first.emplace()); };
        answer.second = co_await RemoteCall(std::move(prefix), std::move(method), std::move(param), read);
        co_return answer;
    }
    static Task<OVError> RemoteCall(std::string prefix, std::string method, JsonValue param, Reader read);
    static OVError TakeReply(const HttpReply& reply, const Reader& read);
    static void OnRemoteResult(const Shared::RemoteResponse<>& reply);
    static void HandleStatusCode(int status);
    static const std::string& ServerDomain() { return OrvaneConfig::Instance().Domain(connectionType); }
    static std::string Url(const std::string& prefix, const std::string& method);

    static OVError Fail(const OVError& error, const JsonValue& detail = {}); // raises OnError, too
    static Task<OVError> SignIn();
    static Task<std::string> GetGoogleIdToken(); // throws when the player doesn't sign in
    static void HandleLinkException(const std::exception& failure);
    static Task<bool> SubscribePush();
    static Task<bool> UnsubscribePush();

    static Task<> EndWithGame(); // closes both connections
    static bool IsBlocked();     // the hubs refuse him until he signs in anew
    static void TakeRefusal(int error);
    static Task<bool> ChatRefreshNicknameForClient_Game(std::shared_ptr<ChatClient> client);
    static Task<std::vector<ChatMessage>> ChatJoin(std::string channel);
    static Task<bool> PrepareSend(std::shared_ptr<ChatClient> client);
    static int HeroId(); // the portrait beside his lines

    static inline std::string nickname, guildId;
    static inline std::optional<Shared::UserData> user;
    static inline std::optional<Shared::GuildData> guild;
    static inline int updateCount = 0;
    static inline bool isBusy = false, hasToldGuild = false; // the last reply had the guild
    static inline std::string token, tableVersion;
    static inline ConnectionType connectionType = ConnectionType::Local;
    static inline std::shared_ptr<ChatClient> chatClient;
    static inline int chatConnectionCount = 0;
    static inline bool chatNicknameRefreshPending = false;
    static inline std::shared_ptr<WhisperClient_Game> whisperClient_Game;
};
