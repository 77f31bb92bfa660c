/*
 * Plays battles through their popups the way a player does, then compares what the popups show
 * with what was stored, sent or added. A test calls Begin, deals with the opening offers by
 * TakeOffers or by its own taps, in many cases ends the battle with EndBattle, and then reads
 * UnsentResults, PendingRanks or the labels found with In. Time passes through Run, which often
 * comes before a tap because a popup ignores presses just after it opens. MapData::info(),
 * Orvane::Account and the board of RankUpload outlast a battle, so the tests that change them put
 * them back at their end.
 */
#include "battle/buffs/buff_helper.h"
#include "battle/fighters/battle_entity.h"
#include "battle/game/rank_upload.h"
#include "battle/hud/battle_scene.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/roster/popup_revive.h"
#include "battle/stats/stat_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/account/account.h"
#include "core/local/pending_ranks.h"
#include "core/platform/server_clock.h"
#include "core/popups/toast_manager.h"
#include "core/shop/ui_reward_element.h"
#include "engine/device/screen.h"
#include "engine/lists.h"
#include "engine/text/label.h"
#include "hud/popup_buff.h"
#include "modes/prizes.h"
#include "rules/charts/chart_manager.h"
#include "rules/maps/battle_pay.h"
#include "rules/maps/map_helper.h"
#include "rules/quests/acts.h"
#include "rules/save/map_data.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"
#include "session/api/leaderboards.h"

#include <ranges>

namespace {

class BattlePopups : public BattleScene
{
protected:
    // Waits long enough that the result popup takes the next tap, so callers need no pause of
    // their own. A test that must see the moments after the end for itself calls
    // GameManager::GameEnd directly.
    static void EndBattle(EndResult result)
    {
        GameManager::GameEnd(result);
        Run(1.1f); // an early press doesn't count
    }
    // Works the gold out from the oldest stored result and not from the popup, so it can confirm
    // or contradict what the popup shows. The portions are combined before the search because
    // FindEntry yields a single entry. If nothing is stored, an empty result stands in, and pay
    // without gold counts as 0.
    static int64_t StoredGold()
    {
        const std::vector<Reward> pay =
            Reward::Combine(BattlePay::GetPay(UnsentResults::Oldest().value_or(GameResult()), {}));
        const Reward* gold = FindEntry(pay, RewardType::Gold, &Reward::t);
        return gold ? gold->c : 0;
    }
    // The board's callback is a plain lambda that counts the call and passes the status on to this
    // coroutine. The parameter is copied into the coroutine's frame, so the answer doesn't depend
    // on the lambda's captures.
    static Task<int> Answer(int status) { co_return status; }
};

TEST_F(BattlePopups, TheNextBattleDoesNotEndWithTheLast)
{
    Begin();
    EndBattle(EndResult::DefeatByBossTimer);
    GameManager::SetOutData({}); // the boss and his timer are still there
    SceneManager::ChangeScene_Sync(eSceneType::InGame);
    // Reports the same end again in the new scene, as a timer left over from the last battle
    // would. Half a second then gives a wrong end the time to show itself.
    GameManager::GameEnd(EndResult::DefeatByBossTimer);
    Run(0.5f);
    EXPECT_EQ(GameManager::Indata().state, GameState::Battle);
    EXPECT_FALSE(IsOpen(PopUpState::Popup_GameResult));
}

TEST_F(BattlePopups, OneOfferIsTakenForEachChoice)
{
    Begin();
    ASSERT_TRUE(IsOpen(PopUpState::Popup_Buff));
    Heard taken(UEventType::BuffAdded);
    // Puts a second choice behind the open one, so that taking a row brings new offers instead of
    // closing the popup. It raises no BuffAdded by itself, or the count of 1 below would be wrong.
    BuffManager::AddBuff(1, "another", false);
    Run(1.1f);
    const size_t before = BuffManager::GetTaken().size();
    Object& row = In(PopUpState::Popup_Buff, "row2");
    // Has to be read before the tap, since the same row shows the next choice afterwards.
    const UnitType offered = row.Get<UiBuffElement>()->GetBuff().unitType;
    Tap(row);
    // A second finger on another row of the same choice: the count must stay at 1, and the last
    // event must still carry what row2 offered.
    Tap(In(PopUpState::Popup_Buff, "row3"));
    EXPECT_EQ(taken.count, 1);
    EXPECT_EQ(std::get<0>(taken.last).unitType, offered);
    Run(0.5f); // the next choice is there, and takes no press at first
    Tap(row);
    EXPECT_EQ(taken.count, 1);
    TakeOffers();
    EXPECT_FALSE(IsOpen(PopUpState::Popup_Buff));
    // Balances the books: one event for each buff that was added since the count was noted,
    // including those that TakeOffers took.
    EXPECT_EQ(BuffManager::GetTaken().size(), before + static_cast<size_t>(taken.count));
}

TEST_F(BattlePopups, AnOfferTellsWhetherItsCardMergesOrCombines)
{
    Begin();
    Object& row = In(PopUpState::Popup_Buff, "row1");
    // Fills the row by hand, so the test decides which card is offered, and returns the text of
    // the badge, or an empty string while the badge is hidden.
    const auto completes = [&row](UnitType card, bool isBox = false) {
        Buff_Select offer{BuffType::Unit_Add, card};
        offer.mystery = isBox;
        row.Get<UiBuffElement>()->SetUi(offer);
        return row.FindBelow("recommended")->ActiveSelf() ? row.FindBelow("tRecommend")->Get<Label>()->text : "";
    };
    const UnitType alike = UnitManager::e_units_equiped.front();
    // With one card of this kind in hand, the offered one would make the pair.
    UnitManager::AddMyUnitCard(alike);
    EXPECT_EQ(completes(alike), Lan::Get("Str_MergeAlike"));
    EXPECT_EQ(completes(alike, true), "") << "the box comes in place of the card";

    // Looks for a legend that is made from other units. Legends without materials are passed over,
    // because the test needs a first part to offer and the others to own.
    const auto strong = std::ranges::find_if(UnitManager::e_units, [](UnitType type) {
        return UnitHelper::GetUnitInGrade(type) == UnitGrade::Legend && !UnitHelper::GetMergeUnits(type).empty();
    });
    ASSERT_NE(strong, UnitManager::e_units.end());
    const std::vector<UnitType> parts = UnitHelper::GetMergeUnits(*strong);
    // Owns all the materials but the first, so that the first is the one card still missing when
    // it is offered.
    for (const UnitType part : parts | std::views::drop(1))
        UnitManager::AddMyUnitCard(part);
    EXPECT_EQ(completes(parts.front()), Lan::Get("Str_Merge"));
    // If both keys gave the same text, the checks above couldn't tell a merge from a combination.
    EXPECT_NE(Lan::Get("Str_Merge"), Lan::Get("Str_MergeAlike"));
}

TEST_F(BattlePopups, HiddenOffersAreNotTaken)
{
    Begin();
    // Waits out the early presses, so that a tap that takes nothing below is ignored because the
    // offers are hidden and for no other reason.
    Run(1.1f);
    Heard taken(UEventType::BuffAdded);
    Object& row = In(PopUpState::Popup_Buff, "row1");
    Object& reroll = *row.FindBelow("oReroll");
    // Each round hides the offers and taps where a button was. That tap may neither take the row
    // nor use up the reroll, whose button disappears once it has been used.
    for (const Object* unseen : {&row, &reroll}) {
        Tap(In(PopUpState::Popup_Buff, "eye"));
        Tap(*unseen); // brings them back
        EXPECT_EQ(taken.count, 0);
        EXPECT_TRUE(reroll.ActiveSelf());
    }
    Tap(row);
    EXPECT_EQ(taken.count, 1);
}

TEST_F(BattlePopups, WhoTapsAnOfferTooEarlyTakesItWithTheNextTap)
{
    Begin();
    Heard taken(UEventType::BuffAdded);
    const Object& row = In(PopUpState::Popup_Buff, "row1");
    Tap(row);
    EXPECT_EQ(taken.count, 0);
    // Half a second after the ignored tap is enough, so a player who simply taps again needn't
    // wait for the 1.1 seconds that other tests allow.
    Run(0.5f);
    Tap(row);
    EXPECT_EQ(taken.count, 1);
}

TEST_F(BattlePopups, NothingElseStaysOpenBehindTheResult)
{
    Begin();
    TakeOffers();
    PopUpManager::ShowPopUp(PopUpState::Popup_Synergy);
    PopUpManager::ShowPopUp(PopUpState::Popup_InGameOption);
    Toast("Warning_MonCount", 100);
    const Object& warning = *ToastManager::instance().object->GetBelow<ToastElement>()->object;
    // Without this the check at the end would also pass if the toast had never appeared.
    EXPECT_TRUE(warning.ActiveSelf());
    EndBattle(EndResult::DefeatByOther); // while he looks at his settings
    // Comparing the whole list shows that the two other popups were closed, and not just covered
    // by the result.
    EXPECT_EQ(PopUpManager::GetActivePopups(), std::vector{PopUpState::Popup_GameResult});
    EXPECT_FALSE(warning.ActiveSelf());
}

TEST_F(BattlePopups, TheResultCountsWhatStillFliesToTheHero)
{
    Begin();
    TakeOffers();
    // Both objects start half a unit from the hero: near enough to be collected, but not yet there
    // when the battle ends.
    for (const MapObjType type : {MapObjType::Dia, MapObjType::Object_Box_Normal})
        MapObjManager::CreateMapObj(type, UnitManager::GetHeroPosition() + Vec2{0.5f, 0});
    Run(0.1f);
    // Confirms that nothing has arrived yet. Otherwise the diamond would be in the result without
    // the end of the battle having gathered it.
    EXPECT_TRUE(GameManager::Indata().listRewards.empty());
    EndBattle(EndResult::HeroDead);
    const std::vector<Reward> found = UnsentResults::Oldest().value_or(GameResult()).found;
    EXPECT_TRUE(FindEntry(found, RewardType::Dia, &Reward::t));
    EXPECT_EQ(PopUpManager::GetActivePopups(), std::vector{PopUpState::Popup_GameResult}) << "the box offers no more";
}

TEST_F(BattlePopups, AnOfferCanBeChangedOnce)
{
    Begin();
    Run(1.1f);
    Object& row = In(PopUpState::Popup_Buff, "row1");
    const auto& element = *row.Get<UiBuffElement>();
    // A copy, because the reroll puts another offer into the same row.
    const Buff_Select before = element.GetBuff();
    Object& button = *row.FindBelow("oReroll");
    Tap(button);
    const Buff_Select after = element.GetBuff();
    // Another type or another unit is enough to count as a change: two offers of Unit_Add with
    // different units are different offers.
    EXPECT_FALSE(before.buffType == after.buffType && before.unitType == after.unitType);
    EXPECT_FALSE(button.ActiveSelf());
    Heard taken(UEventType::BuffAdded);
    Tap(row);
    // The row must hand out what it shows now, not the offer that it was opened with.
    EXPECT_EQ(std::get<0>(taken.last).unitType, after.unitType);
}

TEST_F(BattlePopups, WhatStandsInPlaceOfAnOfferIsOnNoOtherRow)
{
    Begin();
    // Goes through all the choices that the battle opens with, and ends when the last one has
    // closed the popup.
    while (IsOpen(PopUpState::Popup_Buff)) {
        Run(1.1f);
        std::set<std::pair<BuffType, UnitType>> shown;
        // Changes all three rows before any is compared, since a later reroll could still repeat
        // an offer on a row that was already checked.
        for (const char* name : {"row1", "row2", "row3"})
            Tap(*In(PopUpState::Popup_Buff, name).FindBelow("oReroll"));
        for (const char* name : {"row1", "row2", "row3"}) {
            const Buff_Select& offer = In(PopUpState::Popup_Buff, name).Get<UiBuffElement>()->GetBuff();
            // The set refuses a pair that it already holds, so second is false as soon as two rows
            // offer the same type and unit.
            EXPECT_TRUE(shown.emplace(offer.buffType, offer.unitType).second);
        }
        Tap(In(PopUpState::Popup_Buff, "row2"));
        // Lets the popup close or bring its next choice before the loop asks whether it is open.
        Run(1.1f);
    }
}

TEST_F(BattlePopups, OffersAreTakenAloneOnlyWithThePack)
{
    // The option is switched on in both rounds, which leaves the pack as the one difference
    // between them.
    for (const bool hasPack : {false, true}) {
        LocalSaving::GetOption().SetAutoBuff(true);
        Begin([hasPack](OutGameData& loadout) { loadout._autoPack = hasPack; });
        Run(5);
        EXPECT_EQ(IsOpen(PopUpState::Popup_Buff), !hasPack);
        Loop::Reset();
    }
}

TEST_F(BattlePopups, OfPrizesTheBestIsTakenAlone)
{
    constexpr int kExtraction = 202;
    LocalSaving::GetOption().SetAutoBuff(true);
    Begin([](OutGameData& loadout) { loadout._autoPack = true; }, kExtraction);
    // Leaves time for what the battle offers at its start to be taken, so that the prizes below
    // don't have to wait behind it.
    Run(6);
    InGameData& battle = GameManager::Indata();
    for (int i = 0; i < 8; ++i) {
        battle.prizes.clear();
        OfferPrizes(MapHelper::GetData(kExtraction).Acquisition);
        // Copied, because the list may change when the prize is taken. Prizes can tie for the
        // highest e, and max_element then returns the first of them, so the check below compares e
        // and not the whole reward.
        const Reward best = *std::ranges::max_element(battle.prizes, {}, &Reward::e);
        Run(3);
        EXPECT_EQ(battle.listRewards.back().e, best.e);
    }
}

TEST_F(BattlePopups, AResultIsStoredAtOnceAndDoubledOnceByAnAd)
{
    Begin();
    EndBattle(EndResult::HeroDead);
    ASSERT_TRUE(IsOpen(PopUpState::Popup_GameResult));
    // Read before any button is pressed: the result has to be stored when the battle ends, not
    // when the popup is closed.
    const int64_t gold = StoredGold();
    // Doubling proves nothing with 0, since twice 0 is still 0.
    ASSERT_GT(gold, 0);
    Object& button = In(PopUpState::Popup_GameResult, "oDoubleAd");
    Tap(button);
    WatchAd();
    EXPECT_EQ(StoredGold(), gold * 2);
    EXPECT_EQ(UnsentResults::Oldest()->ads, 1);
    // With the button gone, a second ad can't double the gold again.
    EXPECT_FALSE(button.ActiveSelf());
}

TEST_F(BattlePopups, TheResultSumsUpWhatCameInPortions)
{
    Begin();
    // Five portions of 50 make 250. The stored sum must be higher, because the battle's own pay is
    // added to what was found.
    for (int i = 0; i < 5; ++i)
        GameManager::Indata().listRewards.push_back(Reward::GetReward(RewardType::Gold, 50, 0, 0, 0, 0));
    EndBattle(EndResult::HeroDead);
    const int64_t gold = StoredGold();
    EXPECT_GT(gold, 250);
    EXPECT_EQ(In(PopUpState::Popup_GameResult, "tCoin").Get<Label>()->text, "+" + std::to_string(gold));
    // The gold has its own label, so no visible cell of the list may show it again. Hidden cells
    // are passed over, since what they hold isn't seen.
    for (const auto* cell : In(PopUpState::Popup_GameResult, "listRewards").AllBelow<UiRewardElement>())
        EXPECT_FALSE(cell->object->ActiveInHierarchy() && cell->GetReward().t == RewardType::Gold) << "once more";
}

TEST_F(BattlePopups, ADefeatTellsHowFarThePlayerCame)
{
    struct Case
    {
        int map;
        std::string reached, best, next;
        bool names; // whether it names ways to become stronger
    };
    // The saved entries below give maps 11 and 32 their best. Map 11 reads wv, so 7 beats the wave
    // 5 just reached. Map 32 reads rc, which is shown one higher: 2 becomes "Best 3". The other
    // two maps have no entry, so map 1 names the wave 5 of this battle and map 301 names 0. The
    // texts that end in "of " leave the number of waves to the map's data.
    const Case cases[] = {{11, "Wave 5 of ", "Best 7", "Str_Defeat_Next", true},
                          {32, "Room 1 of 5", "Best 3", "Str_Defeat_Next", true}, // a run through rooms
                          {301, "Record: 0", "Best 0", "Str_Defeat_Next", false}, // a match, for which gear is plain
                          {1, "Wave 5 of ", "Best 5", "Str_Defeat_Lesson", false}};
    for (const int map : {11, 32}) {
        MapData::Map& before = MapData::info().l_maps.emplace_back();
        before.id = map;
        before.wv = 7;
        before.rc = 2;
    }
    for (const auto& [map, reached, best, next, names] : cases) {
        // The checks are the same for each map, so a failure has to name the map it came from.
        SCOPED_TRACE(map);
        Begin(
            [](OutGameData& loadout) {
                loadout._playCnt = 9;
                loadout.kelmirChart = Chart::Kelmir_5_1;
            },
            map);
        WaveManager::instance->GoToWave(5);
        EndBattle(EndResult::HeroDead);
        const auto text = [](const char* name) { return In(PopUpState::Popup_GameResult, name).Get<Label>()->text; };
        EXPECT_TRUE(text("tReach").starts_with(reached)) << text("tReach");
        EXPECT_EQ(text("tBest"), best);
        EXPECT_EQ(text("tNext"), Lan::Get(next));
        EXPECT_EQ(In(PopUpState::Popup_GameResult, "growth").ActiveInHierarchy(), names);
        Loop::Reset();
    }
    // The saved maps survive Loop::Reset, and would give later tests a best that they didn't set.
    MapData::info() = {};
}

TEST_F(BattlePopups, GuestsHaveTheBestOfTheirSave)
{
    const int map = MapHelper::GetMapID(MapType::Rank_Defense);
    MapData::Map& before = MapData::info().l_maps.emplace_back();
    before.id = map;
    // In seconds: 12 times 60 is 720, and 34 more make 754, shown as 12:34.
    before.r = 754;
    Begin({}, map);
    EndBattle(EndResult::Defeat);
    EXPECT_EQ(In(PopUpState::Popup_GameResult, "tBest").Get<Label>()->text, "Best 12:34");
    MapData::info() = {};
}

TEST_F(BattlePopups, AHintIsGivenUntilTheUnitWasTaken)
{
    Begin();
    // Needs a unit that has a hint text, since without one the explanation couldn't become
    // shorter.
    const auto taken = std::ranges::find_if(UnitManager::e_units, [](UnitType type) {
        return !ChartManager::GetData(Chart::Chart_Unit, type, "SimpleEx").empty();
    });
    ASSERT_NE(taken, UnitManager::e_units.end());
    const auto text = [&] { return BuffHelper::GetBuffExplain({BuffType::Unit_Add, *taken, 0, 1, 0}); };
    const std::string before = text();
    Buff_Select offer(BuffType::Unit_Add, *taken);
    offer.etc = 1;
    // Fills the row anew at each call and sees the offer by reference, so setting mystery further
    // down changes what the next call shows. The line break between the two labels makes ends_with
    // compare the hint label from its beginning, not just its tail.
    const auto card = [&] { // unlike the text above, the offer always shows the hint, in a place of its own
        Object& row = In(PopUpState::Popup_Buff, "row1");
        row.Get<UiBuffElement>()->SetUi(offer);
        return row.FindBelow("tExplain")->Get<Label>()->text + "\n" + row.FindBelow("tHint")->Get<Label>()->text;
    };
    const std::string shown = card();
    EXPECT_TRUE(shown.ends_with("\n" + BuffHelper::GetHint(*taken))) << shown;
    // The event alone marks the unit as taken; no card has to be added for it.
    EventManager::Invoke_Event(UEventType::BuffAdded, offer);
    EXPECT_LT(text().size(), before.size());
    EXPECT_EQ(card(), shown);
    offer.mystery = true;
    EXPECT_TRUE(card().ends_with("\n" + Lan::Get("Unit_Hint_Mystery"))) << card();
}

TEST_F(BattlePopups, AnAdThatEndsAfterTheResultHasClosedDoublesNothing)
{
    Begin();
    EndBattle(EndResult::HeroDead);
    const int64_t gold = StoredGold();
    Tap(In(PopUpState::Popup_GameResult, "oDoubleAd"));
    // The popup goes away while the ad it started is still running. When the ad ends there is no
    // longer a result to double, and the stored gold has to stay as it was.
    PopUpManager::HidePopup(PopUpState::Popup_GameResult);
    WatchAd();
    EXPECT_EQ(StoredGold(), gold);
}

TEST_F(BattlePopups, AWinWithThePackLeavesByItself)
{
    Begin([](OutGameData& loadout) { loadout._autoPack = true; });
    EndBattle(EndResult::Win);
    // Together with the 1.1 seconds in EndBattle, the result is still open after 4.1 seconds and
    // gone after 6.6, so the player has time to read it before he is taken to the lobby.
    Run(3);
    EXPECT_TRUE(IsOpen(PopUpState::Popup_GameResult));
    Run(2.5f);
    EXPECT_FALSE(IsOpen(PopUpState::Popup_GameResult));
    EXPECT_EQ(SceneManager::Current(), eSceneType::Lobby);
}

TEST_F(BattlePopups, OnlyNewRecordsGoToTheBoard)
{
    Orvane::Account.emplace();
    struct Case
    {
        // best is the record that the player brings, status the board's first answer, sent the
        // number of calls expected, and tells whether a popup reports a failure.
        int64_t best;
        int status;
        int sent;
        bool tells;
        int map = 11;
        int days = 0; // days that the battle lasted
    };
    constexpr int kGuildDungeon = 302;
    // A first record is sent once, and one that doesn't beat the old best isn't sent. After 500
    // the popup's button sends it again, which makes two calls; after -1 it doesn't. The guild
    // dungeon sends nothing here. In the last case the battle began seven days ago, so the high
    // old best no longer holds the record back.
    for (const auto& [best, status, sent, tells, map, days] : {Case{0, 204, 1, false},
                                                               {1'000'000'000, 204, 0, false},
                                                               {0, 500, 2, true},
                                                               {0, -1, 1, true},
                                                               {-1, 204, 0, false, kGuildDungeon},
                                                               {1'000'000'000, 204, 1, false, 11, 7}}) {
        // Shared with the callback, which stays installed after this round's variables are gone.
        auto calls = std::make_shared<int>(0);
        RankUpload::SetBoard([calls, status = status](RankType, RankTier, RankData) -> Task<int> {
            ++*calls;
            // Only the first call gets the status of the case, so a second attempt succeeds.
            return Answer(*calls == 1 ? status : 204);
        });
        Begin(
            [best = best, days = days](OutGameData& loadout) {
                loadout._record = best;
                loadout._time = ServerClock::Now().AddDays(-days);
            },
            map);
        TakeOffers();
        EndBattle(EndResult::HeroDead);
        EXPECT_EQ(IsOpen(PopUpState::Popup_Common), tells) << status;
        // The bool compares as a number: one record waits where a failure was reported, and none
        // otherwise.
        EXPECT_EQ(PendingRanks::Of(Orvane::UserId()).size(), tells) << "the lobby sends what the board hasn't taken";
        if (tells)
            Tap(In(PopUpState::Popup_Common, "btYes")); // once more, where that may help
        Run(0.1f);
        EXPECT_EQ(*calls, sent) << status;
        // A record that the board refused would still be waiting in the next round and spoil its
        // count.
        PendingRanks::Delete(Orvane::UserId(), RankType::Stage_Normal_1);
        Loop::Reset();
    }
    RankUpload::SetBoard(API::UpdateRank);
    Orvane::Account.reset();
}

TEST_F(BattlePopups, TheRecordOfABattleThatIsCutOffWaits)
{
    Orvane::Account.emplace();
    Begin({}, MapHelper::GetMapID(MapType::Rank_Defense));
    TakeOffers();
    Run(10);
    Loop::SetPaused(true); // and the program never comes back
    // Pausing alone has to store the record, because the battle may never reach its end. The
    // result is stored along with it, and both must name the same record.
    const auto waiting = PendingRanks::Of(Orvane::UserId());
    ASSERT_EQ(waiting.size(), 1u);
    EXPECT_EQ(waiting[0].data.r, UnsentResults::Oldest()->record);
    // Comes before the account is reset, since the records are filed under its user.
    PendingRanks::Delete(Orvane::UserId(), waiting[0].t);
    Loop::SetPaused(false);
    Orvane::Account.reset();
}

TEST_F(BattlePopups, WithoutAdsTheFirstOkayAsksAboutTheDoubling)
{
    Begin([](OutGameData& loadout) { loadout._noAds = loadout._autoPack = true; });
    EndBattle(EndResult::Win);
    const int64_t gold = StoredGold();
    Tap(In(PopUpState::Popup_GameResult, "btOkay"));
    ASSERT_TRUE(IsOpen(PopUpState::Popup_Common));
    // Longer than the 6.6 seconds after which a win with the pack has left by itself, so the open
    // question must be what holds it.
    Run(8); // it waits for the answer
    ASSERT_TRUE(IsOpen(PopUpState::Popup_GameResult));
    Tap(In(PopUpState::Popup_Common, "btYes"));
    Run(1.1f);
    // Doubled without WatchAd, as the player has no ads to sit through.
    EXPECT_EQ(StoredGold(), gold * 2);
    Tap(In(PopUpState::Popup_GameResult, "btOkay"));
    EXPECT_FALSE(IsOpen(PopUpState::Popup_GameResult));
}

TEST_F(BattlePopups, ReviveOrGiveUpButNeverBoth)
{
    Begin();
    TakeOffers();
    int revived = 0, closed = 0;
    // Starts each round with both counters at zero. The callbacks hold them by reference, so the
    // counters have to live outside this lambda.
    const auto open = [&] {
        revived = closed = 0;
        PopUpManager::ShowPopUp<Popup_Revive>()->SetCallBack_Revive([&revived] { ++revived; }, [&closed] { ++closed; });
        Run(1.1f); // an early press doesn't count
    };
    open();
    Player::Strike(Key::Escape); // the battle needs an answer
    EXPECT_TRUE(IsOpen(PopUpState::Popup_Revive));
    Tap(In(PopUpState::Popup_Revive, "btRevive"));
    // Comes after the revive button was pressed but before the ad has ended. If it counted, the
    // player would revive and give up at once.
    Tap(In(PopUpState::Popup_Revive, "btClose")); // the ad is over it
    WatchAd();
    EXPECT_EQ(revived, 1);
    EXPECT_EQ(closed, 0);
    EXPECT_FALSE(IsOpen(PopUpState::Popup_Revive));
    // Builds the result without ending the battle, which is enough to see that the ad was counted
    // for the missions.
    const GameResult result = GameManager::GetResult(EndResult::HeroDead);
    EXPECT_TRUE(Contains(result.listMission, Act::WatchAd, &GameResult::Mission::t));

    open();
    Tap(In(PopUpState::Popup_Revive, "btClose"));
    EXPECT_EQ(revived, 0);
    EXPECT_EQ(closed, 1);
}

TEST_F(BattlePopups, TheSecondsUntilTheHeroIsBackAreCounted)
{
    Begin();
    TakeOffers();
    Run(2); // nothing hurts him at first
    // A life is left, so the hero's death leads to his return and not to the end of the battle.
    GameManager::Indata().life = 2;
    constexpr StatType kSooner = StatType::All_Unit_Hero_ReviveTimeReduce;
    StatManager::AddStat(kSooner, Team::A, Stat(kSooner, Stat::STAT_GLOBAL, {20}));
    UnitManager::GetHero()->GetDamage({nullptr, 1e9f});
    const Object& note = *Find("return").FindBelow("tSeconds");
    const Object& stone = *MapObjManager::GetMapObjs(MapObjType::TombStone).at(0)->object;
    // The looks are 0.5 and 2.5 seconds after his death, so the count must fall by two, from 8 to
    // 6. The note and the tombstone have to agree. After the loop 4 seconds have passed, and 5
    // more bring him back.
    for (const int left : {8, 6}) {
        Run(0.5f);
        EXPECT_TRUE(note.ActiveSelf());
        EXPECT_EQ(note.Get<Label>()->text, Format(Lan::Get("Str_HeroReturns"), left));
        EXPECT_EQ(stone.GetBelow<Label>()->text, std::to_string(left));
        Run(1.5f);
    }
    Run(5);
    EXPECT_FALSE(UnitManager::GetHero()->IsDead());
    EXPECT_FALSE(note.ActiveSelf());
}

TEST_F(BattlePopups, TheOptionsLeadOutOfTheBattle)
{
    Begin();
    TakeOffers();
    Tap(Find("option"));
    Run(0.3f);
    Heard changed(UEventType::OptionChanged);
    const bool self = LocalSaving::GetOption().heroSelf, autoBuff = LocalSaving::GetOption().autoBuff;
    Tap(In(PopUpState::Popup_InGameOption, "hero"));
    Tap(In(PopUpState::Popup_InGameOption, "buff")); // locked without the pack
    EXPECT_NE(LocalSaving::GetOption().heroSelf, self);
    EXPECT_EQ(LocalSaving::GetOption().autoBuff, autoBuff);
    // One event for two taps: the locked switch changes nothing and reports nothing.
    EXPECT_EQ(changed.count, 1);

    Heard end(UEventType::GameStateChanged);
    // Says no first, then yes. The count of 0 in the second round shows that neither the question
    // nor the refusal ended the battle, and that the options were still there to leave from.
    for (const char* answer : {"btNo", "btYes"}) {
        Tap(In(PopUpState::Popup_InGameOption, "btExit"));
        Run(0.3f);
        EXPECT_EQ(end.count, 0);
        Tap(In(PopUpState::Popup_Common, answer));
    }
    EXPECT_EQ(std::get<0>(end.last), EndResult::UserExit);
    Run(0.3f);
    EXPECT_EQ(PopUpManager::GetFrontPopup()->State(), PopUpState::Popup_GameResult);
}

TEST_F(BattlePopups, WhoLeavesIsToldWhatHeLoses)
{
    constexpr int kLesson = 1, kStage = 11, kExtraction = 201, kMatch = 301, kGuildDungeon = 302;
    const std::string forPartner = Lan::Get("Str_EndsForPartner") + "\n", visit = Lan::Get("Str_LeaveVisit") + "\n";
    // The parts add up: a battle shared with a partner puts one sentence in front, and a map
    // entered by visits puts another. The guild dungeon has both.
    const std::pair<int, std::string> questions[] = {
        {kLesson, Lan::Get("Str_LeaveBattleConfirm")},
        {kStage, Format(Lan::Get("Str_LeavePaidConfirm"), 5)},
        {kExtraction, visit + Format(Lan::Get("Str_LeaveRunConfirm"), 1)},
        {kMatch, forPartner + Format(Lan::Get("Str_LeavePaidConfirm"), 3)},
        {kGuildDungeon, forPartner + visit + Lan::Get("Str_LeaveBattleConfirm")}};
    for (const auto& [map, question] : questions) {
        Begin([](OutGameData& loadout) { loadout.Check(); }, map);
        TakeOffers();
        // The text for the extraction map says 1, which is the item alone: both entries would make
        // 2, and the amounts together 10.
        GameManager::Indata().listRewards = {{.t = RewardType::Item, .c = 1}, {.t = RewardType::Gold, .c = 9}};
        PopUpManager::ShowPopUp(PopUpState::Popup_InGameOption);
        Run(0.3f);
        Tap(In(PopUpState::Popup_InGameOption, "btExit"));
        Run(0.3f);
        EXPECT_EQ(In(PopUpState::Popup_Common, "text").Get<Label>()->text, question);
        Loop::Reset();
    }
}

TEST_F(BattlePopups, TheWindowClosesAtOnceOnlyWhileNothingIsLost)
{
    // Plays a press on the window's close button. The answer is taken first, then 0.3 seconds pass
    // so that the question can open.
    const auto closes = [] {
        const bool isAsked = Screen::asksBeforeClosing();
        Run(0.3f);
        return !isAsked;
    };
    Begin();
    EXPECT_TRUE(closes()) << "without an account the battle isn't kept";

    Orvane::Account.emplace();
    EXPECT_FALSE(closes());
    EXPECT_FALSE(closes()) << "a double click";
    EXPECT_EQ(PopUpManager::GetFrontPopup()->State(), PopUpState::Popup_Common);
    Run(0.3f);
    // The question has now been there long enough to be read, so closing the window once more
    // counts as a yes. The second press came too soon for that.
    EXPECT_TRUE(closes());
    Tap(In(PopUpState::Popup_Common, "btNo"));
    TakeOffers();
    EXPECT_FALSE(closes()) << "he has stayed, and is asked anew";

    constexpr int kLesson = 1;
    // Begins without answering the open question. What was asked in the last battle mustn't count
    // as a warning for this one.
    Begin({}, kLesson);
    EXPECT_FALSE(closes()) << "another battle";
    Run(0.5f);
    Tap(In(PopUpState::Popup_Common, "btYes"));
    EXPECT_TRUE(Loop::IsQuitting());

    EndBattle(EndResult::HeroDead);
    EXPECT_TRUE(closes()) << "the result is stored";
    Orvane::Account.reset();
}

} // namespace
