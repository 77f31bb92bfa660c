/*
 * Keeps a player's mailbox and pays out what lies in it: posts to one player (letters and ranking
 * prizes), mails from the settings for everybody, and own mails stored as JSON. A post is claimed
 * either by its id after Receive or with a signed proof from ProvePost, and both ways end in Pay.
 * Mails go through OpenMail, which notes a common mail in mail_claim and deletes an own one. Other
 * services put things in through the functions of Posts, while List first lets the boards and
 * guilds send what is due.
 */
#include "service/mail/posts.h"

#include "engine/crypto/crypto.h"
#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/guild/guild_rules.h"
#include "rules/maps/map_helper.h"
#include "rules/shared/chat_records.h"
#include "rules/shared/posts.h"
#include "rules/shop/mail_rewards.h"
#include "rules/shop/reward_choices.h"
#include "rules/shop/shop_rules.h"
#include "rules/text/format.h"
#include "service/account/accounts.h"
#include "service/account/cloud_functions.h"
#include "service/account/secrets.h"
#include "service/actions/action.h"
#include "service/boards/boards.h"
#include "service/chat/news.h"
#include "service/guilds/guilds.h"
#include "service/settings.h"

using Shared::AccountReply;
using Shared::PostProof;
using Shared::PostRequest;

namespace {

// `content` is the text of a letter, but in a ranking post it says which share of the prize the
// post brings. Ids aren't used again after a deletion, so an old claim id can't come to mean a
// newer post.
const Schema schema{"posts", R"(
    CREATE TABLE IF NOT EXISTS post (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        user TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE,
        kind INTEGER NOT NULL,
        title TEXT NOT NULL,
        reward INTEGER NOT NULL, -- row of the contents rewards
        ranking INTEGER NOT NULL DEFAULT 0,
        rank INTEGER NOT NULL DEFAULT 0,
        state INTEGER NOT NULL DEFAULT 0
    );
    CREATE INDEX IF NOT EXISTS post_user ON post (user, kind, state);
    CREATE TABLE IF NOT EXISTS mail_claim (
        user TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE,
        mail TEXT NOT NULL,
        PRIMARY KEY (user, mail)
    );)",
                    "ALTER TABLE post ADD COLUMN content TEXT NOT NULL DEFAULT ''"};

// The mail's id is not in its JSON: GetMails makes it from the row's id. AUTOINCREMENT keeps the
// id of a deleted mail from returning with another one.
const Schema ownMails{"own mails", R"(
    CREATE TABLE IF NOT EXISTS own_mail (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        user TEXT NOT NULL REFERENCES account (id) ON DELETE CASCADE,
        mail TEXT NOT NULL -- as it travels
    );
    CREATE INDEX IF NOT EXISTS own_mail_user ON own_mail (user))"};

// The numbers are stored in the table: add new states at the end, and leave Waiting at 0, the
// column's default.
enum State : int32_t
{
    Waiting,
    Received, // by a device that may never claim it: another one can
    Claimed
};

// Stored in the table too, and ClaimPost reads the kind from a single digit, so kinds have to stay
// below 10.
constexpr int kLetter = 1, kRankPost = 2;
constexpr int kMostListed = 100;

PostRequest ReadRequest(const JsonValue& json)
{
    return {.kind = json["kind"].ToInt(), .limit = json["limit"].ToInt(10), .inDate = json["inDate"].ToText()};
}

// The row of the contents rewards that a post brings. Newer tables may have shared out a ranking's prizes anew since it
// was sent: then the new row for its place counts.
int PrizeRow(int reward, RankType ranking, int rank)
{
    const ChartTable& rows = ChartManager::GetChart(Chart::Chart_ContentsReward);
    const auto isForPlace = [&](const ChartRow& row) {
        return row.Int("Etc1") == static_cast<int>(ranking) && rank >= row.Int("Min") && rank <= row.Int("Max");
    };
    // A letter has rank 0 and keeps its row, as does a prize whose row still exists. If the row of
    // a prize for place 7 is gone, one of the same ranking with Min 4 and Max 10 takes over. When
    // none fits, the old id is returned.
    const ChartRow* now = rank < 1 || rows.Find(reward) ? nullptr : FindIf(rows.Rows(), isForPlace);
    return now ? now->id : reward;
}

// List and ProvePost share this, so a post looks the same in the list and in its proof.
JsonObject Describe(const std::string& id, const std::string& title, const std::string& content, int reward)
{
    return {{"title", title},
            {"content", content},
            {"inDate", id},
            {"items", JsonList{JsonObject{{"item", JsonObject{{"ParserID", reward}}}, {"itemCount", 1}}}}};
}

AccountReply List(Call& call, const JsonValue& json)
{
    // Both can add posts for this player, so they run before the query and their prizes are in
    // this very answer.
    Boards::PaySeasons(call);
    Guilds::PayPrizes(call);
    const PostRequest request = ReadRequest(json);
    JsonList posts;
    // A post that was received but not claimed is still listed. The limit is 10 if none is given,
    // and is kept from 1 to 100: 0 gives 1, and 500 gives 100.
    for (auto& [id, title, content, reward, ranking, rank] :
         call.database.All<std::string, std::string, std::string, int, RankType, int>(
             "SELECT id, title, content, reward, ranking, rank FROM post WHERE user = ? AND kind = ? AND state <> ? "
             "ORDER BY id DESC LIMIT ?",
             call.userId, request.kind, Claimed, std::clamp(request.limit, 1, kMostListed)))
        posts.push_back(Describe(id, title, content, PrizeRow(reward, ranking, rank)));
    return {.json = JsonObject{{"postList", posts}}};
}
const AccountCall list{"posts", &List};

AccountReply Receive(Call& call, const JsonValue& json)
{
    const PostRequest request = ReadRequest(json);
    // A second time succeeds, too: the player's game has not got the first answer.
    if (!call.database.Do("UPDATE post SET state = ? WHERE user = ? AND kind = ? AND id = ? AND state <> ?", Received,
                          call.userId, request.kind, request.inDate, Claimed))
        throw AccountFailure(404, "NotFoundException", "no such post");
    return {};
}
const AccountCall receive{"post-receive", &Receive};

AccountReply Delete(Call&, const JsonValue&)
{
    return {}; // its row has to stay, so that it is claimed once; the claim takes it off the list
}
const AccountCall remove{"post-delete", &Delete};

// ---- What a post brings

void Pay(Player& player, const PostRequest& request, const std::vector<Reward>& chosen, bool needsReceipt)
{
    Database& database = player.call.database;
    const auto post = database.First<int, RankType, int, State, std::string>(
        "SELECT reward, ranking, rank, state, content FROM post WHERE id = ? AND kind = ? AND user = ?", request.inDate,
        request.kind, player.call.userId);
    player.Require(post.has_value());
    const auto& [reward, ranking, rank, state, content] = *post;
    // A claim by id needs Receive first; one with a proof does not.
    player.Require(state != Waiting || !needsReceipt);
    if (state == Claimed)
        return; // the answer was lost: done, and nothing more to give
    database.Do("UPDATE post SET state = ? WHERE id = ?", Claimed, request.inDate);
    // The save notes the claim under this id. TakeTier passes the same one to ApplyRankRewardTier,
    // so a tier that it took early and the claim here are known to belong to one post.
    const std::string claimId = request.ClaimId();
    player.save.PostData.MarkBackndDirectPostClaimed(claimId);
    if (request.kind == kRankPost && player.save.QuestData.ApplyRankRewardTier(ranking, rank, claimId))
        Boards::TakeLeague(player.call, player.save, ranking); // his record of this week goes along
    // The row is looked up as in List, so the player gets what he was shown. The share is applied
    // before the grant, for a post may bring only a part of its row.
    std::vector<Reward> rewards = ShopRules::GetContentsReward(PrizeRow(reward, ranking, rank));
    GuildRules::KeepShare(rewards, content);
    player.GrantChosen(rewards, chosen);
}

void ClaimPost(Player& player, const std::string& claimId, const std::vector<Reward>& chosen)
{
    // The digit before the last colon is the kind, and what follows the colon is the post's id: an
    // end of "2:57" gives kind 2 and post 57. The colon must not come first, as the character
    // before it is read.
    const size_t colon = claimId.rfind(':');
    player.Require(colon != std::string::npos && colon > 0);
    const PostRequest post{.kind = claimId[colon - 1] - '0', .inDate = claimId.substr(colon + 1)};
    // Only the end was taken apart, so the whole id is built again and has to come out the same;
    // this also refuses a wrong beginning.
    player.Require(claimId == post.ClaimId());
    Pay(player, post, chosen, true);
}
const Action claimPost{"claimbackndpostdirect", &ClaimPost, "claimId", "rewards"};

// ---- The same against a proof

constexpr int64_t kProofLasts = 7 * 24 * 3'600'000LL; // milliseconds; a post whose proof has expired is still listed

std::string SignedText(PostProof proof)
{
    // A signature can't cover itself: it is emptied in this copy, both for signing and for
    // checking. The first line keeps the text apart from others that are signed with the same
    // secret.
    proof.signature.clear();
    return "PostProof\n" + Json::Write(proof);
}

std::string ProvePost(Call& call, const JsonValue& parameters)
{
    const int kind = parameters["postType"].ToInt();
    const std::string id = parameters["inDate"].ToText();
    // Reads without changing the state, so the same post can be proven again if an answer is lost.
    // However many proofs there are, Pay gives the reward once.
    const auto post = call.database.First<std::string, std::string, int, RankType, int>(
        "SELECT title, content, reward, ranking, rank FROM post WHERE id = ? AND kind = ? AND user = ? AND state <> ?",
        id, kind, call.userId, Claimed);
    if (!post)
        throw Refusal{Shared::OVErrors::MailNotFound};
    const auto& [title, content, reward, ranking, rank] = *post;
    // Pay doesn't take the reward from postJson: it reads the post's row again.
    PostProof proof{.userId = call.userId,
                    .postType = kind,
                    .inDate = id,
                    .postJson = Json::Write(JsonValue(Describe(id, title, content, PrizeRow(reward, ranking, rank)))),
                    .receivedAtUnixMs = call.now.ToUnixMilliseconds(),
                    .nonce = Crypto::NewGuid(),
                    .signature = {}};
    proof.signature = Secrets::Sign(call.database, SignedText(proof));
    return Json::Write(proof);
}
const BridgeAction provePost{"ClaimBackndPost", &ProvePost};

void ClaimProvenPost(Player& player, const std::string& proven, const std::vector<Reward>& chosen)
{
    const auto require = [](bool isFulfilled, const char* error) {
        if (!isFulfilled)
            throw Refusal{Shared::OVError(error)};
    };
    PostProof proof;
    // An empty text means that the proof could be read; otherwise it is the error to answer with.
    const std::string fault = proof.Read(proven);
    require(fault.empty(), fault.c_str());
    // The signature comes before the other checks, so that they judge only what this service has
    // signed.
    require(Secrets::IsSigned(player.call.database, SignedText(proof), proof.signature), PostProof::kSignatureMismatch);
    require(proof.userId == player.call.userId, PostProof::kInvalid);
    require(player.now.ToUnixMilliseconds() - proof.receivedAtUnixMs <= kProofLasts, PostProof::kExpired);
    // ProvePost leaves the post Waiting, so no receipt is asked for here.
    Pay(player, {.kind = proof.postType, .inDate = proof.inDate}, chosen, false);
}
const Action claimProvenPost{"claimbackndpostreward", &ClaimProvenPost, "proof", "rewards"};

// ---- Mail of the makers to everybody

bool IsClaimed(Call& call, const std::string& mail)
{
    return call.database.Has("SELECT 1 FROM mail_claim WHERE user = ? AND mail = ?", call.userId, mail);
}

bool IsOver(const Call& call, const Shared::Mail& mail)
{
    // A mail without an expiry has the default DateTime and never ends; one that expires at this
    // very moment is over.
    return mail.ExpireTime != DateTime() && mail.ExpireTime <= call.now;
}

// Mails to a single player have this and a number as their id.
constexpr std::string_view kOwn = "own_";
constexpr const char* kRestOfDia = "Str_RestOfDia"; // title of the one with what he couldn't hold

std::vector<Shared::Mail> GetMails(Call& call)
{
    std::vector<Shared::Mail> mails = Settings::Load().mails;
    // Works on a copy of the settings' list, from which mails drop out that are still to come,
    // over, or claimed by this player.
    std::erase_if(mails, [&call](const Shared::Mail& mail) {
        return mail.SendTime > call.now || IsOver(call, mail) || IsClaimed(call, mail.Id);
    });
    for (const auto& [id, text] :
         call.database.All<std::string, std::string>("SELECT id, mail FROM own_mail WHERE user = ?", call.userId)) {
        Json::Read(text, mails.emplace_back());
        // Row 12 becomes "own_12". OpenMail tells the two sorts of mail apart by this beginning,
        // so an id in the settings must not start with it.
        mails.back().Id = std::string(kOwn) + id;
    }
    return mails;
}
const Route getMails{"/user/getmails", &GetMails};

Shared::Mail TakeOwnMail(Call& call, const std::string& id)
{
    // The query names the user, so nobody opens another's mail, and the deletion below can do with
    // the id alone.
    const auto row =
        call.database.Get<std::string>("SELECT mail FROM own_mail WHERE user = ? AND id = ?", call.userId, id);
    Shared::Mail mail;
    if (!row || Json::Read(*row, mail) != JsonRead::Done)
        throw Refusal{Shared::OVErrors::MailNotFound};
    // Nothing else notes that the mail was taken: a second try finds no row and is answered with
    // MailNotFound, not MailAlreadyRead.
    call.database.Do("DELETE FROM own_mail WHERE id = ?", id);
    return mail;
}

Shared::Mail TakeMail(Player& player, const std::string& id)
{
    const std::vector<Shared::Mail>& mails = Settings::Load().mails;
    const auto mail = std::ranges::find(mails, id, &Shared::Mail::Id);
    // A mail that is still to come is answered like one that doesn't exist.
    if (mail == mails.end() || mail->SendTime > player.now)
        throw Refusal{Shared::OVErrors::MailNotFound};
    // Asked before the expiry, so a mail that he took in time is still reported as read after it
    // has ended.
    if (IsClaimed(player.call, mail->Id))
        throw Refusal{Shared::OVErrors::MailAlreadyRead};
    if (IsOver(player.call, *mail))
        throw Refusal{Shared::OVErrors::MailExpired};
    player.call.database.Do("INSERT INTO mail_claim (user, mail) VALUES (?, ?)", player.call.userId, mail->Id);
    player.save.PostData.MarkOrvaneMailClaimed(mail->Id);
    return *mail;
}

Shared::Mail OpenMail(Player& player, const std::string& id, const std::vector<Reward>& chosen)
{
    // The mail is taken before its rewards are granted. If not all fits, KeepRest adds up the
    // rests still lying in own_mail, and would count an opened one a second time if its row were
    // there.
    Shared::Mail mail = id.starts_with(kOwn) ? TakeOwnMail(player.call, id.substr(kOwn.size())) : TakeMail(player, id);
    player.GrantChosen(ReadMailRewards(mail), chosen);
    // The stored JSON of an own mail lacks the id by which the game knows it.
    mail.Id = id;
    mail.ReadTime = player.now;
    return mail;
}
const Action claimMail{"claimorvanegamemail", &OpenMail, "mailId", "rewards"};
const OVAction readMail{"/user/readmail", &OpenMail, "mailId", "rewards"};

std::vector<Shared::Mail> ReadAllMails(Player& player)
{
    std::vector<Shared::Mail> mails = GetMails(player.call);
    std::erase_if(mails, [](const Shared::Mail& mail) { // a mail with a choice waits for the player
        return std::ranges::any_of(ReadMailRewards(mail),
                                   [](const Reward& reward) { return !RewardChoices::Of(reward).empty(); });
    });
    // First what he couldn't hold before: any other mail may replace that one by a new one.
    std::ranges::partition(mails, [](const Shared::Mail& mail) { return mail.Title == kRestOfDia; });
    // A rest that arises on the way gets a new id, which isn't in this list, so it stays in the
    // mailbox. No choice is passed, as mails with one were left out above.
    for (Shared::Mail& mail : mails)
        mail = OpenMail(player, mail.Id, {});
    return mails;
}
const OVAction readAllMails{"/user/readallmails", &ReadAllMails};

std::vector<Shared::Notice> GetNotices(Call& call)
{
    std::vector<Shared::Notice> notices = Settings::Load().notices;
    // The same limits of time as for mails, but a notice is never used up.
    std::erase_if(notices, [&call](const Shared::Notice& notice) {
        return notice.SendTime > call.now || (notice.ExpireTime != DateTime() && notice.ExpireTime <= call.now);
    });
    return notices;
}
const Route getNotices{"/user/getnotices", &GetNotices};

} // namespace

void Posts::SendRankReward(Database& database, const std::string& userId, RankType ranking, int rank, int reward,
                           bool hasGuildGoods)
{
    // The mailbox reads the title as a text key and the place.
    const MapHelper::Data* map = MapHelper::FindData(MapHelper::GetMapID(ranking));
    // Place 3 in a ranking without a map gives "Str_RankReward (3)".
    const std::string title = (map ? map->Name : "Str_RankReward") + " (" + std::to_string(rank) + ")";
    database.Do("INSERT INTO post (user, kind, title, content, reward, ranking, rank) VALUES (?, ?, ?, ?, ?, ?, ?)",
                userId, kRankPost, title, hasGuildGoods ? "" : GuildRules::kMembersShare, reward, ranking, rank);
}

// The newest two are enough: he may have entered the last week with a battle of the one before, when nobody looked at
// that one's prize. Those before them counted in earlier seasons, and the save forgets the oldest claims.
void Posts::TakeTier(const Call& call, ServerData& save, RankType ranking)
{
    // Only the tier is taken: the posts stay unclaimed, and their rewards wait for Pay.
    for (const auto& [id, rank] : call.database.All<std::string, int>(
             "SELECT id, rank FROM post WHERE user = ? AND kind = ? AND state <> ? AND ranking = ? ORDER BY id DESC "
             "LIMIT 2",
             call.userId, kRankPost, Claimed, ranking))
        save.QuestData.ApplyRankRewardTier(ranking, rank, PostRequest{.kind = kRankPost, .inDate = id}.ClaimId());
}

void Posts::HandOverGuildGoods(Database& database, const std::string& from, const std::string& to)
{
    // Takes the guild's goods out of unclaimed dungeon prizes. Posts that bring only the member's
    // share have none and are passed over.
    for (const auto& [id, content] : database.All<int64_t, std::string>(
             "SELECT id, content FROM post WHERE user = ? AND kind = ? AND state <> ? AND ranking = ? AND content <> ?",
             from, kRankPost, Claimed, RankType::GuildDungeon, GuildRules::kMembersShare)) {
        // Copies the row, so this comes before the row is changed or deleted. The copy has an id
        // of its own and is claimed apart from the first. Without a receiver nothing is copied,
        // and the guild's goods lapse.
        if (!to.empty())
            database.Do("INSERT INTO post (user, kind, title, content, reward, ranking, rank) "
                        "SELECT ?, kind, title, ?, reward, ranking, rank FROM post WHERE id = ?",
                        to, GuildRules::kGuildsShare, id);
        // A post that was itself handed over holds nothing but the guild's goods, and goes
        // entirely. From a whole prize the old owner keeps the member's share under the same id.
        if (content == GuildRules::kGuildsShare)
            database.Do("DELETE FROM post WHERE id = ?", id);
        else
            database.Do("UPDATE post SET content = ? WHERE id = ?", GuildRules::kMembersShare, id);
    }
}

void Posts::SendLetter(Call& call, const std::string& userId, const std::string& title, const std::string& content,
                       int reward)
{
    // Ranking and rank stay 0, so PrizeRow never exchanges the reward's row for another.
    call.database.Do("INSERT INTO post (user, kind, title, content, reward) VALUES (?, ?, ?, ?, ?)", userId, kLetter,
                     title, content, reward);
    News::Tell(call, userId, ChatRules::kMailNews);
}

void Posts::SendGifts(Database& database, const std::string& userId, const std::string& title,
                      const std::vector<Reward>& gifts)
{
    Shared::Mail mail;
    mail.Title = title;
    for (const Reward& gift : gifts)
        mail.Items.push_back({.Id = Format("{0}/{1}/{2}/{3}/{4}/{5}", static_cast<int>(gift.t), gift.c, gift.id, gift.e,
                                           gift.e2, gift.e3),
                              .Count = 1});
    database.Do("INSERT INTO own_mail (user, mail) VALUES (?, ?)", userId, Json::Write(mail));
}

void Posts::KeepRest(Call& call, Reward rest)
{
    // Old rests are deleted and read in one statement, so there is one such mail at most: a new
    // rest of 200 and a waiting one of 300 become a mail of 500. They are found by title, and only
    // amounts are added, so nothing but this one kind of reward may be sent under that title.
    for (const auto& [text] : call.database.All<std::string>(
             "DELETE FROM own_mail WHERE user = ? AND mail ->> '$.Title' = ? RETURNING mail", call.userId, kRestOfDia))
        for (const Reward& kept : ReadMailRewards(Json::Parse<Shared::Mail>(text).value()))
            rest.c += kept.c;
    SendGifts(call.database, call.userId, kRestOfDia, {rest});
    News::Tell(call, call.userId, ChatRules::kMailNews);
}
