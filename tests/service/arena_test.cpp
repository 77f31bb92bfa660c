// What players leave in the arena for each other.
#include "rules/shared/rank_data.h"
#include "service_fixture.h"

#include <fstream>

namespace {

constexpr int kArena = 2000;

// Plays against a local service the way the game does: requests go out for a Player, and the tests
// read back the board, the mailbox or the stored save. Enter() and Find() belong together: the
// first puts the player's row on the board, the second looks up what others would see of it.
class ArenaServiceTest : public ServiceTest
{
protected:
    // Takes the units as JSON objects, separated by commas and without the brackets around them.
    static std::string LineUp(const std::string& units)
    {
        return R"({"data":{"l_units":[)" + units + R"(]},"type":0,"idx":0})";
    }
    std::vector<Shared::LeaderboardRank> Board(const Player& player)
    {
        Shared::RemoteResponse<Shared::LeaderboardResult> reply;
        Json::Read(PostAs(player, "/user/getranks", R"({"leaderboardId":"arena-board-00000001"})").body, reply);
        // A reply without a result counts as an empty board, so Find() then reports that the
        // player isn't there.
        return reply.Result.value_or(Shared::LeaderboardResult()).Ranks;
    }
    std::optional<Shared::LeaderboardRank> Find(const Player& player)
    {
        for (Shared::LeaderboardRank& rank : Board(player))
            if (rank.Id == player.id)
                return rank;
        return std::nullopt;
    }
    // Asks for the player's row first, because the update has to name it. The score of 999 is made
    // up, so a test that finds another one on the board knows that the service didn't believe it.
    int Enter(const Player& player) // gives the status
    {
        const std::string row = Account(player, "board-insert", R"({"table":"Rank_Arena"})")["json"]["inDate"].ToText();
        RankData::Lite record;
        record.h = UnitType{101};
        // Written twice: extraData is a text that itself holds JSON, so it needs quotes and
        // escapes.
        const std::string extra = Json::Write(JsonValue(Json::Write(record)));
        return Account(player, "board-update",
                       R"({"table":"Rank_Arena","board":"Rank_Arena_1","score":999,"inDate":")" + row +
                           R"(","extraData":)" + extra + "}")["statusCode"]
            .ToInt();
    }
};

TEST_F(ArenaServiceTest, TakesOnlyLineUpsThatThePlayerCanField)
{
    // The hero claims level 99, which the last check of the test compares with the save. The unit
    // ends with a comma so that it can stand before others.
    const std::string hero = R"({"t":101,"l":99})", unit = R"({"t":201},)";
    const std::pair<std::string, bool> kCases[] = {
        {hero, true},
        {unit + hero, true},
        {R"({"t":402},)" + hero, true},                                // in the merge line of a unit that he has
        {unit + unit + hero, true},                                    // two cards from level 3 on
        {unit + unit + unit + hero, false},                            // … but not three
        {unit, false},                                                 // without a hero
        {R"({"t":601},)" + hero, false},                               // not his
        {R"({"t":-5},)" + hero, false},                                // nobody
        {R"({"t":201,"x":-2147483648},)" + hero, false},               // beside the field
        {R"({"t":402},{"t":404},{"t":406},{"t":408},)" + hero, false}, // 16 points
        {unit + R"({"t":104})", false},                                // barred, and not his
    };
    Player player = NewPlayer();
    Unlock(player, kArena);
    // Level 4 is enough for the two cards of the fourth case.
    Change(player, [](ServerData& save) { save.UnitData.GetUnit(UnitType{201})->l = 4; });
    for (const auto& [units, isTaken] : kCases) {
        const Answer answer = Send(player, "savearenadata", LineUp(units));
        EXPECT_EQ(answer.error, isTaken ? "None" : "InvalidRequest") << units;
        // Only an accepted line-up changes the save, so a refused answer has nothing to take over.
        if (answer.error == "None")
            Take(player, answer);
    }
    // The last accepted case was two units and the hero, so the front is the unit with its level 4
    // and the back is the hero.
    const std::vector<ArenaData::Unit>& stored = player.save.MapData.arena.l_def.at(0).l_units;
    EXPECT_EQ(stored.front().l, 4);
    EXPECT_EQ(stored.back().l, 1) << "as it is, not as he says";
}

TEST_F(ArenaServiceTest, TheBoardShowsWhatTheSaveSays)
{
    Player player = NewPlayer();
    EXPECT_GE(Board(player).size(), 5u) << "nobody stands there alone";
    Begin(player, kArena);
    // A loss at 0 stays at 0, a gain of 2 gives 2, and the next loss leaves 1. The board has to
    // follow downwards as well, unlike one that keeps the best run.
    for (const auto& [diff, score] : {std::pair(-1, 0), {2, 2}, {-1, 1}}) { // the score can fall, too
        Act(player, "updatearenascore", R"({"diff":)" + std::to_string(diff) + "}");
        EndArenaBattle();
        EXPECT_EQ(Enter(player), 204);
        const auto shown = Find(player);
        ASSERT_TRUE(shown);
        EXPECT_EQ(shown->Score, score);
    }
    const int place = Find(player)->Rank;
    constexpr int kRich = 120; // more than the list shows
    // A second connection to the service's own database, as 120 real players would take too long.
    Database stored(folder / "service.db");
    for (int i = 0; i < kRich; ++i) {
        const std::string id = "rich" + std::to_string(i);
        stored.Do("INSERT INTO account (id, kind, identity, nickname, created) VALUES (?1, 2, ?1, ?1, ?1)", id);
        // Copies the player's own row for the new account, so that both stand on the same board in
        // the same season, but with a score far above his.
        stored.Do("INSERT INTO board (ranking, user, tier, season, score) SELECT ranking, ?, tier, season, 9999 FROM "
                  "board WHERE user = ?",
                  id, player.id);
    }
    // His own row is found although the list is cut before it, and with his true place: each of
    // the 120 has moved him down by one.
    EXPECT_EQ(Find(player).value().Rank, place + kRich);
    // Sets the service's clock a week ahead, which begins a new season.
    std::ofstream(folder / "service.json") << R"({"days":7})";
    Enter(player); // without a fight in this week
    EXPECT_FALSE(Find(player));
}

TEST_F(ArenaServiceTest, AWeekPaysThePlacesThatTheBoardHasShown)
{
    Player winner = NewPlayer(), loser = NewPlayer();
    for (Player* player : {&winner, &loser}) {
        Begin(*player, kArena);
        Act(*player, "updatearenascore", R"({"diff":-1})");
    }
    EndArenaBattle();
    // The loser stays at 0 and the winner rises to 2.
    Act(winner, "updatearenascore", R"({"diff":2})");
    std::vector<int> places;
    // The loser enters first, so the order of entry can't be what puts the winner ahead.
    for (const Player* player : {&loser, &winner})
        EXPECT_EQ(Enter(*player), 204);
    // Winner first, so index 0 is his place and index 1 the loser's.
    for (const Player* player : {&winner, &loser})
        places.push_back(Find(*player).value().Rank);
    EXPECT_GT(places[0], 1) << "behind those who are always there";
    EXPECT_GT(places[1], places[0]);
    // Dates the season back to a Sunday long past. The service then takes it for ended and pays it
    // when a mailbox is opened.
    Database(folder / "service.db")
        .Execute("UPDATE board SET season = '2020-01-05'; UPDATE board_owed SET season = '2020-01-05'");
    for (const Player* player : {&winner, &loser}) {
        const JsonValue posts = Account(*player, "posts", R"({"kind":2})")["json"]["postList"];
        ASSERT_EQ(posts.Size(), 1u);
        // The comparison is false or true, thus 0 for the winner and 1 for the loser, and picks
        // the place that the board showed him.
        EXPECT_TRUE(posts[0]["title"].ToText().ends_with(" (" + std::to_string(places[player == &loser]) + ")"));
    }
}

TEST_F(ArenaServiceTest, APlayerIsMetOnceHeHasLeftALineUp)
{
    Player player = NewPlayer(), other = NewPlayer();
    // Looks through another player's opponents for the id, with a range of scores wide enough that
    // only the line-up can decide.
    const auto isMet = [&] {
        return PostAs(other, "/score/users", R"({"minScore":0,"maxScore":1000000,"ignoreDate":true})")
                   .body.find(player.id) != std::string::npos;
    };
    PostAs(player, "/score/update", R"({"score":0})");
    EXPECT_FALSE(isMet());
    Unlock(player, kArena);
    Act(player, "savearenadata", LineUp(R"({"t":201},{"t":101})"));
    // The same request as before, so the saved line-up is the only difference.
    PostAs(player, "/score/update", R"({"score":0})");
    EXPECT_TRUE(isMet());
}

} // namespace
