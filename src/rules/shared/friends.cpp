/*
 * Decides when friend gifts may be sent and claimed, draws their size, picks recommended friends
 * and trims the gift history. FriendInfo passes its stored ticks to FriendRule, where both gift
 * questions rest on IsSameDay. Nothing is stored here: callers supply the time and keep the
 * results.
 */
#include "rules/shared/friends.h"

#include "engine/lists.h"
#include "engine/text/strings.h"

#include <algorithm>

namespace Shared {

bool FriendInfo::CanSendGift(DateTime nowKst) const
{
    return FriendRule::CanSendGiftTo(LastGiftSentTicks, nowKst);
}

bool FriendInfo::HasPendingGift(DateTime nowKst) const
{
    return FriendRule::IsGiftClaimable(PendingDia, LastGiftReceivedTicks, nowKst);
}

bool FriendRule::IsSameDay(int64_t ticks, DateTime nowKst)
{
    // Ticks of 0 or outside DateTime's range belong to no day, so a friend with 0 as the last gift
    // can be sent one.
    return ticks >= 1 && ticks <= DateTime::MaxValue().Ticks() && DateTime(ticks).Date() == nowKst.Date();
}

bool FriendRule::CanSendGiftTo(int64_t lastGiftSentTicks, DateTime nowKst)
{
    // The calendar day counts, not 24 hours: after a gift at 23:59 the next may go at 00:00.
    return !IsSameDay(lastGiftSentTicks, nowKst);
}

bool FriendRule::IsGiftClaimable(int64_t pendingDia, int64_t receivedTicks, DateTime nowKst)
{
    return pendingDia >= 1 && IsSameDay(receivedTicks, nowKst);
}

TimeSpan FriendRule::TimeUntilDayReset(DateTime nowKst)
{
    // 30 minutes at 23:30, and a full day at midnight itself, never zero.
    return nowKst.Date().AddDays(1) - nowKst;
}

bool FriendRule::IsVisibleNickname(std::string_view nickname)
{
    const std::string_view name = Trim(nickname);
    return !name.empty() && name != DefaultNickname;
}

int FriendRule::RollGiftDia(SeededRandom* rng)
{
    SeededRandom arbitrary = SeededRandom::Arbitrary();
    // Next leaves out its end, so the + 1 lets GiftDiaMax be drawn.
    return (rng ? *rng : arbitrary).Next(GiftDiaMin, GiftDiaMax + 1);
}

std::vector<FriendCandidate> FriendRule::PickRecommendations(std::span<const FriendCandidate> pool,
                                                             std::string_view selfUserId,
                                                             std::span<const std::string> exclude, SeededRandom* rng)
{
    std::vector<FriendCandidate> picked;
    for (const FriendCandidate& candidate : pool) {
        const std::string& id = candidate.UserId;
        if (!id.empty() && id != selfUserId && !Contains(exclude, id) && IsVisibleNickname(candidate.Nickname))
            picked.push_back(candidate);
    }
    SeededRandom arbitrary = SeededRandom::Arbitrary();
    // Shuffles from the back, each place drawing from those not yet settled. Five candidates take
    // four draws, however many are kept, so a caller's generator moves on by the number of
    // candidates.
    for (int n = static_cast<int>(picked.size()); n > 1; --n)
        std::swap(picked[(rng ? *rng : arbitrary).Next(n)], picked[n - 1]);
    picked.resize(std::min<size_t>(picked.size(), RecommendCount));
    return picked;
}

std::vector<FriendGiftRecord> FriendRule::PushHistory(std::span<const FriendGiftRecord> history,
                                                      const std::optional<FriendGiftRecord>& record)
{
    std::vector<FriendGiftRecord> pushed;
    if (record)
        pushed.push_back(*record);
    // The new record takes one of the MaxHistory places at the front, so a full history loses its
    // last entry.
    const size_t kept = std::min(history.size(), MaxHistory - pushed.size());
    pushed.insert(pushed.end(), history.begin(), history.begin() + kept);
    return pushed;
}

} // namespace Shared
