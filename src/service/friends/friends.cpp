// Who is whose friend, who asked whom, and who may be asked. Gifts have a file of their own.
#include "service/friends/friends.h"

#include "engine/text/strings.h"
#include "rules/shared/chat_records.h"
#include "service/account/accounts.h"
#include "service/chat/news.h"
#include "service/friends/presence.h"

using Shared::FriendActionResult;
using Shared::FriendCandidate;
using Shared::FriendInfo;
using Shared::FriendRelation;
using Shared::FriendRule;
namespace Errors = Shared::OVErrors;

namespace {

// A friendship is one row from each side, so a player's own list is found by `user` alone. The
// primary keys serve lookups by `user` and by `target`; the two indexes serve those that start
// from the other column. A player without a row in `friend_setting` takes requests.
const Schema schema{"friends", R"(
    CREATE TABLE IF NOT EXISTS friend ( -- two rows a pair
        user TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE,
        other TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE,
        since INTEGER NOT NULL,
        PRIMARY KEY (user, other)
    ) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS friend_other ON friend (other);
    CREATE TABLE IF NOT EXISTS friend_request (
        target TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE,
        sender TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE,
        time INTEGER NOT NULL,
        PRIMARY KEY (target, sender)
    ) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS friend_request_sender ON friend_request (sender);
    CREATE TABLE IF NOT EXISTS friend_setting (
        user TEXT PRIMARY KEY REFERENCES account (id) ON DELETE CASCADE,
        rejects INTEGER NOT NULL
    ) WITHOUT ROWID;)"};

int Count(const Call& call, const char* sql, const std::string& userId)
{
    // Taken without a check, since a bare `count(*)` gives one row even when nothing matches.
    // Queries passed in must keep to that form and have a single parameter.
    return *call.database.Get<int>(sql, userId);
}

int CountFriends(const Call& call, const std::string& userId)
{
    return Count(call, "SELECT count(*) FROM friend WHERE user = ?", userId);
}

bool AreFriends(const Call& call, const std::string& other)
{
    // One direction is enough to ask for, because Befriend writes both rows and DeleteFriend
    // removes both.
    return call.database.Has("SELECT 1 FROM friend WHERE user = ? AND other = ?", call.userId, other);
}

bool HasAsked(const Call& call, const std::string& sender, const std::string& target)
{
    return call.database.Has("SELECT 1 FROM friend_request WHERE target = ? AND sender = ?", target, sender);
}

bool RejectsRequests(const Call& call, const std::string& userId) // all, or the caller's
{
    // Either ground will do: the player has turned requests off altogether, or he has blocked the
    // caller's whispers. The second depends on who calls, so the same player may refuse one caller
    // and take another.
    return call.database.Has("SELECT 1 FROM friend_setting WHERE user = ? AND rejects <> 0", userId) ||
           call.database.Has("SELECT 1 FROM whisper_block WHERE blocker = ? AND blocked = ?", userId, call.userId);
}

bool Forget(const Call& call, const std::string& sender, const std::string& target) // a request
{
    // The key allows one row for this target and sender, so the count is 1 or 0 and tells whether
    // there was a request to remove. The order of the arguments is sender first, while the SQL has
    // target first.
    return call.database.Do("DELETE FROM friend_request WHERE target = ? AND sender = ?", target, sender) > 0;
}

// ---- What the player sees

using CandidateRow = std::tuple<std::string, std::string, int64_t, int64_t>; // id, nickname, last call, time of asking

// Turns rows into candidates for requests, recommendations and search alike. The queries must
// select the four columns in the order of CandidateRow; those without a time of asking select 0 in
// its place.
std::vector<FriendCandidate> Read(std::vector<CandidateRow> rows, FriendRelation relation)
{
    std::vector<FriendCandidate> candidates;
    for (auto& [id, nickname, seen, asked] : rows)
        candidates.push_back({.UserId = std::move(id),
                              .Nickname = std::move(nickname),
                              .LastLoginTime = Presence::Read(seen),
                              .Relation = relation,
                              .CreatedTicks = asked});
    return candidates;
}

Shared::FriendHomeResult GetHome(Call& call)
{
    // The LEFT JOIN keeps a player who has no row in `presence`; an inner join would drop his
    // request from the list.
    constexpr const char* kIncoming =
        "SELECT id, nickname, presence.time, friend_request.time FROM friend_request JOIN account ON id = sender "
        "LEFT JOIN presence ON presence.user = id WHERE target = ? ORDER BY friend_request.time DESC";
    constexpr const char* kOutgoing =
        "SELECT id, nickname, presence.time, friend_request.time FROM friend_request JOIN account ON id = target "
        "LEFT JOIN presence ON presence.user = id WHERE sender = ? ORDER BY friend_request.time DESC";
    // Both queries have the same columns and take only the caller's id, so they differ just in the
    // side of the request he is on.
    const auto requests = [&call](const char* sql, FriendRelation relation) {
        return Read(call.database.All<std::string, std::string, int64_t, int64_t>(sql, call.userId), relation);
    };
    // ServerNowTicks comes from the same clock as the CreatedTicks of requests and friends,
    // `call.now`. LastLoginTime is in UTC, so the two must not be subtracted from each other.
    return {.RejectFriendRequests = RejectsRequests(call, call.userId),
            .Friends = Friends::Of(call),
            .IncomingRequests = requests(kIncoming, FriendRelation::RequestReceived),
            .OutgoingRequests = requests(kOutgoing, FriendRelation::RequestSent),
            .GiftSentToday = Friends::CountGiftsSentToday(call),
            .ServerNowTicks = call.now.Ticks()};
}
const Route getHome{"/user/getfriendhome", &GetHome};

Shared::FriendSettingsResult SetSettings(Call& call, bool rejects)
{
    // The player is the key, so the first choice and later ones are written the same way. Requests
    // that already wait are left alone; only new ones are refused, in SendRequest.
    call.database.Do("INSERT OR REPLACE INTO friend_setting (user, rejects) VALUES (?, ?)", call.userId, rejects);
    return {.Success = true, .RejectFriendRequests = rejects};
}
const Route setSettings{"/user/setfriendsettings", &SetSettings, "rejectFriendRequests"};

// Players who were there last, as they are likely to answer a request. Only a few hundred are looked at, so that it
// stays quick however many players there are and however many of them take no requests.
std::vector<FriendCandidate> GetRecommendations(Call& call)
{
    // This limit works in the inner SELECT, before the filters. If 290 of the 300 latest players
    // are ruled out, 10 are left, and no older ones are fetched to fill up.
    constexpr int kLookedAt = 300;
    // The plain `?` comes first and so is number 1, which puts kLookedAt, the caller's id and the
    // pool size at ?1, ?2 and ?3. The filters on `friend_setting` and `whisper_block` repeat the
    // rule of RejectsRequests: change one and the other must follow, or players would be
    // recommended whom SendRequest then refuses.
    const std::vector<FriendCandidate> pool =
        Read(call.database.All<std::string, std::string, int64_t, int64_t>(
                 R"(SELECT id, nickname, time, 0
                    FROM (SELECT user, time FROM presence ORDER BY time DESC LIMIT ?) JOIN account ON id = user
                    WHERE nickname <> '' AND banned = 0
                        AND NOT EXISTS (SELECT 1 FROM friend WHERE user = ?2 AND other = id)
                        AND NOT EXISTS (SELECT 1 FROM friend_request WHERE target = id AND sender = ?2)
                        AND NOT EXISTS (SELECT 1 FROM friend_request WHERE target = ?2 AND sender = id)
                        AND NOT EXISTS (SELECT 1 FROM friend_setting WHERE user = id AND rejects <> 0)
                        AND NOT EXISTS (SELECT 1 FROM whisper_block WHERE blocker = id AND blocked = ?2)
                    ORDER BY time DESC LIMIT ?3)",
                 kLookedAt, call.userId, FriendRule::RecommendPoolSize + 1), // the caller is among them
             FriendRelation::None);
    // The query does not filter out the caller, which is why his id goes along here and the pool
    // has one place more.
    return FriendRule::PickRecommendations(pool, call.userId, {});
}
const Route getRecommendations{"/user/getfriendrecommendations", &GetRecommendations};

std::vector<FriendCandidate> Search(Call& call, const std::string& nickname)
{
    // An id belongs to one account, so at most one player is found, and the loop below runs once
    // or not at all.
    std::vector<FriendCandidate> found =
        Read(call.database.All<std::string, std::string, int64_t, int64_t>(
                 "SELECT id, nickname, presence.time, 0 FROM account LEFT JOIN presence ON presence.user = id "
                 "WHERE id = ?",
                 Accounts::FindByNickname(call.database, Trim(nickname)).value_or("")),
             FriendRelation::None);
    for (FriendCandidate& player : found) {
        if (player.UserId == call.userId)
            throw Refusal{Errors::FriendSelf};
        // Friendship is asked for first. Of the two requests at most one should exist, since
        // SendRequest turns a request that meets its opposite into a friendship, and Befriend
        // removes both directions.
        player.Relation = AreFriends(call, player.UserId)              ? FriendRelation::Friend
                          : HasAsked(call, call.userId, player.UserId) ? FriendRelation::RequestSent
                          : HasAsked(call, player.UserId, call.userId) ? FriendRelation::RequestReceived
                                                                       : FriendRelation::None;
    }
    return found;
}
const Route search{"/user/searchfriend", &Search, "nickname"};

// ---- Asking and answering

void CheckPlaces(const Call& call, const std::string& other) // on the lists of both
{
    // The caller's own list is looked at first, so when both are full he hears about his own. With
    // MaxFriends - 1 friends there is still a place; with MaxFriends there is none.
    if (CountFriends(call, call.userId) >= FriendRule::MaxFriends)
        throw Refusal{Errors::FriendListFull};
    if (CountFriends(call, other) >= FriendRule::MaxFriends)
        throw Refusal{Errors::FriendTargetListFull};
}

// Makes the two friends, whether by acceptance or by crossing requests. Callers must have checked
// that they are not friends yet, as a second pair of rows would break the primary key.
FriendActionResult Befriend(Call& call, const std::string& other)
{
    CheckPlaces(call, other);
    // The numbered parameters are used twice: caller A and other B give the rows (A, B, now) and
    // (B, A, now). One statement writes both, with the same time for either side.
    call.database.Do("INSERT INTO friend (user, other, since) VALUES (?1, ?2, ?3), (?2, ?1, ?3)", call.userId, other,
                     call.now.Ticks());
    // Requests in both directions go, whichever of them existed. One left over would still show on
    // the home lists and count towards the limits.
    Forget(call, call.userId, other);
    Forget(call, other, call.userId);
    News::Tell(call, other, ChatRules::kFriendNews);
    // Reads the friend back as the caller's list would show him. It has to come after the INSERT,
    // or the list would be empty and `at(0)` would throw.
    return {.Success = true, .AutoAccepted = false, .Friend = Friends::Of(call, other).at(0)};
}

// When the target has too many requests, the oldest goes, first those of players who never fought.
void MakeRoom(Call& call, const std::string& target)
{
    if (Count(call, "SELECT count(*) FROM friend_request WHERE target = ?", target) < FriendRule::MaxIncomingRequests)
        return;
    // EXISTS is 0 for a sender without a row in `last_battle` and sorts before 1; time decides
    // only within each group. With X who fought and asked at 10, Y who never fought and asked at
    // 20, and Z likewise at 30, Y's request goes although X's is older.
    const std::string sender =
        *call.database.Get<std::string>("SELECT sender FROM friend_request WHERE target = ? "
                                        "ORDER BY EXISTS (SELECT 1 FROM last_battle WHERE user = sender), time LIMIT 1",
                                        target);
    Forget(call, sender, target);
    // The sender is told because his list of sent requests has just become shorter without his
    // doing.
    News::Tell(call, sender, ChatRules::kFriendNews);
}

FriendActionResult SendRequest(Call& call, const std::string& other)
{
    if (other == call.userId)
        throw Refusal{Errors::FriendSelf};
    if (!call.database.Has("SELECT 1 FROM account WHERE id = ?", other))
        throw Refusal{Errors::FriendUserNotFound};
    if (AreFriends(call, other))
        throw Refusal{Errors::FriendAlreadyExists};
    if (HasAsked(call, call.userId, other))
        throw Refusal{Errors::FriendRequestAlreadyExists};
    // The other has already asked, so both want it and they become friends at once. This stands
    // before RejectsRequests: someone who asked and then turned requests off is still taken at his
    // word.
    if (HasAsked(call, other, call.userId)) {
        FriendActionResult friends = Befriend(call, other);
        friends.AutoAccepted = true;
        return friends;
    }
    if (RejectsRequests(call, other))
        throw Refusal{Errors::FriendRequestsDisabled};
    // Full lists stop a request already here. Befriend checks again, because either list may fill
    // up between asking and accepting.
    CheckPlaces(call, other);
    // The two limits differ: a sender at his limit is refused, while a target at his gets room
    // made by MakeRoom.
    if (Count(call, "SELECT count(*) FROM friend_request WHERE sender = ?", call.userId) >=
        FriendRule::MaxOutgoingRequests)
        throw Refusal{Errors::FriendRequestsFull};
    // Comes after the last refusal, so that nobody's waiting request is dropped for one that is
    // then turned down.
    MakeRoom(call, other);
    call.database.Do("INSERT INTO friend_request (target, sender, time) VALUES (?, ?, ?)", other, call.userId,
                     call.now.Ticks());
    News::Tell(call, other, ChatRules::kFriendNews);
    return {.Success = true, .AutoAccepted = false, .Friend = {}};
}
const Route sendRequest{"/user/sendfriendrequest", &SendRequest, "targetUserId"};

FriendActionResult AcceptRequest(Call& call, const std::string& sender)
{
    // `sender` is the other player here, and the caller is the target of the request.
    if (AreFriends(call, sender))
        throw Refusal{Errors::FriendAlreadyExists};
    if (!HasAsked(call, sender, call.userId))
        throw Refusal{Errors::FriendRequestNotFound};
    // Befriend checks the places before it writes anything, so when a list is full the request
    // stays and can be accepted later.
    return Befriend(call, sender);
}
const Route acceptRequest{"/user/acceptfriendrequest", &AcceptRequest, "targetUserId"};

// Serves both rejecting and cancelling. One of the two ids must be the caller's, which
// RejectRequest and CancelRequest see to by filling it in themselves.
FriendActionResult EndRequest(Call& call, const std::string& sender, const std::string& target)
{
    if (!Forget(call, sender, target))
        throw Refusal{Errors::FriendRequestNotFound};
    // Tells whichever of the two is not the caller: when A withdraws a request to B, the sender is
    // A and B hears of it; when B rejects it, A does.
    News::Tell(call, sender == call.userId ? target : sender, ChatRules::kFriendNews);
    return {.Success = true, .AutoAccepted = false, .Friend = {}};
}

FriendActionResult RejectRequest(Call& call, const std::string& sender)
{
    return EndRequest(call, sender, call.userId);
}
const Route rejectRequest{"/user/rejectfriendrequest", &RejectRequest, "targetUserId"};

FriendActionResult CancelRequest(Call& call, const std::string& target)
{
    return EndRequest(call, call.userId, target);
}
const Route cancelRequest{"/user/cancelfriendrequest", &CancelRequest, "targetUserId"};

FriendActionResult DeleteFriend(Call& call, const std::string& other)
{
    // Both rows go in one statement, so no half of a friendship stays behind. A count of 0 means
    // that they were not friends.
    if (!call.database.Do("DELETE FROM friend WHERE (user = ?1 AND other = ?2) OR (user = ?2 AND other = ?1)",
                          call.userId, other))
        throw Refusal{Errors::FriendNotFound};
    News::Tell(call, other, ChatRules::kFriendNews);
    return {.Success = true, .AutoAccepted = false, .Friend = {}};
}
const Route deleteFriend{"/user/deletefriend", &DeleteFriend, "targetUserId"};

} // namespace

std::vector<FriendInfo> Friends::Of(const Call& call, const std::string& only)
{
    std::vector<FriendInfo> friends;
    // An empty `only` switches the second condition off and gives the whole list. Players without
    // a `presence` row come last, as NULL sorts lowest in SQLite and the order is descending.
    for (auto& [id, nickname, seen, since] : call.database.All<std::string, std::string, int64_t, int64_t>(
             "SELECT id, nickname, presence.time, since FROM friend JOIN account ON id = other "
             "LEFT JOIN presence ON presence.user = other WHERE friend.user = ?1 AND (?2 = '' OR other = ?2) "
             "ORDER BY presence.time DESC",
             call.userId, only)) {
        FriendInfo& info = friends.emplace_back();
        info.UserId = std::move(id);
        info.Nickname = std::move(nickname);
        info.LastLoginTime = Presence::Read(seen);
        info.CreatedTicks = since;
        // ReadGifts gets nothing but this record to know the friend by, so UserId must be filled
        // in before.
        ReadGifts(call, info);
    }
    return friends;
}

void Friends::TellOthers(Call& call)
{
    // UNION drops duplicates, so a player found in more than one of the three SELECTs is told
    // once.
    for (const auto& [other] :
         call.database.All<std::string>("SELECT other FROM friend WHERE user = ?1 "
                                        "UNION SELECT target FROM friend_request WHERE sender = ?1 "
                                        "UNION SELECT sender FROM friend_request WHERE target = ?1",
                                        call.userId))
        News::Tell(call, other, ChatRules::kFriendNews);
}
