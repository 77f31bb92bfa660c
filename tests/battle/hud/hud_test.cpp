/*
 * Plays the battle's controls and displays the way a finger or a key would, and checks what they
 * announce and show. A typical test begins a battle, takes the first offers, which hold the clock
 * at zero, and then acts. Heard objects count the events of the bus, while other checks read the
 * widgets or the time scale directly. Offers can come up again while time runs, so longer tests
 * take them before they tap once more.
 */
#include "battle/hud/battle_scene.h"
#include "battle/tables.h"
#include "battle/waves/wave_manager.h"
#include "characters/heroes/hero.h"
#include "engine/animation/animator.h"
#include "engine/lists.h"
#include "engine/text/label.h"
#include "hud/bt_speed.h"
#include "hud/move_pad.h"
#include "hud/popup_mix_new.h"
#include "hud/ui_buff_manager.h"
#include "rules/units/unit_helper.h"

namespace {

using Hud = BattleScene;

// An open place on the field, where a press reaches the stick and no button.
constexpr Vec2 kField{400, 1000};

TEST_F(Hud, TheStickAnnouncesTheWayOfTheFinger)
{
    Begin();
    TakeOffers();
    Heard begins(UEventType::PadBeginDrag), ends(UEventType::PadEndDrag);
    Heard moves(UEventType::PadDrag);
    const Object& hint = *Find("movePad").Find("hint");
    EXPECT_TRUE(hint.ActiveSelf());
    Player::Press(kField); // the stick comes to the finger
    // The push must be longer than 8 and at most 12 to start a drag; both sides of that limit are
    // tried.
    Player::Move(kField + Vec2{8, 0});
    EXPECT_EQ(begins.count, 0); // too near to its middle
    Player::Move(kField + Vec2{12, 0});
    EXPECT_EQ(begins.count, 1);
    EXPECT_EQ(std::get<0>(moves.last), (Vec2{12, 0})) << "a short push is one, too";
    Player::Move(kField + Vec2{0, 700});
    const auto way = std::get<0>(moves.last);
    EXPECT_NEAR(way.x, 0, 0.01f);
    // The finger went 700 up, but the announced way is cut to a length of 150 and keeps its
    // direction.
    EXPECT_NEAR(way.y, 150, 1); // no farther than its rim
    Player::Release(kField);
    EXPECT_EQ(ends.count, 1);
    EXPECT_FALSE(MovePad::IsDragging());

    EXPECT_FALSE(hint.ActiveSelf());
    // A second battle in the same test: the hint has to stay away once the stick has been used.
    Begin();
    EXPECT_FALSE(Find("movePad").Find("hint")->ActiveSelf()); // the player knows
}

TEST_F(Hud, ADragEndsWithWhatTakesTheStickAway)
{
    Begin();
    TakeOffers();
    // Three ways to lose the stick while the finger is still down: the pad is switched off, offers
    // open over it, or the hero's death is announced.
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"hidden", [] { MovePad::EnableCollider(false); }},
        {"offers", [] { BuffManager::AddBuff(1, "", false); }},
        {"death", [] { EventManager::Invoke_Event(UEventType::HeroDead); }},
    };
    for (const auto& [name, takeAway] : cases) {
        // Made anew for each case, so that its count starts at 0.
        Heard ends(UEventType::PadEndDrag);
        Player::Press(kField);
        Player::Move(kField + Vec2{100, 0});
        EXPECT_TRUE(MovePad::IsDragging()) << name;
        takeAway();
        EXPECT_EQ(ends.count, 1) << name;
        // The finger is still down and moves on. This must neither start a new drag nor bring a
        // second end when it is lifted.
        Player::Move(kField + Vec2{200, 0});
        Player::Release(kField);
        EXPECT_FALSE(MovePad::IsDragging()) << name;
        EXPECT_EQ(ends.count, 1) << name;
        // Undoes what the case did, the pad switched off or the offers opened, so that the next
        // one can drag again.
        MovePad::EnableCollider(true);
        TakeOffers();
    }
}

TEST_F(Hud, AFingerThatRestsSteersOn)
{
    Begin();
    TakeOffers();
    Hero& hero = *Hero::Get();
    Player::Press(kField);
    Player::Move(kField + Vec2{0, 100});
    Player::Move(kField + Vec2{0, 200});
    // From here on the finger sends no further moves, so the next step has to take up the held
    // direction by itself.
    hero.SetState(BattleEntity::State::Idle); // his last enemy is gone
    Loop::Step();
    EXPECT_EQ(hero.GetState(), BattleEntity::State::Move);
    MovePad::EnableCollider(false); // the pad no longer leads him
    // Checked without a step in between: the animation has to change at the moment the pad is
    // switched off.
    EXPECT_EQ(hero.object->Get<Animator>()->Current(), "Idle") << "he would run on the spot";
    Player::Release(kField);
}

TEST_F(Hud, KeysSteerToo)
{
    Begin();
    TakeOffers();
    Heard moves(UEventType::PadDrag);
    Heard ends(UEventType::PadEndDrag);
    Player::Do({.kind = Player::Kind::KeyDown, .key = Key::W});
    Player::Do({.kind = Player::Kind::KeyDown, .key = Key::D});
    // Two keys make a diagonal of length 1, hence 0.707 on each axis and not 1.
    EXPECT_NEAR(std::get<0>(moves.last).x, 0.707f, 0.001f);
    Player::Do({.kind = Player::Kind::KeyDown, .key = Key::A}); // against D: only up is left
    EXPECT_EQ(std::get<0>(moves.last), (Vec2{0, 1}));
    MovePad::EnableCollider(false);
    // The keys are still held; switching the pad off ends their drag just as it does that of a
    // finger.
    EXPECT_EQ(ends.count, 1);
    for (const Key key : {Key::W, Key::D, Key::A})
        Player::Do({.kind = Player::Kind::KeyUp, .key = key});
}

TEST_F(Hud, TheSpeedIsThePlayersChoiceAndPopupsHoldTheBattle)
{
    LocalSaving::GetOption().SetSpeed(BattleSpeed::x3); // a speed that he doesn't own in this battle
    Begin();
    EXPECT_EQ(Time::Scale(), 0); // the first offers
    TakeOffers();
    // The saved x3 falls back to 1.5 here, and the button then goes back and forth between 1.5 and
    // 1.
    EXPECT_FLOAT_EQ(Time::Scale(), 1.5f);
    Object& button = Find("speed");
    Tap(button);
    EXPECT_FLOAT_EQ(Time::Scale(), 1);
    Tap(button);
    EXPECT_FLOAT_EQ(Time::Scale(), 1.5f);

    Tap(Find("option"));
    ASSERT_TRUE(IsOpen(PopUpState::Popup_InGameOption));
    PopUpManager::ShowPopUp(PopUpState::Popup_Common);
    // Two popups are open now, and the clock may go on only when both are gone.
    EXPECT_EQ(Time::Scale(), 0);
    PopUpManager::HidePopup(PopUpState::Popup_Common);
    EXPECT_EQ(Time::Scale(), 0); // the other one is still open
    {
        // The request lasts as long as this variable. With the last popup closed it sets the scale
        // to 0.1, not to 0.1 times 1.5, and the end of the block gives 1.5 back.
        const Time::Request drag = Time::Slow(0.1f);
        PopUpManager::HidePopup(PopUpState::Popup_InGameOption);
        EXPECT_FLOAT_EQ(Time::Scale(), 0.1f);
    }
    EXPECT_FLOAT_EQ(Time::Scale(), 1.5f);
    // The battle's speed must end with its button. The step lets the destruction take effect
    // before the scale is read.
    Destroy(&button);
    Loop::Step();
    EXPECT_FLOAT_EQ(Time::Scale(), 1) << "the lobby is in no hurry";
}

TEST_F(Hud, WhoComesBackToTheGameFindsTheBattleWaiting)
{
    Begin();
    TakeOffers();
    Run(1);
    // Wave 1 has to come first: nothing closes the options that wave 2 opens.
    for (const int wave : {1, 2}) {
        WaveManager::wave = wave;
        // Pausing and resuming the loop stands for leaving the game and coming back.
        Loop::SetPaused(true);
        Loop::SetPaused(false);
        EXPECT_EQ(IsOpen(PopUpState::Popup_InGameOption), wave > 1) << "there is nothing to lose in the first wave";
    }
}

TEST_F(Hud, BackWhileTheBattleLoadsOpensNothing)
{
    GameManager::SetOutData({});
    // Changes the scene without Begin, which would run half a second and leave no moment in which
    // the battle is still loading.
    SceneManager::ChangeScene_Sync(eSceneType::InGame);
    Player::Strike(Key::Escape);
    Run(0.5f);
    EXPECT_TRUE(IsOpen(PopUpState::Popup_Buff));
    EXPECT_FALSE(IsOpen(PopUpState::Popup_InGameOption));
}

TEST_F(Hud, WhoLeavesAtTheFirstChoiceHearsNoHorn)
{
    for (const int map : {1, 11}) {
        Begin({}, map);
        ASSERT_TRUE(IsOpen(PopUpState::Popup_Buff));
        // Ends the battle while the first offers are still open, so closing them must not go on to
        // the next popup.
        GameManager::GameEnd(EndResult::UserExit);
        Run(0.1f);
        EXPECT_FALSE(IsOpen(PopUpState::Popup_TimeCharge));
        Loop::Reset();
    }
}

TEST_F(Hud, TheNextBattleGoesOnAtTheChosenSpeed)
{
    Begin();
    TakeOffers();
    // One tap from the starting speed of 1 chooses 1.5, which the next battle has to take over.
    Tap(Find("speed"));
    GameManager::GameEnd(EndResult::UserExit);
    Run(0.3f);
    Tap(In(PopUpState::Popup_GameResult, "btOkay"));
    Run(0.1f);
    Begin();
    TakeOffers();
    EXPECT_FLOAT_EQ(Time::Scale(), 1.5f);

    // Written straight into the field, so the value reaches the next battle as it is; it must then
    // run at 1.
    LocalSaving::GetOption().speed = static_cast<BattleSpeed>(-1); // a damaged record
    Begin();
    TakeOffers();
    EXPECT_FLOAT_EQ(Time::Scale(), 1);
}

TEST_F(Hud, ADragOverTheSynergiesSteersToo)
{
    Begin();
    TakeOffers();
    const Object& synergy = *Find("synergies").FindBelow("uiElement");
    ASSERT_TRUE(synergy.ActiveInHierarchy());
    Heard moves(UEventType::PadDrag);
    // The drag starts on a synergy, yet the pad has to get it and the synergy must not take it for
    // a tap. The plain tap afterwards still opens the popup.
    Player::Drag(CenterOf(synergy), CenterOf(synergy) + Vec2{100, 100});
    EXPECT_GT(moves.count, 0);
    EXPECT_FALSE(IsOpen(PopUpState::Popup_Synergy));
    Tap(synergy);
    EXPECT_TRUE(IsOpen(PopUpState::Popup_Synergy));
}

TEST_F(Hud, RecallCoolsDown)
{
    constexpr UnitType kCrimsonKnight{104};
    Begin([](OutGameData& loadout) { loadout._hero.t = kCrimsonKnight; });
    TakeOffers();
    UnitManager::GetHero()->GetDamage({nullptr, 1e9f}); // this hero fights on after his fall, and still leads
    Heard calls(UEventType::RecallBtnPressed);
    Tap(Find("recall"));
    // Comes right after the first tap, within the cooldown, and must not be announced.
    Tap(Find("recall"));
    EXPECT_EQ(calls.count, 1);
    Run(10.1f);
    // Offers that came up during the ten seconds would lie over the button.
    TakeOffers();
    Tap(Find("recall"));
    EXPECT_EQ(calls.count, 2);
}

TEST_F(Hud, ABossHasToFallInTime)
{
    constexpr int kSeconds = 20;
    Tables tables;
    // Changed before Begin, so that the battle starts with the short time limit.
    Tables::Change(Chart::Chart_MapManager, 11, {{"BossTimer", std::to_string(kSeconds)}});
    Begin();
    TakeOffers();
    Heard end(UEventType::GameStateChanged);
    Object& panel = *Find("boss").Find("oImage");
    EXPECT_FALSE(panel.ActiveSelf());
    const auto boss = std::ranges::find_if(UnitHelper::GetData(),
                                           [](const UnitRow& row) { return row.IsBoss && row.Sort == UnitSort::Boss; });
    // With 1e9 health, no attack and no speed the boss neither falls nor ends the battle himself,
    // so the timer alone decides.
    UnitManager::Create({.t = boss->t, .m = Team::B, .p = {0, 6}}, {.hp = 1e9f, .att = 0, .moveSpeed = 0});
    Run(0.1f);
    EXPECT_TRUE(panel.ActiveSelf());
    // Goes on second by second, since offers stop the clock until they are taken. Two seconds
    // beyond the limit are allowed, and the first change of the game's state ends the loop.
    for (int i = 0; i < kSeconds + 2 && end.count == 0; ++i) {
        Run(1);
        TakeOffers();
    }
    EXPECT_EQ(std::get<0>(end.last), EndResult::DefeatByBossTimer);
}

TEST_F(Hud, TheLastWavesTimeStopsAtZero)
{
    Begin();
    const Wave* wave = WaveManager::GetCurrentWave();
    ASSERT_TRUE(wave);
    // The wave ends at time plus duration. Five seconds before that leave 00:05; five seconds
    // after it must show 00:00 and nothing negative.
    const std::pair<int, const char*> cases[] = {{wave->time + wave->duration - 5, "00:05"},
                                                 {wave->time + wave->duration + 5, "00:00"}};
    for (const auto& [clock, text] : cases) {
        // The event is sent by hand and the label read at once, without waiting for the real
        // clock.
        EventManager::Invoke_Event(UEventType::InGameTimer, clock, wave, 1);
        EXPECT_EQ(Find("wave").Find("tTimer")->Get<Label>()->text, text);
    }
}

TEST_F(Hud, NothingAboveTheFieldHidesSomethingElse)
{
    const auto area = [](std::string_view name) { return Find(name).Get<RectTransform>()->WorldBounds(); };
    for (const int map : {102, 103}) { // their scores have bars of their own
        Begin([](OutGameData& loadout) { loadout.Check(); }, map);
        // The y axis points up, so from top to bottom come the buffs, the score and the return
        // button. They may touch but not overlap.
        EXPECT_LE(area("oScore").max.y, area("buffs").min.y) << map;
        EXPECT_LE(area("return").max.y, area("oScore").min.y) << map;
        Loop::Reset();
    }
}

TEST_F(Hud, BuffIconsCountDownAndMayRenewThemselves)
{
    Begin();
    TakeOffers();
    int ends = 0;
    constexpr BuffIconType kType = BuffIconType::HeroEarthquake;
    // Each count lets 0.05 seconds pass first, which adds to the times below.
    const auto shown = [] {
        Run(0.05f);
        return std::ranges::count_if(Find("buffs").AllBelow<UiBuffIconElement>(),
                                     [](const auto* icon) { return icon->object->ActiveSelf(); });
    };
    UiBuffManager::AddBuff(kType, 4.3f);
    // The same type again makes no second icon, and its shorter time replaces the 4.3 seconds: the
    // end comes after 0.5.
    UiBuffManager::AddBuff(kType, 0.5f, [&ends] {
        ++ends;
        // Adds the type again from within its own ending, so the clearing of the old buff must not
        // take the new one along.
        UiBuffManager::AddBuff(kType, 2);
    });
    EXPECT_EQ(shown(), 1);
    Run(0.6f);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(shown(), 1);
    // Renewed after 0.5 seconds and read after about 0.7, the buff has some 1.8 seconds left,
    // which must read 2 and not 1.
    EXPECT_EQ(Find("buffs").FindBelow("tTimer")->Get<Label>()->text, "2");
    // A buff with a text in place of a duration doesn't run out. It outlasts the 2.5 seconds below
    // and goes when it is removed.
    UiBuffManager::AddBuff(BuffIconType::MapBuff_1, "90%");
    EXPECT_EQ(shown(), 2);
    Run(2.5f);
    EXPECT_EQ(shown(), 1);
    UiBuffManager::RemoveBuff(BuffIconType::MapBuff_1);
    EXPECT_EQ(shown(), 0);
}

TEST_F(Hud, TheExplanationOfABoostEndsWithTheTouchAlsoWhenItsIconHasMoved)
{
    Begin();
    TakeOffers();
    constexpr BuffIconType kBoost = BuffIconType::Hero_Atk_Up_By_Sending;
    // The boost's icon is the last in the row in the first round and has a neighbour behind it in
    // the second. After the move the finger is therefore over no icon, or over a different one.
    for (const bool isLast : {true, false}) {
        UiBuffManager::AddBuff(BuffIconType::HeroEarthquake, 0.5f);
        UiBuffManager::AddBuff(kBoost, 5);
        if (!isLast)
            UiBuffManager::AddBuff(BuffIconType::MapBuff_1, "90%");
        Run(0.1f);
        const Vec2 place = CenterOf(*Find("buffs").AllBelow<UiBuffIconElement>().at(1)->object);
        Player::Press(place);
        EXPECT_TRUE(Find("oBuffExplain").ActiveSelf());
        // The first icon had 0.5 seconds and is gone after 0.7, so the boost moves up while the
        // finger rests on its old place.
        Run(0.6f);
        Player::Release(place);
        // The release must close the explanation although the icon that was pressed is no longer
        // under the finger.
        EXPECT_FALSE(Find("oBuffExplain").ActiveSelf()) << isLast;
        UiBuffManager::RemoveBuff(kBoost);
    }
}

TEST_F(Hud, AStrongUnitIsMergedFromItsParts)
{
    Begin();
    TakeOffers();
    Object& badge = *Find("merge").FindBelow("oTicker");
    EXPECT_FALSE(badge.ActiveSelf());
    // Looks for a legendary unit that has a recipe at all, so the test doesn't depend on a certain
    // one.
    const auto strong = std::ranges::find_if(UnitManager::e_units, [](UnitType type) {
        return UnitHelper::GetUnitInGrade(type) == UnitGrade::Legend && !UnitHelper::GetMergeUnits(type).empty();
    });
    ASSERT_NE(strong, UnitManager::e_units.end());
    for (const UnitType part : UnitHelper::GetMergeUnits(*strong))
        UnitManager::AddMyUnitCard(part);
    // The badge has to light up with the last part added, without a step of the loop.
    EXPECT_TRUE(badge.ActiveSelf());

    Heard merged(UEventType::UnitCombined);
    // `meanwhile` runs between the showing of the recipes and the tap, so that the hand can change
    // behind an open list.
    const auto merge = [](const std::function<void()>& meanwhile) {
        Tap(Find("merge"));
        Run(0.5f); // he reads
        ASSERT_TRUE(IsOpen(PopUpState::Popup_MixNew));
        const auto buttons = PopUpManager::GetPopup(PopUpState::Popup_MixNew)->object->AllBelow<UiMixElement>();
        meanwhile();
        Tap(*buttons.front()->object->FindBelow("oMixBtn")); // recipes that can be made come first
    };
    const UnitType part = UnitHelper::GetMergeUnits(*strong).front();
    merge([part] { UnitManager::RemoveMyUnitCard(UnitManager::GetMyCard(part)); });
    EXPECT_EQ(merged.count, 0) << "a part has gone since the recipe was shown";
    // Puts the missing part back, so the second attempt differs from the first only in that
    // nothing happens meanwhile.
    UnitManager::AddMyUnitCard(part);
    merge([] {});
    EXPECT_EQ(merged.count, 1);
    EXPECT_TRUE(UnitManager::IsMyCard(std::get<0>(merged.last)));
    EXPECT_FALSE(IsOpen(PopUpState::Popup_MixNew));
}

TEST_F(Hud, RecipesSayOnceWhyTheyAreLocked)
{
    Begin();
    TakeOffers();
    Object& recipes = *PopUpManager::ShowPopUp(PopUpState::Popup_MixNew)->object;
    std::vector<std::string> said;
    // Goes through the rows in the order in which they are found, as the first row with a reason
    // is the one that has to show it.
    for (const auto* row : recipes.AllBelow<UiMixElement>()) {
        const std::string& reason = row->object->FindBelow("tLockReason")->Get<Label>()->text;
        const bool isSaid = Contains(said, reason), isLocked = row->object->FindBelow("oLock")->ActiveSelf();
        // Of two rows locked for the same reason the first shows it and the second hides it; a row
        // that isn't locked shows none.
        EXPECT_EQ(row->object->FindBelow("oReason")->ActiveSelf(), isLocked && !isSaid);
        if (isLocked && !isSaid)
            said.push_back(reason);
    }
    // Without any locked recipe the loop would have proved nothing about the reasons.
    EXPECT_FALSE(said.empty());
}

} // namespace
