/*
 * Drives one hero by the pad, by automatic play and by events, and checks where he goes, whom he
 * strikes and what is left of an earlier life. A test summons him, puts walls, dummies or stats
 * around him, lets time run and then reads his position, state or animation and the health that
 * others lost. Many checks lie just before or just after a time limit, so the lengths of the runs
 * belong together and can't be changed one by one.
 */
#include "battle/heroes/hero_field.h"
#include "core/events/event_manager.h"
#include "engine/animation/animator.h"
#include "rules/maps/map_helper.h"
#include "rules/stats/stat_type.h"

namespace {

class HeroTest : public HeroField
{
protected:
    // Sends the direction anew before each frame and counts 60 frames to a second, so half a
    // second makes 30 steps. The drag is ended at the last, or he would go on walking in the
    // checks that follow.
    static void Pad(Vec2 direction, float seconds)
    {
        EventManager::Invoke_Event(UEventType::PadBeginDrag);
        for (int frames = Round(seconds * 60); frames > 0; --frames) {
            EventManager::Invoke_Event(UEventType::PadDrag, direction);
            Loop::Step();
        }
        EventManager::Invoke_Event(UEventType::PadEndDrag);
    }
};

} // namespace

TEST_F(HeroTest, WalksUnderThePad)
{
    Hero& hero = Summon();
    const float speed = hero.GetMoveSpeed();
    Pad({0.01f, 0}, 1); // at full speed, however little the pad is moved
    EXPECT_NEAR(hero.GetPos().x, speed, 0.1f);
    EXPECT_EQ(hero.dir, Dir::Right);
    Pad({-1, 0.1f}, 1); // to the nearest of its directions
    EXPECT_NEAR(hero.GetPos().x, 0, 0.1f);
    // Taken as it is, the direction {-1, 0.1} would lift him by 0.0995 of his speed in this
    // second. The far smaller share shows that he was turned to one of a fixed set of directions.
    EXPECT_NEAR(hero.GetPos().y, speed * 0.0157f, 0.05f);
    EXPECT_EQ(hero.dir, Dir::Left);
    const Vec2 end = hero.GetPos();
    Run(0.5f);
    EXPECT_EQ(hero.GetPos(), end);
    EXPECT_EQ(hero.GetState(), BattleEntity::State::Idle);
}

TEST_F(HeroTest, WallsStopHim)
{
    const auto build = [](const char* layer, float x) {
        Object& wall = NewObject("wall");
        wall.SetLayer(Layers::Find(layer));
        wall.SetPosition({x, 0});
        wall.Add<Collider>().SetSize({1, 10});
    };
    build("NavObstacle", 3);
    build("Tile_Wall", 6); // the fence around the field
    Hero& hero = Summon();
    Pad({1, 0}, 4);
    // The wall is 1 wide around x = 3, so its near face is at 2.5, and his centre stops 0.35
    // before that, at 2.15. The fence below gives 5.15 in the same way.
    EXPECT_NEAR(hero.GetPos().x, 3 - 0.5f - 0.35f, 0.05f);
    Give(A, StatType::Hero_Pass_Through_Wall, {1});
    // With a new life he walks the same way again, now with the stat. It opens the obstacle for
    // him but not the fence.
    hero.Dead();
    UnitManager::ReviveHero(1);
    Pad({1, 0}, 4);
    EXPECT_NEAR(hero.GetPos().x, 6 - 0.5f - 0.35f, 0.05f);
}

TEST_F(HeroTest, GoesForEnemiesOnlyWhenThePlayerLetsHim)
{
    Hero& hero = Summon();
    Unit& enemy = Dummy({8, 3});
    // The dummy is about 8.5 away, out of his reach, so it can lose health only after he has
    // walked.
    Run(2);
    EXPECT_EQ(hero.GetPos(), Vec2());
    EXPECT_EQ(Lost(enemy), 0);
    Play(true);
    Run(5);
    EXPECT_GT(Lost(enemy), 0);
    EXPECT_LT(Distance(hero.GetPos(), enemy.GetPos()), hero.GetRange() + 0.5f) << "and no further";
    const float before = Lost(enemy);
    Play(false);
    Run(3);
    EXPECT_GT(Lost(enemy), before) << "he strikes who is in range";
}

TEST_F(HeroTest, LeavesThoseAloneWhoHide)
{
    constexpr int kChameleon = 645;
    Hero& hero = Summon();
    hero.SetFullHp(1e9f);
    hero.SetHp(1e9f);
    Unit& other = Dummy({8, 0});
    Play(true);
    for (const float pause : {0.0f, 1.0f}) { // whether he is just striking or has struck long ago
        Unit& chameleon = Place(kChameleon, B, hero.GetPos() - Vec2{1, 0});
        Run(kArrival);
        chameleon.AddCC(CC::Stun(1000));
        Run(1);
        ASSERT_EQ(hero.GetState(), BattleEntity::State::Atk);
        // With a pause of 0 he may strike again at once. With 1 he gets a cool time of 2 seconds,
        // of which one has passed when the chameleon hides.
        hero.SetCoolTime(2 * pause);
        Run(pause);
        const float before = Lost(other);
        // A blow this heavy doesn't kill the chameleon but makes it hide, which IsNotTargetAble
        // confirms below. He must then turn to the other one, though the chameleon is still beside
        // him.
        chameleon.GetDamage({nullptr, 1e9f});
        Run(6);
        EXPECT_TRUE(chameleon.IsNotTargetAble());
        EXPECT_GT(Lost(other), before) << "after " << pause;
        chameleon.Dead();
        // Back in the middle he has the other dummy at a distance of 8 again, as in the first
        // round.
        hero.Teleport({});
    }
}

TEST_F(HeroTest, GoesToAnOpenDoorUntilTheRoomHasChanged)
{
    Hero& hero = Summon();
    Dummy({-8, 0});
    Play(true);
    hero.Auto_Goto_Open({20, 0});
    EventManager::Invoke_Event(UEventType::KelmirRoomChanged, nullptr, nullptr); // still about the room that he leaves
    Run(3);
    EXPECT_GT(hero.GetPos().x, 5);
    EXPECT_EQ(hero.GetState(), BattleEntity::State::Move_Force);
    // The second change of rooms ends the forced walk within the event itself, as no time runs
    // before the state is read.
    EventManager::Invoke_Event(UEventType::KelmirRoomChanged, nullptr, nullptr);
    EXPECT_EQ(hero.GetState(), BattleEntity::State::Idle);
    Run(6);
    EXPECT_LT(hero.GetPos().x, 0) << "back to the enemies";
}

TEST_F(HeroTest, CallsNobodyBackWhoHasBeenGivenHisPlace)
{
    constexpr std::pair<MapType, bool> kModes[] = {
        {MapType::Normal, true}, {MapType::Strategy, false}, {MapType::Arena, false}, {MapType::Rank_Defense, false}};
    Summon();
    Dummy({12, 0});
    for (const auto& [mode, isCalled] : kModes) {
        GameManager::outData().mapId = MapHelper::GetMapID(mode);
        Unit& own = Place(201, A, {11, 0});
        bool runs = false;
        // Looks every 0.1 seconds for 2.5 seconds and remembers any forced walk, since it may be
        // over again by the end.
        for (int i = 0; i < 25; ++i) {
            Run(0.1f);
            runs |= own.GetState() == BattleEntity::State::Move_Force;
        }
        EXPECT_EQ(runs, isCalled) << static_cast<int>(mode);
        own.Dead();
    }
}

TEST_F(HeroTest, NeverRunsOnTheSpot)
{
    Hero& hero = Summon();
    Unit& enemy = Dummy({1, 0});
    EventManager::Invoke_Event(UEventType::PadBeginDrag);
    EventManager::Invoke_Event(UEventType::PadDrag, Vec2{0, 1});
    enemy.Dead(); // the last one in his range
    Run(0.1f);
    EventManager::Invoke_Event(UEventType::PadEndDrag);
    EXPECT_EQ(hero.object->Get<Animator>()->Current(), "Idle");

    // Waits 0.1 seconds, then compares his position over another 0.1, so each call takes 0.2
    // seconds of the times set around it. A walking animation has to go with a changed position, a
    // standing one with the same.
    const auto expect = [&](const char* looks, bool walks) {
        Run(0.1f);
        const Vec2 before = hero.GetPos();
        Run(0.1f);
        EXPECT_EQ(hero.object->Get<Animator>()->Current(), looks);
        EXPECT_EQ(hero.GetPos() != before, walks);
    };
    Dummy({25, 0});
    Play(true);
    expect("Move", true);
    hero.AddCC(CC::Stun(0.5f));
    expect("Idle", false);
    // Together with the 0.2 seconds of the check before, this makes 0.6, just past the stun of
    // 0.5.
    Run(0.4f);
    expect("Move", true);
    Play(false);
    expect("Idle", false);
    hero.CalculatePath(hero.GetPos() + Vec2{1, 0}); // what he was sent for may be over when he is there
    expect("Move", true);
    Run(0.3f);
    expect("Idle", false);
    // The distance is the same as for the path above, but between 0.6 and 0.7 seconds he stood
    // there, while here he must still be walking.
    hero.Auto_Goto_Open(hero.GetPos() + Vec2{1, 0}); // a door may take a while to notice him
    Run(0.5f);
    expect("Move", true);
    Run(0.3f);
    expect("Idle", false);
    EventManager::Invoke_Event(UEventType::PadDrag, Vec2{0, 1});
    expect("Move", true);
    hero.AddCC(CC::Stun(0.5f));
    // A drag that comes during the stun must not start the walking animation.
    EventManager::Invoke_Event(UEventType::PadDrag, Vec2{0, 1});
    expect("Idle", false);
}

TEST_F(HeroTest, ForgetsHisLastLife)
{
    Hero& hero = Summon();
    GameManager::Indata().life = 2;
    Unit& enemy = Dummy({1, 0});
    EXPECT_FALSE(hero.rangeUnits.empty());
    // The drag begins in one life and ends while he is dead. If he kept it, he would come back
    // waiting for a pad that nobody holds.
    EventManager::Invoke_Event(UEventType::PadBeginDrag);
    hero.GetDamage({nullptr, 1e9f});
    EventManager::Invoke_Event(UEventType::PadEndDrag);
    // Moved away while he is dead, the enemy must not be among his rangeUnits when he returns.
    enemy.SetPos({9, 0});
    Run(10.1f);
    ASSERT_FALSE(hero.IsDead());
    EXPECT_TRUE(hero.rangeUnits.empty());
    Play(true);
    Run(5);
    EXPECT_GT(hero.GetPos().x, 4) << "he waits for the pad";
}

TEST_F(HeroTest, HisLastDeathEndsTheBattle)
{
    Hero& hero = Summon();
    GameManager::Indata().life = 1;
    GameManager::Indata()._revive_left = 0;
    hero.GetDamage({nullptr, 1e9f});
    EXPECT_EQ(GameManager::Indata().state, GameState::GameEnd);
    // Longer than the 10 seconds after which he would come back if he had a life left.
    Run(11);
    EXPECT_TRUE(hero.IsDead());
}

TEST_F(HeroTest, IsSafeForAMomentWhenHeComesBack)
{
    Hero& hero = Summon();
    GameManager::Indata().life = 2;
    hero.GetDamage({nullptr, 1e9f});
    // He returns after 10 seconds: at 9.9 he is still dead and his tombstone stands, at 10.1 he is
    // back and it is gone.
    Run(9.9f);
    EXPECT_TRUE(hero.IsDead());
    EXPECT_TRUE(MapObjManager::IsExist(MapObjType::TombStone));
    Run(0.2f);
    ASSERT_FALSE(hero.IsDead());
    EXPECT_FALSE(MapObjManager::IsExist(MapObjType::TombStone));
    EXPECT_FLOAT_EQ(hero.GetHpRatio(), 1);
    EXPECT_EQ(hero.GetDamage({nullptr, 10}).dmg, 0);
    // In the first moment after his return a blow of 10 takes nothing. After this wait, the same
    // as in Summon, it counts in full.
    Run(1.6f);
    EXPECT_EQ(hero.GetDamage({nullptr, 10}).dmg, 10);
}

TEST_F(HeroTest, GrowsWithTheBattleAndKeepsHisWounds)
{
    Hero& hero = Summon();
    const float hp = hero.GetFullHp(), att = hero.GetAtt();
    hero.SetHp(hp / 2);
    // The 5 doubles both full health and attack. His present health grows along, so that the half
    // he had stays a half.
    EventManager::Invoke_Event(UEventType::ExpChanged, 5, 0.0f);
    EXPECT_FLOAT_EQ(hero.GetFullHp(), hp * 2);
    EXPECT_FLOAT_EQ(hero.GetHpRatio(), 0.5f);
    EXPECT_FLOAT_EQ(hero.GetAtt(), att * 2);
    Give(A, StatType::Hero_Atk_2, {50});
    // The 50 percent apply to the attack that is already doubled: 2 * 1.5 = 3. Merely added to the
    // first gain they would make 2.5.
    EXPECT_FLOAT_EQ(hero.GetAtt(), att * 3);
}

TEST_F(HeroTest, StandsThereWithoutAWeapon)
{
    Hero& hero = Summon(UnitType::Hero_101, 301); // a helmet or the like
    Unit& enemy = Dummy({1, 0});
    Run(2);
    EXPECT_EQ(hero.GetAtt(), 0);
    EXPECT_EQ(Lost(enemy), 0);
}

TEST_F(HeroTest, ThornsFlyAtThoseInRange)
{
    Hero& hero = Summon(UnitType::Hero_101, 301);
    Dummy({1, 0});
    Dummy({-1, 0});
    Give(A, StatType::Hero_Thorns_On_Damaged, {100, 5});
    hero.GetDamage({nullptr, 1});
    // One blow sends a thorn at each of the two dummies. They are counted before any time runs,
    // while both are still there.
    EXPECT_EQ(ProjectTileManager::GetProjectTileCount(ProjectTileType::Ef_Atk_SUnit_19_2), 2);
}
