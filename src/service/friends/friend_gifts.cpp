// Gifts between friends: one a day to each, of a few diamonds, to be claimed on the same day. What was sent and claimed
// stands by the pair, whether they are friends just now or not, so that a friend who leaves and comes back brings no
// second gift. As long as he is away his gift can't be claimed: the receiver doesn't see it.
#include "rules/save/server_data.h"
#include "rules/shared/chat_records.h"
#include "service/actions/action.h"
#include "service/chat/news.h"
#include "service/friends/friends.h"
#include "service/saves.h"

using Shared::FriendGiftDirection;
using Shared::FriendInfo;
using Shared::FriendRule;
namespace Errors = Shared::OVErrors;

namespace {

// The key allows one gift a day from one player to another. Since old rows are deleted, `total`
// carries the sum on from row to row. The count in gift_day stands apart from the gifts, by
// receiver and kind.
const Schema schema{"friend_gifts", R"(
    CREATE TABLE IF NOT EXISTS friend_gift (
        sender TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE,
        receiver TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE,
        day INTEGER NOT NULL,
        time INTEGER NOT NULL,
        dia INTEGER NOT NULL,
        total INTEGER NOT NULL, -- of all that he has sent to him, this one included
        claimed INTEGER NOT NULL DEFAULT 0,
        PRIMARY KEY (sender, receiver, day)
    ) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS friend_gift_sent ON friend_gift (sender, day);
    CREATE INDEX IF NOT EXISTS friend_gift_received ON friend_gift (receiver, day);)",
                    R"(
    CREATE TABLE gift_day ( -- the last on which he got gifts of this kind, and how many
        receiver TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE,
        kind TEXT NOT NULL,
        day INTEGER NOT NULL,
        gifts INTEGER NOT NULL,
        PRIMARY KEY (receiver, kind)
    ) WITHOUT ROWID)"};

// Whole days; the division drops the time of day, so the number changes at midnight of the call's
// clock.
int64_t Today(const Call& call)
{
    return call.now.Ticks() / TimeSpan::kDay;
}

struct Gift
{
    int64_t time, dia, total;
    bool isClaimed;
};

// The newest first. Gifts dated in the future, from when the clock was ahead, don't count before their day.
std::vector<Gift> GiftsFrom(const Call& call, const std::string& sender, const std::string& receiver)
{
    // A pair has at most one row a day, so element 0 is the latest gift, and the only one that can
    // still be claimed.
    std::vector<Gift> gifts;
    for (const auto& [time, dia, total, claimed] : call.database.All<int64_t, int64_t, int64_t, int>(
             "SELECT time, dia, total, claimed FROM friend_gift WHERE sender = ? AND receiver = ? AND day <= ? "
             "ORDER BY day DESC LIMIT ?",
             sender, receiver, Today(call), FriendRule::MaxHistory))
        gifts.push_back({time, dia, total, claimed != 0});
    return gifts;
}

// ---- Sending

constexpr const char* kKind = "friend";

void CheckGiver(const Call& call)
{
    if (!Saves::HasWonStage(call.database, call.userId))
        throw Refusal{Shared::OVErrors::StageNeeded};
}

// Checks nothing itself: the callers must have asked CanSendGift and both daily limits. It also
// brings `receiver` up to date, so that they can return it without reading it again.
int64_t Send(Call& call, FriendInfo& receiver)
{
    Database& database = call.database;
    const int64_t dia = FriendRule::RollGiftDia();
    // Raised before the insertion, because the row's total includes this gift: after 50 diamonds
    // in all, a gift of 3 is stored with 53.
    receiver.TotalDiaSent += dia;
    receiver.LastGiftSentTicks = call.now.Ticks();
    receiver.History = FriendRule::PushHistory(
        receiver.History, Shared::FriendGiftRecord{FriendGiftDirection::Sent, dia, call.now.Ticks()});
    database.Do("INSERT INTO friend_gift (sender, receiver, day, time, dia, total) VALUES (?, ?, ?, ?, ?, ?)",
                call.userId, receiver.UserId, Today(call), call.now.Ticks(), dia, receiver.TotalDiaSent);
    // The total has them all; the players see only the last few.
    database.Do("DELETE FROM friend_gift WHERE sender = ?1 AND receiver = ?2 AND day <= (SELECT day FROM friend_gift "
                "WHERE sender = ?1 AND receiver = ?2 ORDER BY day DESC LIMIT 1 OFFSET ?3)",
                call.userId, receiver.UserId, FriendRule::MaxHistory);
    News::Tell(call, receiver.UserId, ChatRules::kFriendNews);
    return dia;
}

void SendGift(Player& player, const std::string& other)
{
    Call& call = player.call;
    std::vector<FriendInfo> receiver = Friends::Of(call, other);
    // Comes before receiver[0] is used below, which an empty list doesn't have.
    if (other.empty() || receiver.empty())
        throw Refusal{Errors::FriendNotFound};
    CheckGiver(call);
    if (!receiver[0].CanSendGift(call.now))
        throw Refusal{Errors::FriendGiftAlreadySent};
    // CountGift must stay last: it doesn't just ask but already counts the gift for the receiver.
    // If the sender's own limit is reached, || stops before it.
    if (Friends::CountGiftsSentToday(call) >= FriendRule::DailyGiftSendLimit ||
        !Friends::CountGift(call, receiver[0].UserId, kKind))
        throw Refusal{Errors::FriendGiftDailyLimit};
    const int64_t dia = Send(call, receiver[0]);
    player.Count(Act::SendGift);
    // Counted again after sending, so the number includes this gift.
    player.result = Json::Write(Shared::FriendGiftResult{
        .Success = true, .Dia = dia, .Friend = receiver[0], .GiftSentToday = Friends::CountGiftsSentToday(call)});
}
const Action sendGift{"sendfriendgift", &SendGift, "targetUserId"};

void SendAllGifts(Player& player)
{
    Call& call = player.call;
    CheckGiver(call);
    Shared::FriendSendAllResult result{.Success = true, .Friends = {}, .GiftSentToday = 0};
    // Read once, then counted along in the loop, which saves a query for each friend.
    result.GiftSentToday = Friends::CountGiftsSentToday(call);
    for (FriendInfo& receiver : Friends::Of(call)) {
        if (result.GiftSentToday >= FriendRule::DailyGiftSendLimit)
            break;
        // Here too CountGift comes second, so that a friend who can't be sent a gift isn't
        // counted. One who can't get any more is passed over, and the others still get theirs.
        if (!receiver.CanSendGift(call.now) || !Friends::CountGift(call, receiver.UserId, kKind))
            continue;
        Send(call, receiver);
        ++result.GiftSentToday;
        // Moved only now, after Send has used and updated it.
        result.Friends.push_back(std::move(receiver));
    }
    // If nobody could get a gift, that is no failure: the answer has an empty list, and no act is
    // counted.
    if (!result.Friends.empty())
        player.Count(Act::SendGift, static_cast<int>(result.Friends.size()));
    player.result = Json::Write(result);
}
const Action sendAllGifts{"sendallfriendgifts", &SendAllGifts};

// ---- Claiming

void Claim(Player& player, const std::vector<std::string>& senders, int64_t dia)
{
    const Call& call = player.call;
    // The whole sum must fit, and this is tested before anything is marked, so a refusal leaves
    // every gift unclaimed. Reaching the maximum exactly is allowed.
    if (player.save.CostData.GetReward(RewardType::Dia) + dia > CostData::MAX_DIA_TOTAL)
        throw Refusal{Shared::OVErrors::FriendBalanceFull}; // he can spend some, and claim again until midnight
    Shared::FriendClaimResult result{.Success = true, .Rewards = {}, .Friends = {}};
    for (const std::string& sender : senders) {
        // Marked before the friend is read again, so that the answer shows him as he is after the
        // claim. Only today's row is touched, so the callers must pass senders of today's gifts,
        // and their sum as `dia`.
        call.database.Do("UPDATE friend_gift SET claimed = 1 WHERE sender = ? AND receiver = ? AND day = ?", sender,
                         call.userId, Today(call));
        std::ranges::move(Friends::Of(call, sender), std::back_inserter(result.Friends));
    }
    player.Grant({.t = RewardType::Dia, .c = dia});
    // Goes through text to turn the granted rewards into the JsonValue that the answer holds.
    result.Rewards = Json::Parse<JsonValue>(Json::Write(player.granted)).value();
    player.result = Json::Write(result);
}

void ClaimGift(Player& player, const std::string& sender)
{
    // A gift from one who is no friend just now stays in the table, but can't be claimed until he
    // is one again.
    if (Friends::Of(player.call, sender).empty())
        throw Refusal{Errors::FriendNotFound};
    const std::vector<Gift> gifts = GiftsFrom(player.call, sender, player.call.userId);
    // Only the latest gift matters. If it is claimed, older ones aren't looked at.
    if (gifts.empty() || gifts[0].isClaimed)
        throw Refusal{Errors::FriendNoPendingGift};
    if (!FriendRule::IsGiftClaimable(gifts[0].dia, gifts[0].time, player.now))
        throw Refusal{Errors::FriendGiftExpired};
    Claim(player, {sender}, gifts[0].dia);
}
const Action claimGift{"claimfriendgift", &ClaimGift, "targetUserId"};

void ClaimAllGifts(Player& player)
{
    std::vector<std::string> senders;
    int64_t sum = 0;
    // The join leaves out senders who aren't friends of the receiver now, as ClaimGift does for a
    // single one. Gifts of 3 and 5 become two senders and one sum of 8, granted at once.
    for (auto& [sender, dia] : player.call.database.All<std::string, int64_t>(
             "SELECT sender, dia FROM friend_gift JOIN friend ON user = receiver AND other = sender WHERE receiver = ? "
             "AND day = ? AND claimed = 0",
             player.call.userId, Today(player.call))) {
        senders.push_back(std::move(sender));
        sum += dia;
    }
    if (senders.empty())
        throw Refusal{Errors::FriendNoPendingGift};
    Claim(player, senders, sum);
}
const Action claimAllGifts{"claimallfriendgifts", &ClaimAllGifts};

} // namespace

// Counts a gift and tells whether it was allowed, in one statement. No row yet: one with 1 is
// inserted. A row of another day: it starts again with 1. A row of today: one more, as long as it
// is below MaxFriends. At the limit the WHERE fails, no row changes, and the answer is false.
bool Friends::CountGift(const Call& call, const std::string& receiver, const char* kind)
{
    // The right sides of SET see the old row, so iif still compares the old day, although `day` is
    // set in the same statement. The values follow the order of the table's columns.
    return call.database.Do("INSERT INTO gift_day VALUES (?1, ?2, ?3, 1) ON CONFLICT DO UPDATE SET day = ?3, "
                            "gifts = iif(day = ?3, gifts, 0) + 1 WHERE day <> ?3 OR gifts < ?4",
                            receiver, kind, Today(call), FriendRule::MaxFriends) == 1;
}

// Over all receivers, including those who are no longer friends, so dropping a friend frees no
// gift.
int Friends::CountGiftsSentToday(const Call& call)
{
    return *call.database.Get<int>("SELECT count(*) FROM friend_gift WHERE sender = ? AND day = ?", call.userId,
                                   Today(call));
}

void Friends::ReadGifts(const Call& call, FriendInfo& info)
{
    const std::vector<Gift> sent = GiftsFrom(call, call.userId, info.UserId);
    const std::vector<Gift> received = GiftsFrom(call, info.UserId, call.userId);
    // Without gifts in a direction, its fields stay as the caller has set them.
    if (!sent.empty()) {
        info.LastGiftSentTicks = sent[0].time;
        // The newest row has the sum of all gifts, including those whose rows are deleted.
        info.TotalDiaSent = sent[0].total;
    }
    if (!received.empty()) {
        info.LastGiftReceivedTicks = received[0].time;
        info.TotalDiaReceived = received[0].total;
        // Tells only whether the latest gift was claimed, not whether its day has passed;
        // ClaimGift tests that.
        info.PendingDia = received[0].isClaimed ? 0 : received[0].dia;
    }
    info.History.clear();
    for (const Gift& gift : sent)
        info.History.push_back({FriendGiftDirection::Sent, gift.dia, gift.time});
    for (const Gift& gift : received)
        info.History.push_back({FriendGiftDirection::Received, gift.dia, gift.time});
    // Mixes both directions, newest first: sent at 30 and 10 and received at 20 gives 30, 20, 10.
    // At equal times the sent one stays in front, as it was added first.
    std::ranges::stable_sort(info.History, std::greater(), &Shared::FriendGiftRecord::Ticks);
    // Each direction may have brought MaxHistory gifts, so up to twice as many are cut here. The
    // min keeps resize from filling a shorter list with blank records.
    info.History.resize(std::min<size_t>(info.History.size(), FriendRule::MaxHistory));
}
