#include "rules/shared/rank_data.h"
#include "service_fixture.h"

#include <fstream>

namespace {

constexpr int kFirstStage = 11;

TEST_F(ServiceTest, PaysABattleOnce)
{
    Player player = NewPlayer();
    const int tickets = player.save.CostData.GetReward(RewardType::Ticket);
    Act(player, "gamestart", Start(kFirstStage));
    EXPECT_LT(player.save.CostData.GetReward(RewardType::Ticket), tickets);

    const std::string before = player.updateCount;
    Act(player, "playmap", Won(kFirstStage));
    const int64_t gold = player.save.CostData.GetReward(RewardType::Gold);
    EXPECT_GT(gold, 0);
    EXPECT_TRUE(player.save.MapData.IsStageClear(MapType::Normal, 1));

    // The reply was lost: the repeat is stale, and after a refresh it brings the same answer and no second pay.
    player.updateCount = before;
    EXPECT_EQ(Send(player, "playmap", Won(kFirstStage)).error, "UpdateCountMismatch");
    Refresh(player);
    const Answer repeated = Send(player, "playmap", Won(kFirstStage));
    EXPECT_NE(repeated.result.Result.find("rewards"), std::string::npos);
    Take(player, repeated);
    EXPECT_EQ(player.save.CostData.GetReward(RewardType::Gold), gold);
    EXPECT_EQ(Send(player, "playmap", Won(kFirstStage, "another")).detail, "PlayMap.NoStart");
}

TEST_F(ServiceTest, KeepsWhatItHasAnsweredWhenItIsKilled)
{
    Player player = NewPlayer();
    for (int i = 0; i < 5; ++i) {
        Act(player, "gamestart", Start(kFirstStage));
        service->Kill();
        service = std::make_unique<LocalService>(folder);
        const std::string count = player.updateCount;
        Refresh(player);
        EXPECT_EQ(player.updateCount, count);
        EXPECT_EQ(player.save.GameStartMapId, kFirstStage);
    }
}

TEST_F(ServiceTest, RefusesWhoHasNoRightAndWhatMakesNoSense)
{
    Player player = NewPlayer(), other = NewPlayer();
    Player thief = other;
    thief.id = player.id;
    EXPECT_EQ(Send(thief, "ensureuserdata", "{}").status, 409);
    thief.key.clear();
    EXPECT_EQ(Send(thief, "ensureuserdata", "{}").status, 409);

    struct Case
    {
        const char* action;
        const char* body;
    };
    for (const auto& [action, body] :
         {Case{"gamestart", "{"}, Case{"gamestart", "[]"}, Case{"gamestart", R"({"mapId":-1})"},
          Case{"gamestart", R"({"mapId":15})"}, Case{"gamestart", R"({"mapId":"x"})"},
          Case{"playmap", R"({"result":{"mapID":11,"wave":-5}})"},
          Case{"achieveclientmission", R"({"missions":[{"type":1,"count":99}]})"}})
        EXPECT_EQ(Send(player, action, body).error, "InvalidRequest") << action << body;
    Refresh(player);
    EXPECT_EQ(player.updateCount, "1");

    const std::string old = player.key;
    GetKey(player); // as another device of his would
    Refresh(player);
    player.key = old;
    EXPECT_EQ(Send(player, "ensureuserdata", "{}").status, 409);
}

TEST_F(ServiceTest, NicknamesAreUniqueAndPlain)
{
    Player player = NewPlayer(), other = NewPlayer();
    const auto name = [this](const Player& who, const std::string& text) {
        return Account(who, "nickname", Json::Write(JsonValue(JsonObject{{"nickname", text}})))["statusCode"].ToInt();
    };
    EXPECT_EQ(name(player, "Anna"), 200);
    EXPECT_EQ(name(other, "anna"), 409);
    for (const char* bad : {"x", "", "<b>bold", "SYSTEM", "TheGM", " blank", "a\nb", "much longer than twenty letters"})
        EXPECT_EQ(name(other, bad), 400) << bad;
    EXPECT_EQ(name(other, "1234567GMX"), 200); // as the game draws them
}

TEST_F(ServiceTest, VouchesForPlayersInTheChat)
{
    Player player = NewPlayer(), other = NewPlayer();
    EXPECT_EQ(Bridge(player, "GetChatProfile"), "ERROR:UserNotExist"); // he has no name yet
    Account(player, "nickname", R"({"nickname":"Anna"})");
    const std::string profile = Bridge(player, "GetChatProfile");
    const auto token = [this](Player& who, const std::string& proof) {
        JsonValue reply;
        Json::Read(PostAs(who, "/user/getchatcustomtoken", Json::Write(JsonValue(JsonObject{{"proof", proof}}))).body,
                   reply);
        return reply["Result"]["Token"].ToText();
    };
    EXPECT_TRUE(token(player, profile).starts_with(player.id + "."));
    EXPECT_EQ(token(other, profile), "");
    std::string forged = profile;
    forged.replace(forged.find("Anna"), 4, "Otto");
    EXPECT_EQ(token(player, forged), "");
    EXPECT_EQ(token(player, "{"), "");

    EXPECT_EQ(Bridge(player, "SyncGuildLevel"), "ERROR:NotGuildMember");
    EXPECT_EQ(Bridge(player, "Nonsense"), "ERROR:UnknownAction");
}

TEST_F(ServiceTest, TurnsAwayOldGamesAndAllDuringMaintenance)
{
    Player player = NewPlayer();
    JsonValue configuration;
    Json::Read(PostAs(player, "/remoteconfig", R"({"version":"1.6.7"})").body, configuration);
    EXPECT_TRUE(configuration["Result"]["Guild"].IsBool());

    const auto set = [this](const std::string& text) { std::ofstream(folder / "service.json") << text; };
    set(R"({"minVersion":"1.7.0","version":"1.8.0","updateType":"2"})");
    EXPECT_EQ(Send(player, "ensureuserdata", "{}").status, 426);
    EXPECT_EQ(Account(player, "version")["json"]["version"].Text(), "1.8.0");

    set(R"({"serverStatus":"2"})");
    EXPECT_EQ(Send(player, "gamestart", Start(kFirstStage)).error, "ServerMaintenance");
    EXPECT_EQ(Account(player, "login")["statusCode"].ToInt(), 503);
    EXPECT_EQ(Account(player, "status")["json"]["serverStatus"].Text(), "2");

    set("{ half a fi");
    Act(player, "gamestart", Start(kFirstStage));
}

// ---- Boards and opponents

TEST_F(ServiceTest, BoardsKeepEachPlayersBestRun)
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

TEST_F(ServiceTest, OpponentsShowTheirLineUpAndNothingElse)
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

} // namespace
