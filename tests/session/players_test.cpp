// What a player shows to others: leaderboards, the arena, the chat.
#include "core/local/pending_ranks.h"
#include "core/sdk/identity_sdk.h"
#include "engine/storage/database.h"
#include "session/api/battle_actions.h"
#include "session/api/leaderboards.h"
#include "session/chat/hooks.h"
#include "session/ov/ov.h"
#include "session/session_fixture.h"

namespace {

// Plays through what other players get to see of someone: his entry in a leaderboard, his identity
// and name in the chat, and his public save. The tests use the plain session fixture and sign in
// first, except where the chat has to refuse a player who hasn't. Much of it is about what is kept
// between calls: a rank that waits on the device until the service has answered, and a chat
// identity that is reused while fresh, asked for again after a change and given up when the
// session ends.
TEST_F(SessionTest, EntersLeaderboards)
{
    constexpr RankType kBoard = RankType::Stage_Normal_1;
    constexpr RankTier kTier = RankTier::Bronze; // of a new player
    ASSERT_TRUE(SignIn());
    EXPECT_TRUE(Wait(API::GetMyRank(kBoard, kTier)).empty());
    EXPECT_EQ(Wait(API::GetTop10MinScore(kBoard, kTier)), 0);

    // Reports a finished game with this record. Each payment below follows a `GameStart` of its
    // own.
    const auto pay = [](int64_t record) {
        GameResult result;
        result.mapID = kFirstStage;
        result.record = record;
        return Wait(API::PlayMap(result)).success;
    };
    ASSERT_TRUE(Wait(API::GameStart(kFirstStage)).success);
    RankData run;
    run.r = 12;
    run.uid = Orvane::Account->UserId;
    EXPECT_EQ(Wait(API::UpdateRank(kBoard, kTier, run)), 204);
    ASSERT_TRUE(pay(12));
    const std::vector<API::RankEntry> own = Wait(API::GetMyRank(kBoard, kTier));
    ASSERT_EQ(own.size(), 1u);
    EXPECT_EQ(own[0].score, "12");
    EXPECT_EQ(own[0].gamerInDate, Orvane::Account->Indate);
    EXPECT_EQ(Wait(API::GetRank(kBoard, kTier, 0, 10))->size(), 1u);  // with him
    // His place isn't between 50 and 60, yet the list still holds one entry, his own.
    EXPECT_EQ(Wait(API::GetRank(kBoard, kTier, 50, 60))->size(), 1u); // he is added
    EXPECT_FALSE(Wait(API::GetRankReward(kBoard))->empty());

    ASSERT_TRUE(Wait(API::GameStart(kFirstStage)).success);
    ASSERT_TRUE(pay(30));
    // What waited on the device goes out once, and only when it arrives.
    run.r = 30;
    PendingRanks::Store({kBoard, kTier, run});
    // A lost answer says nothing about the rank, so it must stay on the device for the next try.
    intercept = [](const HttpRequest&) { return HttpReply{.status = 502}; };
    Wait(API::UploadPendingRank());
    EXPECT_EQ(PendingRanks::Of(run.uid).size(), 1u);
    intercept = {};
    Wait(API::UploadPendingRank());
    EXPECT_TRUE(PendingRanks::Of(run.uid).empty());
    EXPECT_EQ(Wait(API::GetMyRank(kBoard, kTier))[0].score, "30");

    run.r = 31; // which was never paid
    PendingRanks::Store({kBoard, kTier, run});
    Wait(API::UploadPendingRank());
    // A refusal is final, unlike a lost answer: the entry leaves the device, and the score on the
    // board stays 30.
    EXPECT_TRUE(PendingRanks::Of(run.uid).empty());
    EXPECT_EQ(Wait(API::GetMyRank(kBoard, kTier))[0].score, "30");

    run.t = MapType::Multi;
    // For the multiplayer board the record counts from 1 to 36; the pairs test both ends and their
    // neighbours.
    for (const auto& [rooms, isValid] : {std::pair(0, false), {1, true}, {36, true}, {37, false}}) {
        run.r = rooms;
        EXPECT_EQ(API::IsValidRankData(RankType::Rank_Multi, run), isValid) << rooms;
    }
    // The loop left 37 in `run.r`, so this data is invalid and the result is negative instead of a
    // status such as 204.
    EXPECT_LT(Wait(API::UpdateRank(RankType::Rank_Multi, kTier, run)), 0);
}

TEST_F(SessionTest, ADeviceWhoseClockIsWrongSignsInToTheChat)
{
    Set(R"({"days":1})"); // by the service's clock
    ASSERT_TRUE(SignIn());
    EXPECT_TRUE(Wait(CloudManager::EnsureChatIdentity_Game()));
}

TEST_F(SessionTest, SignsInToTheChat)
{
    std::vector<std::string> told;
    Object& listener = NewObject("listener"); // until the test is over
    SessionHooks::ChatStatus.Add(&listener, [&](const std::string& key) { told.push_back(key); });
    OV::OnUserChanged.Add(&listener, [&] { told.push_back(OV::Nickname()); });
    // Hands over what was told and empties the list, so each check sees only what is new since the
    // last one.
    const auto takeTold = [&] { return std::exchange(told, {}); };
    using Texts = std::vector<std::string>;

    EXPECT_FALSE(Wait(CloudManager::EnsureChatIdentity_Game()));
    EXPECT_EQ(takeTold(), Texts{"Str_ChatLoginRequired"});
    ASSERT_TRUE(SignIn());
    const std::string name = Orvane::Account->Nickname;
    // Two requests at the same time must share one login: the status and the name are each told
    // once, not twice.
    const Task<bool> first = CloudManager::EnsureChatIdentity_Game(), second = CloudManager::EnsureChatIdentity_Game();
    EXPECT_TRUE(Wait(first) && Wait(second));
    EXPECT_EQ(takeTold(), (Texts{"Str_ConnectChatServer", name}));
    EXPECT_EQ(Sdk::identity->User()->id, Orvane::Account->UserId);
    // Done at once means that no request was needed; the identity from before is used again.
    EXPECT_TRUE(CloudManager::EnsureChatIdentity_Game().IsDone()); // still fresh

    // Takes away the freshness, or the next call would be done at once and never meet the failure.
    CloudManager::RefreshChatProfile_Game();
    intercept = [](const HttpRequest&) { return HttpReply{.status = 502}; };
    EXPECT_FALSE(Wait(CloudManager::EnsureChatIdentity_Game()));
    EXPECT_EQ(takeTold().back(), "Str_ChatServerConnectionFailed");
    EXPECT_TRUE(CloudManager::EnsureChatIdentity_Game().IsDone()); // not so soon again
    intercept = {};
    // Six seconds are enough to get past the pause that follows a failure.
    Loop::Step(6);
    EXPECT_TRUE(Wait(CloudManager::EnsureChatIdentity_Game()));

    // The session ends on the way.
    CloudManager::RefreshChatProfile_Game();
    const Task<bool> late = CloudManager::EnsureChatIdentity_Game();
    // The login was begun for a session that is now over, so its answer must not count, even if it
    // comes.
    CloudManager::ClearSession();
    EXPECT_FALSE(Wait(late));
}

TEST_F(SessionTest, TheChatLearnsOfANameThatChangedAsItAsked)
{
    ASSERT_TRUE(SignIn());
    const Task<bool> asked = BeginLate("/user/getchatcustomtoken", CloudManager::EnsureChatIdentity_Game);
    Database(folder / "service.db").Do("UPDATE account SET nickname = 'Robin'");
    // The refresh comes while a request with the old name is still under way. If the late answer
    // marked the profile as fresh, the request would be forgotten and "Robin" would never appear.
    CloudManager::RefreshChatProfile_Game();
    arrival.Complete();
    ASSERT_TRUE(Wait(asked));
    EXPECT_NE(OV::Nickname(), "Robin");
    EXPECT_TRUE(Wait(CloudManager::EnsureChatIdentity_Game()));
    EXPECT_EQ(OV::Nickname(), "Robin");
}

TEST_F(SessionTest, SeesOtherPlayers)
{
    ASSERT_TRUE(SignIn());
    // Enters the player with a score of 0, so that the search from 0 to 1,000,000 has someone to
    // find.
    EXPECT_TRUE(Wait(CloudManager::UpdateScore(0)));
    EXPECT_TRUE(Wait(CloudManager::UpdateDate()));
    const auto users = Wait(CloudManager::GetUsersByScore(0, 1'000'000, true));
    ASSERT_TRUE(users && !users->empty());
    const std::unique_ptr<ServerData> save = Wait(CloudManager::ReadPublic(users->front().userId));
    ASSERT_TRUE(save);
    EXPECT_FALSE(save->MapData.arena.l_def.empty());
    EXPECT_FALSE(Wait(CloudManager::ReadPublic("nobody")));
    // From here on nothing answers. The calls must come back empty or false instead of waiting
    // forever, and nothing after this can use the service.
    service->Kill();
    EXPECT_FALSE(Wait(CloudManager::GetUsersByScore(0, 1'000'000, true)));
    EXPECT_FALSE(Wait(CloudManager::UpdateDate()));
}

} // namespace
