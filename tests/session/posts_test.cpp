// Posts of the backend that are claimed by a proof.
#include "engine/storage/database.h"
#include "rules/save/server_data.h"
#include "session/api/posts.h"
#include "session/session_fixture.h"

namespace {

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
    EXPECT_FALSE(Wait(API::ClaimBackndPostReward(PostType::Admin, "7", {{.t = RewardType::Dia, .c = 9}})).success);
    Preferences::Close(); // the program ends and starts anew
    ASSERT_EQ(API::LoadPendingBackndPostClaims().size(), 1u);
    const API::PendingBackndPostClaim claim = API::LoadPendingBackndPostClaims()[0];
    EXPECT_TRUE(claim.rewards.empty()) << "there is nothing to choose";

    change = nullptr;
    ASSERT_TRUE(LoadSave());
    Wait(API::DrainPendingBackndPostClaims());
    EXPECT_TRUE(API::LoadPendingBackndPostClaims().empty());
    EXPECT_EQ(dia(), before + 2500);
    EXPECT_EQ(Wait(API::ClaimBackndPostReward(PostType::Admin, "7")).errorName, "MailNotFound");
}

} // namespace
