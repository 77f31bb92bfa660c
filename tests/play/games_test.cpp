// The games of event rooms, won and lost with the keys that move the hero.
#include "battle/fighters/battle_entity.h"
#include "battle/fighters/battle_helper.h"
#include "battle/hud/battle_scene.h"
#include "battle/maps/map_manager.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/stats/stat_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/local/local_saving.h"
#include "core/readable.h"
#include "engine/animation/animator.h"
#include "modes/kelmir/games/kelmir_event_1.h"
#include "modes/kelmir/games/kelmir_event_2.h"
#include "modes/kelmir/games/kelmir_event_3.h"
#include "modes/kelmir/kelmir_complexity.h"
#include "rules/stats/stat_type.h"

namespace {

// Enter brings a battle to an event room, and Play also starts its game. Enter notes the wave
// clock and the strength of monsters, and ExpectEnd later compares with them, so one of the two
// has to come first.
class Games : public BattleScene
{
protected:
    static constexpr Team kPlayer = BattleHelper::GetMyTeam();

    void Enter(int game, bool byItself = false)
    {
        LocalSaving::GetOption().SetHeroSelf(!byItself);
        LocalSaving::GetOption().SetAutoKelmir(byItself);
        Begin(
            [byItself](OutGameData& loadout) {
                loadout.Check();
                loadout._autoPack = byItself;
            },
            32);
        TakeOffers();
        Run(3);
        // Offers that came up during the three seconds would stop the battle, so they are taken
        // before the room is entered.
        TakeOffers();
        strength = MapManager::GetMapHpUp();
        Kelmir_Complexity::instance->Enter_EventRoom(game + 6);
        Run(2.5f); // until the warning is over
        Picture("1");
        second = WaveManager::GetTimer();
    }
    void Play(int game, bool byItself = false)
    {
        Enter(game, byItself);
        Tap(Find("oBtn"));
    }
    static void Picture(const std::string& name)
    {
        // Without GALLERY only the readability check runs. With it the screen is opened for this
        // moment, and a step of zero seconds draws the scene without moving the game on.
        const bool draws = std::getenv("GALLERY") && Screen::Open(1080, 1920, false);
        if (draws)
            Loop::Step(0);
        ExpectReadable(testing::UnitTest::GetInstance()->current_test_info()->name() + name, SystemLanguage::English);
        if (draws)
            Screen::Close();
    }

    // Sends an event only when the key changes; held is the caller's memory of it. Letting go of a
    // key that was never down sends nothing.
    static void Hold(Key key, bool& held, bool hold)
    {
        if (held != hold)
            Input::Send({.kind = hold ? InputEvent::Kind::KeyDown : InputEvent::Kind::KeyUp, .key = key});
        held = hold;
    }
    static void WalkTo(Vec2 place, float near = 0.4f)
    {
        // With both axes inside this margin no key is held, and he is at most 0.28 away, which is
        // below the default near of 0.4.
        constexpr float kNear = 0.2f; // of each axis
        bool left = false, right = false, up = false, down = false;
        for (int frame = 0; frame < 600 && Distance(UnitManager::GetHeroPosition(), place) > near; ++frame) {
            const Vec2 way = place - UnitManager::GetHeroPosition();
            Hold(Key::A, left, way.x < -kNear);
            Hold(Key::D, right, way.x > kNear);
            Hold(Key::S, down, way.y < -kNear);
            Hold(Key::W, up, way.y > kNear);
            Loop::Step();
        }
        Hold(Key::A, left, false);
        Hold(Key::D, right, false);
        Hold(Key::S, down, false);
        Hold(Key::W, up, false);
        Loop::Step();
        EXPECT_LT(Distance(UnitManager::GetHeroPosition(), place), near + kNear);
    }
    template <class T>
    static std::vector<T*> All()
    {
        return MapManager::GetMap()->object->AllBelow<T>();
    }

    static float Curse() { return StatManager::GetStatValue(StatType::Curse_Mon_Atk_Up, kPlayer); }
    // The game ends within that time, the fight goes on where it stopped, and nothing comes later.
    void ExpectEnd(float seconds, float curse) const
    {
        EXPECT_TRUE(WaveManager::_stopSummoning());
        EXPECT_EQ(WaveManager::GetTimer(), second);
        EXPECT_EQ(Curse(), 0);
        for (int frames = Round(seconds * 60); frames > 0 && WaveManager::_stopSummoning(); --frames)
            Loop::Step();
        // Looks at once and again two seconds later, so that a curse that comes twice, or a game
        // that stops the waves again, is noticed.
        for (int i = 0; i < 2; ++i) {
            EXPECT_FLOAT_EQ(Curse(), curse);
            EXPECT_FLOAT_EQ(StatManager::GetStatValue(StatType::Curse_Mon_Hp_Up, kPlayer), curse);
            EXPECT_FALSE(WaveManager::_stopSummoning());
            Run(2);
        }
        EXPECT_GT(WaveManager::GetTimer(), second);
        EXPECT_FLOAT_EQ(MapManager::GetMapHpUp(), strength);
    }

    // ---- The shuffle game
    static Event_1_Object& Cup(bool correct)
    {
        const auto cups = All<Event_1_Object>();
        return **std::ranges::find(cups, correct, &Event_1_Object::IsCorrect);
    }
    // ---- The memory game: turns two cards that match, or do not.
    void Turn(bool matching)
    {
        std::vector<Event_2_Object*> cards = All<Event_2_Object>();
        std::erase_if(cards, &Event_2_Object::IsSuccess);
        const int type = cards[0]->GetType();
        Event_2_Object* other = nullptr;
        // The first card left sets the type. With types 3, 5, 3 a matching turn takes the third
        // card and a wrong one the second. For a wrong turn two types must be left.
        for (size_t i = 1; i < cards.size() && !other; ++i)
            if ((cards[i]->GetType() == type) == matching)
                other = cards[i];
        for (const Event_2_Object* card : {cards[0], other}) {
            WalkTo(card->object->Position());
            Run(1.6f);
        }
        Run(0.45f);
    }
    // ---- The ball game
    static Event_3_Object& Target(bool most)
    {
        const auto targets = All<Event_3_Object>();
        const auto [least, top] = std::ranges::minmax_element(targets, {}, &Event_3_Object::GetCollisionCount);
        // If the counts were equal, neither target would be the right or the wrong one, and the
        // tests that rest on it would mean nothing.
        EXPECT_LT((*least)->GetCollisionCount(), (*top)->GetCollisionCount());
        return **(most ? top : least);
    }

    int second = 0;     // of the wave clock when the game began
    float strength = 0; // of monsters before it
};

TEST_F(Games, CupsWon)
{
    Play(1);
    Run(2);
    Picture("2");
    Run(4);
    WalkTo(Cup(true).GetHeroAuto());
    Run(1.5f);
    Picture("3");
    ExpectEnd(2, 0);
}

// It goes on with the fight that was running: no horn begins another one.
TEST_F(Games, NoHornBlowsAtTheFirstOfferAfterIt)
{
    Play(1);
    BuffManager::AddBuff(1, "", false);
    ASSERT_TRUE(IsOpen(PopUpState::Popup_Buff));
    TakeOffers();
    EXPECT_FALSE(IsOpen(PopUpState::Popup_TimeCharge));
}

TEST_F(Games, CupsLost)
{
    Play(1);
    Run(6);
    WalkTo(Cup(true).GetHeroAuto());
    // One second is too short to settle the choice: in CupsWon the game still runs after 1.5. The
    // curse of 2 then shows that the wrong cup counted.
    Run(1);
    WalkTo(Cup(false).GetHeroAuto()); // changes his mind: the time begins anew
    ExpectEnd(3.6f, 2);
    Picture("2");
}

// The result of his choice comes after the end.
TEST_F(Games, CupsChosenAsTimeRunsOut)
{
    Play(1);
    const double start = Time::SceneTime();
    Run(6);
    const Event_1_Object& cup = Cup(true);
    const Vec2 place = cup.object->Position();
    WalkTo(place - Vec2{0, 3.8f}); // just out of reach
    // Steps to a point on the scene clock, because the walk before took an unknown number of
    // frames. Going to the cup at 56.4 seconds shows the success by 59.9, before the game has
    // ended, and ExpectEnd then gives it 0.6 seconds more.
    while (Time::SceneTime() < start + 56.4)
        Loop::Step();
    WalkTo(place - Vec2{0, 2.2f});
    while (Time::SceneTime() < start + 59.9)
        Loop::Step();
    EXPECT_EQ(cup.object->Get<Animator>()->Current(), "Success");
    ExpectEnd(0.6f, 0);
}

TEST_F(Games, CardsWon)
{
    Play(2);
    Run(1);
    Picture("2");
    Run(4.2f);
    Turn(false);
    Picture("3");
    for (int pair = 0; pair < 8; ++pair) {
        EXPECT_TRUE(WaveManager::_stopSummoning()) << pair;
        Turn(true);
        if (pair == 3)
            Picture("4");
    }
    EXPECT_FALSE(WaveManager::_stopSummoning());
}

TEST_F(Games, CardsLeftOver)
{
    Play(2);
    Run(5.2f);
    for (int pair = 0; pair < 5; ++pair)
        Turn(true);
    // Leads him away, so that he turns no more cards. The three pairs left bring the curse of 3.3
    // when the game ends.
    WalkTo({0, -6});
    ExpectEnd(90, 3.3f);
}

TEST_F(Games, BallsWon)
{
    Play(3);
    Run(2);
    Picture("2");
    for (int i = 0; i < 16; ++i) {
        Run(0.5f);
        for (const Event_3_Object_Ball* ball : All<Event_3_Object_Ball>())
            EXPECT_TRUE(MapManager::GetMap()->IsInMap(ball->object->Position() * 0.8f)); // edges and all
    }
    Run(0.2f);
    WalkTo(Target(true).object->Position(), 1.6f);
    Run(1.5f);
    Picture("3");
    ExpectEnd(1.7f, 0);
}

TEST_F(Games, WhoStandsBesideATargetWhileTheBallsFlyHasNotChosenIt)
{
    Play(3);
    const Vec2 place = All<Event_3_Object>().front()->GetHeroAuto();
    WalkTo(place);
    // He has stood there since before a target could be chosen, which is after about 10 seconds,
    // and that must not count. Leaving and coming back does choose it, and the game ends within
    // the 3.2 seconds below.
    Run(14);
    EXPECT_TRUE(WaveManager::_stopSummoning());
    WalkTo({});
    WalkTo(place);
    Run(3.2f);
    EXPECT_FALSE(WaveManager::_stopSummoning());
}

TEST_F(Games, BeginByThemselvesOnceThePlayerSwitchesToIt)
{
    Enter(1);
    GameManager::outData()._autoPack = true;
    const auto hasBegun = [] { return !Find("oBtn").ActiveSelf(); };
    UserOption& option = LocalSaving::GetOption();
    option.SetAutoKelmir(true);
    Run(1);
    option.SetAutoKelmir(false);
    // One second of automatic play is not enough to begin, and switching it off must drop the
    // count: five more seconds bring nothing. Switched on again, it begins within 3.2.
    Run(5);
    EXPECT_FALSE(hasBegun()) << "he reads on";
    option.SetAutoKelmir(true);
    Run(3.2f);
    EXPECT_TRUE(hasBegun());
}

TEST_F(Games, AHeroWhoLeadsHimselfKeepsToHisChoice)
{
    for (const auto& [game, start] : {std::pair(1, 5.5f), std::pair(3, 10.2f)}) {
        Play(game, true);
        Run(start);
        for (int i = 0; i < 3; ++i)
            MapObjManager::CreateOakBarrel();
        // With lives left he can come back after a blow that is meant to exceed whatever health he
        // has. He must then still make his choice, though barrels stand about.
        GameManager::Indata().life = 2;
        UnitManager::GetHero()->GetDamage({nullptr, 1e30f});
        ASSERT_TRUE(UnitManager::GetHero()->IsDead());
        Run(30); // he needs a while to come back
        EXPECT_FALSE(WaveManager::_stopSummoning()) << "game " << game;
    }
}

// Automatic play leads him again only when he has chosen there, whether the player let go before the choice opened or
// after it.
TEST_F(Games, AHeroWhomThePlayerHasLedStaysThere)
{
    for (const auto& [game, opens] : {std::pair(1, 5.3f), std::pair(2, 5.0f), std::pair(3, 10.0f)})
        for (const float early : {0.5f, 2.5f}) {
            Play(game, true);
            // Game 1 opens at 5.3: with 0.5 he is led from 4.8 to 5.8 and let go after the
            // opening, with 2.5 from 2.8 to 3.8, before it. Either way the last look comes 1.6
            // seconds after the opening.
            Run(opens - early);
            bool held = false;
            Hold(Key::S, held, true);
            Run(1);
            MapObjManager::CreateOakBarrel();
            Hold(Key::S, held, false);
            Run(0.1f);
            const Vec2 place = UnitManager::GetHeroPosition();
            Run(early + 0.5f);
            EXPECT_EQ(UnitManager::GetHeroPosition(), place) << "game " << game << ", " << early;
        }
}

TEST_F(Games, AutomaticPlayGoesOnAfterACardThatThePlayerHasChosen)
{
    Play(2, true);
    Run(4);
    const Vec2 place = All<Event_2_Object>().front()->object->Position();
    WalkTo(place);
    // Automatic play must go on to another card in this time, so he has to end more than 1 away
    // from the one he was led to.
    Run(4);
    EXPECT_GT(Distance(UnitManager::GetHeroPosition(), place), 1);
}

TEST_F(Games, BallsLost)
{
    Play(3);
    Run(10.2f);
    WalkTo(Target(false).object->Position(), 1.6f);
    ExpectEnd(3.2f, 2);
}

} // namespace
