// Passes, claimed and bought with a finger against the real service.
#include "core/badges/ui_ticker.h"
#include "core/local/local_saving.h"
#include "core/platform/server_clock.h"
#include "core/readable.h"
#include "lobby/lobby_player.h"
#include "lobby/passes/ui_pass_element.h"
#include "rules/charts/chart_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/quests/quest_helper.h"

#include <fstream>

namespace {

using enum PopUpState;

constexpr int kFirst = 201, kWithChoice = 205; // levels of the season

// Fixture for the passes. It finds a level's row by id within an open popup and a reward's cell by
// the name of its track, so cases don't depend on the order of the rows. Season gives the client's
// own copy of the pass, for checks after the service has answered.
class Passes : public LobbyPlayer
{
protected:
    static UiPassElement& Level(PopUpState popup, int id)
    {
        for (UiPassElement* row : In(popup, "list").AllBelow<UiPassElement>())
            if (row->id == id)
                return *row;
        throw std::runtime_error("no such level");
    }
    // The track is the name of a child of "cells", such as "normal" or "battle". It has to exist,
    // as the result isn't checked.
    static Object& Cell(PopUpState popup, int id, std::string_view track)
    {
        return *Level(popup, id).object->Find("cells")->Find(track);
    }
    // Compares heights only, since the list scrolls vertically. A part that is cut off at the top
    // or bottom doesn't count as in view.
    static bool IsInView(PopUpState popup, const Object& part)
    {
        const Rect view = In(popup, "list").Get<RectTransform>()->WorldBounds();
        const Rect shown = part.Get<RectTransform>()->WorldBounds();
        return shown.min.y >= view.min.y && shown.max.y <= view.max.y;
    }
    static SeasonPass& Season() { return QuestData::info().seasonPass_26_10; }
};

TEST_F(Passes, OpenAtWhatCanBeClaimed)
{
    EnterLobby([](ServerData& save) {
        Quests::Pass& pass = save.QuestData.seasonPass_26_10.p;
        // 820 points reach level 216 and the first fifteen, 201 to 215, are already claimed. So a
        // single reward is left, far down the list, and the popup has to open there.
        pass.score = 820;
        for (int id = kFirst; id < kFirst + 15; ++id)
            pass.l_n.push_back(id);
    });
    Open(Popup_SeasonPass);
    Object& cell = Cell(Popup_SeasonPass, kFirst + 15, "normal");
    ASSERT_TRUE(IsInView(Popup_SeasonPass, cell));
    EXPECT_TRUE(UiTicker::GetTicker(TickerType::SeasonPass));
    Tap(*cell.Find("oBtnGet"));
    WaitForAnswer();
    EXPECT_TRUE(IsOpen(Popup_AcquiredItem));
    PopUpManager::HidePopup(Popup_AcquiredItem);
    EXPECT_TRUE(cell.Find("oComplete")->ActiveSelf());
    // That was the last one, so both the button for all rewards and the ticker have to go out.
    EXPECT_FALSE(IsShown(Popup_SeasonPass, "oBtnGetAll"));
    EXPECT_FALSE(UiTicker::GetTicker(TickerType::SeasonPass));
}

TEST_F(Passes, OfAMonthWithoutExtraBoxesShowNone)
{
    const ChartTable shipped = ChartManager::GetChart(Chart::Chart_Pass);
    // A copy of the shipped chart with the same columns but without row 299, the one that the
    // extra boxes depend on.
    ChartTable levels("Chart_Pass", shipped.Columns().Names());
    for (const ChartRow& row : shipped) {
        std::vector<ChartRow::Cell> cells;
        for (const std::string& column : shipped.Columns().Names())
            cells.emplace_back(std::string(row.Text(column)));
        if (row.id != 299)
            levels.Add(row.id, std::move(cells));
    }
    EnterLobby([](ServerData&) {});
    // The order matters: the second round puts the shipped chart back, so the cases that follow
    // don't play with the shortened one.
    for (const bool hasBoxes : {false, true}) {
        ChartManager::SetServerChart(hasBoxes ? shipped : levels);
        Open(Popup_SeasonPass);
        EXPECT_EQ(IsShown(Popup_SeasonPass, "trExtra"), hasBoxes);
        PopUpManager::ClosePopUp();
    }
}

TEST_F(Passes, AnAbandonedChoiceLeavesTheGift)
{
    EnterLobby([](ServerData& save) {
        Quests::Pass& pass = save.QuestData.seasonPass_26_10.p;
        // 250 points reach five levels, and the fifth, 205, lets the player choose its reward.
        // That is why claiming everything opens the choice first.
        pass.score = 250;
        pass.isD = true;
    });
    Open(Popup_SeasonPass);
    Tap(Popup_SeasonPass, "oBtnGetAll");
    ASSERT_TRUE(IsOpen(Popup_SelectReward));
    PopUpManager::ClosePopUp();
    // Closing the choice must not count as claiming: the button is still there and the level can
    // still be claimed.
    EXPECT_TRUE(IsShown(Popup_SeasonPass, "oBtnGetAll"));
    EXPECT_TRUE(Level(Popup_SeasonPass, kWithChoice).IsAbleToGet());

    Tap(Popup_SeasonPass, "oBtnGetAll");
    Tap(*PopUpManager::GetPopup(Popup_SelectReward)->object->GetBelow<UiRewardElement>()->object);
    Tap(Popup_SelectReward, "btOkay");
    WaitForAnswer();
    CloseReward();
    // All five levels are claimed on the two tracks the player has, and nothing on the one he
    // hasn't bought.
    EXPECT_EQ(Season().p.l_d.size(), 5U);
    EXPECT_EQ(Season().p.l_n.size(), 5U);
    EXPECT_TRUE(Season().p.l_b.empty());
    EXPECT_TRUE(HeroData::info().IsHero(HeroHelper::NEW_HERO)); // the extra reward of the first level
}

TEST_F(Passes, PointsAndTracksAreForSale)
{
    EnterLobby([](ServerData& save) {
        save.QuestData.seasonPass_26_10.p.score = 70;
        save.CostData.SetReward({.t = RewardType::Dia, .c = 200});
    });
    Open(Popup_SeasonPass);
    Tap(*Level(Popup_SeasonPass, kFirst).object->Find("oBtnUnLock"));
    Tap(Popup_SPassBuyScore, "price");
    WaitForAnswer();
    EXPECT_FALSE(IsOpen(Popup_SPassBuyScore));
    EXPECT_EQ(Season().p.score, 100);
    // From 70 to 100 points 30 are missing, at 4 diamonds each: 120 of the 200 are spent and 80
    // remain.
    EXPECT_EQ(CostData::info().GetReward(RewardType::Dia), 200 - 30 * 4);

    // The 80 diamonds that are left don't pay for the next level. The popup stays open, which the
    // next step uses.
    Tap(*Level(Popup_SeasonPass, kFirst + 1).object->Find("oBtnUnLock"));
    Tap(Popup_SPassBuyScore, "price");
    EXPECT_TRUE(IsMissing({.t = RewardType::Dia}));

    // The pass starts over while the popup still asks about level 202. There are diamonds enough
    // again, so only the changed situation can be the reason that nothing is sold.
    Change([](ServerData& save) {
        save.QuestData.seasonPass_26_10.p.score = 0; // a month begins
        save.CostData.SetReward({.t = RewardType::Dia, .c = 200});
    });
    Tap(Popup_SPassBuyScore, "price");
    WaitForAnswer();
    EXPECT_EQ(CostData::info().GetReward(RewardType::Dia), 200) << "he was asked about another level";
    EXPECT_FALSE(IsOpen(Popup_SPassBuyScore));
    // Back to the points that reach the first level; otherwise its reward on the battle track
    // couldn't be claimed after the purchase either.
    Change([](ServerData& save) { save.QuestData.seasonPass_26_10.p.score = 100; });

    EXPECT_FALSE(Cell(Popup_SeasonPass, kFirst, "battle").Find("oBtnGet")->ActiveSelf());
    Tap(Popup_SeasonPass, "oBtnBuyBattle");
    WaitFor([] { return Season().p.isB; });
    WaitForAnswer();
    EXPECT_TRUE(Cell(Popup_SeasonPass, kFirst, "battle").Find("oBtnGet")->ActiveSelf());
    EXPECT_FALSE(IsShown(Popup_SeasonPass, "oBtnBuyBattle"));
}

TEST_F(Passes, ExtraBoxesFollowTheLastLevel)
{
    // Enough points for the whole pass and one extra box, so the second tap on the chest finds
    // none and shows its contents instead.
    EnterLobby([](ServerData& save) { save.QuestData.seasonPass_26_10.p.score = 1600; });
    Open(Popup_SeasonPass);
    // 0 is the lower end of the list. A few frames let it settle before the tap.
    In(Popup_SeasonPass, "list").Get<ScrollView>()->SetVertical(0);
    for (int i = 0; i < 10; ++i)
        Loop::Step();
    Tap(Popup_SeasonPass, "trExtra");
    WaitForAnswer();
    EXPECT_TRUE(IsOpen(Popup_AcquiredItem));
    PopUpManager::HidePopup(Popup_AcquiredItem);
    EXPECT_EQ(Season().extraBox, 1);
    EXPECT_FALSE(IsShown(Popup_SeasonPass, "oExtraBoxTicker"));
    Tap(Popup_SeasonPass, "trExtra");
    EXPECT_TRUE(IsOpen(Popup_ItemPreview));
}

TEST_F(Passes, EachLegendHasOne)
{
    EnterLobby([](ServerData& save) {
        save.HeroData.l_h = {
            {UnitType::Hero_101, 2, 3, 0}, {UnitType::Hero_301, 1, 0, 0}, {UnitType::Hero_302, 1, 0, 4}};
    });
    Open(Popup_HeroPass);
    EXPECT_TRUE(IsShown(Popup_HeroPass, "oBtnGetAll")); // the hero who has something to claim comes first
    Tap(Popup_HeroPass, "oBtnGetAll");
    WaitForAnswer();
    CloseReward();
    EXPECT_EQ(QuestData::info().GetHeroPass(UnitType::Hero_302).l_n.size(), 2U);
    Open(Popup_HeroPass);
    // The reward of Hero_302 has been claimed, so the first place now belongs to Hero_301, and the
    // purchase must count for him alone.
    Tap(*In(Popup_HeroPass, "heroes").Find("content")->Child(0));
    Tap(Popup_HeroPass, "oBtnBuyDark");
    Agree();
    WaitFor([] { return QuestData::info().GetHeroPass(UnitType::Hero_301).isD; });
    EXPECT_FALSE(QuestData::info().GetHeroPass(UnitType::Hero_302).isD);
}

// An open lobby sees the month end: the pass begins anew, and what was left in it waits in the mail.
TEST_F(Passes, BeginAnewWithTheMonth)
{
    EnterLobby([](ServerData& save) { save.QuestData.seasonPass_26_10.p.score = 120; });
    Open(Popup_EventPass);
    EXPECT_FALSE(QuestHelper::IsPassEnd(ServerClock::Now()));
    // The end is less than 31 days away, so moving the clock by 31 days passes it in any month.
    EXPECT_LT((QuestHelper::GetEnd(QuestHelper::End::Pass) - ServerClock::Now()).Days(), 31);
    Open(Popup_SeasonPass);
    EXPECT_TRUE(IsShown(Popup_SeasonPass, "oBtnGetAll"));

    // Shifts the service's clock by a number of days and lets the client ask for the time again.
    // The file is closed at the end of its line, so the service finds it complete.
    const auto comeIn = [this](int days) {
        std::ofstream(folder / "service.json") << R"({"days":)" << days << "}";
        Wait([]() -> Task<bool> {
            co_await ServerManager::CalculateServerTime();
            co_return true;
        }());
    };
    comeIn(31);
    WaitFor([] { return Season().p.score == 0; });
    WaitFor([] { return UiTicker::GetTicker(TickerType::Post); });
    // The popup has been open all the while and must show the new, empty pass without being opened
    // again.
    EXPECT_FALSE(IsShown(Popup_SeasonPass, "oBtnGetAll"));
    EXPECT_FALSE(QuestHelper::IsPassEnd(ServerClock::Now()));

    Open(Popup_Post);
    WaitForAnswer();
    const int64_t gold = CostData::info().GetReward(RewardType::Gold);
    Tap(Popup_Post, "oBtnGet");
    WaitForAnswer();
    EXPECT_EQ(CostData::info().GetReward(RewardType::Gold), gold + 2000);
    comeIn(0); // later tests share the clock
}

class PassesIn : public Passes, public testing::WithParamInterface<SystemLanguage>
{
};

TEST_P(PassesIn, TextsHaveRoom)
{
    // With GALLERY set, the case draws on a screen of its own size; without it the texts are still
    // checked.
    if (std::getenv("GALLERY"))
        Screen::Open(1080, 1920, false);
    // Set before signing in, so that the lobby's texts are in this language from the start.
    LocalSaving::GetOption().lan = GetParam();
    EnterLobby([](ServerData& save) {
        Quests::Pass& season = save.QuestData.seasonPass_26_10.p;
        // A mixture of claimed, claimable and locked levels, so that the rows show their different
        // texts side by side.
        season.score = 320;
        season.isB = true;
        for (int id = kFirst; id < kFirst + 4; ++id)
            season.l_n.push_back(id);
        season.l_b = {kFirst, kFirst + 1};
        save.QuestData.eventPass_26_03.p.score = 1650;
        save.HeroData.l_h = {
            {UnitType::Hero_301, 1, 0, 0}, {UnitType::Hero_302, 1, 0, 16}, {UnitType::Hero_304, 1, 0, 4}};
    });
    for (const PopUpState popup : {Popup_SeasonPass, Popup_EventPass, Popup_HeroPass, Popup_SPassBuyScore}) {
        Open(popup);
        PopUpManager::GetPopup(popup)->ShowExample();
        for (int i = 0; i < 30; ++i)
            Loop::Step();
        ExpectReadable(std::string(EnumName(popup)), GetParam());
        if (popup == Popup_SeasonPass) {
            // The end of the season's list has parts that aren't visible at its start, so it is
            // checked separately under its own name.
            In(popup, "list").Get<ScrollView>()->SetVertical(0);
            for (int i = 0; i < 10; ++i)
                Loop::Step();
            ExpectReadable("Popup_SeasonPassEnd", GetParam());
        }
        PopUpManager::HideAll();
    }
    Screen::Close();
}

// Runs the case once per language and puts the language's name into the test's name, so a failure
// tells which text is too long.
INSTANTIATE_TEST_SUITE_P(Languages, PassesIn,
                         testing::Values(SystemLanguage::Korean, SystemLanguage::English, SystemLanguage::Japanese),
                         [](const auto& language) { return std::string(SystemLanguageName(language.param)); });

} // namespace
