// Friends, their gifts and invitations, between players of one service.
#include "rules/shared/friends.h"
#include "service_fixture.h"

#include <fstream>

using Shared::FriendInfo;
using Shared::FriendRelation;

namespace {

// Drives a service's friend calls the way players do and checks the answers, the error names and
// the diamonds that arrive. Tests make players with Named and then speak through three helpers:
// Ask expects success and returns the typed result, Error returns the error name, and Do also
// takes the answer into the player's save. That save is a local copy, so a diamond check needs Do
// or Act before it. GoToDay moves the service's clock, and some tests write rows straight into
// service.db to reach states that would take many calls.
class FriendsTest : public ServiceTest
{
protected:
    // Wins a stage as well as setting the nickname, because gifts and invitations are refused with
    // StageNeeded without one. A refused nickname is reported, but the test goes on.
    Player Named(const std::string& name)
    {
        Player player = NewPlayer();
        EXPECT_TRUE(Account(player, "nickname", R"({"nickname":")" + name + R"("})")["statusCode"].ToInt() < 300);
        WinAStage(player);
        return player;
    }
    static std::string To(const Player& other) { return R"({"targetUserId":")" + other.id + R"("})"; }

    // Expects the reply to parse and its code to be "None", so it doesn't suit calls that should
    // fail. A missing result becomes a default T, which lets the caller's own checks fail instead
    // of crashing. The player's save stays as it was.
    template <class T = Shared::FriendActionResult>
    T Ask(const Player& player, const std::string& call, const std::string& body = "{}")
    {
        Shared::RemoteResponse<T> reply;
        EXPECT_EQ(Json::Read(PostAs(player, "/user/" + call, body).body, reply), JsonRead::Done);
        EXPECT_EQ(reply.Code.ToString(), "None") << call;
        return reply.Result.value_or(T{});
    }
    // Returns "None" on success, and the call has then really happened: a request sent through
    // here exists afterwards. The answer isn't passed to Take, so use Do or Act where the save
    // matters.
    std::string Error(Player& player, const std::string& call, const std::string& body = "{}")
    {
        return Send(player, call, body).error;
    }
    Shared::FriendHomeResult Home(const Player& player)
    {
        return Ask<Shared::FriendHomeResult>(player, "getfriendhome");
    }
    // Take has to come before anybody reads the save, as Dia looks there. The result is a JSON
    // text inside the answer. If it doesn't parse, a default T comes back, and an error is not
    // reported here.
    template <class T>
    T Do(Player& player, const std::string& action, const std::string& body = "{}")
    {
        const Answer answer = Send(player, action, body);
        Take(player, answer);
        return Json::Parse<T>(answer.result.Result).value_or(T{});
    }
    // Needs b's list to be open to requests and both lists to have room. Afterwards neither has a
    // request from the other left.
    void Befriend(Player& a, Player& b)
    {
        Ask(a, "sendfriendrequest", To(b));
        EXPECT_TRUE(Ask(b, "acceptfriendrequest", To(a)).Friend);
    }
    // The number is an absolute offset, not a step, so a smaller one turns the clock back. The
    // temporary stream closes at the end of the statement, so the file is complete before the next
    // call.
    void GoToDay(int day) { std::ofstream(folder / "service.json") << R"({"days":)" << day << "}"; }
    static int64_t Dia(const Player& player) { return player.save.CostData.GetReward(RewardType::Dia); }
};

TEST_F(FriendsTest, AskAndAnswer)
{
    Player ann = Named("Ann"), bob = Named("Bob"), cyd = Named("Cyd");
    EXPECT_EQ(Error(ann, "sendfriendrequest", To(ann)), "FriendSelf");
    EXPECT_EQ(Error(ann, "sendfriendrequest", R"({"targetUserId":"nobody"})"), "FriendUserNotFound");
    EXPECT_EQ(Error(ann, "acceptfriendrequest", To(bob)), "FriendRequestNotFound");

    // A request blocks a second one while it is open. Rejecting or cancelling it clears it for
    // both, which is why Ann can ask again each time below.
    Ask(ann, "sendfriendrequest", To(bob));
    EXPECT_EQ(Error(ann, "sendfriendrequest", To(bob)), "FriendRequestAlreadyExists");
    EXPECT_EQ(Home(ann).OutgoingRequests.at(0).Nickname, "Bob");
    EXPECT_EQ(Home(bob).IncomingRequests.at(0).Nickname, "Ann");
    Ask(bob, "rejectfriendrequest", To(ann));
    EXPECT_TRUE(Home(ann).OutgoingRequests.empty());
    Ask(ann, "sendfriendrequest", To(bob));
    Ask(ann, "cancelfriendrequest", To(bob));
    EXPECT_EQ(Error(bob, "acceptfriendrequest", To(ann)), "FriendRequestNotFound");

    // When both have asked, nobody has to answer.
    Ask(ann, "sendfriendrequest", To(bob));
    EXPECT_TRUE(Ask(bob, "sendfriendrequest", To(ann)).AutoAccepted);
    EXPECT_EQ(Error(bob, "sendfriendrequest", To(ann)), "FriendAlreadyExists");
    const Shared::FriendHomeResult home = Home(ann);
    EXPECT_EQ(home.Friends.at(0).UserId, bob.id);
    // Becoming friends uses up the requests of both directions.
    EXPECT_TRUE(home.OutgoingRequests.empty() && home.IncomingRequests.empty());
    // Two minutes leave room for a slow run.
    EXPECT_LT(DateTime::UtcNow() - home.Friends[0].LastLoginTime, TimeSpan::FromMinutes(2));

    Ask<Shared::FriendSettingsResult>(cyd, "setfriendsettings", R"({"rejectFriendRequests":true})");
    EXPECT_EQ(Error(ann, "sendfriendrequest", To(cyd)), "FriendRequestsDisabled");
    EXPECT_TRUE(Home(cyd).RejectFriendRequests);

    Player dan = Named("Dan");
    // Written straight into the table. Dan gets the same error as for a player who has switched
    // requests off, so the answer doesn't tell him that he is blocked.
    Database(folder / "service.db").Do("INSERT INTO whisper_block (blocker, blocked) VALUES (?, ?)", ann.id, dan.id);
    EXPECT_EQ(Error(dan, "sendfriendrequest", To(ann)), "FriendRequestsDisabled");
    // Cyd still refuses requests himself, which doesn't stop him from sending one.
    EXPECT_EQ(Error(cyd, "sendfriendrequest", To(ann)), "None") << "only he is blocked";

    // One side is enough to end it for both.
    Ask(bob, "deletefriend", To(ann));
    EXPECT_TRUE(Home(ann).Friends.empty() && Home(bob).Friends.empty());
    EXPECT_EQ(Error(ann, "deletefriend", To(bob)), "FriendNotFound");
}

TEST_F(FriendsTest, AreFound)
{
    using Candidates = std::vector<Shared::FriendCandidate>;
    // The nameless player is there to be left out: the first count of recommendations is 2, for
    // Bob and Cyd.
    Player ann = Named("Ann"), bob = Named("Bob"), cyd = Named("Cyd"), nameless = NewPlayer();
    // The spaces and the odd case are deliberate, as the search has to find Bob regardless. With
    // no match, at(0) throws and the test fails.
    const auto relation = [&] {
        return Ask<Candidates>(ann, "searchfriend", R"({"nickname":" bOB "})").at(0).Relation;
    };
    const auto recommended = [&] { return Ask<Candidates>(ann, "getfriendrecommendations").size(); };
    EXPECT_TRUE(Ask<Candidates>(ann, "searchfriend", R"({"nickname":""})").empty());
    EXPECT_EQ(Error(ann, "searchfriend", R"({"nickname":"ANN"})"), "FriendSelf");
    EXPECT_EQ(relation(), FriendRelation::None);
    EXPECT_EQ(recommended(), 2u);
    Ask(bob, "sendfriendrequest", To(ann));
    EXPECT_EQ(relation(), FriendRelation::RequestReceived);
    // Whoever has already asked Ann is no longer recommended, which leaves Cyd. Accepting Bob
    // keeps it at 1, since friends are left out too.
    EXPECT_EQ(recommended(), 1u);
    Ask(ann, "acceptfriendrequest", To(bob));
    EXPECT_EQ(relation(), FriendRelation::Friend);
    EXPECT_EQ(recommended(), 1u);
    Database database(folder / "service.db");
    database.Do("INSERT INTO whisper_block (blocker, blocked) VALUES (?, ?)", cyd.id, ann.id);
    EXPECT_EQ(recommended(), 0u) << "he takes no request of hers";
    // Clears the block first, so that the next 0 can come from Cyd's setting alone.
    database.Do("DELETE FROM whisper_block");
    Ask<Shared::FriendSettingsResult>(cyd, "setfriendsettings", R"({"rejectFriendRequests":true})");
    EXPECT_EQ(recommended(), 0u);
}

TEST_F(FriendsTest, ListsEnd)
{
    Player ann = Named("Ann"), bob = Named("Bob");
    // Has to come before Ann's list is filled, since afterwards Bob's request would be refused, as
    // the last check shows.
    Ask(bob, "sendfriendrequest", To(ann));
    Database database(folder / "service.db");
    for (int i = 0; i < Shared::FriendRule::MaxFriends; ++i) {
        const std::string id = "friend" + std::to_string(i);
        database.Do("INSERT INTO account (id, kind, identity, created) VALUES (?, 1, ?, '')", id, id);
        // A friendship is two rows, one for each direction, so both are written for each friend.
        database.Do("INSERT INTO friend VALUES (?1, ?2, 1), (?2, ?1, 1)", ann.id, id);
    }
    EXPECT_EQ(Error(ann, "acceptfriendrequest", To(bob)), "FriendListFull");
    // Bob has asked her already, so this would make them friends at once. The full list prevents
    // that too.
    EXPECT_EQ(Error(ann, "sendfriendrequest", To(bob)), "FriendListFull");
    // Rejecting works with a full list. It also removes Bob's open request, so that his next one
    // fails because of Ann's list and not as a repeat.
    Ask(ann, "rejectfriendrequest", To(bob));
    EXPECT_EQ(Error(bob, "sendfriendrequest", To(ann)), "FriendTargetListFull");
}

TEST_F(FriendsTest, GuestsDoNotKeepOutFriends)
{
    Player ann = Named("Ann"), bob = Named("Bob"), cyd = Named("Cyd");
    Begin(bob, 11);
    Act(bob, "playmap", Won(11));
    Ask(bob, "sendfriendrequest", To(ann));
    Database database(folder / "service.db");
    // Starts at 1 because Bob's request takes one place. With the guests the list is then exactly
    // full, and Cyd's request is one too many.
    for (int i = 1; i < Shared::FriendRule::MaxIncomingRequests; ++i) {
        const std::string id = "guest" + std::to_string(i);
        database.Do("INSERT INTO account (id, kind, identity, created) VALUES (?, 1, ?, '')", id, id);
        // Copies Bob's request under the guest's id with a later time. Bob's is thus older than
        // the guests', and guest1 has the oldest of theirs.
        database.Do("INSERT INTO friend_request (target, sender, time) SELECT target, ?, time + ? FROM friend_request "
                    "WHERE sender = ?",
                    id, i, bob.id);
    }
    Ask(cyd, "sendfriendrequest", To(ann));
    const auto requests = Home(ann).IncomingRequests;
    // One came and one went: guest1 had to make room, although Bob's request is older.
    EXPECT_EQ(requests.size(), size_t{Shared::FriendRule::MaxIncomingRequests});
    // The count is compared with a bool, so a kept request must be there exactly once and a
    // dropped one not at all.
    for (const auto& [id, isKept] : {std::pair<std::string, bool>(bob.id, true), {cyd.id, true}, {"guest1", false}})
        EXPECT_EQ(std::ranges::count(requests, id, &Shared::FriendCandidate::UserId), isKept) << id;
}

TEST_F(FriendsTest, GiftsAreSentOnceADayAndClaimedOnce)
{
    using namespace Shared;
    Player ann = Named("Ann"), bob = Named("Bob");
    EXPECT_EQ(Error(ann, "sendfriendgift", To(bob)), "FriendNotFound");
    Befriend(ann, bob);
    const auto sent = Do<FriendGiftResult>(ann, "sendfriendgift", To(bob));
    // The amount isn't fixed, so later checks compare with sent.Dia.
    EXPECT_TRUE(sent.Dia >= 1 && sent.Dia <= 30);
    EXPECT_EQ(sent.GiftSentToday, 1);
    EXPECT_EQ(sent.Friend->TotalDiaSent, sent.Dia);
    EXPECT_EQ(Error(ann, "sendfriendgift", To(bob)), "FriendGiftAlreadySent");
    EXPECT_TRUE(Do<FriendSendAllResult>(ann, "sendallfriendgifts").Friends.empty());

    // Gifts are remembered when friends part and meet again.
    Ask(ann, "deletefriend", To(bob));
    Befriend(bob, ann);
    EXPECT_EQ(Error(ann, "sendfriendgift", To(bob)), "FriendGiftAlreadySent");
    EXPECT_EQ(Home(bob).Friends.at(0).PendingDia, sent.Dia);

    int64_t before = Dia(bob);
    const auto claimed = Do<FriendClaimResult>(bob, "claimfriendgift", To(ann));
    EXPECT_EQ(Dia(bob), before + sent.Dia);
    EXPECT_EQ(claimed.Rewards.List().size(), 1u);
    EXPECT_EQ(claimed.Friends.at(0).PendingDia, 0);
    EXPECT_EQ(claimed.Friends.at(0).History.size(), 1u);
    EXPECT_EQ(Error(bob, "claimfriendgift", To(ann)), "FriendNoPendingGift");
    EXPECT_EQ(Error(bob, "claimallfriendgifts"), "FriendNoPendingGift");

    GoToDay(1);
    EXPECT_EQ(Home(ann).GiftSentToday, 0);
    // This gift of day 1 stays unclaimed on purpose, for the checks on day 2.
    const auto all = Do<FriendSendAllResult>(ann, "sendallfriendgifts");
    ASSERT_EQ(all.Friends.size(), 1u);
    EXPECT_EQ(all.GiftSentToday, 1);
    GoToDay(2); // what was not claimed is gone
    // Asked for by name, an old gift is reported as expired. Claiming from everybody just finds
    // nothing.
    EXPECT_EQ(Error(bob, "claimfriendgift", To(ann)), "FriendGiftExpired");
    EXPECT_EQ(Error(bob, "claimallfriendgifts"), "FriendNoPendingGift");
    Do<FriendGiftResult>(ann, "sendfriendgift", To(bob));
    before = Dia(bob);
    Do<FriendClaimResult>(bob, "claimallfriendgifts");
    const FriendInfo friendOfAnn = Home(ann).Friends.at(0);
    EXPECT_EQ(Dia(bob), before + friendOfAnn.History.at(0).Dia);
    // The gifts of days 0, 1 and 2, newest first. The expired one stays in the history.
    EXPECT_EQ(friendOfAnn.History.size(), 3u);
    EXPECT_EQ(friendOfAnn.TotalDiaSent, Home(bob).Friends.at(0).TotalDiaReceived);

    GoToDay(1); // the clock was ahead, and is right again
    // Ann's gift of day 1 is still remembered, so going back from day 2 doesn't allow another.
    EXPECT_EQ(Error(ann, "sendfriendgift", To(bob)), "FriendGiftAlreadySent");
}

TEST_F(FriendsTest, OnlyWhatTheirListShowsIsClaimed)
{
    Player ann = Named("Ann"), bob = Named("Bob"), cyd = Named("Cyd");
    Befriend(ann, bob);
    Befriend(cyd, bob);
    Do<Shared::FriendGiftResult>(ann, "sendfriendgift", To(bob));
    Do<Shared::FriendGiftResult>(cyd, "sendfriendgift", To(bob));
    // Cyd's gift is still unclaimed when the friendship ends, so Bob's list now shows Ann's alone,
    // and claiming everything may pay no more than that.
    Ask(cyd, "deletefriend", To(bob));
    const int64_t before = Dia(bob), shown = Home(bob).Friends.at(0).PendingDia;
    Do<Shared::FriendClaimResult>(bob, "claimallfriendgifts");
    EXPECT_EQ(Dia(bob), before + shown);
    EXPECT_EQ(Error(bob, "claimallfriendgifts"), "FriendNoPendingGift");
    EXPECT_EQ(Error(bob, "claimfriendgift", To(cyd)), "FriendNotFound");
}

TEST_F(FriendsTest, FreeAccountsBringNoEndOfGifts)
{
    Player ann = Named("Ann");
    const std::pair<const char*, std::string> gifts[] = {{"sendfriendgift", To(ann)},
                                                         {"invitecode", R"({"nickname":"Ann"})"}};
    for (const auto& [deed, body] : gifts) {
        // One guest comes, gives and withdraws. Withdrawing frees the place in Ann's list, so what
        // stops the last one is the limit of the day and not a full list. The error is read before
        // the account is gone.
        const auto give = [&] {
            Player guest = NewPlayer();
            // Without this invitecode answers InvalidRequest, as InvitationsPayBothOnce shows.
            Change(guest, [](ServerData& save) { save.QuestData.p = 6; });
            WinAStage(guest);
            Befriend(guest, ann);
            const std::string error = Error(guest, deed, body);
            Account(guest, "withdraw");
            return error;
        };
        // The second round returns to day 0, where Ann's gifts have already reached their limit.
        // Invitations still go through there, so they are counted apart from gifts.
        GoToDay(0);
        for (int i = 0; i < Shared::FriendRule::MaxFriends; ++i)
            EXPECT_EQ(give(), "None");
        EXPECT_EQ(give(), "FriendGiftDailyLimit");
        GoToDay(1);
        EXPECT_EQ(give(), "None");
    }
}

TEST_F(FriendsTest, WhoHasWonNoStageBringsNobodyAnything)
{
    Player ann = Named("Ann"), idle = Named("Idle"), guest = Named("Guest");
    Befriend(ann, idle);
    // Prepares all three for invitecode, so that a refusal below is about the stage.
    for (Player* player : {&ann, &idle, &guest})
        Change(*player, [](ServerData& save) { save.QuestData.p = 6; });
    // Takes back the win that Named gave him. He had to befriend Ann before, as a gift needs a
    // friend.
    Change(idle, [](ServerData& save) { save.MapData.l_maps.front().w = 0; });
    for (const auto& [action, body] :
         {std::pair("sendfriendgift", To(ann)), {"sendallfriendgifts", "{}"}, {"invitecode", R"({"nickname":"Ann"})"}})
        EXPECT_EQ(Error(idle, action, body), "StageNeeded") << action;
    EXPECT_EQ(Error(guest, "invitecode", R"({"nickname":"Idle"})"), "StageNeeded") << "whoever has invited him";
    // The refused try hasn't used up the guest's invitation for this week.
    EXPECT_EQ(Error(guest, "invitecode", R"({"nickname":"Ann"})"), "None");
}

// The totals count gifts that are no longer listed.
TEST_F(FriendsTest, OldGiftsAreForgotten)
{
    Player ann = Named("Ann"), bob = Named("Bob");
    Befriend(ann, bob);
    int64_t sum = 0;
    // 23 days against 20 gifts kept, so three must go. None is claimed, and the total received
    // counts them all the same.
    for (int day = 0; day < 23; ++day) {
        GoToDay(day);
        sum += Do<Shared::FriendGiftResult>(ann, "sendfriendgift", To(bob)).Dia;
    }
    EXPECT_EQ(Home(bob).Friends.at(0).TotalDiaReceived, sum);
    EXPECT_EQ(Home(bob).Friends.at(0).History.size(), 20u);
    // The three oldest are deleted from the table, not just left out of the list.
    EXPECT_EQ(std::get<0>(*Database(folder / "service.db").First<int>("SELECT count(*) FROM friend_gift")), 20);
}

TEST_F(FriendsTest, InvitationsPayBothOnce)
{
    Player host = Named("Host"), other = Named("Other"), guest = Named("Guest");
    const auto enter = [&](const std::string& name) {
        return Error(guest, "invitecode", R"({"nickname":")" + name + R"("})");
    };
    EXPECT_EQ(enter("host"), "InvalidRequest"); // has not played yet
    Change(guest, [](ServerData& save) { save.QuestData.p = 6; });
    EXPECT_EQ(enter("nobody"), "FriendUserNotFound");
    // Names match whatever their case, so this is the guest himself.
    EXPECT_EQ(enter("GUEST"), "FriendSelf");
    const int64_t before = Dia(guest);
    Act(guest, "invitecode", R"({"nickname":"host"})");
    EXPECT_EQ(Dia(guest), before + 300);
    EXPECT_EQ(enter("other"), "FriendInvitedThisWeek");
    // Seven days later is another week whatever day the test runs on. Host stays refused, since
    // the same pair counts once for good.
    GoToDay(7);
    EXPECT_EQ(enter("host"), "FriendInvitedBefore");
    Act(guest, "invitecode", R"({"nickname":"other"})");
    Change(host, [](ServerData& save) { save.QuestData.p = 6; });
    EXPECT_EQ(Error(host, "invitecode", R"({"nickname":"guest"})"), "FriendInvitedBefore"); // by him

    const JsonValue letters = Account(host, "posts", R"({"kind":1})")["json"]["postList"];
    ASSERT_EQ(letters.List().size(), 1u);
    EXPECT_EQ(letters.List()[0]["title"].Text(), "Guest");
    const std::string id = letters.List()[0]["inDate"].ToText();
    // A letter is first received and then claimed by an id made of its kind and its inDate. The
    // counter for invited friends rises with the claim, which is why the reward was refused just
    // before.
    Account(host, "post-receive", R"({"kind":1,"inDate":")" + id + R"("})");
    EXPECT_EQ(Error(host, "getinvitereward", R"({"id":0})"), "InvalidRequest"); // not yet claimed
    Act(host, "claimbackndpostdirect", R"({"claimId":"direct:1:)" + id + R"("})");
    EXPECT_EQ(host.save.CostData.GetReward(RewardType::InviteFriend), 1);
    const int64_t hostBefore = Dia(host);
    // The rewards in the body are made up: 99999 is asked for and 500 is paid, so the service
    // decides the amount itself.
    Act(host, "getinvitereward", R"({"id":0,"rewards":[{"t":2,"c":99999}]})");
    EXPECT_EQ(Dia(host), hostBefore + 500);
    EXPECT_EQ(Error(host, "getinvitereward", R"({"id":0})"), "InvalidRequest");
    EXPECT_EQ(Error(host, "getinvitereward", R"({"id":1})"), "InvalidRequest"); // needs a second guest
    EXPECT_EQ(Error(host, "getinvitereward", R"({"id":12})"), "InvalidRequest");
}

} // namespace
