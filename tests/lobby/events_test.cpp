// The events of the month, played with a finger against the real service.
#include "core/badges/ui_ticker.h"
#include "core/local/local_saving.h"
#include "core/platform/server_clock.h"
#include "core/readable.h"
#include "lobby/frame/lobby.h"
#include "lobby/lobby_player.h"
#include "lobby/weak_line.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/quests/acts.h"
#include "rules/save/server_data.h"

#include <fstream>

namespace {

using enum PopUpState;

class Events : public LobbyPlayer
{
protected:
    // Enters the lobby with 10000 diamonds added, the sum from which the tests below count. The
    // edit runs last, so it can still replace what is set here.
    void Begin(const std::function<void(ServerData&)>& edit = [](ServerData&) {})
    {
        EnterLobby([&](ServerData& save) {
            save.UnitData.v2 = true;
            save.CostData.AddReward({.t = RewardType::Dia, .c = 10000});
            edit(save);
        });
    }
    // Through the menu of the game page.
    static void OpenEvent(std::string_view entry, PopUpState popup)
    {
        Tap(*World::SceneRoot().FindBelow("oEvent"));
        Tap(*World::SceneRoot().FindBelow("oUiEventTap")->FindBelow(entry));
        // An ASSERT leaves only this helper: when the window doesn't open, the calling test still
        // goes on.
        ASSERT_TRUE(IsOpen(popup));
    }
    // Tabs are counted from 0, in the order of the children of "tabs".
    static void TapTab(PopUpState popup, int tab) { Tap(*In(popup, "tabs").Children()[static_cast<size_t>(tab)]); }
    static std::string TextOf(PopUpState popup, std::string_view name) { return In(popup, name).Get<Label>()->text; }
    // A reference to the live data, not a copy: tests read progress through it and may also write
    // to it.
    static Quests::Bingo& Bingo() { return QuestData::info().bingo_26_10; }
    static Quests::Board& Board() { return QuestData::info().board_26_10; }
    static int64_t Held(RewardType type) { return CostData::info().GetReward(type); }
};

TEST_F(Events, ABingoBoardIsFilledAndExchangedForTheNext)
{
    Begin([](ServerData& save) { save.QuestData.bingo_26_10.ticket = 100; });
    OpenEvent("bingo", Popup_Bingo);
    Tap(Popup_Bingo, "draw");
    EXPECT_EQ(TextOf(Popup_Common, "text"), Lan::Get("Str_EventTip")); // explained once, before the first draw
    Agree();
    WaitFor([] { return Bingo().ticket == 99; });
    // A zero is a cell not yet drawn. The board has 25, so one ticket leaves 24.
    EXPECT_EQ(std::ranges::count(Bingo().l_b, 0), 24);
    // 120 steps are about two seconds at 60 a second. The check stands inside the loop, so a popup
    // that opens and closes again is caught too.
    for (int i = 0; i < 120; ++i) { // the cell turns over, and no popup opens
        Loop::Step();
        ASSERT_FALSE(IsOpen(Popup_AcquiredItem));
    }

    Tap(Popup_Bingo, "all"); // draws only until the board is complete
    CloseReward();
    EXPECT_GE(Bingo().CheckBingo().size(), 3u); // one cell may complete several lines
    // At most 24 cells were open and 99 tickets were left, so at one ticket a cell at least 75
    // remain. A count of 70 or less would mean that drawing went on after the board was complete.
    EXPECT_GT(Bingo().ticket, 70);
    EXPECT_FALSE(IsShown(Popup_Bingo, "draw"));
    Tap(Popup_Bingo, "next");
    CloseReward();
    EXPECT_EQ(std::ranges::count(Bingo().l_b, 0), 25);
    EXPECT_EQ(TextOf(Popup_Bingo, "value"), "1/10");
    EXPECT_TRUE(IsShown(Popup_Bingo, "draw"));
}

TEST_F(Events, GiftsOfADrawAreShownThoughThePlayerCloses)
{
    Begin([](ServerData& save) { save.QuestData.bingo_26_10.ticket = 5; });
    OpenEvent("bingo", Popup_Bingo);
    Tap(Popup_Bingo, "all");
    WaitFor([] { return Bingo().ticket == 0; });
    WaitForAnswer();
    // The board goes away before its gifts are dismissed. CloseReward must still find them, and
    // closing them must not bring the board back.
    PopUpManager::HidePopup(Popup_Bingo);
    CloseReward();
    EXPECT_FALSE(IsOpen(Popup_Bingo));
}

TEST_F(Events, TheBackKeyClosesTheirMenu)
{
    Begin();
    Tap(*World::SceneRoot().FindBelow("oEvent"));
    const Object& menu = *World::SceneRoot().FindBelow("oUiEventTap");
    ASSERT_TRUE(menu.ActiveSelf());
    Player::Do({.kind = InputEvent::Kind::KeyDown, .key = Key::Escape});
    EXPECT_FALSE(menu.ActiveSelf());
    // The menu has to use up the key: if it were passed on, the same press could open a popup over
    // the lobby.
    EXPECT_FALSE(PopUpManager::IsAnyPopupShowing());
}

TEST_F(Events, TheirButtonTellsOfNothingThatItsMenuDoesNotShowYet)
{
    // Quest 401 has progress from the start, so in the first round only the hidden menu entry can
    // keep the badge dark.
    Begin([](ServerData& save) { save.QuestData.n_h_26_10.GetElement(QuestType{401}).c = 100'000; });
    // 11 and 12 lie on either side of the point where the entry appears. Badge and entry must
    // change together.
    for (const auto& [battles, isOpen] : {std::pair(11, false), {12, true}}) {
        QuestData::info().p = battles;
        // Raised by hand, so the badges are worked out again for the new value without waiting for
        // the lobby to do it.
        Lobby::CheckTickers.Raise(ServerClock::Now());
        EXPECT_EQ(UiTicker::GetTicker(TickerType::NewHeroGrowthMission), isOpen);
        Tap(*World::SceneRoot().FindBelow("oEvent"));
        EXPECT_EQ(World::SceneRoot().FindBelow("oUiEventTap")->FindBelow("newHero")->ActiveSelf(), isOpen);
        // Closes the menu, so that the tap of the next round opens it again.
        Player::Strike(Key::Escape);
    }
}

TEST_F(Events, TicketsAreSoldSomeADay)
{
    Begin([](ServerData& save) { save.QuestData.bingo_26_10.ticket = 0; });
    OpenEvent("bingo", Popup_Bingo);
    Tap(Popup_Bingo, "draw"); // without a ticket the button sells some
    ASSERT_TRUE(IsOpen(Popup_RewardBuy));
    Tap(Popup_RewardBuy, "btBuy");
    // The buy button has only brought up a question. Nothing is paid before Agree.
    EXPECT_EQ(Held(RewardType::Dia), 10000);
    Agree(); // so many diamonds aren't spent by one tap
    CloseReward();
    EXPECT_EQ(Bingo().ticket, Quests::Bingo::MAX_TICKET);
    // One purchase fills the tickets from 0 to MAX_TICKET and costs ten times TICKET_COST. It also
    // uses up the day's allowance, so the next tap gets a toast with 0 left instead of the shop
    // window.
    EXPECT_EQ(Held(RewardType::Dia), 10000 - 10 * Quests::Bingo::TICKET_COST);
    Tap(Popup_Bingo, "tickets");
    EXPECT_FALSE(IsOpen(Popup_RewardBuy));
    EXPECT_EQ(Toast(), Format(Lan::Get("Str_TodayLeftCnt"), 0));
    // Puts yesterday into the live data, which plays the change of day without moving the clock.
    Bingo().mission.l = MainUiHelper::DateTimeToString(ServerClock::Now().AddDays(-1));
    Tap(Popup_Bingo, "tickets"); // midnight came while the board was open
    EXPECT_TRUE(IsOpen(Popup_RewardBuy));
}

TEST_F(Events, TheirWindowsFollowTheDays)
{
    Begin();
    OpenEvent("eventShop", Popup_EventShop);
    // The windows stay open on top of each other through the change below, since the test is about
    // refreshing open windows and not about opening them anew.
    Open(Popup_Bingo);
    Open(Popup_CostRanking);
    EXPECT_EQ(Toast(), Lan::Get("Str_WeeklyRank_Info_4")) << "a guest has no place there";
    Open(Popup_Post);
    WaitFor([] { return IsShown(Popup_Post, "oEmpty"); });
    Object& last = *In(Popup_EventShop, "card").Parent()->Children().back(); // where packages go that are sold out
    Change([](ServerData& save) {
        save.QuestData.bingo_26_10.ticket = 12;
        save.QuestData.weeklyRank.tc = RewardType::Sotang;
        save.CostData.AddShop(ShopID{96001}, 3);
        save.PostData.AddPrivatePost({.postType = PostType::InApp, .shopID = ShopID::PiggyBank_1, .inDate = "InApp_1"});
    });
    // The new ticket count is not shown yet: an open window keeps its old text until DayBegan is
    // raised. Without this check the test couldn't tell which of the two refreshed it.
    EXPECT_EQ(TextOf(Popup_Bingo, "count"), "1");
    Lobby::DayBegan.Raise();
    EXPECT_EQ(TextOf(Popup_Bingo, "count"), "12");
    EXPECT_TRUE(last.FindBelow("oComplete")->ActiveSelf());
    // The ranking and the post are waited for, not checked at once, because their contents may
    // arrive some frames after the event.
    WaitFor([] { return TextOf(Popup_CostRanking, "tTargetCurrency") == Reward{.t = RewardType::Sotang}.GetName(); });
    WaitFor([] { return !IsShown(Popup_Post, "oEmpty"); });
}

TEST_F(Events, FlowersAreExchangedWhileTheyLast)
{
    Begin([](ServerData& save) { save.QuestData.bingo_26_10.seed = 60; });
    OpenEvent("eventShop", Popup_EventShop);
    Tap(Popup_EventShop, "flowers");
    const auto good = [](size_t place) -> Object& { return *In(Popup_BingoShopExchange, "grid").Children()[place]; };
    constexpr size_t kUnit = 6; // for 60, sold once
    Tap(*good(kUnit).FindBelow("oExchange"));
    CloseReward();
    EXPECT_EQ(Bingo().seed, 0);
    EXPECT_TRUE(good(kUnit).FindBelow("oComplete")->ActiveSelf());
    // Nothing is left to pay with after the first exchange, 60 - 60 = 0. A tap on another good
    // must then be stopped quietly and not end in the network popup.
    Tap(*good(0).FindBelow("oExchange"));
    EXPECT_FALSE(IsOpen(Popup_Network));
}

TEST_F(Events, TheirMissionsEndWithTheDay)
{
    // Static because the lambda given to SetSource captures nothing and can reach only variables
    // that outlive the call.
    static DateTime evening;
    Begin();
    // Taken after Begin, from the server's clock. From 21:00 three hours remain until midnight,
    // hence "03:00:00" below, and a stopped clock keeps that text from ticking on.
    evening = ServerClock::Now().Date().AddHours(21);
    ServerClock::SetSource([] { return evening; });
    Open(Popup_Board);
    TapTab(Popup_Board, 0);
    EXPECT_EQ(TextOf(Popup_Board, "tTime"), "03:00:00");
    // The source is shared by the whole process. Left in place, the stopped evening would outlast
    // this test.
    ServerClock::SetSource(ServerManager::GetServerTime);
}

TEST_F(Events, AMissionForAnAdAndTheOthersPayOnce)
{
    Begin([](ServerData& save) {
        // With NoAds owned, the ad button leads straight to the reward, so the test needs no ad to
        // be played.
        save.CostData.AddShop(ShopID::NoAds, 1);
        save.QuestData.board_26_10.mission.GetElement(QuestType{634}).c = 3;
    });
    const int dice = Board().d;
    OpenEvent("board", Popup_Board);
    EXPECT_TRUE(UiTicker::GetTicker(TickerType::BoardMission));
    TapTab(Popup_Board, 0);
    Tap(*In(Popup_Board, "uiElement_AD").FindBelow("uiShopAd"));
    CloseReward();
    // The ad mission pays exactly one. What "get all" pays is then measured on top of it, and
    // afterwards both the button and the badge must be gone, as nothing is left to claim.
    EXPECT_EQ(Board().d, dice + 1);
    Tap(Popup_Board, "oBtnGetAll");
    CloseReward();
    EXPECT_GT(Board().d, dice + 1);
    EXPECT_FALSE(IsShown(Popup_Board, "oBtnGetAll"));
    EXPECT_FALSE(UiTicker::GetTicker(TickerType::BoardMission));
}

TEST_F(Events, DiceLeadThePieceToItsGift)
{
    Begin([](ServerData& save) {
        save.QuestData.board_26_10.d = 2;
        save.QuestData.board_26_10.s = 20;
    });
    OpenEvent("board", Popup_Board);
    const Object& piece = In(Popup_Board, "_boardPlayer");
    // The children of "cells" stand in the order of the board's index, so the index of the data
    // can be compared with the place of the piece on the screen.
    const auto cellOf = [](int idx) {
        return In(Popup_Board, "cells").Children()[static_cast<size_t>(idx)]->Position();
    };
    // Positions are compared with a tolerance of less than 1 unit, as the piece is placed in
    // floating point.
    EXPECT_LT((piece.Position() - cellOf(Quests::Board::STRAT)).Length(), 1);
    Tap(Popup_Board, "one");
    WaitFor([] { return IsOpen(Popup_DiceResult); });
    Player::Click({540, 200}); // the tap shows the number at once
    CloseReward();
    EXPECT_NE(Board().idx, Quests::Board::STRAT);
    EXPECT_LT((piece.Position() - cellOf(Board().idx)).Length(), 1);

    // Read only after the gift of the cell is closed. Gold won by the die would otherwise be mixed
    // into the 10000 expected for the stars.
    const int64_t gold = Held(RewardType::Gold);
    const Object& claim = *In(Popup_Board, "gifts").FindBelow("oBtnGet"); // 20 stars
    const auto left = [](const Object& part) { return part.Get<RectTransform>()->WorldBounds().min.x; };
    // The claim button must begin to the right of the list's left edge. Further left, the list
    // would hide a part of it.
    EXPECT_GT(left(claim), left(*In(Popup_Board, "stars").FindBelow("list"))) << "cut off";
    Tap(claim);
    CloseReward();
    EXPECT_EQ(Held(RewardType::Gold), gold + 10000);
    EXPECT_TRUE(Board().IsAlreadyGet(0));
}

TEST_F(Events, WhoLeavesTheBoardWithHisLastDieIsSoldNone)
{
    Begin([](ServerData& save) { save.QuestData.board_26_10.idx = 0; }); // only gifts lie ahead, and no dice
    OpenEvent("board", Popup_Board);
    Tap(Popup_Board, "one");
    WaitFor([] { return IsOpen(Popup_DiceResult); });
    // Everything is closed while the die's number is still shown, before its gift. The gift must
    // come all the same, but no offer of more dice after it.
    PopUpManager::HideAll();
    CloseReward();
    EXPECT_FALSE(IsOpen(Popup_RewardBuy));
}

TEST_F(Events, WhoClosesTheGiftOfHisLastDieBuysNoneUnread)
{
    // Runs the loop for a span of game time at 60 steps a second: 0.8 gives 48 steps, 0.5 gives
    // 30.
    const auto pass = [](float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * 60); ++i)
            Loop::Step();
    };
    Begin([](ServerData& save) {
        save.QuestData.board_26_10.idx = 0; // only gifts lie ahead, and no dice
        save.QuestData.board_26_10.d = 1;
        // A larger sum would bring up a question first, and a stray click would then cost nothing
        // and prove nothing.
        save.CostData.SetReward({.t = RewardType::Dia, .c = 900}); // few enough to be spent without a question
    });
    OpenEvent("board", Popup_Board);
    // The shop is opened once only to learn where its buy button lies. The later clicks go to that
    // spot whatever is on top, like those of a player who taps on without looking.
    Tap(Popup_Board, "dice");
    const Vec2 price = In(Popup_RewardBuy, "btBuy").Get<RectTransform>()->WorldBounds().Center();
    PopUpManager::HidePopup(Popup_RewardBuy);
    Tap(Popup_Board, "one");
    WaitFor([] { return IsOpen(Popup_AcquiredItem); });
    const int64_t diamonds = Held(RewardType::Dia);
    // Each gift window may need several clicks, so they are repeated every 48 steps until none is
    // open.
    while (IsOpen(Popup_AcquiredItem)) {
        pass(0.8f);
        Player::Click(price);
    }
    pass(0.8f);
    ASSERT_TRUE(IsOpen(Popup_RewardBuy)) << "it opens by itself";
    // The window has been open for less than 48 steps, and a click this early must not buy. The
    // same click 30 steps later must, which shows that the button was only held back for a while.
    Player::Click(price);
    WaitForAnswer();
    EXPECT_EQ(Held(RewardType::Dia), diamonds);
    pass(0.5f);
    Player::Click(price);
    WaitForAnswer();
    EXPECT_LT(Held(RewardType::Dia), diamonds) << "he has read it";
}

TEST_F(Events, AllThatIsLeftIsUsedAfterALostAnswer)
{
    WeakLine line(*service);
    // Both events begin with five, so that the counts at the end can be compared with one number.
    Begin([](ServerData& save) { save.QuestData.bingo_26_10.ticket = save.QuestData.board_26_10.d = 5; });
    for (const auto& [event, one] : {std::pair(Popup_Bingo, "draw"), {Popup_Board, "one"}}) {
        Open(event);
        // The answer to a single draw or roll is lost, then the line is mended and "all" is
        // pressed. The player's view of what is left may be behind the service's at that moment.
        line.isBroken = true;
        Tap(event, one);
        WaitForAnswer();
        line.isBroken = false;
        Tap(event, "all");
        CloseReward();
        PopUpManager::HideAll();
        CloseReward(); // of the first one
    }
    // Five for each event: the try with the lost answer and those of "all" together use up
    // everything, and none is counted twice.
    for (const MissionType mission : {Act::DrawBingo, Act::RollDice})
        EXPECT_EQ(QuestData::info().GetMissionCount(mission), 5);
}

TEST_F(Events, TheNextGiftForStarsIsInSightAtOnce)
{
    // Gifts 0 to 7 are marked as taken in the save, so the ninth, at index 8, is the next to
    // claim.
    constexpr int kGift = 8;
    Begin([](ServerData& save) {
        save.QuestData.board_26_10.s = 540;
        for (int earlier = 0; earlier < kGift; ++earlier)
            save.QuestData.board_26_10.GetReward(earlier);
    });
    OpenEvent("board", Popup_Board);
    Object& gift = *In(Popup_Board, "gifts").Children()[kGift];
    // Tapped without scrolling first, so the list must already have moved to this gift when the
    // window opened.
    Tap(*gift.FindBelow("oBtnGet"));
    CloseReward();
    EXPECT_TRUE(Board().IsAlreadyGet(kGift));
}

TEST_F(Events, GiftsForRobotsAndApplesPutOutTheirBadges)
{
    Begin([](ServerData& save) {
        const std::pair<MissionType, int> slain[] = {{Act::KillBossWithRobots, 60}};
        save.QuestData.AchieveMission(slain, ServerClock::Now());
        save.CostData.AddReward({.t = RewardType::Apple, .c = 100});
    });
    EXPECT_TRUE(UiTicker::GetTicker(TickerType::EventShop2));
    OpenEvent("eventShop2", Popup_EventShop2);
    Tap(*In(Popup_EventShop2, "gifts").FindBelow("oBtnGet"));
    CloseReward();
    // 10000 from Begin and 777 from this gift. The next one adds 5000, which makes 15777.
    EXPECT_EQ(Held(RewardType::Dia), 10777);
    EXPECT_FALSE(UiTicker::GetTicker(TickerType::EventShop2));
    // The second button belongs to the lobby itself, so the windows over it have to go first.
    PopUpManager::HideAll();

    Tap(*World::SceneRoot().FindBelow("oBtnEventApology"));
    Tap(*In(Popup_EventApology, "gifts").FindBelow("oBtnGet"));
    CloseReward();
    EXPECT_EQ(Held(RewardType::Dia), 15777);
    EXPECT_TRUE(UiTicker::GetTicker(TickerType::EventApology)); // the second gift waits
    Tap(*In(Popup_EventApology, "gifts").Children()[1]->FindBelow("oBtnGet"));
    EXPECT_TRUE(IsOpen(Popup_SelectReward)); // he chooses the hero
}

TEST_F(Events, APackageSellsOutAndGoesToTheEnd)
{
    // The package can be bought three times. With two already bought, the one purchase below sells
    // it out.
    Begin([](ServerData& save) { save.CostData.AddShop(ShopID{96001}, 2); });
    OpenEvent("eventShop", Popup_EventShop);
    Object& first = In(Popup_EventShop, "card");
    Tap(*first.FindBelow("price"));
    CloseReward();
    EXPECT_EQ(CostData::info().GetShopBuyCount(ShopID{96001}), 3);
    // The cards stay where they are and are filled anew in the new order. The first one therefore
    // shows another package now, and the last one shows this one as complete.
    EXPECT_FALSE(first.FindBelow("oComplete")->ActiveSelf());
    EXPECT_TRUE(first.Parent()->Children().back()->FindBelow("oComplete")->ActiveSelf());
}

TEST_F(Events, AWeeksPlaceIsPaidOnAnyDayOfTheNext)
{
    // Signs in with an account instead of as a guest, because guests get no place in the ranking.
    // Nobody else has spent anything, so any sum leads to rank 1.
    const auto enter = [this](int64_t spent) {
        EnterLobby(
            [spent](ServerData& save) {
                save.UnitData.v2 = true;
                save.QuestData.weeklyRank.ts = spent;
            },
            "btGoogle");
    };
    enter(500);
    Open(Popup_CostRanking);
    WaitForAnswer();
    EXPECT_EQ(In(Popup_CostRanking, "uiRankElement_me").FindBelow("tRank")->Get<Label>()->text, "1");
    EXPECT_FALSE(IsShown(Popup_CostRanking, "oRankEmpty"));

    // With Sunday as 0, the remainder counts days since Monday. Monday gives 9 - 0 = 9 and Sunday
    // 9 - 6 = 3, and both lead to the Wednesday of the following week.
    const int toWednesday = 9 - (ServerClock::Now().DayOfWeek() + 6) % 7; // of next week
    // The stream is a temporary, so the file is written and closed at the end of this statement,
    // before the sign-in that follows.
    std::ofstream(folder / "service.json") << R"({"days":)" << toWednesday << "}";
    SignIn("btGoogle");
    SceneManager::ChangeScene_Sync(eSceneType::Lobby);
    // Nothing is tapped here: the notice about last week's place has to open by itself on entering
    // the lobby.
    WaitFor([] { return IsOpen(Popup_Common); });
    for (int i = 0; i < 20; ++i) // until it stands still
        Loop::Step();
    EXPECT_TRUE(TextOf(Popup_Common, "text").starts_with(Format(Lan::Get("Str_PreviousRankingRecord"), 1)));
    Agree();
    CloseReward();
    EXPECT_EQ(Held(RewardType::WeeklyRankCoin), 15);

    Open(Popup_CostRanking);
    WaitForAnswer();
    Tap(*In(Popup_CostRanking, "shop").FindBelow("btnBuy"));
    Agree();
    CloseReward();
    // The cheapest proof that the coins can be spent: one purchase takes the 15 paid for rank 1
    // down to 14.
    EXPECT_EQ(Held(RewardType::WeeklyRankCoin), 14);
}

TEST_F(Events, TheLastSecondOfAWeeksRankingIsNotAskedForEachFrame)
{
    static DateTime now;
    Begin([](ServerData&) {});
    // (23 * 60 + 50) * 60 is 85800 seconds, or 23:50:00, less half a second: 23:49:59.5. The clock
    // is then stopped there, so the remaining time stays below one second in every frame.
    now = Quests::WeeklyRank::GetWeekEndingSunday(ServerClock::Now()).AddSeconds((23 * 60 + 50) * 60 - 0.5);
    ServerClock::SetSource([] { return now; });
    Open(Popup_CostRanking);
    WaitForAnswer();
    // A mark that any refill of the window would overwrite. If it is still there after ten steps,
    // the ranking wasn't loaded again.
    In(Popup_CostRanking, "tCoinCount").Get<Label>()->text = "?";
    for (int i = 0; i < 10; ++i)
        Loop::Step();
    EXPECT_EQ(In(Popup_CostRanking, "tCoinCount").Get<Label>()->text, "?");
    ServerClock::SetSource(ServerManager::GetServerTime);
}

class EventsIn : public Events, public testing::WithParamInterface<SystemLanguage>
{
};

TEST_P(EventsIn, TextsHaveRoom)
{
    // A screen is opened only when GALLERY is set. Close at the end is called in both cases.
    if (std::getenv("GALLERY"))
        Screen::Open(1080, 1920, false);
    // Set before Begin, so that the lobby is built with this language from the start.
    LocalSaving::GetOption().lan = GetParam();
    Begin([](ServerData& save) {
        // Fills the save so that the windows show many kinds of text at once: counts of two and
        // three digits, missions with progress or already claimed, and a package that is sold out.
        Quests::Bingo& bingo = save.QuestData.bingo_26_10;
        bingo.ticket = 27;
        bingo.seed = 20;
        bingo.r_cnt = 4;
        for (int i = 0; i < 12; ++i)
            bingo.DrawBingo();
        bingo.mission.GetElement(QuestType{602}).c = 3;
        bingo.mission.GetElement(QuestType{603}).g = true;
        save.QuestData.board_26_10.d = 14;
        save.QuestData.board_26_10.s = 120;
        save.QuestData.board_26_10.idx = 20;
        save.CostData.AddReward({.t = RewardType::Apple, .c = 120});
        save.CostData.AddShop(ShopID{96001}, 3);
    });
    // Half a second of steps lets a window come to rest, since text measured while it still moves
    // could be judged wrongly.
    const auto check = [](const std::string& name) {
        for (int i = 0; i < 30; ++i)
            Loop::Step();
        ExpectReadable(name, GetParam());
    };
    Tap(*World::SceneRoot().FindBelow("oEvent"));
    // The menu is not a popup, so it is handed over as the part to look at.
    ExpectReadable("Events", GetParam(), World::SceneRoot().FindBelow("oUiEventTap"));
    for (const PopUpState popup : {Popup_Bingo, Popup_Board}) {
        Open(popup);
        // Tries up to three tabs and passes over those a window doesn't have. The tab's number is
        // added to the name, so a failure tells which one it was.
        for (const int tab : {0, 1, 2})
            if (tab < std::ssize(In(popup, "tabs").Children())) {
                TapTab(popup, tab);
                check(std::string(EnumName(popup)) + std::to_string(tab));
            }
        PopUpManager::HideAll();
    }
    for (const PopUpState popup :
         {Popup_EventShop, Popup_EventShop2, Popup_EventApology, Popup_CostRanking, Popup_BingoShopExchange}) {
        Open(popup);
        WaitForAnswer();
        check(std::string(EnumName(popup)));
        PopUpManager::HideAll();
    }
    // Shows an example result without a roll. The click then brings the number up at once, so the
    // text is checked in its final state.
    PopUpManager::ShowPopUp(Popup_DiceResult)->ShowExample();
    Player::Click({540, 200});
    check("Popup_DiceResult");
    Screen::Close();
}

// The language names each case. GoogleTest needs these names to be unique and made of letters,
// digits or underscores.
INSTANTIATE_TEST_SUITE_P(Languages, EventsIn,
                         testing::Values(SystemLanguage::Korean, SystemLanguage::English, SystemLanguage::Japanese),
                         [](const auto& language) { return std::string(SystemLanguageName(language.param)); });

} // namespace
