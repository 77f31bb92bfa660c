// Quests, passes, events, rankings and map rewards: each pays what the tables say, once, and only who has earned it.
#include "engine/device/application.h"
#include "publish.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/quests/acts.h"
#include "rules/quests/quest_helper.h"
#include "rules/shared/rank_data.h"
#include "rules/text/server_zone.h"
#include "service_fixture.h"

#include <fmt/format.h>

#include <fstream>

namespace {

// Tests act through Try, which sends an action as the player and leaves the whole answer in last.
// What they compare afterwards is player.save, the test's own copy of the save, so a check on it
// is only as fresh as the last successful Try, Change or Refresh.
class EventsTest : public ServiceTest
{
protected:
    // The current ServerData is a static pointer, so it would outlive the test that set it.
    // Clearing it here keeps one test's save from being used by the next.
    ~EventsTest() override { ServerData::SetCurrent(nullptr); }

    // Reads the copy in the test's hands and sends nothing. After a refused action it gives the
    // amount from before.
    static int64_t Held(const Player& player, RewardType type) { return player.save.CostData.GetReward(type); }
    static DateTime Now() { return ServerZone::FromUtc(DateTime::UtcNow()); }
    // Gives the text form in which the save keeps its times, so that the result can be put
    // straight into an l field to make something look as if it was done that long ago. Fractions
    // of a day are accepted.
    static std::string DaysAgo(double days) { return MainUiHelper::DateTimeToString(Now().AddDays(-days)); }
    // True when the service did the action; the player then has the new save.
    bool Try(Player& player, const std::string& action, const std::string& body = "{}")
    {
        // The answer is kept even when the action is refused, because tests print last.error and
        // last.detail or read last.result afterwards. The next Try overwrites it, so read it
        // before that.
        last = Send(player, action, body);
        // A refusal leaves the player untouched, so a test may go on with the same player and
        // expect the old amounts.
        if (last.error == "None")
            Take(player, last);
        return last.error == "None";
    }
    Answer last;
};

TEST_F(EventsTest, RefusesWhatWasNotEarned)
{
    // One request and the error it must bring. Rows that name no error expect InvalidRequest
    // through the default member value.
    struct Case
    {
        const char *action, *body, *error = "InvalidRequest";
    };
    // Each row is sent by the same new player, who has progressed nowhere and owns next to
    // nothing. The rows mix rewards not yet reached, unknown ids, and counts that are zero,
    // negative or too large. At 150 Dia for a bingo ticket, a count of 2147483647 would overflow a
    // 32-bit price, so it must be refused for its size and not be priced. A count of 1 is a valid
    // request and fails only for lack of Dia.
    constexpr Case kCases[] = {
        {"getquestelementreward", R"({"sort":0,"questType":102})"},
        {"getquestelementreward", R"({"sort":0,"questType":-1})"},
        {"getquestelementreward", R"({"sort":99,"questType":102})"},
        {"getquestelementreward", R"({"sort":13,"questType":1301})", "NotGuildMember"},
        {"getquestallreward", R"({"sort":1})"},
        {"getquestscorereward", R"({"sort":4,"l_idx":[0]})"},
        {"getquestscorereward", R"({"sort":4,"l_idx":[-1]})"},
        {"questad", R"({"sort":7,"questType":632,"timerType":5})"},
        {"attend", R"({"sort":2})"},
        {"getpassreward", R"({"sort":0,"kind":2,"passID":201})"},
        {"getpassreward", R"({"sort":7,"kind":2,"passID":201})"},
        {"getpassreward", R"({"sort":0,"kind":199,"passID":201})"},
        {"getallpassreward", R"({"kind":2,"score":1500})"},
        {"buyseasonpassscore", R"({"kind":2})", "NotEnoughItem"},
        {"buyseasonpassscore", R"({"kind":2,"score":30})"},
        {"getseasonpassextrabox", "{}"},
        {"drawbingo", R"({"ticket":2})"},
        {"drawbingo", R"({"ticket":0})"},
        {"resetbingo", "{}"},
        {"getbingostepreward", R"({"grade":5})"},
        {"buybingoticket", R"({"cnt":11})"},
        {"buybingoticket", R"({"cnt":-1})"},
        {"buybingoticket", R"({"cnt":2147483647})"},
        {"buybingoticket", R"({"cnt":1})", "NotEnoughItem"},
        {"bingoshopexchange", R"({"id":17})", "NotEnoughItem"},
        {"bingoshopexchange", R"({"id":1})"},
        {"rolldice", R"({"cnt":2})", "NotEnoughItem"},
        {"rolldice", R"({"cnt":-1})"},
        {"getboardstackreward", R"({"id":0})"},
        {"getevent2reward", R"({"id":0})"},
        {"geteventapologyreward", R"({"id":4})"},
        {"submitweeklyrankscore", R"({"extraData":"{}"})"},
        {"claimweeklyrankreward", "{}"},
        {"weeklyrankshopbuy", R"({"id":1})", "NotEnoughItem"},
        {"sotang", R"({"parserID":21})"},
        {"getnormalmapreward", R"({"mapId":11})"},
        {"getstrategymapreward", R"({"level":0})"},
        {"updatearenascore", R"({"diff":2})"},
        {"savearenadata", R"({"data":{"l_units":[{"t":121,"l":1}]},"type":0,"idx":0})"},
        {"dotimer", R"({"timerType":47})", "NotGuildMember"},
        {"dotimer", R"({"timerType":0})"},
        {"changecountry", R"({"lan":43})"},
        {"cheatgrantrewards", R"({"rewards":[{"t":2,"c":1000}]})"},
    };
    Player player = NewPlayer();
    // Remembered so that the end of the test can show that none of the refused requests wrote a
    // new save.
    const std::string count = player.updateCount;
    // Send is used and not Try, since the exact error matters here and no save should be taken
    // over. The action and body are printed on failure, because the loop alone wouldn't tell which
    // row it was.
    for (const auto& [action, body, error] : kCases)
        EXPECT_EQ(Send(player, action, body).error, error) << action << body;
    // Without this the count would be compared with the test's own unchanged copy and would match
    // whatever the service had done.
    Refresh(player);
    EXPECT_EQ(player.updateCount, count);
}

TEST_F(EventsTest, QuestsPayOnceAndStartAgainTheNextDay)
{
    Player player = NewPlayer();
    // Sets the progress of daily quest 102 straight in the save, high enough for its reward of 5
    // tickets to be claimed.
    Change(player, [](ServerData& save) { save.QuestData.daily.GetElement(QuestType{102}).c = 3; });
    const int64_t tickets = Held(player, RewardType::Ticket);
    EXPECT_TRUE(Try(player, "getquestelementreward", R"({"sort":0,"questType":102})"));
    EXPECT_EQ(Held(player, RewardType::Ticket), tickets + 5);
    EXPECT_FALSE(Try(player, "getquestelementreward", R"({"sort":0,"questType":102})"));
    // Claiming everything of a sort is refused when nothing is left to claim. The one finished
    // daily quest was paid above, so this mustn't pay it again.
    EXPECT_FALSE(Try(player, "getquestallreward", R"({"sort":0})"));

    EXPECT_TRUE(Try(player, "attend", R"({"sort":0})"));
    EXPECT_FALSE(Try(player, "attend", R"({"sort":0})"));
    EXPECT_TRUE(Try(player, "questad", R"({"sort":7,"questType":606,"timerType":5})"));
    EXPECT_FALSE(Try(player, "questad", R"({"sort":7,"questType":606,"timerType":5})"));

    // Instead of moving the clock, the test dates three stamps back by one day: the attendance
    // track, the daily quests and the timer of the bingo mission. Each guards its own action, so
    // all three are needed for the checks below.
    Change(player, [](ServerData& save) {
        save.QuestData._n.l = save.QuestData.daily.l = save.CostData.GetTimer(TimerType::BingoMission)->l = DaysAgo(1);
    });
    EXPECT_TRUE(Try(player, "attend", R"({"sort":0})"));
    // The track goes on from the day reached before: the first attendance made it 1, this one
    // makes it 2.
    EXPECT_EQ(player.save.QuestData._n.d, 2);
    EXPECT_TRUE(Try(player, "questad", R"({"sort":7,"questType":606,"timerType":5})"));
    // Daily progress starts from nothing on the new day, so the 3 that was set above is gone and
    // the quest can't be claimed on old progress.
    EXPECT_EQ(player.save.QuestData.daily.GetElement(QuestType{102}).c, 0);
}

TEST_F(EventsTest, AStarGiftIsTheItemThatThePlayerChose)
{
    Player player = NewPlayer();
    // Enough stars for gift 10, so that the first refusal below can only come from the missing
    // choice.
    Change(player, [](ServerData& save) { save.QuestData.board_26_10.s = 780; });
    // A request without a choice must fail without marking the gift as taken, or the next one
    // would be refused too.
    EXPECT_FALSE(Try(player, "getboardstackreward", R"({"id":10})"));
    EXPECT_TRUE(Try(player, "getboardstackreward", R"({"id":10,"rewards":[{"t":20,"id":141,"e":5,"c":1}]})"));
    // The choice is written as a reward, the owned thing as an item: id 141 turns up as the item's
    // type t, and e 5 as its grade g.
    EXPECT_TRUE(std::ranges::any_of(player.save.ItemData.l_items2, [](const ItemData::Item& item) {
        return item.t == ItemType{141} && item.g == ItemGrade{5};
    }));
    EXPECT_FALSE(Try(player, "getboardstackreward", R"({"id":10,"rewards":[{"t":20,"id":141,"e":5,"c":1}]})"));
}

TEST_F(EventsTest, LoginsCountOnceADay)
{
    Player player = NewPlayer();
    // The login arrives three times, twice as a report from the game and once through
    // loginmission. The count must be 1 and not 3.
    Act(player, "achieveclientmission", R"({"missions":[{"type":84,"count":1}]})");
    Act(player, "achieveclientmission", R"({"missions":[{"type":84,"count":1}]})");
    Act(player, "loginmission", "{}");
    EXPECT_EQ(player.save.QuestData.GetMissionCount(::Act::LogIn), 1);
}

// Even if the game's report was lost, or the player never was a guest.
TEST_F(EventsTest, WhoHasAnAccountHasLinkedIt)
{
    Player player = NewPlayer();
    Act(player, "loginmission", "{}");
    // Checked while the player is still a guest. Otherwise the 1 at the end could have been there
    // from the start.
    EXPECT_EQ(player.save.QuestData.GetMissionCount(::Act::LinkAccount), 0);
    Account(player, "change-to-federation", R"({"provider":"google","token":"a"})");
    // The test never reports the linking as a mission, so the service has to notice it by itself.
    // The second login shows that it is counted once and not at each login.
    Act(player, "loginmission", "{}");
    Act(player, "loginmission", "{}");
    EXPECT_EQ(player.save.QuestData.GetMissionCount(::Act::LinkAccount), 1);
}

// A player comes every day for two months, on a service whose clock moves on, and leaves some gifts unclaimed.
TEST_F(EventsTest, AMonthEndsWithoutLosingWhatWasReached)
{
    Player player = NewPlayer();
    Refresh(player);
    // Taken once before the loop. The days are counted from this fixed moment, so the months stay
    // right even if the test runs past midnight.
    const DateTime today = Now();
    const auto monthOf = [&](int day) { return today.AddDays(day).Month(); };
    // A reference into the player's save, so it shows the new state after each successful Try
    // without being fetched again.
    const auto& quests = player.save.QuestData;
    constexpr ShopID kEventPack{96001};
    int attended = 0, ended = 0;
    for (int day = 0; day < 62; ++day) {
        // The service takes its shift in days from this file. The stream is a temporary and closes
        // at the end of the statement, so the file is complete before the login below is sent.
        std::ofstream(folder / "service.json") << R"({"days":)" << day << "}";
        // Day 0 never counts as a first day, even on the 1st of a month, because no last day has
        // prepared the gifts that the checks below expect.
        const bool isFirst = day > 0 && monthOf(day) != monthOf(day - 1), isLast = monthOf(day) != monthOf(day + 1);
        // Noted before the login, as bingo tickets must survive the change of month while the
        // board's stars and the passes start again.
        const int tickets = quests.bingo_26_10.ticket;
        // This login is what closes the old month and opens the new one. If it fails, the checks
        // after it mean nothing, hence ASSERT.
        ASSERT_TRUE(Try(player, "loginmission"));
        if (isFirst) {
            ++ended;
            EXPECT_EQ(quests.seasonPass_26_10.p.score, 0);
            EXPECT_FALSE(quests.seasonPass_26_10.p.isB);
            EXPECT_TRUE(quests.eventPass_26_03.p.l_n.empty());
            EXPECT_EQ(quests.board_26_10.s, 0);
            EXPECT_GE(quests.bingo_26_10.ticket, tickets);
            EXPECT_EQ(player.save.CostData.GetShopBuyCount(kEventPack), 0);
            // The last day cleared l_Shop and put the event pack in it alone. Its count is now 0,
            // and still the player must be known as someone who has paid.
            EXPECT_TRUE(player.save.CostData.HasPaid());
            EXPECT_EQ(quests.GetMissionCount(::Act::KillBossWithRobots), 0);
            EXPECT_EQ(player.save.CostData.GetEtc(EtcType::EventShop2_Reward_1), 0);

            JsonValue mails;
            Json::Read(PostAs(player, "/user/getmails", "{}").body, mails);
            // For the dice board's stars, a bingo line, the pass, and the second gift for robots.
            ASSERT_EQ(mails["Result"].Size(), 4U) << Json::Write(mails);
            // Each mail pays once: the same claim sent again must be refused. Claiming them also
            // empties the box, so that the next month's end can expect exactly four again.
            for (const JsonValue& mail : mails["Result"].List()) {
                const std::string claim = R"({"mailId":")" + mail["Id"].ToText() + R"("})";
                EXPECT_TRUE(Try(player, "claimorvanegamemail", claim)) << last.detail;
                EXPECT_FALSE(Try(player, "claimorvanegamemail", claim));
            }
        }
        // Adds 1 for each attendance that was accepted. With two tracks on 62 days the total must
        // be 124, so a month's change may neither skip a day nor refuse one.
        for (const int track : {0, 1})
            attended += Try(player, "attend", R"({"sort":)" + std::to_string(track) + "}");
        if (isLast) {
            // Clears away what the daily play has earned, so that it can't add mails to the four
            // that are expected. A sort with nothing to claim is refused, and that is fine here,
            // so the results are ignored.
            for (const int sort : {0, 1, 5, 7, 9, 14})
                Try(player, "getquestallreward", R"({"sort":)" + std::to_string(sort) + "}");
            // Prepares the month's end: some things reached but not claimed, which must come by
            // mail, and some already claimed, which must only be cleared. Everything is set
            // outright, so each month ends the same way whatever the days before brought.
            Change(player, [](ServerData& save) {
                save.QuestData.seasonPass_26_10.p = {
                    .score = 1720, .isD = false, .isB = true, .l_n = {}, .l_b = {}, .l_d = {}};
                save.QuestData.seasonPass_26_10.p.l_b = {210, 220, 230}; // those with a choice
                save.QuestData.eventPass_26_03.p = {};
                // Marks the whole free track of the event pass as claimed. It then owes nothing,
                // but the list has to be empty in the new month.
                save.QuestData.eventPass_26_03.p.l_n = QuestHelper::GetPassIds(PassKind::Event);
                save.QuestData.board_26_10.s = 100;
                // The first kWidth cells are the board's top row, so filling them makes one
                // complete line.
                std::fill_n(save.QuestData.bingo_26_10.l_b.begin(), Quests::Bingo::kWidth, 1);
                save.CostData.l_Shop.clear();
                save.CostData.AddShop(kEventPack, 1);
                save.CostData.AddShopTimer(kEventPack, DateTime::UtcNow());
                save.QuestData.l_m.push_back({::Act::KillBossWithRobots, 120});
                // The first of the gifts for robots counts as taken, which leaves the second as
                // the one to be mailed.
                save.CostData.SetEtc(EtcType::EventShop2_Reward_1, 1);
            });
            Refresh(player);
        }
    }
    EXPECT_EQ(attended, 2 * 62);
    EXPECT_GE(ended, 2);
}

// One comes back when the month's tables have changed, the other just before.
TEST_F(EventsTest, AMonthIsSettledByItsOwnTables)
{
    constexpr ShopID kEventPack{96001};
    Player before = NewPlayer(), after = NewPlayer();
    // The first login gives both saves their month. Without it there would be no month to settle
    // when they come back.
    ASSERT_TRUE(Try(before, "loginmission") && Try(after, "loginmission"));
    Change(before, [](ServerData& save) {
        // Both passes are bought and far along, with no reward claimed, so each owes a mail.
        for (auto* pass : {&save.QuestData.seasonPass_26_10.p, &save.QuestData.eventPass_26_03.p}) {
            pass->score = 1720;
            pass->isB = true;
        }
        save.QuestData.board_26_10.s = 100;
        std::fill_n(save.QuestData.bingo_26_10.l_b.begin(), Quests::Bingo::kWidth, 1);
        save.CostData.AddShop(kEventPack, 1);
    });
    // The second player gets exactly the same progress and purchases. The two can then be compared
    // by what they are paid, without listing the rewards here.
    Change(after, [&](ServerData& save) {
        save.QuestData = before.save.QuestData;
        save.CostData = before.save.CostData;
    });
    // Brings a player back after the month has changed and returns his mails as text, one line of
    // title and items for each. Used for both players, so that the two texts can be compared as a
    // whole.
    const auto comeBack = [&](Player& player) {
        // Read before the login, which moves the save on to the new month. The purchase below must
        // name the old one.
        const int month = player.save.QuestData.month;
        Refresh(player);
        EXPECT_TRUE(Try(player, "loginmission")) << last.detail;
        EXPECT_EQ(player.save.CostData.GetShopBuyCount(kEventPack), 0);
        // A purchase made in the old month that reaches the service only now. It must still be
        // paid out by that month's tables. The player's id serves as purchaseId, so the two
        // players don't share one.
        EXPECT_TRUE(Try(player, "buyproduct",
                        fmt::format(R"({{"shopId":85002,"purchaseId":"{}","month":{}}})", player.id, month)));
        JsonValue mails;
        Json::Read(PostAs(player, "/user/getmails", "{}").body, mails);
        std::string gifts;
        for (const JsonValue& mail : mails["Result"].List())
            gifts += mail["Title"].ToText() + Json::Write(mail["Items"]) + "\n";
        return gifts;
    };
    // No month has more than 31 days, so this is a later month on whatever day the test runs.
    std::ofstream(folder / "service.json") << R"({"days":31})";
    const std::string owed = comeBack(before);
    EXPECT_EQ(std::ranges::count(owed, '\n'), 5) << owed; // two passes, a bingo line, stars, and the track paid late

    // The old service must be gone before the tables are replaced. A new one is then started on
    // the same folder, where it finds the saves of both players.
    service.reset();
    // Cuts each reward that a row has to "1/1" and leaves empty columns empty. For the event
    // pack's row alone the result is false.
    const auto cheapen = [](JsonValue& row) {
        for (const char* column : {"Reward", "BP_Reward", "DP_Reward"})
            if (!row[column].Text().empty())
                row.Set(column, "1/1");
        return row["ParserID"].ToInt() != static_cast<int>(kEventPack);
    };
    for (const Chart chart : {Chart::Chart_Pass, Chart::Chart_Bingo, Chart::Chart_Board, Chart::Chart_Shop})
        Publish(folder, chart, cheapen);
    service = std::make_unique<LocalService>(folder);
    // Had the old month been settled by the new tables, the mails would hold the cut rewards and
    // the texts would differ.
    EXPECT_EQ(comeBack(after), owed);
}

TEST_F(EventsTest, AMonthBeginsThoughNewerTablesLackWhatHeHad)
{
    // Static, so that the lambda below can use it without a capture even where std::ranges::fill
    // takes it by reference.
    static constexpr int kGone = 99991;
    Player player = NewPlayer();
    Change(player, [](ServerData& save) {
        save.CostData.AddShop(ShopID{kGone}, 1);
        save.CostData.l_period.push_back({ShopID{kGone}, DaysAgo(1), 1});
        // The daily shop has to be drawn up first: only then is there a slot 3 to overwrite, and a
        // later reset would replace the unknown product again.
        save.CostData.ResetDailyShop(Now(), false, 1);
        save.CostData.dailyShop.l_p[3].p_id = kGone;
        // Both lists of the bingo board now hold a number that the tables don't know, so reading
        // the board mustn't rely on finding a row for it.
        std::ranges::fill(save.QuestData.bingo_26_10.l_b, kGone);
        std::ranges::fill(save.QuestData.bingo_26_10.l_p, kGone);
        save.QuestData.board_26_10.idx = kGone;
    });
    // The piece stands on a cell without a row, and the roll must still succeed. A new player has
    // one die: asking for 2 is refused for want of dice in the first test.
    EXPECT_TRUE(Try(player, "rolldice", R"({"cnt":1})"));
    EXPECT_TRUE(Try(player, "resetdailyshop"));
    EXPECT_TRUE(Try(player, "firstbuypackage")) << "he has paid";
    // At the month's end the service has to settle purchases, board and bingo whose rows it can't
    // find. It must pass over them and not fail the login.
    std::ofstream(folder / "service.json") << R"({"days":31})";
    EXPECT_TRUE(Try(player, "loginmission"));
}

TEST_F(EventsTest, AMonthBeginsOnceWhateverTheClockDoes)
{
    Player player = NewPlayer();
    // Sets the service's clock and logs in. The ASSERT leaves only this lambda, so after a failure
    // the test itself runs on.
    const auto goTo = [&](int days) {
        std::ofstream(folder / "service.json") << R"({"days":)" << days << "}";
        ASSERT_TRUE(Try(player, "loginmission"));
    };
    const DateTime today = Now();
    // On the 30th of a month with 31 days, for example, one day ahead is still the same month and
    // two days ahead is the 1st, so next becomes 2.
    int next = 1; // days to the first of the next month
    while (today.AddDays(next).Month() == today.Month())
        ++next;
    // Stays bound to the field in the player's save, so it gives the present value after each
    // goTo.
    const bool& isBought = player.save.QuestData.seasonPass_26_10.p.isB;
    goTo(next);
    Change(player, [](ServerData& save) { save.QuestData.seasonPass_26_10.p.isB = true; });
    // From the new month the clock goes back to the last day of the old one, forward, back by more
    // than a year, and forward again. None of these steps may count as a new month, or the bought
    // pass would be lost.
    for (const int days : {next - 1, next, next - 400, next}) {
        Refresh(player);
        goTo(days);
        EXPECT_TRUE(isBought) << days;
    }
    // 31 days after the 1st lies in the following month, so this time the pass must really start
    // anew.
    goTo(next + 31);
    EXPECT_FALSE(isBought);
}

TEST_F(EventsTest, PassMissionsBringPassPointsAlone)
{
    Player player = NewPlayer();
    Change(player, [](ServerData& save) {
        // One finished mission for each pass. The single claim takes the season pass's and the
        // claim for all takes the event pass's, so both ways of paying are covered.
        save.QuestData.seasonPass_26_10.GetElement(QuestType{501}).c = 1;
        save.QuestData.eventPass_26_03.GetElement(QuestType{801}).c = 1;
    });
    const int64_t exp = player.save.HeroData.exp;
    for (const char* action : {"getquestelementreward", "getquestallreward"}) {
        // Compared as a string_view because == between two char pointers would compare addresses
        // and not the text.
        const bool isOne = std::string_view(action) == "getquestelementreward";
        ASSERT_TRUE(Try(player, action, isOne ? R"({"sort":5,"questType":501})" : R"({"sort":14})"));
        const auto rewards = Json::Parse<std::vector<Reward>>(last.result.Result);
        // Exactly one reward is allowed. Anything given besides the pass points would make the
        // list longer.
        ASSERT_TRUE(rewards && rewards->size() == 1) << last.result.Result;
        EXPECT_EQ(rewards->front().t, RewardType::PassPoint);
        EXPECT_EQ(rewards->front().c, 10);
    }
    EXPECT_EQ(player.save.QuestData.seasonPass_26_10.p.score, 10);
    EXPECT_EQ(player.save.QuestData.eventPass_26_03.p.score, 10);
    // Other rewards might also raise the hero's experience without being listed, so it is checked
    // on its own.
    EXPECT_EQ(player.save.HeroData.exp, exp);
}

TEST_F(EventsTest, PassesPayTheTracksThatWereBought)
{
    Player player = NewPlayer();
    // 120 points reach the first two steps, 201 and 202, but not 203.
    Change(player, [](ServerData& save) { save.QuestData.seasonPass_26_10.p.score = 120; });
    EXPECT_FALSE(Try(player, "getpassreward", R"({"sort":1,"kind":2,"passID":201})")); // not bought
    EXPECT_FALSE(Try(player, "getpassreward", R"({"sort":0,"kind":2,"passID":203})")); // not reached
    // The score in the request is far above the real one and must not matter: the steps paid are
    // those that the save's 120 points have reached.
    EXPECT_TRUE(Try(player, "getallpassreward", R"({"kind":2,"score":100000})"));
    EXPECT_EQ(player.save.QuestData.seasonPass_26_10.p.l_n, (std::vector{201, 202}));
    EXPECT_FALSE(Try(player, "getallpassreward", R"({"kind":2})"));

    // Dia is set to 0 so that the amount held afterwards is just what the box paid.
    Change(player, [](ServerData& save) {
        save.QuestData.seasonPass_26_10.p.isB = true;
        save.QuestData.seasonPass_26_10.p.score = 1600;
        save.CostData.SetReward({.t = RewardType::Dia, .c = 0});
    });
    EXPECT_TRUE(Try(player, "getseasonpassextrabox"));
    EXPECT_EQ(Held(player, RewardType::Dia), 100);
    EXPECT_FALSE(Try(player, "getseasonpassextrabox")); // its points were used up
}

TEST_F(EventsTest, BingoPaysItsLinesAndBeginsAnew)
{
    Player player = NewPlayer();
    // Exactly the price of ten tickets, 150 each. Nothing remains for the eleventh.
    Change(player, [](ServerData& save) { save.CostData.SetReward({.t = RewardType::Dia, .c = 1500}); });
    EXPECT_TRUE(Try(player, "buybingoticket", R"({"cnt":10})"));
    EXPECT_EQ(Held(player, RewardType::Dia), 0);
    EXPECT_FALSE(Try(player, "buybingoticket", R"({"cnt":1})"));
    Change(player, [](ServerData& save) { save.QuestData.bingo_26_10.ticket = 25; });
    ASSERT_TRUE(Try(player, "drawbingo", R"({"ticket":25})"));
    const Quests::Bingo& bingo = player.save.QuestData.bingo_26_10;
    // With 25 tickets the board gets completed on the way, whatever the order of the draws, so
    // several lines must be found.
    EXPECT_GE(bingo.CheckBingo().size(), 3u);
    EXPECT_GT(bingo.ticket, 0); // drawing stops when the board is complete
    // Etc in the answer is the index of a cell, and that cell must be marked in the save.
    EXPECT_NE(bingo.l_b[static_cast<size_t>(last.result.Etc)], 0);
    // Tickets are left, so this is refused because the board is complete. The reset below is
    // accepted for the same reason, and refused the second time because the new board isn't.
    EXPECT_FALSE(Try(player, "drawbingo", R"({"ticket":1})"));
    EXPECT_TRUE(Try(player, "resetbingo"));
    EXPECT_EQ(player.save.QuestData.bingo_26_10.r_cnt, 1);
    EXPECT_FALSE(Try(player, "resetbingo"));
}

TEST_F(EventsTest, DiceMoveThePieceAlongTheBoard)
{
    Player player = NewPlayer();
    Change(player, [](ServerData& save) { save.QuestData.board_26_10.d = 40; });
    ASSERT_TRUE(Try(player, "rolldice", R"({"cnt":40})"));
    JsonValue rolled;
    Json::Read(last.result.Result, rolled);
    EXPECT_EQ(rolled["dice"].Size(), 40u);
    const ChartTable& cells = ChartManager::GetChart(Chart::Chart_BoardCell);
    int at = Quests::Board::STRAT;
    // Follows the path cell by cell from the start. Each step must lead to the Next or the Jump of
    // the cell before it, so a skipped or invented cell shows at once. The last one must be where
    // the save has put the piece.
    for (const JsonValue& cell : rolled["path"].List()) {
        EXPECT_TRUE(cells.Row(at).Int("Next") == cell.ToInt() || cells.Row(at).Int("Jump") == cell.ToInt()) << at;
        at = cell.ToInt();
    }
    EXPECT_EQ(player.save.QuestData.board_26_10.idx, at);
    EXPECT_GT(rolled["rewards"].Size(), 0u);
}

TEST_F(EventsTest, WeeklyRankingCountsGoldOnceHoweverOftenItIsSpent)
{
    Player player = NewPlayer();
    // In the last minutes of a week no score is recorded, so the test would fail without anything
    // being wrong.
    if (!player.save.QuestData.weeklyRank.IsRecordingOpen(Now()))
        GTEST_SKIP() << "the last minutes of a week";
    Account(player, "change-to-federation", R"({"provider":"google","token":"me"})");
    // Gold and scrolls are set high enough for the level-ups and their repeats. With gold starting
    // at a known sum, what was spent can be worked out from what is held.
    Change(player, [](ServerData& save) {
        save.CostData.SetReward({.t = RewardType::Gold, .c = 1'000'000});
        save.ItemData.AddItemScroll(ItemSort::MainWeapon, 100);
        save.QuestData.weeklyRank.tc = RewardType::Gold; // whatever the week
    });
    const auto levelUp = [&] { ASSERT_TRUE(Try(player, "lvupsort", R"({"sort":1,"cnt":9})")); };
    levelUp();
    const int64_t spent = player.save.QuestData.weeklyRank.ts;
    EXPECT_EQ(spent, 1'000'000 - Held(player, RewardType::Gold));
    // Rolling back returns gold, which then pays for the same levels again. The score must equal
    // the gold that is really gone and not the sum of all four payments.
    for (int i = 0; i < 3; ++i) {
        ASSERT_TRUE(Try(player, "rollbacksort", R"({"sort":1})"));
        levelUp();
    }
    EXPECT_EQ(player.save.QuestData.weeklyRank.ts, 1'000'000 - Held(player, RewardType::Gold));
    // Read from the database itself: the ranking has to follow the save even if the action
    // submitweeklyrankscore is never sent.
    EXPECT_EQ(Database(folder / "service.db").First<int64_t>("SELECT score FROM weekly_rank"),
              std::tuple(player.save.QuestData.weeklyRank.ts))
        << "though his game never submitted it";

    // The levels are undone while the old week is still running, so the returned gold has already
    // counted there. Spending it again after ResetWeek must add nothing to the new week.
    ASSERT_TRUE(Try(player, "rollbacksort", R"({"sort":1})"));
    Change(player, [](ServerData& save) {
        save.QuestData.weeklyRank.ResetWeek(Now());
        save.QuestData.weeklyRank.tc = RewardType::Gold;
    });
    levelUp();
    EXPECT_EQ(player.save.QuestData.weeklyRank.ts, 0) << "last week's gold";
}

TEST_F(EventsTest, WeeklyRankingPutsFirstWhoSpentItFirst)
{
    Player players[] = {NewPlayer(), NewPlayer()};
    if (!players[0].save.QuestData.weeklyRank.IsRecordingOpen(Now()))
        GTEST_SKIP() << "the last minutes of a week";
    const auto submit = [this](Player& player) {
        EXPECT_TRUE(Try(player, "submitweeklyrankscore", R"({"extraData":"{}"})"));
    };
    for (Player& player : players) {
        // The token is built from the player's id, so that the two end up with different accounts.
        Account(player, "change-to-federation", R"({"provider":"google","token":")" + player.id + "\"}");
        Change(player, [](ServerData& save) { save.QuestData.weeklyRank.ts = 500; });
        submit(player);
    }
    // Sending the same score again must not renew its time. Otherwise the first player would fall
    // behind the second, who has equally 500.
    submit(players[0]); // his game was started anew
    ASSERT_TRUE(Try(players[1], "getweeklyrank"));
    EXPECT_EQ(Json::Parse<JsonValue>(last.result.Result)->Find("Ranks")->List()[0]["Id"].Text(), players[0].id);

    Database stored(folder / "service.db");
    for (int i = 0; i < 120; ++i) { // more than the list shows
        const std::string id = "rich" + std::to_string(i);
        stored.Do("INSERT INTO account (id, kind, identity, nickname, created) VALUES (?1, 2, ?1, ?1, ?1)", id);
        // The season is copied from a row that is already there, so the new rows surely belong to
        // the same week.
        stored.Do(
            "INSERT INTO weekly_rank (season, user, score, extra) SELECT season, ?, 501, '' FROM weekly_rank LIMIT 1",
            id);
    }
    ASSERT_TRUE(Try(players[1], "getweeklyrank"));
    // Copied and not referenced, because the parsed answer is a temporary that is gone after this
    // statement.
    const JsonValue own = Json::Parse<JsonValue>(last.result.Result)->Find("Ranks")->List().back();
    EXPECT_EQ(own["Id"].Text(), players[1].id);
    // 120 players with 501 stand ahead, then the first player with 500, which makes 121. The
    // asking player follows at 122 and is listed at the end though the list is too short to reach
    // him.
    EXPECT_EQ(own["Rank"].ToInt(), 122);
}

TEST_F(EventsTest, WeeklyRankingPaysThePlaceOfTheWeekBefore)
{
    Player player = NewPlayer();
    const auto spend = [](ServerData& save) { save.QuestData.weeklyRank.ts = 5000; };
    Change(player, spend);
    EXPECT_FALSE(Try(player, "submitweeklyrankscore", R"({"extraData":"{}"})")); // guests stay out
    ASSERT_EQ(Account(player, "change-to-federation", R"({"provider":"google","token":"me"})")["statusCode"].ToInt(),
              200);
    // Only this part needs an open week, so it is left out near the week's end and the rest of the
    // test still runs.
    if (player.save.QuestData.weeklyRank.IsRecordingOpen(Now())) {
        // The number that the game sends along in extraData must not become the score. The list
        // has to show the 5000 from the save.
        EXPECT_TRUE(Try(player, "submitweeklyrankscore", R"({"extraData":"{\"r\":999999}"})"));
        ASSERT_TRUE(Try(player, "getweeklyrank"));
        JsonValue board;
        Json::Read(last.result.Result, board);
        EXPECT_EQ(board["Ranks"][0]["Score"].ToInt(), 5000);

        Change(player, [](ServerData& save) {
            save.QuestData.weeklyRank.tc = RewardType::Gold;
            save.CostData.SetReward({.t = RewardType::Gold, .c = 1'000'000});
            save.ItemData.AddItemScroll(ItemSort::MainWeapon, 100);
        });
        ASSERT_TRUE(Try(player, "lvupsort", R"({"sort":1,"cnt":9})"));
        EXPECT_GT(player.save.QuestData.weeklyRank.ts, 5000);
        const auto [shown] = *Database(folder / "service.db").First<int64_t>("SELECT score FROM weekly_rank");
        EXPECT_EQ(shown, player.save.QuestData.weeklyRank.ts) << "though his game didn't submit it";
    }
    // The running week isn't finished, and there is no earlier one yet, so nothing can be claimed.
    EXPECT_FALSE(Try(player, "claimweeklyrankreward"));

    // A season is named by the date of the Sunday night that ends its week, so going back by 7
    // days each time gives the names of the earlier ones.
    const auto seasonBefore = [](int weeks) {
        return MainUiHelper::GetSundayNight(Now().AddDays(-7 * weeks)).ToText("yyyy-MM-dd");
    };
    // He is alone in each of these seasons, so a score of 1 is enough for first place.
    for (const int weeks : {1, 2, 6}) // the last one is long over
        Database(folder / "service.db")
            .Do("INSERT INTO weekly_rank (season, user, score, extra) VALUES (?, ?, 1, '')", seasonBefore(weeks),
                player.id);
    ASSERT_TRUE(Try(player, "getweeklyrankrewardpreview"));
    JsonValue preview;
    Json::Read(last.result.Result, preview);
    EXPECT_EQ(preview["rank"].ToInt(), 1);
    // Of the unpaid weeks the older one is offered first, but not the one from six weeks ago,
    // whose time for claiming has passed.
    EXPECT_EQ(preview["seasonId"].Text(), seasonBefore(2)) << "he was away";
    // The tail of a request without its opening brace, so that it can be sent with a seasonId in
    // front or with the brace alone.
    const std::string rewards = R"("rewards":[{"t":40,"id":301,"c":1},{"t":2,"id":0,"c":99999}]})";
    const std::string chosen = R"({"seasonId":")" + seasonBefore(1) + "\"," + rewards; // the week that he was shown
    if (!Try(player, "claimweeklyrankreward", chosen))
        ADD_FAILURE() << last.error << last.detail << last.result.Result << Json::Write(preview);
    EXPECT_EQ(Held(player, RewardType::WeeklyRankCoin), 15);
    // The week that was named is paid now, so naming it again fails. Without a name the claim goes
    // to the other open week, and after that none is left.
    EXPECT_FALSE(Try(player, "claimweeklyrankreward", chosen));
    EXPECT_TRUE(Try(player, "claimweeklyrankreward", "{" + rewards));
    EXPECT_FALSE(Try(player, "claimweeklyrankreward", "{" + rewards));
    EXPECT_TRUE(Try(player, "weeklyrankshopbuy", R"({"id":1})"));
    // Two first places at 15 coins make 30, and the purchase took 1.
    EXPECT_EQ(Held(player, RewardType::WeeklyRankCoin), 29);
}

TEST_F(EventsTest, StagesArePaidForRoomsOnceAndForSweeps)
{
    Player player = NewPlayer();
    // Writes a cleared run of stage 21 into the save, since both the stage's reward and its sweep
    // are refused to someone who hasn't cleared it.
    Change(player, [](ServerData& save) {
        GameResult result;
        result.mapID = 21;
        result.clear = true;
        result.wave = 20;
        save.MapData.l_maps.emplace_back().id = 21;
        save.MapData.l_maps.back().Play(result);
    });
    EXPECT_TRUE(Try(player, "getnormalmapreward", R"({"mapId":21})"));
    EXPECT_FALSE(Try(player, "getnormalmapreward", R"({"mapId":21})"));
    // Taken after the stage's own reward, so that a rise in gold below can only come from the
    // sweep.
    const int64_t gold = Held(player, RewardType::Gold);
    EXPECT_TRUE(Try(player, "sotang", R"({"parserID":21})"));
    EXPECT_GT(Held(player, RewardType::Gold), gold);
    // The sweep used up the last Sotang, which is why the next one is refused.
    EXPECT_EQ(Held(player, RewardType::Sotang), 0);
    EXPECT_FALSE(Try(player, "sotang", R"({"parserID":21})"));
}

TEST_F(EventsTest, ArenaWinsNeedABattle)
{
    Player player = NewPlayer();
    const std::string lineUp = R"({"data":{"l_units":[{"t":201,"l":1},{"t":101,"l":1}]},"type":0,"idx":0})";
    EXPECT_FALSE(Try(player, "updatearenascore", R"({"diff":-1})")) << "it isn't open to him";
    EXPECT_FALSE(Try(player, "savearenadata", lineUp));
    Unlock(player, 2000);
    // A battle begins with a point taken off, and the win brings the change for it later. At a
    // score of 0 nothing can be taken, so the win below ends at 2 and not at 1.
    EXPECT_TRUE(Try(player, "updatearenascore", R"({"diff":-1})"));
    EXPECT_FALSE(Try(player, "updatearenascore", R"({"diff":2})")) << "in no time";
    EndArenaBattle();
    EXPECT_TRUE(Try(player, "updatearenascore", R"({"diff":2})"));
    // The battle has been settled. Another win needs another beginning first.
    EXPECT_FALSE(Try(player, "updatearenascore", R"({"diff":2})"));
    EXPECT_EQ(player.save.MapData.arena.score, 2);
    EXPECT_TRUE(Try(player, "savearenadata", lineUp));
    EXPECT_EQ(player.save.MapData.arena.l_def.size(), 1u);
    // Eight days back lies in an earlier week whatever today is. Without the new week the old 2
    // would become 1 here and not 0.
    Change(player, [](ServerData& save) { save.CostData.GetTimer(TimerType::Arena_Score)->l = DaysAgo(8); });
    EXPECT_TRUE(Try(player, "updatearenascore", R"({"diff":-1})"));
    EXPECT_EQ(player.save.MapData.arena.score, 0); // a new week
}

TEST_F(EventsTest, CheatsNeedADevelopersOwnService)
{
    Player player = NewPlayer();
    const std::string gift = R"({"rewards":[{"t":2,"c":1000}]})";
    EXPECT_FALSE(Try(player, "cheatgrantrewards", gift));
    // The flag is set only while the new service is built and taken back straight after. The
    // cheats below still work, so what counts is its value at the start of the service. The player
    // goes on with the same folder and database.
    service.reset();
    Application::isTest = true;
    service = std::make_unique<LocalService>(folder);
    Application::isTest = false;
    EXPECT_TRUE(Try(player, "cheatgrantrewards", gift));
    EXPECT_EQ(Held(player, RewardType::Dia), 1000);
    const std::string weeklyMail = R"({"weeklyRankMail":true})";
    EXPECT_FALSE(Try(player, "cheatgrantrewards", weeklyMail)); // without a place
    // The running week's season, named by its coming Sunday, as the cheat asks for this week's
    // mail and needs a place in it.
    const DateTime sunday = MainUiHelper::GetSundayNight(Now());
    Database(folder / "service.db")
        .Do("INSERT INTO weekly_rank (season, user, score, extra) VALUES (?, ?, 1, '')", sunday.ToText("yyyy-MM-dd"),
            player.id);
    EXPECT_TRUE(Try(player, "cheatgrantrewards", weeklyMail));
    const auto mails = Database(folder / "service.db").First<int>("SELECT count(*) FROM own_mail");
    // One mail and not two: the attempt without a place must have left none behind.
    EXPECT_EQ(std::get<0>(*mails), 1);
    EXPECT_TRUE(Try(player, "cheatpiggyfill"));
    EXPECT_TRUE(Try(player, "cheatpiggyskip12h"));
    EXPECT_TRUE(Try(player, "cheatclearmap", R"({"id":21})"));
    EXPECT_TRUE(Try(player, "cheatclearguidemission"));
    // Claimed to show that the cheat before it had a real effect in the save and wasn't just
    // accepted.
    EXPECT_TRUE(Try(player, "getquestelementreward", R"({"sort":10,"questType":1700})"));
}

} // namespace
