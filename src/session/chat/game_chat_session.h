// GameChatSession: the chat as the game sees it. It keeps the lines of each channel, its status, and how many whispers
// are unread. Windows read it again whenever an event tells that something changed.
//
// - Nothing here throws. A call returns whether it worked; if not, the status text of its channel tells why.
// - Each Ensure… may be called at any time and by several at once. ChatManager calls them every few seconds.
// - Late answers, for a player, guild or partner that is no longer the present one, change nothing.
//
// Each channel has a source file of its own; what they share is in channels.h.
#pragma once

#include "engine/time/event.h"
#include "engine/time/task.h"
#include "rules/shared/chat_records.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class GameChatSession
{
public:
    static constexpr int MaxMessageTextLength = ChatRules::kLongestText;
    static constexpr std::string_view SystemMessageUid = "__system__";

    // ---- On and off

    static bool IsEnabled();
    static void SetEnabled(bool enabled);
    static void RefreshAvailabilityFromProgress(); // on for a signed-in player who may chat now
    static bool IsAllowedBySettings_Game();
    static bool CanShowChatUi_Game();
    static void ResetForLogout();     // forgets everything and disconnects
    static void ResetFeatureToggle(); // as if the program had just begun: for tests
    static inline Event<> EnabledChanged;

    // ---- What all channels share

    static std::string PreviewText(); // the newest line of all, for the lobby
    static bool IsMine(const ChatMessage& message);
    static bool IsSystemMessage(const ChatMessage& message) { return message.Uid == SystemMessageUid; }
    // Fits into rich text as it stands, and into one line; at most MaxMessageTextLength long.
    static std::string GetSafeDisplayText(std::string_view text);

    // The thousand newest translations.
    static std::optional<std::string> TryGetTranslation(const std::string& messageKey,
                                                        const std::string& targetLanguage);
    static void StoreTranslation(const std::string& messageKey, const std::string& targetLanguage,
                                 const std::string& translated);
    static void NotifyLocalBlockChanged_Game();

    // Call it each frame while a chat is open: it counts the seconds of "too many messages" down.
    static void RefreshChatRateLimitFeedback_Game();

    // ---- The numbered global channels

    static Task<bool> EnsureGlobalAsync();
    static bool IsReady();
    static bool IsConnecting();
    static std::string StatusText();
    static std::vector<ChatMessage> GetGlobalMessages();
    static std::vector<ChatMessage> GetGlobalDisplayMessages_Game(); // with the battle's notices
    static Task<bool> SendGlobalAsync(std::string text);

    static int CurrentGlobalChannelNumber(); // 0: in none
    static int CurrentGlobalChannelPopulation();
    static Task<std::vector<ChatGlobalChannelInfo>> GetGlobalChannelsAsync(); // empty when it failed
    static Task<bool> SwitchGlobalChannelAsync(int channelNumber);
    static bool IsSwitchingGlobalChannel();

    // Take the generation when a send begins: its answer counts as long as that is still the current one.
    static int GlobalSendContextGeneration_Game();
    static bool IsCurrentGlobalSendContext_Game(int generation, const std::string& userId);

    static inline Event<> MessagesChanged, StatusChanged, GlobalChannelChanged;

    // ---- The player's guild

    static Task<bool> EnsureGuildAsync_Game();
    static Task<bool> RefreshGuildMembershipAsync_Game(); // joins anew, as after a change of guild
    static bool IsGuildReady_Game();
    static bool CanSendGuild_Game() { return IsGuildReady_Game(); }
    static bool IsGuildConnecting_Game();
    static std::string GuildStatusText_Game();
    static std::vector<ChatMessage> GetGuildMessages_Game();
    static std::string GetGuildDisplayText_Game(const ChatMessage& message);    // without a system line's mark
    static Task<bool> SendGuildAsync_Game(std::string text);                    // a line that the player typed
    static Task<bool> SendGuildNotice(std::string_view mark, std::string text); // a line of his game (guild_marks.h)
    static bool IsGuildPreviewLatest_Game();                                    // PreviewText is the guild's

    static int GuildSendContextGeneration_Game();
    static bool IsCurrentGuildSendContext_Game(int generation, const std::string& userId);

    static inline Event<> GuildChanged_Game; // lines or status

    // ---- Looking for partners

    static Task<bool> EnsureCoopAsync_Game();
    static bool IsCoopReady_Game();
    static std::string CoopStatusText_Game();
    static std::vector<ChatMessage> GetCoopMessages_Game();
    // `canSend` is asked right before the line goes out.
    static Task<bool> SendCoopAsync_Game(std::string text, std::function<bool()> canSend = {});
    static Task<bool> SendRoomInviteAsync_Game(std::string code, std::function<bool()> isRoomOpen);

    static inline Event<> CoopChanged_Game; // lines or status

    // ---- Whispers: conversations with one player each, of which one may be selected

    static Task<bool> EnsureWhisperAsync_Game();
    static bool IsWhisperReady_Game();
    static bool IsWhisperConnecting_Game();
    static std::string WhisperStatusText_Game();

    static Task<bool> RefreshWhisperConversationsAsync_Game();
    static std::vector<WhisperConversationSummary_Game> GetWhisperConversations_Game(); // the newest first
    static int TotalUnreadWhispers_Game();                                              // at most 999
    static std::optional<ChatCandidate_Game> TryGetLatestUnreadWhisperTarget_Game();

    static Task<bool> OpenWhisperConversationAsync_Game(std::string targetUid, std::string targetNickname);
    static Task<bool> RefreshSelectedWhisperConversationAsync_Game();
    static bool HasSelectedWhisperTarget_Game();
    static std::string SelectedWhisperTargetUid_Game();
    static std::string SelectedWhisperTargetNickname_Game();
    static int SelectedWhisperSendRestriction_Game(); // the error that a send would get; 0: none
    static bool CanSendSelectedWhisper_Game();
    static bool SelectedWhisperHistoryNeedsRefresh_Game(); // open it again before it is shown
    static std::vector<ChatMessage> GetSelectedWhisperMessages_Game();

    // A conversation on the screen counts as read. A window first says that it wants to show it, and once it has
    // loaded, that it does.
    static void SetWhisperConversationDesiredVisible_Game(bool visible);
    static void SetWhisperConversationVisible_Game(bool visible);

    static Task<bool> SendWhisperAsync_Game(std::string text); // only from a conversation that is on the screen
    // To this partner, whichever conversation is selected.
    static Task<bool> SendWhisperToAsync_Game(std::string targetUid, std::string targetNickname, std::string text);
    static Task<bool> SetWhisperBlockedAsync_Game(std::string targetUid, std::string targetNickname, bool blocked);

    static int WhisperSendContextGeneration_Game();
    static int WhisperSendContextSelectionVersion_Game();
    static bool IsCurrentWhisperSendContext_Game(int generation, int selectionVersion, const std::string& userId,
                                                 const std::string& targetUid);

    static inline Event<> WhisperChanged_Game; // conversations, selection, lines or status

    // ---- Notices of a battle for two: lines of this device only. `context` names the battle.

    static void BeginBattleNotices_Game(const void* context, int verifiedTick);
    // Ticks never go back; at each, an event is told once.
    static bool AppendBattleNotice_Game(const void* context, int tick, const std::string& eventKey,
                                        const std::string& text, int64_t unixMs);
    static void EndBattleNotices_Game(const void* context);
    static bool HasBattleNoticeContext_Game();
    static bool IsBattleNoticeReadOnly_Game(); // there are only notices: the chat itself is off
    static bool IsBattleSystemMessage_Game(const ChatMessage& message);

    static inline Event<> BattleNoticesChanged_Game;

    // ---- What the game tells the global channel in the player's name, at a pace that leaves him his own lines

    static void QueueLegacyAnnouncement_Game(std::string text); // dropped after two minutes
    static void ServiceLegacyAnnouncements_Game();              // sends at most one
};
