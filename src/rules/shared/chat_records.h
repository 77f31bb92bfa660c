// What the chat's streams carry, and what the chat keeps of it. A record travels as the list of its members in this
// order: a new member goes to the end, where older programs skip it, and none is ever taken out.
#pragma once

#include "engine/json/record.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ChatRules {

inline constexpr const char* kGlobal = "global";
inline constexpr const char* kGuild = "guild";
inline constexpr const char* kCoop = "coop-recruitment";
// Channels without lines: a message there only tells the player's game to ask for new friends or mails.
inline constexpr const char* kFriendNews = "friend-news";
inline constexpr const char* kMailNews = "mail-news";

inline constexpr int kLongestText = 200; // UTF-16 units
inline constexpr int kMostPlayers = 300; // in a global channel
inline constexpr int kSendLimit = 5;     // lines and whispers together, in
inline constexpr int kSendSeconds = 10;

} // namespace ChatRules

// ---- Signing in, on both hubs

struct ChatAuthRequest
{
    std::string ProjectId, IdToken, PlayerId;
    std::string SourceLanguage; // in which he writes
    RECORD(ProjectId, IdToken, PlayerId, SourceLanguage);
};

namespace ChatAuthError {

inline constexpr int32_t kNoConnection = 1, kNoAnswer = 2; // made by the client
inline constexpr int32_t kBadToken = 3, kBlocked = 4;      // for good: trying again changes nothing
inline constexpr int32_t kClosed = 5;

constexpr bool IsFinal(int32_t error)
{
    return error == kBadToken || error == kBlocked;
}

} // namespace ChatAuthError

struct ChatAuthResult
{
    bool Ok = false;
    int32_t Error = 0;
    std::string Uid{}, Nickname{}, GuildId{};
    RECORD(Ok, Error, Uid, Nickname, GuildId);
};

// ---- Channels

struct ChatMessage
{
    std::string Channel, Uid, Nickname, Text;
    int64_t UnixMs = 0;              // no two lines of a channel have the same
    int32_t GlobalChannelNumber = 0; // from 1; 0 in other channels
    std::string SourceLanguage, GuildId;
    int32_t HeroId = 0;
    RECORD(Channel, Uid, Nickname, Text, UnixMs, GlobalChannelNumber, SourceLanguage, GuildId, HeroId);
};

namespace ChatJoinError {

inline constexpr int32_t kNoChannel = 5, kFull = 10, kTooSoon = 11;

} // namespace ChatJoinError

struct ChatGlobalJoinResult
{
    bool Ok = false;
    int32_t Error = 0, ChannelNumber = 0, Population = 0;
    std::vector<ChatMessage> History{};
    RECORD(Ok, Error, ChannelNumber, Population, History);
};

struct ChatGlobalChannelInfo
{
    int32_t ChannelNumber = 0, Population = 0;
    RECORD(ChannelNumber, Population);
};

namespace ChatSendError {

inline constexpr int32_t kNotInGuild = 6, kNotInChannel = 7, kBadText = 8, kTooMany = 9;

} // namespace ChatSendError

struct ChatSendResult
{
    bool Ok = false;
    int32_t Error = 0;
    RECORD(Ok, Error);
};

// ---- Whispers

namespace WhisperError {

inline constexpr int32_t kNoConnection = 1, kNoAnswer = 2; // made by the client
inline constexpr int32_t kNoPartner = 5;                   // nobody, or the player himself
inline constexpr int32_t kPartnerGone = 7;
inline constexpr int32_t kFailed = 10, kTooMany = 11, kBlocked = 12;
inline constexpr int32_t kEmptyAnswer = 13; // made by the client

} // namespace WhisperError

struct WhisperAuthResult_Game
{
    bool Ok = false;
    int32_t Error = 0;
    std::string Uid{}, Nickname{};
    RECORD(Ok, Error, Uid, Nickname);
};

struct WhisperMessage_Game
{
    std::string MessageId, FromUid, FromNickname, ToUid, ToNickname, Text;
    int64_t UnixMs = 0;
    std::string SourceLanguage;
    int32_t HeroId = 0;
    RECORD(MessageId, FromUid, FromNickname, ToUid, ToNickname, Text, UnixMs, SourceLanguage, HeroId);
};

struct WhisperConversationSummary_Game
{
    std::string TargetUid, TargetNickname, LastText;
    int64_t LastUnixMs = 0;
    int32_t UnreadCount = 0;
    std::string LastMessageId;
    bool IsLastMine = false; // LastText was written by the player who asks
    RECORD(TargetUid, TargetNickname, LastText, LastUnixMs, UnreadCount, LastMessageId, IsLastMine);
};

struct WhisperConversationListResult_Game
{
    bool Ok = false;
    int32_t Error = 0;
    std::vector<WhisperConversationSummary_Game> Conversations{};
    RECORD(Ok, Error, Conversations);
};

struct WhisperTargetRequest_Game
{
    std::string TargetUid{}, TargetNickname{};
    RECORD(TargetUid, TargetNickname);
};
struct WhisperOpenResult_Game
{
    bool Ok = false;
    int32_t Error = 0;
    std::string TargetUid{}, TargetNickname{};
    std::vector<WhisperMessage_Game> History{};
    bool CanSend = false;
    int32_t SendRestriction = 0; // an error that sending would meet
    RECORD(Ok, Error, TargetUid, TargetNickname, History, CanSend, SendRestriction);
};

struct WhisperSendRequest_Game
{
    std::string TargetUid, TargetNickname, Text;
    int32_t HeroId = 0;
    RECORD(TargetUid, TargetNickname, Text, HeroId);
};
struct WhisperSendResult_Game
{
    bool Ok = false;
    int32_t Error = 0;
    std::optional<WhisperMessage_Game> Message{};
    RECORD(Ok, Error, Message);
};

struct WhisperBlockRequest_Game
{
    std::string TargetUid{}, TargetNickname{};
    bool Blocked = false;
    RECORD(TargetUid, TargetNickname, Blocked);
};
struct WhisperBlockResult_Game
{
    bool Ok = false;
    int32_t Error = 0;
    bool Blocked = false;
    RECORD(Ok, Error, Blocked);
};

struct WhisperMarkReadRequest_Game
{
    std::string TargetUid, ReadThroughMessageId;
    RECORD(TargetUid, ReadThroughMessageId);
};
struct WhisperMarkReadResult_Game
{
    bool Ok = false;
    int32_t Error = 0;
    bool Cleared = false; // nothing is unread now
    RECORD(Ok, Error, Cleared);
};

// ---- Over HTTP

struct ChatCandidate_Game // a player found by his name
{
    std::string UserId, Nickname;
    RECORD_ANY_CASE(UserId, Nickname);
};
