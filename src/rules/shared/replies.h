// Replies of the game service as they travel: client and service build and read them from these same records. Member
// names are the wire's; reading ignores their case.
#pragma once

#include "rules/shared/errors.h"
#include "rules/text/date_time.h"

#include <optional>
#include <string>
#include <vector>

namespace Shared {

// Why a service doesn't start that is older than its records.
inline constexpr const char* kNewerRecords = "the records come from a newer version of the game";

// The user part of a reply. What it doesn't name is kept and written back.
struct UserData
{
    int Gold = 0;
    int ArenaScore = 0;
    JsonValue CostDataJson; // "rewards": entries of a currency type "t" and the held count "c"
    DateTime RefreshTime;
    JsonObject ExtraData;

    void Describe(Members& m);
    bool TryUseTicket(int amount); // false, and nothing changed, when there are too few
};

struct GuildData
{
    int Point = 0;
    RECORD_ANY_CASE(Point);
};

// The envelope of every reply: RemoteResponse<> alone, or with a typed result.
template <class T = void>
struct RemoteResponse;

template <>
struct RemoteResponse<void>
{
    OVError Code;
    std::optional<UserData> User;   // present when the call changed it
    std::optional<GuildData> Guild; // the same
    JsonValue Message;              // detail of an error
    RECORD_ANY_CASE(Code, User, Guild, Message);
};

template <class T>
struct RemoteResponse : RemoteResponse<void>
{
    std::optional<T> Result; // present on success

    void Describe(Members& m)
    {
        RemoteResponse<void>::Describe(m);
        m("Result", Result);
    }
};

struct OVSignInResult
{
    std::string Key, Nickname, GuildId;
    int UpdateCount = 0;
    RECORD_ANY_CASE(Key, Nickname, GuildId, UpdateCount);
};

// Sign-in through the commercial backend.
struct BackndSignInResult
{
    std::string Key;
    int64_t UpdateCount = 0;
    std::string Data; // the whole save as JSON text, here and below
    bool IsNewUser = false;
    RECORD_ANY_CASE(Key, UpdateCount, Data, IsNewUser);
};

struct UserBlobResult
{
    int64_t UpdateCount = 0;
    std::string Data;
    bool IsNewUser = false;
    RECORD_ANY_CASE(UpdateCount, Data, IsNewUser);
};

struct GameActionResult
{
    int64_t UpdateCount = 0;
    std::string Data;
    std::string Result;      // JSON text of the granted rewards, empty when there are none
    int Etc = 0;             // an extra number of some actions
    bool RestByMail = false; // more than the player can hold: the rest comes by mail
    std::string GuildCollectionProof, GuildContributionProof;
    RECORD_ANY_CASE(UpdateCount, Data, Result, Etc, RestByMail, GuildCollectionProof, GuildContributionProof);
};

struct GuildMember
{
    std::string UserId, Nickname;
    int Grade = 0;
    DateTime JoinedTime, LastLoginTime;
    RECORD_ANY_CASE(UserId, Nickname, Grade, JoinedTime, LastLoginTime);
};

struct GuildInfo
{
    std::string GuildId, GuildName;
    bool AutoJoin = false;
    DateTime CreatedTime;
    GuildData Data;
    std::vector<GuildMember> Members;
    RECORD_ANY_CASE(GuildId, GuildName, AutoJoin, CreatedTime, Data, Members);
};

struct Item
{
    std::string Id;
    int Count = 0;
    RECORD_ANY_CASE(Id, Count);
};

struct LeaderboardRank
{
    int Rank = 0;
    std::string Id, Name;
    int64_t Score = 0;
    std::string ExtraData; // JSON text of the player's RankData, where the board shows it
    RECORD_ANY_CASE(Rank, Id, Name, Score, ExtraData);
};

struct LeaderboardReward
{
    int StartRank = 0, EndRank = 0;
    std::vector<Item> Items;
    RECORD_ANY_CASE(StartRank, EndRank, Items);
};

struct LeaderboardResult
{
    std::vector<LeaderboardRank> Ranks;
    DateTime EndTime; // of the season
    int64_t RemainingSeconds = 0;
    int SeasonHours = 0;
    std::vector<LeaderboardReward> Rewards;
    RECORD_ANY_CASE(Ranks, EndTime, RemainingSeconds, SeasonHours, Rewards);
};

struct Mail
{
    std::string Id, Title;
    DateTime CreatedTime, ReadTime, SendTime, ExpireTime;
    std::vector<Item> Items;
    RECORD_ANY_CASE(Id, Title, CreatedTime, ReadTime, SendTime, ExpireTime, Items);
};

struct NoticeContent
{
    std::string Language, Content; // a name as GameLanguage normalises it
    RECORD_ANY_CASE(Language, Content);
};

struct Notice
{
    std::string Id;
    std::vector<NoticeContent> Contents; // one a language
    DateTime SendTime, ExpireTime;
    RECORD_ANY_CASE(Id, Contents, SendTime, ExpireTime);
};

// The sender of the chat's system lines.
struct SystemChatIdentity_Game
{
    static constexpr const char* Uid = "__system__";
    static constexpr const char* Nickname = "SYSTEM";
};

} // namespace Shared
