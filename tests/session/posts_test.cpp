// Posts of the backend that are claimed by a proof.
#include "engine/storage/database.h"
#include "rules/save/server_data.h"
#include "session/api/posts.h"
#include "session/session_fixture.h"

namespace {

// Claims posts while answers get lost on the way, and checks that each reward arrives exactly
// once. The `change` hook spoils an answer after the service has done its work, so the two sides
// disagree about what has happened. The claim then waits in the stored list, until the drain or
// another tap sends it again. Rows for the posts are put straight into the service's database, and
// the Dia in the save show the outcome.
TEST_F(SessionTest, AProvenPostIsClaimedAgainWhenItsAnswerWasLost)
{
    ASSERT_TRUE(SignIn());
    Database(folder / "service.db")
        .Do("INSERT INTO post (id, user, kind, title, reward) VALUES (7, ?, 0, 'Str_Okay', 1002)",
            Orvane::Account->UserId);
    const auto dia = [] { return ServerData::Current().CostData.GetReward(RewardType::Dia); };
    const int64_t before = dia();
    change = [](HttpReply& reply, const std::string& path) {
        if (path.ends_with("claimbackndpostreward"))
            reply = {.status = 502};
    };
    // The 9 Dia named here are only the caller's idea. The amount comes from the post itself, as
    // the 2500 below show.
    EXPECT_FALSE(Wait(API::ClaimBackndPostReward(PostType::Admin, "7", {{.t = RewardType::Dia, .c = 9}})).success);
    Preferences::Close(); // the program ends and starts anew
    ASSERT_EQ(API::LoadPendingBackndPostClaims().size(), 1u);
    const API::PendingBackndPostClaim claim = API::LoadPendingBackndPostClaims()[0];
    EXPECT_TRUE(claim.rewards.empty()) << "there is nothing to choose";

    change = nullptr;
    ASSERT_TRUE(LoadSave());
    Wait(API::DrainPendingBackndPostClaims());
    EXPECT_TRUE(API::LoadPendingBackndPostClaims().empty());
    // The post was claimed twice, but paid once: 2500 more, not 5000 and not 2509.
    EXPECT_EQ(dia(), before + 2500);
    EXPECT_EQ(Wait(API::ClaimBackndPostReward(PostType::Admin, "7")).errorName, "MailNotFound");
}

// The backend has marked the post as received, and the game doesn't know it.
TEST_F(SessionTest, APostIsClaimedAgainWhenTheAnswerToItsReceiptWasLost)
{
    ASSERT_TRUE(SignIn());
    for (const int id : {7, 8})
        Database(folder / "service.db")
            .Do("INSERT INTO post (id, user, kind, title, reward) VALUES (?, ?, 0, 'Str_Okay', 1002)", id,
                Orvane::Account->UserId);
    const auto claim = [](const char* id) {
        // The result is optional, so a missing one counts as a failure just like one without
        // success.
        const auto done = Wait(API::ReceiveAndClaimBackndPost({.id = {}, .postType = PostType::Admin, .inDate = id}));
        return done && done->success;
    };
    const auto dia = [] { return ServerData::Current().CostData.GetReward(RewardType::Dia); };
    const int64_t before = dia();
    change = [](HttpReply& reply, const std::string& path) {
        if (path.ends_with("post-receive"))
            reply = {.status = 502};
    };
    EXPECT_FALSE(claim("7"));
    EXPECT_FALSE(claim("8"));
    change = nullptr;
    EXPECT_EQ(Wait(API::TryListBackndPosts(PostType::Admin, 10))->size(), 2u)
        << "his other device has no claim of them";
    EXPECT_TRUE(claim("7")) << "the player taps once more";
    // Post 7 was settled by the second tap, so only the claim for post 8 is left to drain.
    EXPECT_EQ(Wait(API::DrainPendingBackndPostClaims()).size(), 1u) << "the mailbox is opened";
    EXPECT_EQ(dia(), before + 2 * 2500);
    EXPECT_FALSE(claim("7"));
    // A post that was already paid and one that never existed both fail, and neither may leave a
    // claim behind to be tried forever.
    EXPECT_FALSE(claim("9"));
    EXPECT_TRUE(API::LoadPendingBackndPostClaims().empty());
}

} // namespace
