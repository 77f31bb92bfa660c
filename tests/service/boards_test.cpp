// Leaderboards, and what players see of each other.
#include "engine/text/strings.h"
#include "publish.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/shared/rank_data.h"
#include "rules/text/server_zone.h"
#include "service_fixture.h"

#include <fstream>

namespace {

constexpr int kSwamp = 104, kInfinity = 101; // maps with a board

// Gives the tests the steps of a run on a board: Insert() gets the player's row, Begin() starts
// the battle, Announce() sends the score, and the \"playmap\" action hands in the result. Own()
// reads what the board shows of him. Seasons are ended by changing dates in the service's
// database, since no test can wait for a Sunday.
class BoardsTest : public ServiceTest
{
protected:
    // The body for \"playmap\". Its record is the score that gets paid, which may differ from the
    // one announced.
    static std::string Result(int map, int64_t record, int seconds = 30)
    {
        GameResult result;
        result.mapID = map;
        result.record = record;
        result.time = seconds;
        return R"({"result":)" + Json::Write(result) + "}";
    }
    // Gives the status: 204 if the score was taken, 400 if it is refused and 404 if the row isn't
    // the player's. It always names league 7, that of a new player, so after a rise the service
    // has to find the right league itself.
    int Announce(const Player& who, const std::string& table, const std::string& row, int64_t score)
    {
        RankData::Lite run;
        // A false name and record, which the service has to replace by its own.
        run.uid = "somebody else";
        run.r = 999999;
        return Account(who, "board-update",
                       Json::Write(JsonValue(JsonObject{{"table", table},
                                                        {"board", table + "_7"},
                                                        {"inDate", row},
                                                        {"score", score},
                                                        {"extraData", Json::Write(run)}})))["statusCode"]
            .ToInt();
    }
    // Gives an empty list when the player has no entry in that league, so tests also use it to see
    // that he has left one.
    JsonValue Own(const Player& who, const std::string& table, int tier = 7) // that of a new player
    {
        return Account(who, "board-own", R"({"board":")" + table + "_" + std::to_string(tier) + "\"}")["json"]["rows"];
    }
    // Only gives the id of the player's row. It may be called again before each run, and a row
    // alone doesn't show on the board yet.
    std::string Insert(const Player& who, const std::string& table)
    {
        return Account(who, "board-insert", R"({"table":")" + table + R"("})")["json"]["inDate"].ToText();
    }
    void Fight(Player& who, int64_t record) // in the swamp
    {
        // The order matters: a score is refused before a battle has begun, and the result comes
        // last, as in the game.
        Begin(who, kSwamp);
        ASSERT_EQ(Announce(who, "Rank_Crocodile", Insert(who, "Rank_Crocodile"), record), 204);
        Act(who, "playmap", Result(kSwamp, record));
    }
    void OpenPrize(Player& who) // the newest
    {
        // The newest post stands first, so after several seasons this is the last one's prize.
        const std::string id = Account(who, "posts", R"({"kind":2})")["json"]["postList"][0]["inDate"].ToText();
        // The post must be received before it is claimed, or the claim is refused as an invalid
        // request.
        Account(who, "post-receive", R"({"kind":2,"inDate":")" + id + R"("})");
        Act(who, "claimbackndpostdirect",
            R"({"claimId":"direct:2:)" + id + R"(","rewards":[{"t":40,"id":123,"c":1}]})");
    }
    // Leaves the second battle open: its score of 50 is announced after the season has ended, and
    // the test decides whether the result follows.
    void FightOverMidnight(Player& who) // on Sunday
    {
        Fight(who, 20);
        Begin(who, kSwamp);
        EndSeason();
        EXPECT_EQ(Announce(who, "Rank_Crocodile", Insert(who, "Rank_Crocodile"), 50), 204);
    }
    // Moves the rows and the prizes still owed to a past week. A test that ends a second season
    // passes a later Sunday, so that the weeks stay apart.
    void EndSeason(const std::string& sunday = "2020-01-05")
    {
        // ?1 lets the one bound date fill both columns.
        for (const char* sql : {"UPDATE board SET season = ?1, paid_season = ?1", "UPDATE board_owed SET season = ?"})
            Database(folder / "service.db").Do(sql, sunday);
    }
};

TEST_F(BoardsTest, BoardsKeepEachPlayersBestRun)
{
    const std::string table = "Rank_Crocodile";
    Player player = NewPlayer(), other = NewPlayer();
    const std::string row = Insert(player, table);
    EXPECT_EQ(Announce(player, table, row, 50), 400); // he has not fought yet
    // One whole run in which the announced and the paid score can differ. On the way, another
    // player tries to write into the same row.
    const auto fight = [&](int64_t announced, int64_t paid) {
        Begin(player, kSwamp);
        EXPECT_EQ(Announce(player, table, row, announced), 204);
        EXPECT_EQ(Announce(other, table, row, 70), 404); // not his row
        Act(player, "playmap", Result(kSwamp, paid));
    };
    Begin(player, kSwamp);
    EXPECT_EQ(Announce(player, table, row, 0), 400);
    EXPECT_EQ(Announce(player, table, row, 50), 204);
    // The entry has to show as soon as it is announced, before its result is in.
    EXPECT_EQ(Own(player, table).Size(), 1u) << "its result may be paid only next week";
    Act(player, "playmap", Result(kSwamp, 50));
    // A weaker run, which must not replace the 50.
    fight(20, 20);
    const JsonValue own = Own(player, table);
    ASSERT_EQ(own.Size(), 1u);
    EXPECT_EQ(own[0]["score"].ToInt(), 50);
    EXPECT_EQ(own[0]["rank"].ToInt(), 1);
    RankData::Lite shown;
    ASSERT_EQ(Json::Read(own[0]["extraData"].Text(), shown), JsonRead::Done);
    // The name and the record come from the service, not from the false ones that Announce() sent.
    EXPECT_EQ(shown.uid, player.id);
    EXPECT_EQ(shown.r, 50);
    EXPECT_EQ(Account(other, "board-page", R"({"board":"Rank_Crocodile_7","count":10})")["json"]["rows"].Size(), 1u);
    EXPECT_EQ(Own(other, table).Size(), 0u);
    // A board that doesn't exist is an error, not an empty list.
    EXPECT_EQ(Account(player, "board-page", R"({"board":""})")["statusCode"].ToInt(), 404);

    fight(std::numeric_limits<int64_t>::max(), 60); // no more than half a minute can bring
    // An entry that can't be read becomes 1 << 30 and fails the check. Below 2000 means that the
    // service has cut the announced number down.
    EXPECT_LT(ParseLong(Own(player, table)[0]["score"].Text()).value_or(1 << 30), 2000);
}

TEST_F(BoardsTest, DamageTakesItsTime)
{
    const struct
    {
        int map;
        const char* table;
        int seconds;
        int64_t dealt; // by the best of the strongest teams
    } cases[] = {{102, "Rank_BossDeal", 79, 85'674'722},
                 {102, "Rank_BossDeal", 121, 173'684'279},
                 {105, "Rank_Ghost", 15, 2'045'422'737},
                 {105, "Rank_Ghost", 140, 306'321'334'664}};
    // Each case runs twice with the same damage: once after a battle that lasted long enough, and
    // once right after its beginning, when nobody can have dealt that much.
    for (const auto& [map, table, seconds, dealt] : cases)
        for (const bool isInvented : {false, true}) {
            Player player = NewPlayer();
            const std::string row = Insert(player, table);
            // The last argument is how many minutes ago the battle began, so 79 seconds become
            // about 1.32.
            Begin(player, map, isInvented ? 0 : seconds / 60.0);
            EXPECT_EQ(Announce(player, table, row, dealt), isInvented ? 400 : 204);
            // The result is sent even after a refusal, to show that it can't bring the score onto
            // the board by the back way.
            Act(player, "playmap", Result(map, dealt));
            const JsonValue own = Own(player, table);
            EXPECT_EQ(own.Size() == 0 ? "" : own[0]["score"].ToText(), isInvented ? "" : std::to_string(dealt));
        }
}

// A manipulated game may send anything about its player, but nothing that other players' games can't read.
TEST_F(BoardsTest, OthersSeeOnlyWhatTheirGamesKnow)
{
    const std::string table = "Rank_Crocodile";
    Player player = NewPlayer();
    const std::string row = Insert(player, table);
    Begin(player, kSwamp);
    // The run itself is honest and paid, so only the details sent with it can be at fault.
    Act(player, "playmap", Result(kSwamp, 40));
    RankData::Lite run;
    run.h = UnitType{999'999};
    run.sk = 3031;
    // One unknown kelmir and one known, to see that a bad entry is dropped without the rest of the
    // list.
    run.l_h = {KelmirType{999'999}, KelmirType::Kelmir_1};
    run.n_2 = "<size=900>SYSTEM";
    run.l = 1'000'000;
    run.la = SystemLanguage{9999};
    const JsonObject entry{{"table", table}, {"board", table + "_7"}, {"inDate", row}, {"score", 40}};
    JsonObject sent = entry;
    sent.push_back({"extraData", Json::Write(run)});
    EXPECT_EQ(Account(player, "board-update", Json::Write(JsonValue(sent)))["statusCode"].ToInt(), 204);
    RankData::Lite shown;
    ASSERT_EQ(Json::Read(Own(player, table)[0]["extraData"].Text(), shown), JsonRead::Done);
    // An unknown hero is replaced by the player's own, as the games of others need one to show.
    EXPECT_EQ(shown.h, UnitType::Hero_101);
    EXPECT_EQ(shown.sk, 0);
    EXPECT_EQ(shown.l_h, std::vector{KelmirType::Kelmir_1});
    // The text would be drawn with its size tag on other players' screens, so none of it is kept.
    EXPECT_EQ(shown.n_2, "");
    EXPECT_LT(shown.l, 10);
    EXPECT_EQ(shown.la, SystemLanguage::Unknown);
}

// A guest's record waits on his device until he has an account.
TEST_F(BoardsTest, APaidRunMayEnterLater)
{
    const std::string table = "Rank_Crocodile";
    Player player = NewPlayer();
    Begin(player, kSwamp);
    Act(player, "playmap", Result(kSwamp, 40));
    // The row is made after the result, so the run isn't on the board by itself and has to be
    // announced.
    const std::string row = Insert(player, table);
    EXPECT_EQ(Own(player, table).Size(), 0u);
    EXPECT_EQ(Announce(player, table, row, 30), 204);
    // The paid run brought 40. A smaller number is taken as it is, but the 50 announced next is
    // cut down to 40.
    EXPECT_EQ(Own(player, table)[0]["score"].ToInt(), 30);
    EXPECT_EQ(Announce(player, table, row, 50), 204) << "his best one, which is last week's, took this one's place";
    EXPECT_EQ(Own(player, table)[0]["score"].ToInt(), 40);
}

// Services up to 1.6.7 kept what to show of a run, and left its score to the result.
TEST_F(BoardsTest, ARunFromBeforeAnUpdateEntersWithItsResult)
{
    Player player = NewPlayer();
    Insert(player, "Rank_Crocodile");
    Begin(player, kSwamp);
    // Empties what the service has noted about the announced run, so it looks like an entry from
    // such a service. The result that follows has to supply the score.
    Database(folder / "service.db").Do("UPDATE board SET announced = '{}'");
    Act(player, "playmap", Result(kSwamp, 40));
    EXPECT_EQ(Own(player, "Rank_Crocodile")[0]["score"].ToInt(), 40);
}

TEST_F(BoardsTest, OpponentsShowTheirLineUpAndNothingElse)
{
    Player player = NewPlayer();
    PostAs(player, "/score/update", R"({"score":100})");
    JsonValue found;
    Json::Read(PostAs(player, "/score/users", R"({"minScore":0,"maxScore":1000000,"ignoreDate":true})").body, found);
    // The service fills the list with opponents of its own, so even the first player finds some.
    ASSERT_GE(found["Result"].Size(), 5u);
    for (const JsonValue& user : found["Result"].List()) {
        EXPECT_NE(user["userId"].Text(), player.id);
        JsonValue reply;
        Json::Read(PostAs(player, "/user/readpublic", R"({"userId":")" + user["userId"].ToText() + R"("})").body,
                   reply);
        ServerData save;
        // The result is a text that holds a save in JSON, so it is read in a second step.
        ASSERT_EQ(Json::Read(reply["Result"].Text(), save), JsonRead::Done);
        ASSERT_EQ(save.MapData.arena.l_def.size(), 1u);
        EXPECT_GE(save.MapData.arena.l_def[0].l_units.size(), 4u);
        // A save also holds items and money, which are nobody else's business.
        EXPECT_TRUE(save.ItemData.l_items2.empty() && save.CostData.rewards.empty());
    }
}

TEST_F(BoardsTest, ABlockedPlayerLeavesHisPlacesToOthers)
{
    Player cheat = NewPlayer(), honest = NewPlayer();
    Fight(cheat, 50);
    Fight(honest, 40);
    // Weeks are counted in the server's time zone, so taking UTC could give another Sunday near
    // midnight.
    const DateTime now = ServerZone::FromUtc(DateTime::UtcNow());
    Database database(folder / "service.db");
    for (const auto& [who, spent] : {std::pair(&cheat, 500), {&honest, 400}}) {
        // Written straight into the tables: spending and arena scores are only needed to put the
        // blocked player before the other in these two lists as well.
        database.Do("INSERT INTO weekly_rank (season, user, score, extra) VALUES (?, ?, ?, '{}')",
                    MainUiHelper::GetSundayNight(now).ToText("yyyy-MM-dd"), who->id, spent);
        database.Do("INSERT INTO opponent (user, score, date) VALUES (?, 0, ?)", who->id, now.ToJsonText());
    }
    // Checks three lists at once: the board, the week's ranking and the opponents. Place 2 means
    // that the other player is still seen in all of them, and place 1 that he is gone from all.
    const auto expectPlace = [&](int place) {
        EXPECT_EQ(Own(honest, "Rank_Crocodile")[0]["rank"].ToInt(), place);
        const Answer week = Send(honest, "getweeklyrank", "{}");
        // Send() leaves the player's save as it is, so the answer has to be taken over here.
        Take(honest, week);
        const JsonValue ranks = (*Json::Parse<JsonValue>(week.result.Result))["Ranks"];
        // The honest player is last in this ranking, so its length equals his place.
        ASSERT_EQ(ranks.Size(), static_cast<size_t>(place));
        EXPECT_EQ(ranks[place - 1]["Id"].Text(), honest.id);
        const std::string opponents =
            PostAs(honest, "/score/users", R"({"minScore":0,"maxScore":1000000,"ignoreDate":true})").body;
        EXPECT_EQ(opponents.find(cheat.id) == opponents.npos, place == 1);
    };
    expectPlace(2);
    database.Do("UPDATE account SET banned = 1 WHERE id = ?", cheat.id);
    expectPlace(1);
}

TEST_F(BoardsTest, AnEndedSeasonPaysItsPlacesOnce)
{
    Player player = NewPlayer(), other = NewPlayer();
    const std::string row = Insert(player, "Rank_Infinity");
    Begin(player, kInfinity);
    ASSERT_EQ(Announce(player, "Rank_Infinity", row, 5), 204);
    Act(player, "playmap", Result(kInfinity, 5));
    const auto posts = [&] { return Account(player, "posts", R"({"kind":2})")["json"]["postList"]; };
    // Nothing is paid while the season runs.
    EXPECT_EQ(posts().Size(), 0u);
    EndSeason();

    ASSERT_EQ(posts().Size(), 1u);
    // The new season starts with an empty board.
    EXPECT_EQ(Account(player, "board-own", R"({"board":"Rank_Infinity_7"})")["json"]["rows"].Size(), 0u);
    const std::string id = posts()[0]["inDate"].ToText();
    const std::string claim = R"({"claimId":"direct:2:)" + id + R"(","rewards":[{"t":40,"id":123,"c":1}]})";
    // Claiming needs the receipt from \"post-receive\" first. The same claim is accepted further
    // down, once that was done.
    EXPECT_EQ(Send(player, "claimbackndpostdirect", claim).error, "InvalidRequest"); // not received yet
    const std::string post = R"({"kind":2,"inDate":")" + id + R"("})";
    // Somebody else's post looks like one that doesn't exist.
    EXPECT_EQ(Account(other, "post-receive", post)["statusCode"].ToInt(), 404);
    EXPECT_EQ(Account(player, "post-receive", post)["statusCode"].ToInt(), 200);
    // Even after its owner has received the post, nobody else can claim it.
    EXPECT_EQ(Send(other, "claimbackndpostdirect", claim).error, "InvalidRequest");

    const int64_t dia = player.save.CostData.GetReward(RewardType::Dia);
    Act(player, "claimbackndpostdirect", claim);
    // The amount comes from the place in the season.
    EXPECT_EQ(player.save.CostData.GetReward(RewardType::Dia), dia + 3000);
    EXPECT_EQ(posts().Size(), 0u);
    EXPECT_EQ(player.save.QuestData.GetTier(RankType::Rank_Infinity), RankTier::Platinum); // from Bronze
    Act(player, "claimbackndpostdirect", claim);                                           // a repeat
    // The amount from before the first claim plus 3000, so the repeat has paid nothing.
    EXPECT_EQ(player.save.CostData.GetReward(RewardType::Dia), dia + 3000);
}

TEST_F(BoardsTest, TheLastSeasonOfAModeThatIsGoneIsStillPaid)
{
    Player player = NewPlayer();
    Begin(player, kSwamp);
    ASSERT_EQ(Announce(player, "Rank_Crocodile", Insert(player, "Rank_Crocodile"), 40), 204);
    Act(player, "playmap", Result(kSwamp, 40));
    EndSeason();
    // The service must be gone before its folder changes. The new one then starts from the same
    // database but without the map, and still has to pay the season that ended before.
    service.reset();
    WithdrawMap(folder, kSwamp);
    service = std::make_unique<LocalService>(folder);
    EXPECT_EQ(Account(player, "posts", R"({"kind":2})")["json"]["postList"].Size(), 1u);
}

// The clock was ahead when the first player opened his mailbox, and then goes back over the Sunday.
TEST_F(BoardsTest, NobodyIsPaidTwiceForOneWeek)
{
    Player first = NewPlayer(), second = NewPlayer();
    // Sets the clock a week ahead, lets both players look into their mailboxes, and sets it back.
    // Gives the number of posts for each.
    const auto lookNextWeek = [&] {
        std::vector<size_t> posts;
        std::ofstream(folder / "service.json") << R"({"days":7})";
        for (const Player* who : {&first, &second})
            posts.push_back(Account(*who, "posts", R"({"kind":2})")["json"]["postList"].Size());
        std::ofstream(folder / "service.json") << "{}";
        return posts;
    };
    Fight(first, 40);
    // Only the first player has fought, so only he has a prize.
    EXPECT_EQ(lookNextWeek(), (std::vector<size_t>{1, 0}));
    Fight(first, 50);
    Fight(second, 30);
    // The first player's better run belongs to a week that he was already paid for, so he stays at
    // one post. The second must still get his, although the week was paid once before.
    EXPECT_EQ(lookNextWeek(), (std::vector<size_t>{1, 1}));
}

// Nobody has opened his mailbox since the season ended, so its places aren't paid yet.
TEST_F(BoardsTest, ANewSeasonsFirstEntryCostsNobodyHisPlaceInTheLast)
{
    Player first = NewPlayer(), second = NewPlayer();
    Fight(first, 50);
    Fight(second, 40);
    EndSeason();
    // The first entry of the new season, which has to set the old places aside before it
    // overwrites the row.
    Fight(first, 10);
    // Places by the runs of 50 and 40; the 10 from the new season would have put the first player
    // behind.
    for (const auto& [who, place] : {std::pair(&first, "(1)"), std::pair(&second, "(2)")}) {
        const JsonValue posts = Account(*who, "posts", R"({"kind":2})")["json"]["postList"];
        ASSERT_EQ(posts.Size(), 1u);
        EXPECT_TRUE(posts[0]["title"].Text().ends_with(place)) << posts[0]["title"].Text();
    }
    // His prize lifts him from league 7 to 4, so the new run counts there.
    EXPECT_EQ(Own(first, "Rank_Crocodile", 4)[0]["score"].ToInt(), 10);
    EXPECT_EQ(Own(second, "Rank_Crocodile").Size(), 0u);
}

// Even if the other player has had a row for longer.
TEST_F(BoardsTest, OfEqualsWhoWasFirstStandsFirst)
{
    Player first = NewPlayer(), second = NewPlayer();
    Insert(second, "Rank_Crocodile");
    // The first player reaches 50 again after the second one did. An equal run must not renew his
    // date, or he would fall behind.
    for (Player* who : {&first, &second, &first})
        Fight(*who, 50);
    EXPECT_EQ(Own(first, "Rank_Crocodile")[0]["rank"].ToInt(), 1);
    EXPECT_EQ(Own(second, "Rank_Crocodile")[0]["rank"].ToInt(), 2);
    EndSeason();
    // The prize has to name the same place as the board did.
    EXPECT_TRUE(Account(first, "posts", R"({"kind":2})")["json"]["postList"][0]["title"].Text().ends_with("(1)"));
}

// Or the strongest would leave their prizes unopened, and win the lowest tier each week.
TEST_F(BoardsTest, LastWeeksPlaceLiftsItsPlayerThoughHeNeverOpensThePrize)
{
    Player player = NewPlayer();
    Fight(player, 20);
    EndSeason();
    Fight(player, 50);
    // The run after the season went to league 4 at once, not to the old league.
    EXPECT_EQ(Own(player, "Rank_Crocodile").Size(), 0u);
    EXPECT_EQ(Own(player, "Rank_Crocodile", 4)[0]["score"].ToInt(), 50);
    // Opening the prize later must not lift him a second time, which would make him Challenger.
    OpenPrize(player);
    EXPECT_EQ(player.save.QuestData.GetTier(RankType::Rank_Crocodile), RankTier::Platinum) << "once";
}

// It ends before last week's prize has lifted him, and is better than all that he does later.
TEST_F(BoardsTest, ARunOverMidnightGoesWithItsPlayerIntoHisLeague)
{
    Player player = NewPlayer();
    FightOverMidnight(player);
    // The result of the battle that began before the season ended comes in only now.
    Act(player, "playmap", Result(kSwamp, 50));
    Fight(player, 40);
    EXPECT_EQ(Own(player, "Rank_Crocodile").Size(), 0u);
    // Exactly one entry: the run over midnight has moved along and wasn't doubled by the one of
    // 40.
    ASSERT_EQ(Own(player, "Rank_Crocodile", 4).Size(), 1u);
    EXPECT_EQ(Own(player, "Rank_Crocodile", 4)[0]["score"].ToInt(), 50);
    EndSeason("2020-01-12");
    // One prize for each of the two seasons. If the moved run had stayed behind in league 7, the
    // second would be missing.
    EXPECT_EQ(Account(player, "posts", R"({"kind":2})")["json"]["postList"].Size(), 2u) << "it is paid there";
}

// Or the board of his league would invite him to set its first record.
TEST_F(BoardsTest, ARunOverMidnightGoesAlongWhenItsPlayerOpensHisPrize)
{
    Player player = NewPlayer();
    FightOverMidnight(player);
    // The open battle never gets its result here, so opening the prize alone has to take the entry
    // along.
    OpenPrize(player);
    EXPECT_EQ(Own(player, "Rank_Crocodile", 4).Size(), 1u);
}

// Or he would win each league twice: in the second week with a battle of the first.
TEST_F(BoardsTest, AWeekInWhichNoBattleBeganLiftsItsPlayerToo)
{
    Player player = NewPlayer();
    FightOverMidnight(player);
    // Ends the second season, which holds only the score announced for a battle from the first.
    EndSeason("2020-01-12");
    Fight(player, 40);
    // Two seasons have lifted him by the time of this battle: from league 7 to 4, and from 4 to 1.
    EXPECT_EQ(player.save.QuestData.GetTier(RankType::Rank_Crocodile), RankTier::Challenger) << "the first of both";
}

TEST_F(BoardsTest, WhoNeitherOpensPrizesNorEndsBattlesRisesEachWeekToo)
{
    Player player = NewPlayer();
    const std::string row = Insert(player, "Rank_Crocodile");
    // Pairs of the league in which the run must appear and the Sunday that then ends its season.
    // The player never hands in a result or opens a post, and still moves from 7 to 4 to 1.
    for (const auto& [league, sunday] : {std::pair(7, "2020-01-05"), {4, "2020-01-12"}, {1, "2020-01-19"}}) {
        Begin(player, kSwamp);
        EXPECT_EQ(Announce(player, "Rank_Crocodile", row, 20), 204);
        EXPECT_EQ(Own(player, "Rank_Crocodile", league).Size(), 1u) << league;
        EndSeason(sunday);
    }
    // The battle began eight days ago, given in minutes, so it lies in another week wherever in
    // the week the test runs.
    Begin(player, kSwamp, 8 * 24 * 60);
    EXPECT_EQ(Announce(player, "Rank_Crocodile", row, 20), 400) << "with a battle of last week's";
}

TEST_F(BoardsTest, AProvenPostIsPaidOnce)
{
    Player player = NewPlayer(), other = NewPlayer();
    // Puts a post straight into the mailbox. Its id of 7 is what the requests call inDate.
    Database(folder / "service.db")
        .Do("INSERT INTO post (id, user, kind, title, reward) VALUES (7, ?, 0, 'Str_Okay', 1002)", player.id);
    const std::string ask = R"({"action":"ClaimBackndPost","postType":0,"inDate":"7"})";
    // Only the owner gets a proof, and others learn no more than that there is no such post.
    EXPECT_EQ(Function(other, "GetKeyNew", ask), "ERROR:MailNotFound");
    // Two proofs for the same post, both valid, to show later that they pay only once together.
    const std::string proof = Function(player, "GetKeyNew", ask), second = Function(player, "GetKeyNew", ask);
    const auto claim = [](const std::string& text) { return Json::Write(JsonValue(JsonObject{{"proof", text}})); };
    // Changes one part of the proof and leaves its signature as it was. If the part isn't found,
    // replace() throws, so a forgery can't silently equal the original.
    const auto forge = [&proof](const std::string& from, const std::string& to) {
        std::string forged = proof;
        return forged.replace(forged.find(from), from.size(), to);
    };
    // Each case names who sends which text and the error he gets. A changed text fails at its
    // signature, while an unchanged one from the wrong player passes that check and fails at the
    // player.
    struct
    {
        Player& player;
        std::string proof, error;
    } const refused[] = {
        {player, forge(R"("inDate":"7")", R"("inDate":"8")"), "BackndPostProofSignatureMismatch"},
        {other, forge(player.id, other.id), "BackndPostProofSignatureMismatch"},
        {other, proof, "BackndPostProofInvalid"},
        {player, "", "BackndPostProofInvalid"},
        {player, "{", "BackndPostProofJsonInvalid"},
        {player, "{}", "BackndPostProofMissingField"},
    };
    for (const auto& [who, text, error] : refused)
        EXPECT_EQ(Send(who, "claimbackndpostreward", claim(text)).error, error) << text;
    // Eight days later the proof has expired. The clock is then set back so that the same proof
    // can be used below.
    std::ofstream(folder / "service.json") << R"({"days":8})";
    EXPECT_EQ(Send(player, "claimbackndpostreward", claim(proof)).error, "BackndPostProofExpired");
    std::ofstream(folder / "service.json") << "{}";

    const int64_t dia = player.save.CostData.GetReward(RewardType::Dia);
    // The sum is compared with the amount before the first claim, so neither the same proof again
    // nor the second one may add another 2500.
    for (const std::string& text : {proof, proof, second}) {
        Act(player, "claimbackndpostreward", claim(text));
        EXPECT_EQ(player.save.CostData.GetReward(RewardType::Dia), dia + 2500);
    }
    EXPECT_EQ(Account(player, "posts", R"({"kind":0})")["json"]["postList"].Size(), 0u);
    // Once paid, the post is gone, and no new proof can be had for it.
    EXPECT_EQ(Function(player, "GetKeyNew", ask), "ERROR:MailNotFound");
}

} // namespace
