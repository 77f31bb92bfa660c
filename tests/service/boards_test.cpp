// Leaderboards, and what players see of each other.
#include "rules/shared/rank_data.h"
#include "service_fixture.h"

namespace {

constexpr int kFirstStage = 11;

using BoardsTest = ServiceTest;

TEST_F(BoardsTest, BoardsKeepEachPlayersBestRun)
{
    Player player = NewPlayer(), other = NewPlayer();
    const std::string board = R"("table":"Stage_Normal_1","board":"Stage_Normal_1_7")";
    const auto enter = [&](const Player& who, const std::string& row, int score) {
        RankData::Lite run;
        run.uid = "somebody else";
        run.r = 999999;
        const std::string extra = Json::Write(JsonValue(Json::Write(run)));
        return Account(who, "board-update",
                       "{" + board + R"(,"inDate":")" + row + R"(","score":)" + std::to_string(score) +
                           R"(,"extraData":)" + extra + "}")["statusCode"]
            .ToInt();
    };
    const std::string row = Account(player, "board-insert", "{" + board + "}")["json"]["inDate"].ToText();
    EXPECT_EQ(enter(player, row, 50), 400); // he has not fought yet
    for (Player* who : {&player, &other})
        Act(*who, "gamestart", Start(kFirstStage));
    EXPECT_EQ(enter(player, row, 50), 204);
    EXPECT_EQ(enter(player, row, 20), 204);
    EXPECT_EQ(enter(other, row, 70), 404); // not his row

    const JsonValue own = Account(player, "board-own", R"({"board":"Stage_Normal_1_7"})")["json"]["rows"];
    ASSERT_EQ(own.Size(), 1u);
    EXPECT_EQ(own[0]["score"].ToInt(), 50);
    EXPECT_EQ(own[0]["rank"].ToInt(), 1);
    RankData::Lite shown;
    ASSERT_EQ(Json::Read(own[0]["extraData"].Text(), shown), JsonRead::Done);
    EXPECT_EQ(shown.uid, player.id);
    EXPECT_EQ(shown.r, 50);
    EXPECT_EQ(Account(other, "board-page", R"({"board":"Stage_Normal_1_7","count":10})")["json"]["rows"].Size(), 1u);
    EXPECT_EQ(Account(other, "board-own", R"({"board":"Stage_Normal_1_7"})")["json"]["rows"].Size(), 0u);
    EXPECT_EQ(Account(other, "board-page", R"({"board":""})")["statusCode"].ToInt(), 404);
}

TEST_F(BoardsTest, OpponentsShowTheirLineUpAndNothingElse)
{
    Player player = NewPlayer();
    PostAs(player, "/score/update", R"({"score":100})");
    JsonValue found;
    Json::Read(PostAs(player, "/score/users", R"({"minScore":0,"maxScore":1000000,"ignoreDate":true})").body, found);
    ASSERT_GE(found["Result"].Size(), 5u);
    for (const JsonValue& user : found["Result"].List()) {
        EXPECT_NE(user["userId"].Text(), player.id);
        JsonValue reply;
        Json::Read(PostAs(player, "/user/readpublic", R"({"userId":")" + user["userId"].ToText() + R"("})").body,
                   reply);
        ServerData save;
        ASSERT_EQ(Json::Read(reply["Result"].Text(), save), JsonRead::Done);
        ASSERT_EQ(save.MapData.arena.l_def.size(), 1u);
        EXPECT_GE(save.MapData.arena.l_def[0].l_units.size(), 4u);
        EXPECT_TRUE(save.ItemData.l_items2.empty() && save.CostData.rewards.empty());
    }
}

TEST_F(BoardsTest, AnEndedSeasonPaysItsPlacesOnce)
{
    Player player = NewPlayer(), other = NewPlayer();
    Change(player, [](ServerData& save) { save.MapData.l_maps.push_back({.id = 101, .l_r = {}}); });
    const std::string row = Account(player, "board-insert", R"({"table":"Rank_Infinity"})")["json"]["inDate"].ToText();
    ASSERT_EQ(Account(player, "board-update",
                      R"({"table":"Rank_Infinity","board":"Rank_Infinity_7","score":5,"extraData":"{}","inDate":")" +
                          row + R"("})")["statusCode"]
                  .ToInt(),
              204);
    const auto posts = [&] { return Account(player, "posts", R"({"kind":2})")["json"]["postList"]; };
    EXPECT_EQ(posts().Size(), 0u);
    Database(folder / "service.db").Do("UPDATE board SET season = '2020-01-05'");

    ASSERT_EQ(posts().Size(), 1u);
    EXPECT_EQ(Account(player, "board-own", R"({"board":"Rank_Infinity_7"})")["json"]["rows"].Size(), 0u);
    const std::string id = posts()[0]["inDate"].ToText();
    const std::string claim = R"({"claimId":"direct:2:)" + id + R"(","rewards":[{"t":40,"id":123,"c":1}]})";
    EXPECT_EQ(Send(player, "claimbackndpostdirect", claim).error, "InvalidRequest"); // not received yet
    const std::string post = R"({"kind":2,"inDate":")" + id + R"("})";
    EXPECT_EQ(Account(other, "post-receive", post)["statusCode"].ToInt(), 404);
    EXPECT_EQ(Account(player, "post-receive", post)["statusCode"].ToInt(), 200);
    EXPECT_EQ(posts().Size(), 0u);
    EXPECT_EQ(Send(other, "claimbackndpostdirect", claim).error, "InvalidRequest");

    Act(player, "claimbackndpostdirect", claim);
    EXPECT_EQ(player.save.CostData.GetReward(RewardType::Dia), 3000);
    EXPECT_EQ(player.save.QuestData.GetTier(RankType::Rank_Infinity), RankTier::Platinum); // from Bronze
    Act(player, "claimbackndpostdirect", claim);                                           // the answer was lost
    EXPECT_EQ(player.save.CostData.GetReward(RewardType::Dia), 3000);
}

} // namespace
