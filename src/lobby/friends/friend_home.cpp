/*
 * Holds one copy of the signed-in player's friend list and answers questions about it. Load asks
 * the service, stores and sorts the answer, sets the badges and raises Changed, on which the views
 * redraw. Loads start after each change, on a chat message in the friend news channel and when a
 * new day begins; the last two only if a list is already there. Readers go through Get, which
 * checks whose list it is.
 */
#include "lobby/friends/friend_home.h"

#include "core/account/account.h"
#include "core/badges/ui_ticker.h"
#include "core/platform/server_clock.h"
#include "core/popups/toast_manager.h"
#include "engine/lists.h"
#include "lobby/frame/lobby.h"
#include "session/cloud/cloud_manager.h"
#include "session/ov/ov.h"

#include <map>

using Shared::FriendCandidate;
using Shared::FriendHomeResult;
using Shared::FriendInfo;
using Shared::FriendRelation;
using Shared::FriendRule;

namespace {

std::optional<FriendHomeResult> home;
std::string owner; // the user to whom `home` belongs

// Those who have sent something first, then those who can be sent something, then who was there last.
void SortFriends(std::vector<FriendInfo>& friends)
{
    const DateTime now = ServerClock::Now();
    // Tuples compare from left to right and greater puts true before false, so a friend with a
    // waiting gift stands above one who was online later. The time is read once, so that all
    // comparisons agree.
    std::ranges::stable_sort(friends, std::greater(), [now](const FriendInfo& info) {
        return std::tuple(info.HasPendingGift(now), info.CanSendGift(now), info.LastLoginTime.Ticks());
    });
}

// What friends do is loaded at once, but never more often than this.
constexpr float kPause = 2; // seconds
bool hasNews = false;
Task<> following;

Task<> Follow()
{
    // The flag is cleared before the load, not after it. News that arrives during the load or the
    // pause sets it again and brings another round; several messages in that time cost one load.
    while (std::exchange(hasNews, false)) {
        co_await FriendHome::Load();
        co_await Delay(kPause, Clock::Real);
    }
}

const Subscription news = OV::OnChatMessage.Add([](const ChatMessage& word) {
    if (word.Channel != ChatRules::kFriendNews || !FriendHome::Get()) // the friends haven't been loaded
        return;
    hasNews = true;
    // A running Follow will see the flag by itself. A second one beside it would get round the
    // pause.
    if (following.IsDone())
        following = Follow();
});

const Subscription days = Lobby::DayBegan.Add([] { // gifts are for one day
    if (FriendHome::Get())
        FriendHome::Load();
});

} // namespace

const FriendHomeResult* FriendHome::Get()
{
    // The owner is compared at each call, so after a change of account the former user's list is
    // no longer given out, though nobody has cleared it.
    return home && owner == Orvane::UserId() ? &*home : nullptr;
}

Task<> FriendHome::Load()
{
    // Loads may overlap. `load` numbers this request, `taken` is the number of the newest one
    // whose answer was stored. If request 2 is answered before request 1, taken is 2 and the
    // answer to 1 is dropped, as 1 < 2.
    static int loads = 0, taken = 0;
    const int load = ++loads;
    const std::string user = Orvane::UserId();
    FriendReply<FriendHomeResult> reply = co_await API::GetFriendHome();
    // The user may have changed during the wait. A dropped answer doesn't raise Changed either.
    if (load < taken || user != Orvane::UserId())
        co_return;
    if (reply.result) { // else the last list stays
        taken = load;
        home = std::move(reply.result);
        // Must be set before the badges are synced: Pending reads through Get, which gives nothing
        // while the owner doesn't match.
        owner = user;
        SortFriends(home->Friends);
        SyncNotificationTicker();
    }
    Changed.Raise();
}

Task<> FriendHome::AskForLost()
{
    co_await CloudManager::Turn();
}

// Reads `home` without a test, so a list must have been stored before. The Friend badge is lit
// when either of the other two is.
void FriendHome::SyncNotificationTicker()
{
    const bool hasRequests = !home->IncomingRequests.empty(), hasGifts = !Pending().empty();
    UiTicker::SetTicker(TickerType::FriendRequest, hasRequests);
    UiTicker::SetTicker(TickerType::FriendGift, hasGifts);
    UiTicker::SetTicker(TickerType::Friend, hasRequests || hasGifts);
}

// The pointer leads into the stored list, which the next successful load replaces. Don't keep it
// across a co_await; keep the user id instead.
const FriendInfo* FriendHome::FindFriend(std::string_view userId)
{
    const FriendHomeResult* now = Get();
    if (!now)
        return nullptr;
    return FindEntry(now->Friends, userId, &FriendInfo::UserId);
}

FriendRelation FriendHome::RelationTo(std::string_view userId)
{
    const auto isAmong = [userId](const std::vector<FriendCandidate>& list) {
        return Contains(list, userId, &FriendCandidate::UserId);
    };
    const FriendHomeResult* now = Get();
    if (!now)
        return FriendRelation::None;
    // Friendship is looked at first, so a request still listed for somebody who is already a
    // friend doesn't count.
    return FindFriend(userId)               ? FriendRelation::Friend
           : isAmong(now->OutgoingRequests) ? FriendRelation::RequestSent
           : isAmong(now->IncomingRequests) ? FriendRelation::RequestReceived
                                            : FriendRelation::None;
}

// The entries point into the stored list and end with it, as in FindFriend. Without a list the
// result is empty.
std::vector<const FriendInfo*> FriendHome::Pending()
{
    std::vector<const FriendInfo*> pending;
    if (const FriendHomeResult* now = Get())
        for (const FriendInfo& info : now->Friends)
            if (info.HasPendingGift(ServerClock::Now()))
                pending.push_back(&info);
    return pending;
}

bool FriendHome::CanSendGift(const FriendInfo& to)
{
    // Two limits apply: the player's own number of gifts for today, and whether this friend can be
    // given one now.
    return Get() && Get()->GiftSentToday < FriendRule::DailyGiftSendLimit && to.CanSendGift(ServerClock::Now());
}

void FriendHome::TellError(const Shared::OVError& error, const char* otherwise)
{
    using namespace Shared::OVErrors;
    static const std::unordered_map<Shared::OVError, const char*> texts{
        {FriendUserNotFound, "Str_FriendError_UserNotFound"},
        {FriendSelf, "Str_FriendError_Self"},
        {FriendAlreadyExists, "Str_FriendError_AlreadyExists"},
        {FriendNotFound, "Str_FriendError_NotFound"},
        {FriendRequestAlreadyExists, "Str_FriendError_RequestAlreadyExists"},
        {FriendRequestNotFound, "Str_FriendError_RequestNotFound"},
        {FriendListFull, "Str_FriendError_ListFull"},
        {FriendTargetListFull, "Str_FriendError_TargetListFull"},
        {FriendRequestsFull, "Str_FriendError_RequestsFull"},
        {FriendRequestsDisabled, "Str_FriendError_RequestsDisabled"},
        {FriendGiftAlreadySent, "Str_FriendError_GiftAlreadySent"},
        {FriendGiftDailyLimit, "Str_FriendError_GiftDailyLimit"},
        {FriendGiftExpired, "Str_FriendError_GiftExpired"},
        {FriendNoPendingGift, "Str_FriendError_NoPendingGift"},
        {FriendBalanceFull, "Str_FriendError_BalanceFull"},
        {StageNeeded, "Str_FriendError_StageNeeded"},
        {NetworkError, "Network_Error"}};
    // An error without an entry is told with the caller's own text key.
    const auto* text = FindValue(texts, error);
    Toast(text ? *text : otherwise, FriendRule::MaxFriends); // only a full list tells the number
}
