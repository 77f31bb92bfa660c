// Whispers: conversations of two players, which wait for whoever is away. Each keeps its newest messages only, and each
// of the two players has a row with the last message and the last one that he has read.
#include "engine/text/strings.h"
#include "service/account/accounts.h"
#include "service/chat/lines.h"
#include "service/hubs/hub.h"
#include "service/service.h"

namespace {

// A conversation has its messages once, under the ordered pair, but two rows in whisper_side, one
// for each player's view. There `last` is the id of a whisper without a foreign key; Store keeps
// it valid, as it never trims the newest message.
const Schema schema{"whispers", R"(
    CREATE TABLE IF NOT EXISTS whisper (
        id INTEGER PRIMARY KEY AUTOINCREMENT, -- also tells which of two is newer
        low TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE, -- the two players, the lesser id first
        high TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE,
        sender TEXT NOT NULL,
        text TEXT NOT NULL,
        time INTEGER NOT NULL,
        language TEXT NOT NULL,
        hero INTEGER NOT NULL
    );
    CREATE INDEX IF NOT EXISTS whisper_pair ON whisper (low, high);
    CREATE INDEX IF NOT EXISTS whisper_high ON whisper (high);
    CREATE TABLE IF NOT EXISTS whisper_side (
        owner TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE,
        partner TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE,
        last INTEGER NOT NULL,              -- the newest message
        through INTEGER NOT NULL DEFAULT 0, -- read by the owner
        PRIMARY KEY (owner, partner)
    ) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS whisper_newest ON whisper_side (owner, last);
    CREATE INDEX IF NOT EXISTS whisper_partner ON whisper_side (partner);
    CREATE TABLE IF NOT EXISTS whisper_block (
        blocker TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE,
        blocked TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE,
        PRIMARY KEY (blocker, blocked)
    ) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS whisper_blocked ON whisper_block (blocked);)"};

constexpr const char* kHub = "IWhisperHub_Game";
constexpr int kMostMessages = 100;      // of a conversation
constexpr int kMostConversations = 100; // that are listed

// Puts two ids in the order in which the table has them, so both players find the same rows: "b"
// and "a" give low "a" and high "b", whoever asks.
struct Pair
{
    // References to the constructor's arguments, not copies. The strings must outlive the pair, so
    // pass no temporaries.
    const std::string &low, &high;
    Pair(const std::string& a, const std::string& b) : low(std::min(a, b)), high(std::max(a, b)) {}
};

// The other player as a request names him, looked up and judged. Callers must look at `error`
// first: when it is set, the nickname is empty.
struct Partner
{
    std::string id, nickname; // as it is now
    int32_t error = 0;

    Partner(HubCall& call, const std::string& uid) : id(uid)
    {
        const auto account = call.database.Get<std::string>("SELECT nickname FROM account WHERE id = ?", uid);
        // Comes before the test of the account, because the player's own id does have one and
        // would otherwise pass as a partner.
        if (uid.empty() || uid == call.player.userId)
            error = WhisperError::kNoPartner;
        else if (!account)
            error = WhisperError::kPartnerGone;
        else
            nickname = *account;
    }
};

bool IsBlocked(HubCall& call, const std::string& partner) // by either side
{
    const std::string& own = call.player.userId;
    // One row in either direction is enough, so a block silences both players.
    return call.database.Has(
        "SELECT 1 FROM whisper_block WHERE (blocker = ? AND blocked = ?) OR (blocker = ? AND blocked = ?)", own,
        partner, partner, own);
}

// Counts only what the partner wrote, as one's own messages are never unread. Messages that Store
// has trimmed no longer count, whether they were read or not.
int CountUnread(HubCall& call, const std::string& partner, int64_t through)
{
    const Pair pair(call.player.userId, partner);
    // COUNT gives a row even when nothing matches, so there is always a value to take.
    return *call.database.Get<int>("SELECT COUNT(*) FROM whisper WHERE low = ? AND high = ? AND sender = ? AND id > ?",
                                   pair.low, pair.high, partner, through);
}

// ---- Reading

WhisperConversationListResult_Game GetConversations(HubCall& call)
{
    WhisperConversationListResult_Game result;
    result.Ok = true;
    // Starts from the player's own rows in whisper_side; the joins add the partner's present
    // nickname and the newest message. Ids grow with each message, so the order by `last` puts the
    // latest conversation first.
    for (auto& [partner, nickname, text, time, last, through, sender] :
         call.database.All<std::string, std::string, std::string, int64_t, int64_t, int64_t, std::string>(
             "SELECT partner, nickname, text, time, last, through, sender FROM whisper_side "
             "JOIN account ON account.id = partner JOIN whisper ON whisper.id = last "
             "WHERE owner = ? ORDER BY last DESC LIMIT ?",
             call.player.userId, kMostConversations))
        result.Conversations.push_back({.TargetUid = partner,
                                        .TargetNickname = nickname,
                                        .LastText = text,
                                        .LastUnixMs = time,
                                        .UnreadCount = CountUnread(call, partner, through),
                                        .LastMessageId = std::to_string(last),
                                        .IsLastMine = sender != partner});
    return result;
}
const HubMethod getConversations{kHub, "GetConversationsAsync", &GetConversations};

WhisperOpenResult_Game OpenConversation(HubCall& call, const WhisperTargetRequest_Game& request)
{
    const Partner partner(call, request.TargetUid);
    WhisperOpenResult_Game result;
    // Without a valid partner, the reason for the failure is also the reason why he can't write.
    result.Error = result.SendRestriction = partner.error;
    result.TargetUid = partner.id;
    result.TargetNickname = partner.nickname;
    if (partner.error)
        return result;
    // Only `own` is a reference; `name` is a string of its own.
    const std::string &own = call.player.userId, name = Accounts::GetNickname(call.database, own);
    const Pair pair(own, partner.id);
    // Needs no limit, as Store keeps a conversation short. The id is read as text for the answer,
    // but sorted as the number that it is in the table, so 9 comes before 10. Opening marks
    // nothing as read; MarkRead does that.
    for (auto& [id, sender, text, time, language, hero] :
         call.database.All<std::string, std::string, std::string, int64_t, std::string, int>(
             "SELECT id, sender, text, time, language, hero FROM whisper WHERE low = ? AND high = ? ORDER BY id",
             pair.low, pair.high)) {
        // The table has ids only, so old messages appear under the names that the two players have
        // now.
        const bool isOwn = sender == own;
        result.History.push_back({.MessageId = id,
                                  .FromUid = sender,
                                  .FromNickname = isOwn ? name : partner.nickname,
                                  .ToUid = isOwn ? partner.id : own,
                                  .ToNickname = isOwn ? partner.nickname : name,
                                  .Text = text,
                                  .UnixMs = time,
                                  .SourceLanguage = Lines::KnownLanguage(language),
                                  .HeroId = hero});
    }
    result.Ok = true;
    // A block stops new messages only: the history is still shown, and the restriction tells the
    // game why he can't answer.
    result.CanSend = !IsBlocked(call, partner.id);
    result.SendRestriction = result.CanSend ? 0 : WhisperError::kBlocked;
    return result;
}
const HubMethod openConversation{kHub, "OpenConversationAsync", &OpenConversation};

WhisperMarkReadResult_Game MarkRead(HubCall& call, const WhisperMarkReadRequest_Game& request)
{
    // Ids travel as text. One that is no number is refused before anything is changed.
    const std::optional<int64_t> through = ParseLong(request.ReadThroughMessageId);
    if (!through)
        return {.Error = WhisperError::kFailed};
    const std::string& own = call.player.userId;
    const Database::Hurry hurry(call.database);
    // The mark never goes beyond the newest message and never back. With last 50 and through 40, a
    // request for 60 sets 50, and one for 30 changes nothing.
    call.database.Do("UPDATE whisper_side SET through = MIN(last, ?1) WHERE owner = ?2 AND partner = ?3 AND through < "
                     "MIN(last, ?1)",
                     *through, own, request.TargetUid);
    // Read back, since the update may have set less than was asked for, or nothing.
    const auto side = call.database.Get<int64_t>("SELECT through FROM whisper_side WHERE owner = ? AND partner = ?",
                                                 own, request.TargetUid);
    // No row means no conversation, and so nothing unread. If the partner's message 51 came while
    // the game marked 50, one is left and Cleared is false.
    return {.Ok = true, .Cleared = !side || CountUnread(call, request.TargetUid, *side) == 0};
}
const HubMethod markRead{kHub, "MarkReadAsync", &MarkRead};

// ---- Writing

// Gives the message its id and time, too.
void Store(Database& database, WhisperMessage_Game& message)
{
    const Pair pair(message.FromUid, message.ToUid);
    const Database::Hurry hurry(database);
    Database::Transaction transaction(database);
    // The time goes on from the latest one of this conversation; COALESCE makes it 0 for the first
    // message.
    const int64_t last = *database.Get<int64_t>("SELECT COALESCE(MAX(time), 0) FROM whisper WHERE low = ? AND high = ?",
                                                pair.low, pair.high);
    message.UnixMs = Lines::TimeAfter(last);
    const int64_t id = *database.Get<int64_t>(
        "INSERT INTO whisper (low, high, sender, text, time, language, hero) VALUES (?, ?, ?, ?, ?, ?, ?) RETURNING id",
        pair.low, pair.high, message.FromUid, message.Text, message.UnixMs, message.SourceLanguage, message.HeroId);
    message.MessageId = std::to_string(id);
    // Runs after the insertion, so the new message counts. OFFSET 100 finds the 101st newest, and
    // it goes with all older ones. With 100 or fewer the inner query gives NULL, the comparison is
    // never true, and nothing is deleted.
    database.Do(
        "DELETE FROM whisper WHERE low = ? AND high = ? AND id <= (SELECT id FROM whisper WHERE low = ? AND high "
        "= ? ORDER BY id DESC LIMIT 1 OFFSET ?)",
        pair.low, pair.high, pair.low, pair.high, kMostMessages);
    // Once as the writer's row and once as the receiver's. On a conflict only `last` changes, so
    // each one's read mark stays; a new row starts with 0, which makes a first message unread for
    // its receiver.
    for (const auto& [owner, partner] :
         {std::tie(message.FromUid, message.ToUid), std::tie(message.ToUid, message.FromUid)})
        database.Do("INSERT INTO whisper_side (owner, partner, last) VALUES (?, ?, ?) "
                    "ON CONFLICT (owner, partner) DO UPDATE SET last = excluded.last",
                    owner, partner, id);
    transaction.Commit();
}

WhisperSendResult_Game Send(HubCall& call, const WhisperSendRequest_Game& request)
{
    // The checks run from here to TakeTurn, which comes last: a message refused for its partner, a
    // block or its text doesn't reach it.
    const Partner partner(call, request.TargetUid);
    if (partner.error)
        return {.Error = partner.error};
    if (IsBlocked(call, partner.id))
        return {.Error = WhisperError::kBlocked};
    if (!Lines::IsText(request.Text))
        return {.Error = WhisperError::kFailed};
    if (!Lines::TakeTurn(call))
        return {.Error = WhisperError::kTooMany};
    WhisperMessage_Game message{.MessageId = {},
                                .FromUid = call.player.userId,
                                .FromNickname = Accounts::GetNickname(call.database, call.player.userId),
                                .ToUid = partner.id,
                                .ToNickname = partner.nickname,
                                .Text = request.Text,
                                .SourceLanguage = call.player.sourceLanguage,
                                .HeroId = Lines::Portrait(request.HeroId)};
    // Must come before the push and the answer, as both carry the id and time that it fills in.
    Store(call.database, message);
    // For one who is away nothing more is needed: the message is stored, and his list shows it as
    // unread.
    if (HubPlayer* there = Hubs::Find(kHub, partner.id))
        there->Push("OnWhisperMessage", message);
    // The sender gets his message as the answer, and not as a push.
    return {.Ok = true, .Message = std::move(message)};
}
const HubMethod send{kHub, "SendAsync", &Send};

WhisperBlockResult_Game SetBlocked(HubCall& call, const WhisperBlockRequest_Game& request)
{
    const Partner partner(call, request.TargetUid);
    if (partner.error)
        return {.Error = partner.error};
    const Database::Hurry hurry(call.database);
    // Both statements take the same two ids in the same order, and both may be repeated without
    // harm: a second block is ignored, and lifting one that isn't there deletes nothing. He lifts
    // only his own block; if the partner has one too, IsBlocked stays true.
    call.database.Do(request.Blocked ? "INSERT OR IGNORE INTO whisper_block (blocker, blocked) VALUES (?, ?)"
                                     : "DELETE FROM whisper_block WHERE blocker = ? AND blocked = ?",
                     call.player.userId, partner.id);
    return {.Ok = true, .Blocked = request.Blocked};
}
const HubMethod setBlocked{kHub, "SetBlockedAsync", &SetBlocked};

WhisperAuthResult_Game Auth(HubCall& call, const ChatAuthRequest& request)
{
    // Signs in as on the other hub, and only repacks the answer into this hub's type.
    const ChatAuthResult result = Hubs::SignIn(call, request);
    return {.Ok = result.Ok, .Error = result.Error, .Uid = result.Uid, .Nickname = result.Nickname};
}
const HubMethod auth{kHub, "AuthAsync", &Auth};

} // namespace
