// Friends and their daily gifts. Days run from midnight to midnight in Korea (UTC+9): every "ticks" and every nowKst is
// a time on that wall clock.
#pragma once

#include "engine/json/record.h"
#include "rules/seeded_random.h"
#include "rules/text/date_time.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Shared {

// Sent is the zero value, so a record whose Direction was never set counts as a gift that was
// sent.
enum class FriendGiftDirection
{
    Sent,
    Received,
};

enum class FriendRelation
{
    None,
    Friend,
    RequestSent,
    RequestReceived,
};

struct FriendGiftRecord
{
    FriendGiftDirection Direction{};
    int64_t Dia = 0;
    int64_t Ticks = 0;

    // The short names are given by hand here, so the members can be renamed freely, while another
    // letter would no longer match records already written.
    void Describe(Members& m) { m.AnyCase()("D", Direction)("A", Dia)("T", Ticks); }
};

struct FriendInfo
{
    std::string UserId, Nickname;
    DateTime LastLoginTime;
    int64_t CreatedTicks = 0;
    int64_t LastGiftSentTicks = 0; // 0: never, here and below
    int64_t LastGiftReceivedTicks = 0;
    int64_t TotalDiaSent = 0, TotalDiaReceived = 0;
    // GetClaimableDia answers 0 once the gift's day is over but doesn't clear this amount, so ask
    // that method, not this field, for what may be paid out.
    int64_t PendingDia = 0;                // received and not yet claimed
    std::vector<FriendGiftRecord> History; // newest first
    RECORD_ANY_CASE(UserId, Nickname, LastLoginTime, CreatedTicks, LastGiftSentTicks, LastGiftReceivedTicks,
                    TotalDiaSent, TotalDiaReceived, PendingDia, History);

    // Needs Korean time: with UTC the day would turn nine hours late, as 16:00 UTC is already
    // 01:00 of the next day in Korea.
    bool CanSendGift(DateTime nowKst) const;
    bool HasPendingGift(DateTime nowKst) const;
    // A gift of an earlier day is lost.
    int64_t GetClaimableDia(DateTime nowKst) const { return HasPendingGift(nowKst) ? PendingDia : 0; }
};

// A request or a recommendation.
struct FriendCandidate
{
    std::string UserId, Nickname;
    DateTime LastLoginTime;
    FriendRelation Relation{}; // to the viewer
    int64_t CreatedTicks = 0;
    RECORD_ANY_CASE(UserId, Nickname, LastLoginTime, Relation, CreatedTicks);
};

struct FriendHomeResult
{
    bool RejectFriendRequests = false;
    std::vector<FriendInfo> Friends;
    std::vector<FriendCandidate> IncomingRequests, OutgoingRequests;
    int GiftSentToday = 0;
    int64_t ServerNowTicks = 0;
    RECORD_ANY_CASE(RejectFriendRequests, Friends, IncomingRequests, OutgoingRequests, GiftSentToday, ServerNowTicks);
};

struct FriendActionResult
{
    bool Success = false;
    bool AutoAccepted = false; // both had asked: they are friends at once
    std::optional<FriendInfo> Friend;
    RECORD_ANY_CASE(Success, AutoAccepted, Friend);
};

struct FriendGiftResult
{
    bool Success = false;
    int64_t Dia = 0;
    std::optional<FriendInfo> Friend;
    int GiftSentToday = 0;
    RECORD_ANY_CASE(Success, Dia, Friend, GiftSentToday);
};

struct FriendSettingsResult
{
    bool Success = false;
    bool RejectFriendRequests = false;
    RECORD_ANY_CASE(Success, RejectFriendRequests);
};

struct FriendSendAllResult
{
    bool Success = false;
    std::vector<FriendInfo> Friends;
    int GiftSentToday = 0;
    RECORD_ANY_CASE(Success, Friends, GiftSentToday);
};

struct FriendClaimResult
{
    bool Success = false;
    // Starts as an empty list, not as null, so a result without rewards still carries a list.
    JsonValue Rewards = JsonList();
    std::vector<FriendInfo> Friends;
    RECORD_ANY_CASE(Success, Rewards, Friends);
};

// Holds constants and static functions but no state: the caller hands in the time, the earlier
// ticks and, where chance must be repeatable, the generator.
struct FriendRule
{
    static constexpr int MaxFriends = 30;
    static constexpr int MaxIncomingRequests = 30;
    static constexpr int MaxOutgoingRequests = 30;
    // Equal to MaxFriends, so one gift to each friend of a full list just fits. Raise MaxFriends
    // alone and such a round would go over the limit.
    static constexpr int DailyGiftSendLimit = 30;
    static constexpr int GiftDiaMin = 1;
    static constexpr int GiftDiaMax = 30;
    static constexpr int RecommendCount = 10;
    // Six times RecommendCount: a full pool can lose 50 entries to the exclusions and still fill a
    // list of ten.
    static constexpr int RecommendPoolSize = 60;
    static constexpr int MaxHistory = 20;
    static constexpr std::string_view DefaultNickname = "UNKNOWN";

    static bool IsSameDay(int64_t ticks, DateTime nowKst);
    static bool CanSendGiftTo(int64_t lastGiftSentTicks, DateTime nowKst);
    static bool IsGiftClaimable(int64_t pendingDia, int64_t receivedTicks, DateTime nowKst);
    static TimeSpan TimeUntilDayReset(DateTime nowKst);
    static bool IsVisibleNickname(std::string_view nickname);

    // Without a generator these draw from one with an arbitrary seed.
    static int RollGiftDia(SeededRandom* rng = nullptr);
    // The pool and the exclusions are only read, and the result owns its entries, so it may
    // outlive both. Pass a generator with a known seed to get a pick that can be repeated.
    static std::vector<FriendCandidate> PickRecommendations(std::span<const FriendCandidate> pool,
                                                            std::string_view selfUserId,
                                                            std::span<const std::string> exclude,
                                                            SeededRandom* rng = nullptr);

    // Leaves the given history as it is and returns a new list, so the caller must store the
    // result back into FriendInfo::History or the record is lost.
    static std::vector<FriendGiftRecord> PushHistory(std::span<const FriendGiftRecord> history,
                                                     const std::optional<FriendGiftRecord>& record);
};

} // namespace Shared
