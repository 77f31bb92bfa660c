// What the tutorial maps say and when, and that nothing of it holds a battle up.
#include "battle/fighters/battle_entity.h"
#include "battle/hud/battle_scene.h"
#include "battle/waves/wave_manager.h"
#include "field/effects/touch_hands.h"
#include "hud/hud_buttons.h"
#include "hud/tray/shop_area_manager.h"
#include "modes/kelmir/kelmir_complexity.h"
#include "rules/kelmir/room_manager.h"
#include "rules/units/unit_helper.h"

namespace {

using enum PopUpState;

class Tutorials : public BattleScene
{
protected:
    static constexpr int kMoving = 1, kDoors = 2, kRedRooms = 3;
    static constexpr UnitType kRogue{202};

    // Gives up after nine clicks, so pages that don't close fail the test instead of hanging it.
    // It returns void because the fatal assertion needs that; a failure leaves this helper but not
    // the test. Pages that aren't open pass at once, so a test that is about their appearance
    // checks IsOpen first.
    static void Turn(PopUpState pages) // turns them to the last page
    {
        for (int i = 0; i < 9 && IsOpen(pages); ++i) {
            Player::Click({540, 960});
            Run(0.7f); // an early press doesn't count
        }
        ASSERT_FALSE(IsOpen(pages));
    }
    // Ready to fight, with all that comes at the beginning read.
    static void BeginLesson(int map)
    {
        // The comic opens on the first map alone, and it stands before the offers, so it has to be
        // turned first.
        Begin([](OutGameData& loadout) { loadout.Check(); }, map);
        if (map == kMoving)
            Turn(Popup_ComicTuto);
        TakeOffers();
        Run(0.5f);
    }
    // Time goes on only while no offer is open.
    static void Fight(float seconds)
    {
        // Goes in steps of a quarter of a second, 20 of them for 5 seconds, so an offer that opens
        // on the way stops the clock for no more than the rest of one step.
        for (float passed = 0; passed < seconds; passed += 0.25f) {
            Run(0.25f);
            TakeOffers();
        }
    }
    static bool IsPointing()
    {
        // The hand may not exist yet, or may be hidden together with the button it sits on;
        // neither counts as pointing.
        const Ef_TouchHand_InGame* hand = Ef_TouchHand_InGame::instance;
        return hand && hand->object->ActiveInHierarchy();
    }
    static void TapHand()
    {
        ASSERT_TRUE(IsPointing());
        // The hand hangs below the button it points at, so its parent is what the player is meant
        // to press.
        Tap(*Ef_TouchHand_InGame::instance->object->Parent());
        Run(0.2f);
    }
};

TEST_F(Tutorials, TheStoryComesFirstAndThePadIsShownToWhoStandsStill)
{
    Begin({}, kMoving);
    EXPECT_EQ(PopUpManager::GetFrontPopup()->State(), Popup_ComicTuto);
    EXPECT_EQ(Time::Scale(), 0);
    Turn(Popup_ComicTuto);
    TakeOffers();
    Run(0.5f);
    EXPECT_TRUE(IsOpen(Popup_TimeCharge));
    // He stands still all this time, which is what brings up the lesson about the pad.
    Run(4);
    ASSERT_TRUE(IsOpen(Popup_Tuto));
    EXPECT_EQ(Time::Scale(), 0);
    const Vec2 from = UnitManager::GetHeroPosition();
    // One drag without lifting the finger. It has to close the lesson and steer the hero as well,
    // or the player would have to start again.
    Player::Press({540, 800});
    Player::Move({600, 800});
    Player::Move({700, 800});
    EXPECT_FALSE(IsOpen(Popup_Tuto)) << "the drag that it asks for goes on";
    Run(0.5f);
    EXPECT_GT(UnitManager::GetHeroPosition().x, from.x);
    Player::Release({700, 800});

    Loop::Reset();        // or the end of this scene would delete the next one's loadout
    BeginLesson(kMoving); // by a player with a keyboard
    Fight(5);
    ASSERT_TRUE(IsOpen(Popup_Tuto));
    Player::Strike(Key::D);
    EXPECT_FALSE(IsOpen(Popup_Tuto));
}

TEST_F(Tutorials, WhoSteersAlreadyIsNotInterrupted)
{
    BeginLesson(kMoving);
    Player::Press({540, 800});
    Player::Move({600, 800});
    Player::Move({700, 800});
    // As long as it takes the lesson to appear for someone who stands still, but here the finger
    // stays down.
    Run(5);
    EXPECT_FALSE(IsOpen(Popup_Tuto));
}

TEST_F(Tutorials, TheFirstPairIsPointedAtOnce)
{
    BeginLesson(kMoving);
    const auto add = [](UnitType type) {
        UnitManager::AddMyUnitCard(type);
        Run(0.2f);
    };
    // The cards from the opening offers would make the number of rogues uncertain.
    UnitManager::RemoveAllUnitCards(Team::A);
    add(kRogue);
    EXPECT_FALSE(IsPointing()) << "one card of two fighters is no pair";
    add(kRogue);
    TapHand();
    EXPECT_FALSE(IsPointing());
    EXPECT_TRUE(UnitManager::IsMyCard(UnitHelper::GetNextMergeUnit(kRogue)));
    // A second pair, made just like the first, brings no hand: the merge has been learned.
    add(kRogue);
    add(kRogue);
    EXPECT_FALSE(IsPointing());
}

TEST_F(Tutorials, TheBossBringsTheMaterialsOfALegend)
{
    constexpr UnitType kLegend{617};
    Begin([](OutGameData& loadout) { loadout.SetUnits({{kLegend, 1, 0}}, {UnitType{201}}); }, kMoving);
    Turn(Popup_ComicTuto);
    TakeOffers();
    Fight(5);
    // Nobody steered during these five seconds, so the lesson about the pad has opened and would
    // stand in the way.
    PopUpManager::HidePopup(Popup_Tuto);
    const UnitType owned = UnitHelper::GetMergeUnits(kLegend).front();
    UnitManager::AddMyUnitCard(owned);
    WaveManager::instance->GoToWave(WaveManager::finalWave);
    Fight(5);
    ASSERT_TRUE(IsOpen(Popup_Talk_Tuto));
    // One material is owned and the others are still missing. They come after the talk, not before
    // it.
    EXPECT_FALSE(UnitManager::IsMixAble(kLegend));
    Turn(Popup_Talk_Tuto);
    Fight(2);
    ASSERT_TRUE(UnitManager::IsMixAble(kLegend));
    // Uses up a material in an ordinary merge, which leaves the legend incomplete. The hand must
    // still lead to it, so the lesson has to make up for the lost card.
    UnitManager::Merge(owned);
    EXPECT_FALSE(UnitManager::IsMixAble(kLegend)) << "he took the wrong button";
    TapHand();
    ASSERT_TRUE(IsOpen(Popup_MixNew));
    EXPECT_FALSE(IsPointing());
    Tap(In(Popup_MixNew, "oMixBtn"));
    Run(0.2f);
    EXPECT_TRUE(UnitManager::IsMyCard(kLegend));
}

TEST_F(Tutorials, TheFallenReturnWhileTheBattleStands)
{
    for (const bool isMerged : {false, true}) { // by the button on their card, which lies above the talk
        // Resets at the start of the round, because BeginLesson doesn't end the battle of the
        // round before.
        Loop::Reset();
        BeginLesson(kDoors);
        UnitManager::RemoveAllUnitCards(Team::A);
        UnitManager::AddMyUnitCard(kRogue);
        UnitManager::AddMyUnitCard(kRogue);
        Run(0.5f);
        for (BattleEntity* unit : UnitManager::GetUnits(Team::A, kRogue))
            unit->Dead();
        // Waits up to five seconds, in short steps, so that the clock below is read soon after the
        // talk has opened.
        for (int i = 0; i < 10 && !IsOpen(Popup_Talk_Tuto); ++i)
            Run(0.5f);
        ASSERT_TRUE(IsOpen(Popup_Talk_Tuto));
        ASSERT_EQ(UnitManager::GetUnitCnt(kRogue, Team::A), 0);
        const int clock = WaveManager::GetTotalTimer();
        if (isMerged)
            Tap(*ShopAreaManager::instance->listShopUnitCards.front()->GetMergeTr());
        // One second longer than a rogue needs to return. The wave clock must not move meanwhile,
        // or reading the talk would cost battle time.
        Run(UnitHelper::GetData(kRogue).ReviveTime + 1);
        // Merged rogues have become another unit, so none of this type may come back.
        EXPECT_EQ(UnitManager::GetUnitCnt(kRogue, Team::A) > 0, !isMerged);
        EXPECT_EQ(WaveManager::GetTotalTimer(), clock);
        Turn(Popup_Talk_Tuto);
    }
}

TEST_F(Tutorials, DoorsAreExplainedOnce)
{
    BeginLesson(kDoors);
    const auto open = [](bool again) {
        EventManager::Invoke_Event(UEventType::KelmirOpen, RoomType::Start, again);
        Run(0.2f);
    };
    // The repeated opening is tried first. Once the lesson has been given, silence would prove
    // nothing.
    open(true);
    EXPECT_FALSE(IsOpen(Popup_Talk_Tuto));
    open(false);
    Turn(Popup_Talk_Tuto);
    TapHand(); // at the map
    EXPECT_TRUE(IsOpen(Popup_Map));
    EXPECT_FALSE(IsPointing());
}

TEST_F(Tutorials, TheFirstRedRoomIsExplainedToWhoStaysInIt)
{
    BeginLesson(kRedRooms);
    KelmirWorldData& run = Kelmir_Complexity::kelmir;
    // Takes for granted that the map has a room of the type, as it does for the red and the boss
    // room asked for here.
    const auto idOf = [&run](RoomType type) { return std::ranges::find(*run.data, type, &Room::roomType)->id; };
    const int red = idOf(RoomType::Red), boss = idOf(RoomType::Boss);
    const auto enter = [](int room, float stay) {
        Kelmir_Complexity::instance->ChangeRoom(room, false);
        Run(0.5f);
        TakeOffers();
        Run(stay);
        return IsOpen(Popup_Talk_Tuto);
    };
    // Leaves after about a second, too early for the talk. The longer stay in the boss room then
    // shows that the lesson doesn't follow him there.
    EXPECT_FALSE(enter(red, 0.5f));
    EXPECT_FALSE(enter(boss, 3)) << "he has gone on";
    EXPECT_TRUE(enter(red, 3));
    Turn(Popup_Talk_Tuto);
    EXPECT_FALSE(enter(red, 3)) << "he knows";
}

TEST_F(Tutorials, NothingIsTaughtElsewhereNorAfterTheEnd)
{
    Begin();
    TakeOffers();
    EXPECT_EQ(GameManager::tutoType(), TutoType::None);
    // Longer than the pad's lesson takes to appear on the first map, so it would have opened by
    // now.
    Run(6);
    EXPECT_FALSE(IsPointing() || IsOpen(Popup_Tuto) || IsOpen(Popup_Talk_Tuto));

    Loop::Reset();
    BeginLesson(kMoving);
    // The last wave brings the boss and his talk. The battle ends 0.2 seconds later, and the talk
    // may not open over the result in the ten seconds that follow.
    WaveManager::instance->GoToWave(WaveManager::finalWave);
    Run(0.2f);
    GameManager::GameEnd(EndResult::Win);
    Run(10);
    EXPECT_EQ(PopUpManager::GetFrontPopup()->State(), Popup_GameResult);
}

} // namespace
