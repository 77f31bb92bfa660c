// The strategy mode, prepared and started by what a player does on the screen.
#include "battle/fighters/crowd_control.h"
#include "battle/fighters/unit.h"
#include "battle/fighters/unit_dragger.h"
#include "battle/hud/battle_scene.h"
#include "battle/maps/map_manager.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/roster/tile_manager.h"
#include "battle/stats/stat_manager.h"
#include "battle/waves/wave_manager.h"
#include "characters/heroes/hero.h"
#include "core/account/account.h"
#include "engine/text/label.h"
#include "field/camera/main_camera.h"
#include "field/records/team.h"
#include "hud/tray/shop_area_manager.h"
#include "modes/strategy.h"
#include "rules/maps/map_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

namespace {

constexpr auto kArcher = static_cast<UnitType>(203), kSwordsman = static_cast<UnitType>(201);

// A level is a row of waves with phases, and the helpers follow that order: Enter prepares the
// level, Start begins the fight, Conquer ends the phase, and AwaitOffers gets past the choice that
// precedes the next one. Cards are given and dragged out between AwaitOffers and Start, because
// the grid is closed to them during a fight.
class Strategy : public BattleScene
{
protected:
    // Tests count levels from 1 while the loadout counts from 0, so Enter(1) stores 0.
    static void Enter(int level)
    {
        Begin([level](OutGameData& loadout) { loadout.level = level - 1; }, MapHelper::GetMapID(MapType::Strategy));
        AwaitOffers();
    }
    // Offers open some time after a phase has been prepared, hence the wait before the check. A
    // failed assertion leaves this helper but not the test that called it.
    static void AwaitOffers()
    {
        Run(2.2f);
        ASSERT_TRUE(IsOpen(PopUpState::Popup_Buff));
        TakeOffers();
    }
    // Waits until the button accepts taps, presses it and confirms the question that comes up when
    // nobody is placed. The last wait covers the moment between the tap and the real start of the
    // fight.
    static void Start()
    {
        Run(0.7f); // the first taps may be meant for the cards that lay there
        Tap(Find("btStart"));
        Run(0.3f);
        if (IsOpen(PopUpState::Popup_Common)) // whether the hero shall fight alone
            Tap(In(PopUpState::Popup_Common, "btYes"));
        Run(1.5f);
        ASSERT_TRUE(MapManager::battle());
    }
    // Ends the phase; the next one is prepared after it.
    static void Conquer()
    {
        UnitManager::KillAllEnemy();
        // Waits up to five seconds for the fight to end and answers offers meanwhile, since an
        // open choice would hold up the end of the phase. The extra tenth of a second lets the
        // next phase be set up before the test looks at it.
        for (int i = 0; i < 50 && MapManager::battle(); ++i) { // the fallen may have given a new level
            TakeOffers();
            Run(0.1f);
        }
        Run(0.1f);
    }
    static void PlayPhase()
    {
        Start();
        Conquer();
    }

    static std::string Text(const char* name) { return Find(name).Get<Label>()->text; }
    static size_t Enemies() { return UnitManager::GetUnits(kEnemy).size(); }
    static UnitManager::Card Give(UnitType type)
    {
        UnitManager::AddMyUnitCard(type);
        Run(0.1f);
        return UnitManager::GetMyCards().back();
    }
    // Looks the unit up by id at each call, so tests can ask again after a fall or a new phase
    // without holding on to an old unit.
    static BattleEntity& First(const UnitManager::Card& card) { return *UnitManager::GetUnit(kPlayer, card->l_id[0]); }
    // Out of the tray, to a corner of the grid; the finger stays two units below it.
    static void DragOut(UnitType type, Vec2 corner)
    {
        // Takes the first visible card of the type. A second call for the same type reaches the
        // next card once the first has left the tray, and the finger aims two units lower because
        // the unit is held above it.
        for (const auto& card : ShopAreaManager::instance->listShopUnitCards)
            if (card->object->ActiveSelf() && card->unitType == type) {
                Player::Drag(CenterOf(*card->object->FindBelow("icon")),
                             MainCamera::WorldToScreen(corner - Vec2{0, 2}));
                return;
            }
        FAIL() << "no card of " << static_cast<int>(type);
    }
};

} // namespace

// Watches the hand for 150 frames and keeps the highest point it reaches, which is where its drag
// ends. A free tile has to lie there, or the hand would teach a move that doesn't work.
TEST_F(Strategy, TheHandDragsTheFirstCardOntoAFreeTile)
{
    Enter(1);
    const Object& hand = Find("Ef_TouchHand_InGame");
    Vec2 end; // of its way up
    for (int frame = 0; frame < 150; ++frame) {
        Loop::Step();
        if (hand.Position().y > end.y)
            end = hand.Position();
    }
    EXPECT_TRUE(TileManager::GetEmptyTile(MainCamera::ScreenToWorld(end) + Vec2{0.5f, 0.5f}));
}

TEST_F(Strategy, EverybodyWaitsUntilThePlayerStarts)
{
    Enter(2);
    const size_t waiting = Enemies();
    ASSERT_GT(waiting, 0u);
    std::vector<Vec2> places;
    for (const BattleEntity* enemy : UnitManager::GetUnits(kEnemy))
        places.push_back(enemy->GetPos());
    EXPECT_TRUE(TileManager::IsTile(UnitManager::GetHeroPosition()));
    // The label gives the wave, the phase in brackets and the number of waves: first wave, first
    // phase, of two.
    EXPECT_EQ(Text("tWave"), "1(1)/2");
    Run(3);
    for (size_t i = 0; i < waiting; ++i)
        EXPECT_EQ(UnitManager::GetUnits(kEnemy)[i]->GetPos(), places[i]);
    Start();
    Run(3);
    EXPECT_NE(UnitManager::GetUnits(kEnemy)[0]->GetPos(), places[0]);
    // At least 4.8 seconds have passed since the tap, 1.8 of them in Start, yet the clock shows
    // three. It counts from the beginning of the fight and not from the tap.
    EXPECT_EQ(Find("wave").FindBelow("tTimer")->Get<Label>()->text, "00:03");
}

// The promised things belong to a wave, not to a phase. After the first phase nothing is added;
// after the second one the next wave brings one more card for the value 100 and two barrels for
// the value 200.
TEST_F(Strategy, EachNewWaveBringsWhatAbilitiesPromise)
{
    Enter(1);
    Give(kArcher);
    const auto promise = [](StatType type, float value) {
        StatManager::AddStat(type, kPlayer, Stat(type, Stat::STAT_GLOBAL, {value}));
    };
    promise(StatType::Copy_FieldUnit_EveryWave, 100);
    promise(StatType::Barrel_Added_When_WaveChanged, 200);
    for (const int waves : {0, 1}) { // before the second phase, and before the second wave
        PlayPhase();
        // The cards are counted after the fight and again before the offers are taken, because a
        // chosen offer can add cards of its own.
        const size_t cards = UnitManager::GetMyCards().size();
        Run(2.2f);
        EXPECT_EQ(UnitManager::GetMyCards().size(), cards + waves);
        EXPECT_EQ(MapObjManager::GetMapObjs(MapObjType::OakBarrel).size(), 2 * waves);
        TakeOffers();
    }
}

// The third level multiplies by 1.5 twice, which makes 2.25. Within it health grows by a full
// share per phase and attack by half a share: in the fourth phase health is 2.25 * 4 = 9 times the
// row's value and attack 2.25 * 2.5 = 5.625 times. The wave counter goes up with each phase.
TEST_F(Strategy, EnemiesGrowWithLevelAndPhase)
{
    constexpr float kThirdLevel = 1.5f * 1.5f;
    Enter(3);
    const MapHelper::Data& row = MapHelper::GetData(GameManager::outData().mapId);
    for (int step = 0; step < 4; ++step) {
        const auto grown = static_cast<float>(step);
        EXPECT_FLOAT_EQ(MapManager::GetMapHpUp(), row.HP * kThirdLevel * (grown + 1)) << step;
        EXPECT_FLOAT_EQ(MapManager::GetMapAttUp(), row.ATK * kThirdLevel * (grown / 2 + 1)) << step;
        EXPECT_EQ(WaveManager::wave, step);
        PlayPhase();
        AwaitOffers();
    }
}

TEST_F(Strategy, ALevelMayBePlayedInARoom)
{
    Enter(11);
    EXPECT_TRUE(MapManager::GetMap()->object->FindBelow("doors"));
    EXPECT_TRUE(TileManager::IsTile(UnitManager::GetHeroPosition())) << "he enters rooms in the middle";
    PlayPhase();
    EXPECT_EQ(Text("tWave"), "1(2)/3");
    GameManager::GameEnd(EndResult::UserExit);
    Run(2);
    EXPECT_TRUE(IsOpen(PopUpState::Popup_GameResult));
}

// A card left in the tray has units, but they can't be targeted. The second drag begins after the
// start and must have no effect, although the card is still visible there.
TEST_F(Strategy, OnlyThoseWhoWereDraggedOutFight)
{
    Enter(1);
    const auto archer = Give(kArcher), swordsman = Give(kSwordsman);
    DragOut(kArcher, {2, -3});
    EXPECT_TRUE(archer->onStage);
    EXPECT_LE(Distance(First(archer).GetPos(), {2, -3}), 1);
    EXPECT_FALSE(swordsman->onStage);
    EXPECT_TRUE(First(swordsman).IsNotTargetAble());
    Start();
    DragOut(kSwordsman, {-2, -3});
    EXPECT_FALSE(swordsman->onStage) << "too late";
}

// The tap before the fight must neither raise the event nor be remembered: after the start the
// archer isn't on a forced move. The same tap during the fight is heard once.
TEST_F(Strategy, NobodyRalliesBeforeTheFight)
{
    Enter(1);
    const auto archer = Give(kArcher);
    DragOut(kArcher, {2, -3});
    Run(1);
    Heard calls(UEventType::RecallBtnPressed);
    const Object& rally = Find("recall");
    Tap(rally);
    EXPECT_EQ(calls.count, 0);
    Start();
    EXPECT_NE(First(archer).GetState(), BattleEntity::State::Move_Force);
    Tap(rally);
    EXPECT_EQ(calls.count, 1);
}

// One finger lifts the archer while a second one presses the start button. The fight has to let go
// of him by itself, because the first finger stays down; a unit still locked to it couldn't fight.
TEST_F(Strategy, WhoIsStillHeldWhenTheFightBeginsFightsToo)
{
    constexpr int kFirst = 1, kSecond = 2;
    Enter(1);
    const auto archer = Give(kArcher);
    DragOut(kArcher, {2, -3});
    Unit& unit = dynamic_cast<Unit&>(First(archer));
    Run(1);
    const Vec2 from = MainCamera::WorldToScreen(unit.GetPos());
    Player::Press(from, kFirst);
    Player::Move(from + Vec2{0, 60}, kFirst);
    Player::Move(from + Vec2{0, 90}, kFirst);
    ASSERT_TRUE(UnitDragger::IsAnyHeld());
    // The archer is placed already, so no question whether the hero shall fight alone comes up,
    // and one click is enough.
    Player::Click(CenterOf(Find("btStart")), kSecond);
    Run(3);
    ASSERT_TRUE(MapManager::battle());
    EXPECT_FALSE(UnitDragger::IsAnyHeld());
    EXPECT_FALSE(unit.IsLock());
    Player::Release(from, kFirst);
}

// Press and movement arrive in the same frame, with the finger 300 away by then. The unit has to
// be chosen by the place of the press, since nobody stands where the finger is now.
TEST_F(Strategy, AFastFingerTakesUpWhomItTouched)
{
    Enter(1);
    const UnitManager::Card card = Give(kArcher);
    DragOut(kArcher, {2, -3});
    const Vec2 from = MainCamera::WorldToScreen(First(card).GetPos() + Vec2{0, 0.5f});
    Input::Send({.kind = Player::Kind::Down, .place = from}); // both within a frame
    Player::Move(from + Vec2{-300, 0});
    EXPECT_TRUE(UnitDragger::IsAnyHeld());
    Player::Release(from);
}

TEST_F(Strategy, ATapTellsWhoStandsThere)
{
    Enter(2);
    // Closes the last popup and waits before it taps, so that a title left over from the tap
    // before can't be taken for the new answer.
    const auto tap = [](const BattleEntity& fighter) {
        PopUpManager::HidePopup(PopUpState::Popup_UnitInfo);
        Run(0.5f);
        Player::Click(MainCamera::WorldToScreen(fighter.GetPos() + Vec2{0, 0.5f}));
        return IsOpen(PopUpState::Popup_UnitInfo) ? In(PopUpState::Popup_UnitInfo, "title").Get<Label>()->text
                                                  : "nobody";
    };
    const BattleEntity& enemy = *UnitManager::GetUnits(kEnemy).front();
    EXPECT_EQ(tap(enemy), UnitHelper::GetUnitName(enemy.unitType));

    PopUpManager::HidePopup(PopUpState::Popup_UnitInfo);
    Start();
    const BattleEntity& hero = *UnitManager::GetHero();
    // Puts six monsters around the hero, 60 degrees apart and 0.4 from him, so that several
    // fighters lie under the finger. The hero is the one the tap must choose.
    for (int i = 0; i < 6; ++i) // in a crowd
        UnitManager::SummonMonster(enemy.unitType, kEnemy,
                                   hero.GetPos() + Vec2::FromAngle(60.0f * static_cast<float>(i)) * 0.4f);
    Run(1.5f);
    EXPECT_EQ(tap(hero), UnitHelper::GetUnitName(hero.unitType));

    PopUpManager::HidePopup(PopUpState::Popup_UnitInfo);
    Run(0.5f);
    const Vec2 from = hero.GetPos(), finger = MainCamera::WorldToScreen(from + Vec2{0.4f, 0.5f}); // on a monster
    Player::Press(finger);
    Player::Move(finger + Vec2{0, -150});
    Run(1);
    EXPECT_LT(hero.GetPos().y, from.y - 0.5f) << "the finger leads him all the same";
    Player::Release(finger);
}

// Moves the finger by 25, which is the border between a tap and a drag. The circle must go when
// the finger is lifted, whichever of the two it was taken for.
TEST_F(Strategy, ACircleShowsTheRangeOnlyWhileAFingerLiesThere)
{
    Enter(1);
    Start();
    const BattleEntity& hero = *UnitManager::GetHero();
    const Object& circle = *hero.object->FindBelow("rangeSprite");
    const Vec2 finger = MainCamera::WorldToScreen(hero.GetPos() + Vec2{0, 0.5f});
    Player::Press(finger);
    EXPECT_TRUE(circle.ActiveInHierarchy());
    Player::Move(finger + Vec2{25, 0}); // as far as a drag begins, and still on him
    Player::Release(finger + Vec2{25, 0});
    EXPECT_FALSE(circle.ActiveInHierarchy());
}

// Each of the two cards has a pair of swordsmen, and the grid places are only two units apart.
// Both members must stay within half a unit of their own corner in x and y, so neither card
// spreads into the other's room. The first drag takes the first card and the second drag the next
// one.
TEST_F(Strategy, ACardTakesNoMoreTilesThanItNeeds)
{
    Enter(2);
    const auto pair = Give(kSwordsman), second = Give(kSwordsman);
    ASSERT_EQ(pair->l_id.size(), 2u);
    DragOut(kSwordsman, {-4, -4});
    DragOut(kSwordsman, {-2, -4});
    for (const auto& [card, corner] : {std::pair(pair, Vec2{-4, -4}), std::pair(second, Vec2{-2, -4})})
        for (const int id : card->l_id) {
            const Vec2 way = UnitManager::GetUnit(kPlayer, id)->GetPos() - corner;
            EXPECT_LE(std::abs(way.x), 0.5f);
            EXPECT_LE(std::abs(way.y), 0.5f);
        }
}

// Between the two phases of a wave the fighters return to where they stood before the fight,
// whether they fell, were moved away or were teleported. A swordsman with one health point comes
// back with about half of his health; the new wave after the second phase gives him all of it.
TEST_F(Strategy, TheTeamComesBackToItsPlaces)
{
    Enter(1);
    const auto archer = Give(kArcher), swordsman = Give(kSwordsman);
    DragOut(kArcher, {2, -3});
    DragOut(kSwordsman, {-2, -3});
    const Vec2 hero = UnitManager::GetHeroPosition(), left = First(archer).GetPos(), right = First(swordsman).GetPos();
    Start();
    First(archer).Dead();
    First(swordsman).Teleport({0, 1});
    First(swordsman).SetHp(1);
    UnitManager::GetHero()->Teleport({3, 3});
    Conquer();
    EXPECT_EQ(First(archer).GetPos(), left) << "fallen meanwhile";
    EXPECT_EQ(First(swordsman).GetPos(), right);
    EXPECT_EQ(UnitManager::GetHeroPosition(), hero);
    EXPECT_NEAR(First(swordsman).GetHpRatio(), 0.5f, 0.05f);
    AwaitOffers();
    PlayPhase();
    EXPECT_FLOAT_EQ(First(swordsman).GetHpRatio(), 1) << "a new wave";
}

// Brings five kinds of units into a special state when the phase ends: one transformed, two with
// emptied magazines and two struck down. None of them may carry a lock or its untargetable state
// into the next fight.
TEST_F(Strategy, WhateverTheyWereDoingTheyFightInTheNextPhase)
{
    constexpr int kWolf = 627, kGatling = 633, kRockets = 638, kChameleon = 645, kBatteryBot = 237;
    Enter(1);
    std::vector<UnitManager::Card> cards;
    for (const int type : {kWolf, kGatling, kRockets, kChameleon, kBatteryBot}) {
        cards.push_back(Give(static_cast<UnitType>(type)));
        // Asks for a free place again for each card, as the one before has just taken its own. The
        // returned place is used unchecked, so the grid must have room.
        UnitManager::Field(*cards.back(), *Kelmir_Strategy::GetEmptyPosition());
    }
    Start();
    // The index follows the order of the list above: 0 is the wolf, 1 and 2 the units with
    // magazines, 3 and 4 those that are struck down.
    const auto busy = [&](size_t card) -> Unit& { return dynamic_cast<Unit&>(First(cards[card])); };
    for (int i = 0; i < 50; ++i)
        busy(0).GetDamage({nullptr, 0.01f}); // turns him into a wolf
    // Attacks until the unit can no longer move, with 20 attempts as a limit so that the loop ends
    // in any case.
    for (const size_t magazine : {1, 2})
        for (int i = 0; i < 20 && !busy(magazine).IsNotMoveAble(); ++i)
            busy(magazine).Animation_Attack();
    for (const size_t fallen : {3, 4})
        busy(fallen).GetDamage({nullptr, 1e9f});
    Run(0.3f);
    Conquer();
    AwaitOffers();
    Start();
    for (const UnitManager::Card& card : cards) {
        SCOPED_TRACE(static_cast<int>(card->t));
        EXPECT_FALSE(First(card).IsLock());
        EXPECT_FALSE(First(card).IsNotTargetAble());
    }
}

// Separates what lasts from what passes. The attack bonus has to survive the end of the phase and
// a later drag to another place, while a stun given just before the end has to be gone.
TEST_F(Strategy, WhatTheyHaveEarnedStays)
{
    constexpr auto kGraveKeeper = static_cast<UnitType>(613);
    Enter(1);
    const auto card = Give(kGraveKeeper);
    DragOut(kGraveKeeper, {2, -3});
    const float att = First(card).GetAtt();
    Start();
    const auto fallen = Give(kSwordsman);
    // The fight has begun, so the swordsman can't be dragged out and is put on the field directly.
    // His fall is part of what raises the keeper's attack.
    UnitManager::Field(*fallen, {-2, -3});
    Run(1);
    First(fallen).Dead();
    First(card).AddCC(CC::Of(CrowdControl::Att, CrowdControl::AttUp_BySynergy11, 0, 50)); // by its kills
    const float earned = First(card).GetAtt();
    EXPECT_GT(earned, att * 1.5f);
    First(card).AddCC(CC::Stun(100));
    Conquer();
    EXPECT_FLOAT_EQ(First(card).GetAtt(), earned);
    EXPECT_FALSE(First(card).IsCC(CrowdControl::Stun));
    AwaitOffers();
    const Vec2 from = MainCamera::WorldToScreen(First(card).GetPos() + Vec2{0, 0.5f});
    const Vec2 place = First(card).GetPos();
    Player::Drag(from, from + Vec2{-200, 0});
    EXPECT_NE(First(card).GetPos(), place);
    EXPECT_FLOAT_EQ(First(card).GetAtt(), earned);
}

// The first text tells the player to place somebody. It stays while any card waits in the tray,
// changes when the last one has been placed, and returns after the fight because a card that came
// meanwhile is still waiting.
TEST_F(Strategy, TheAdviceFollowsWhatIsLeftToDo)
{
    Enter(2); // without the hand of the first level
    const std::string place = Text("tAdvice");
    for (const UnitManager::Card& card : UnitManager::GetMyCards())
        UnitManager::Field(*card, *Kelmir_Strategy::GetEmptyPosition());
    Give(kArcher);
    EXPECT_EQ(Text("tAdvice"), place);
    DragOut(kArcher, {-3, -4});
    EXPECT_NE(Text("tAdvice"), place);
    Start();
    Give(kSwordsman);
    Conquer();
    EXPECT_EQ(Text("tAdvice"), place) << "he came during the fight";
}

TEST_F(Strategy, WhoHasLostHisTilesStandsElsewhere)
{
    Enter(1);
    const auto archer = Give(kArcher);
    DragOut(kArcher, {0, -3});
    Start();
    // Switches off the tiles less than one unit around the archer while he fights. His old place
    // is then no part of the grid, and the next phase has to find another tile for him instead of
    // putting him back.
    for (TileWalk* tile : TileManager::instance->object->AllBelow<TileWalk>(true))
        if (Distance(tile->GetPos(), {0, -3}) < 1)
            tile->object->SetActive(false);
    Conquer();
    EXPECT_TRUE(archer->onStage);
    EXPECT_GT(Distance(First(archer).GetPos(), {0, -3}), 0.9f);
    EXPECT_TRUE(TileManager::IsTile(First(archer).GetPos()));
}

// One swordsman stands on the grid and the other one waits in the tray. The merged card has to go
// on the stage near the first one, not back to the tray.
TEST_F(Strategy, MergedOnTheGridTheyStayThere)
{
    Enter(1);
    const auto first = Give(kSwordsman);
    DragOut(kSwordsman, {2, -3});
    ASSERT_TRUE(first->onStage);
    const Vec2 place = First(first).GetPos();
    Give(kSwordsman);
    for (const auto& card : ShopAreaManager::instance->listShopUnitCards)
        if (card->unitType == kSwordsman && card->IsAvailableToMerge())
            card->Merge();
    const auto merged = UnitManager::GetMyCards().back();
    ASSERT_NE(merged->t, kSwordsman);
    EXPECT_TRUE(merged->onStage);
    EXPECT_LT(Distance(First(merged).GetPos(), place), 1.1f);
}

// Fields the materials of a combination and asks for it twice. During the fight the request must
// fail and leave the number of cards as it was; between phases the same request succeeds and the
// result stands on the grid.
TEST_F(Strategy, NobodyIsCombinedAwayDuringTheFight)
{
    constexpr auto kFirstLegend = static_cast<UnitType>(601);
    Enter(1);
    for (const UnitType material : UnitHelper::GetMergeUnits(kFirstLegend))
        UnitManager::Field(*Give(material), *Kelmir_Strategy::GetEmptyPosition());
    const size_t cards = UnitManager::GetMyCards().size();
    Start();
    EXPECT_FALSE(UnitManager::Mix(kFirstLegend));
    EXPECT_EQ(UnitManager::GetMyCards().size(), cards);
    Conquer();
    EXPECT_TRUE(UnitManager::Mix(kFirstLegend));
    EXPECT_TRUE(UnitManager::GetMyCards().back()->onStage);
}

// The same deadly hit on the hero is tried in two phases. If the enemies have already been struck
// down, the phase is won, no life is lost and he stands again in the next one; if they still live,
// the hit costs one life.
TEST_F(Strategy, ShotsOfTheFallenCostNoLife)
{
    Enter(1);
    for (const bool isWon : {true, false}) {
        Start();
        const int lives = GameManager::Indata().life;
        if (isWon)
            for (BattleEntity* enemy : UnitManager::GetUnits(kEnemy))
                enemy->GetDamage({nullptr, 1e30f}); // they still fall
        UnitManager::GetHero()->GetDamage({nullptr, 1e9f});
        EXPECT_EQ(GameManager::Indata().life, isWon ? lives : lives - 1);
        TakeOffers(); // of the level that they left
        if (!isWon)
            break;
        Run(1.5f);
        EXPECT_EQ(Text("tWave"), "1(2)/2");
        EXPECT_FALSE(UnitManager::GetHero()->IsDead());
        AwaitOffers();
    }
}

// Spreads deadly hits over the frames around the end of a phase: 45 frames, or 0.75 seconds, after
// the last enemy fell, one card is struck per frame. Whichever frame the change falls on, each
// card must have its full number of members afterwards.
TEST_F(Strategy, WhoeverIsHitAtTheVeryEndFightsInTheNextPhase)
{
    constexpr int kUntilHits = 45; // frames; they end with the phase
    Enter(1);
    for (int kind = 201; kind <= 209; ++kind) // more have no room
        UnitManager::Field(*Give(static_cast<UnitType>(kind)), *Kelmir_Strategy::GetEmptyPosition());
    Start();
    for (BattleEntity* enemy : UnitManager::GetUnits(kEnemy))
        enemy->DropNothing(); // no choice between the fall of the last one and the next phase
    UnitManager::KillAllEnemy();
    Run(kUntilHits / 60.0f);
    // Keeps its own copy of the list, so the loops don't depend on what the falls and the change
    // of phase do to the manager's cards.
    const std::vector<UnitManager::Card> cards = UnitManager::GetMyCards();
    for (const UnitManager::Card& card : cards) { // one falls in each frame
        for (BattleEntity* member : UnitManager::GetMembers(*card))
            member->GetDamage({nullptr, 1e9f});
        Loop::Step();
    }
    Run(0.5f);
    ASSERT_FALSE(MapManager::battle());
    for (const UnitManager::Card& card : cards)
        EXPECT_EQ(UnitManager::GetMembers(*card).size(), card->l_id.size()) << static_cast<int>(card->t);
}

// An enemy that appears after the victory must not lead to a second one. Two wins would skip a
// phase and show "2(1)/2" instead of "1(2)/2".
TEST_F(Strategy, EachPhaseIsWonOnce)
{
    Enter(1);
    Start();
    UnitManager::KillAllEnemy();
    Run(0.5f);
    TakeOffers(); // of the level that they left
    UnitManager::Create({.t = static_cast<UnitType>(1001), .m = kEnemy, .p = {0, 4}}, {.hp = 10, .att = 1}); // late
    Run(2.5f);
    EXPECT_EQ(Text("tWave"), "1(2)/2");
    EXPECT_FALSE(MapManager::battle());
}

// Goes through the three answers to the start button: a tap right after the offers is ignored, a
// tap with nobody placed asks first and can be declined, and a tap with a placed card begins the
// fight without a question.
TEST_F(Strategy, TheLastTapForACardBeginsNoFight)
{
    Enter(1);
    Tap(Find("btStart"));
    Run(2);
    EXPECT_FALSE(MapManager::battle() || IsOpen(PopUpState::Popup_Common));
    Tap(Find("btStart")); // nobody is placed
    Run(0.3f);
    Tap(In(PopUpState::Popup_Common, "btNo"));
    Run(2);
    EXPECT_FALSE(MapManager::battle());
    DragOut(UnitManager::GetMyCards().front()->t, {0, -5});
    Tap(Find("btStart"));
    Run(2);
    EXPECT_TRUE(MapManager::battle());
}

// Presses start before the offers have come. The tap must bring them forward instead of starting
// the fight, and they must not open again later: the 2.5 seconds are longer than the wait after
// which AwaitOffers expects them.
TEST_F(Strategy, WhoIsInAHurryLosesNoAlly)
{
    Begin({}, MapHelper::GetMapID(MapType::Strategy));
    Tap(Find("btStart"));
    Run(0.5f);
    EXPECT_FALSE(MapManager::battle());
    EXPECT_TRUE(IsOpen(PopUpState::Popup_Buff));
    TakeOffers();
    EXPECT_EQ(UnitManager::GetMyCards().size(), 2u);
    Run(2.5f);
    EXPECT_FALSE(IsOpen(PopUpState::Popup_Buff)) << "they come once";
}

// Walks through the two waves of two phases, then kills the boss of the last one. A prize is
// offered first and the end waits for the choice, but the result is kept as a win beforehand, so a
// closed game doesn't lose it.
TEST_F(Strategy, TheFallOfTheLastBossLeadsToAPrizeAndTheEnd)
{
    Enter(1);
    for (const char* next : {"1(2)/2", "2(1)/2", "2(2)/2"}) {
        PlayPhase();
        EXPECT_EQ(Text("tWave"), next);
        AwaitOffers();
    }
    // An account is present only while the kept result is written and read, and is removed again
    // so that later tests start without one.
    Orvane::Account.emplace().UserId = "anna";
    Heard end(UEventType::GameStateChanged);
    Start();
    const auto enemies = UnitManager::GetUnits(kEnemy);
    const auto boss = std::ranges::find_if(enemies, [](const auto* one) { return one->GetSort() == UnitSort::Boss; });
    ASSERT_NE(boss, enemies.end());
    EXPECT_FALSE((*boss)->GetExtraData().drop);
    (*boss)->Dead();
    EXPECT_EQ(Enemies(), 0u) << "the others fall with it";
    GameManager::Indata().life = 0;
    EventManager::Invoke_Event(UEventType::HeroDead); // a last arrow takes no victory away
    Run(1.5f);
    ASSERT_TRUE(IsOpen(PopUpState::Popup_Buff));
    Run(5);
    EXPECT_EQ(end.count, 0) << "he may think about it";
    const GameResult kept = UnsentResults::Oldest().value_or(GameResult());
    EXPECT_TRUE(kept.clear) << "the device may end the game now";
    EXPECT_EQ(std::ranges::count(kept.found, RewardType::Item, &Reward::t), 1);
    Orvane::Account.reset();
    TakeOffers();
    Run(1.5f);
    EXPECT_EQ(std::get<0>(end.last), EndResult::Win);
    const auto& rewards = GameManager::Indata().listRewards;
    // The count is still one after the choice, so the prize isn't added a second time to the one
    // already kept.
    EXPECT_EQ(std::ranges::count(rewards, RewardType::Item, &Reward::t), 1);
}

// The hero falls in the fourth and last phase before the enemies do, with a gem lying eight units
// away from him. It still has to be among the rewards, and just once.
TEST_F(Strategy, WhatTheLastPhaseLeavesIsTheHerosEvenWhenHeHasFallen)
{
    Enter(1);
    // With two lives, the one lost below doesn't end the battle, so the phase can still be won.
    GameManager::Indata().life = 2;
    for (int phase = 0; phase < 3; ++phase) {
        PlayPhase();
        AwaitOffers();
    }
    Heard end(UEventType::GameStateChanged);
    Start();
    Run(1.5f); // nothing hurts him at first
    MapObjManager::CreateMapObj(MapObjType::Dia, UnitManager::GetHeroPosition() + Vec2{0, 8});
    UnitManager::GetHero()->GetDamage({nullptr, 1e30f});
    ASSERT_TRUE(UnitManager::GetHero()->IsDead());
    UnitManager::KillAllEnemy();
    // Answers the offers for up to ten seconds, because the end is reported only after the last
    // choice.
    for (int i = 0; i < 20 && !end.count; ++i) {
        TakeOffers();
        Run(0.5f);
    }
    ASSERT_EQ(end.count, 1);
    EXPECT_EQ(std::ranges::count(GameManager::Indata().listRewards, RewardType::Dia, &Reward::t), 1);
}
