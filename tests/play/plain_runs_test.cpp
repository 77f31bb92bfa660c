// The runs among the stages: rooms, doors, what red rooms and events do, and the way to victory or defeat.
#include "battle/fighters/battle_entity.h"
#include "battle/hud/battle_scene.h"
#include "battle/maps/map_manager.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/objects/oak_barrel.h"
#include "battle/stats/stat_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/local/local_saving.h"
#include "engine/lists.h"
#include "engine/physics/physics.h"
#include "modes/kelmir/kelmir_complexity.h"
#include "modes/kelmir/map_kelmir.h"
#include "rules/kelmir/room_manager.h"
#include "rules/maps/map_helper.h"
#include "rules/stats/stat_type.h"

namespace {

constexpr int kShort = 2;    // start, room, boss
constexpr int kWithRed = 32; // 1 - 2 - 4 - boss 5, red 3 above 2
constexpr int kRed = 3;

// The reference leads to the run's live state, not a copy: when a test sets a room's reward or
// roomCount through it, the battle goes on with that value.
KelmirWorldData& Progress()
{
    return Kelmir_Complexity::kelmir;
}

// Play starts a battle, then Win and Enter take turns to lead the hero from room to room. Their
// assertions only leave the helper itself, so tests wrap the calls in ASSERT_NO_FATAL_FAILURE to
// stop as well.
class PlainRun : public BattleScene
{
protected:
    Heard<void(EndResult)> end{UEventType::GameStateChanged};

    // With byItself the options and the loadout leave walking and choosing to the game. Without it
    // the test plays the hero, and has to take each offer itself, beginning with those at the
    // start.
    void Play(int map, bool byItself = false)
    {
        UserOption& option = LocalSaving::GetOption();
        option.heroSelf = !byItself;
        option.autoKelmir = option.autoBuff = byItself;
        Begin(
            [&](OutGameData& loadout) {
                loadout._autoPack = byItself;
                loadout._eventRoom = true;
                loadout.Check();
            },
            map);
        // Added by hand once Begin is through. Listeners that a test creates after Play need no
        // such step.
        EventManager::Add_Event(UEventType::GameStateChanged, &end, &Heard<void(EndResult)>::Take);
        if (!byItself)
            TakeOffers();
    }
    void PlayToTheEnd()
    {
        constexpr int kTenMinutes = 600;
        // Without a revive left, the hero's death ends the run instead of pausing it for another
        // try.
        GameManager::Indata()._revive_left = 0;
        for (int i = 0; i < kTenMinutes && !end.count; ++i) {
            Run(1);
            PopUpManager::HidePopup(PopUpState::Popup_Talk_Tuto); // the short run teaches, too
        }
        // Zero means that the ten minutes ran out, and more than one that the end was announced
        // twice.
        ASSERT_EQ(end.count, 1) << "the run stands still in room " << Progress().roomID;
    }

    static Map& GetMap() { return *MapManager::GetMap(); }
    // Fells all that comes until the doors open.
    static void Win()
    {
        // At most 200 steps of half a second, so 100 seconds of battle. The hero is healed before
        // each step, so that only the doors decide when the loop ends.
        for (int i = 0; i < 200 && !GetMap()._isOpen(); ++i) {
            UnitManager::GetHero()->SetHp(UnitManager::GetHero()->GetFullHp());
            for (BattleEntity* enemy : UnitManager::GetUnits(Team::B))
                enemy->Dead();
            Run(0.5f);
            TakeOffers();
        }
        ASSERT_TRUE(GetMap()._isOpen()) << "room " << Progress().roomID;
    }
    // Puts the hero into the door, as if he had walked there.
    static void Enter(Dir side)
    {
        // Read before he moves: NextRoom counts from the current room, which is another one as
        // soon as the door has taken him.
        const int next = Progress().NextRoom(side).id;
        for (Kelmir* door : GetMap().object->AllBelow<Kelmir>())
            if (door->dir == side)
                UnitManager::GetHero()->Teleport(door->GetOpenEfPosition());
        Run(0.5f);
        ASSERT_EQ(Progress().roomID, next);
        TakeOffers();
    }
    static bool IsCursed()
    {
        for (const StatType curse : {StatType::Curse_Add_Atk_Minus_At_Buff, StatType::Curse_SummonToken_When_Merge,
                                     StatType::Curse_Shoot_Hero_Every_2_Second})
            if (StatManager::IsStat(curse, Team::A))
                return true;
        return false;
    }
    // Leaves out barrels that are broken but still listed. CountRewards takes the whole list,
    // broken or not.
    static std::ptrdiff_t CountWholeBarrels()
    {
        return std::ranges::count_if(MapObjManager::GetMapObjs(MapObjType::OakBarrel), [](const MapObj* barrel) {
            return !static_cast<const OakBarrel*>(barrel)->IsBroken();
        });
    }
    void ExpectToLeaveNoBarrelBehind() // in the red room, where he is
    {
        // Counted before each step, so the last value is from the final moment in the red room and
        // not from the room after it. If he never was in the red room it stays -1, and the check
        // for 0 fails.
        std::ptrdiff_t left = -1;
        for (int i = 0; i < 900 && Progress().roomID == kRed; ++i) {
            left = CountWholeBarrels();
            Run(0.1f);
        }
        EXPECT_NE(Progress().roomID, kRed);
        EXPECT_EQ(left, 0);
    }
    static size_t CountRewards() { return MapObjManager::GetMapObjs(MapObjType::OakBarrel).size(); }
};

TEST_F(PlainRun, IsWonByWalkingToTheBoss)
{
    Play(kShort, true);
    PlayToTheEnd();
    EXPECT_EQ(std::get<0>(end.last), EndResult::Win);
    EXPECT_EQ(Progress().currentRoom()->roomType, RoomType::Boss);
    EXPECT_EQ(WaveManager::finalWave, 7);
    // The boss room, 3, is missing from the list: the run ends there, and only the rooms before it
    // count as cleared.
    EXPECT_EQ(Progress().l_clearRooms, (std::vector<int>{1, 2}));
}

TEST_F(PlainRun, IsLostByABeginner)
{
    Play(50, true);
    PlayToTheEnd();
    EXPECT_EQ(std::get<0>(end.last), EndResult::HeroDead);
}

TEST_F(PlainRun, BeginsOnEachMapThatTheTableGivesToRuns)
{
    int runs = 0;
    for (const MapHelper::Data& map : MapHelper::GetAll()) {
        // Only normal maps with an entry for runs are played; the rest of the table is passed
        // over.
        if (map.Type != MapType::Normal || map.Kelmir == Chart::None)
            continue;
        ++runs;
        Play(map.id);
        ASSERT_TRUE(dynamic_cast<Map_Kelmir*>(&GetMap())) << map.id;
        EXPECT_EQ(Progress().currentRoom()->roomType, RoomType::Start) << map.id;
        EXPECT_EQ(WaveManager::finalWave, 13) << map.id;
        Loop::Reset(); // the next battle's loadout would go with this one
    }
    // Keeps the loop from passing on an empty selection. Whoever gives another map to runs in the
    // table has to raise this number.
    EXPECT_EQ(runs, 10);
}

TEST_F(PlainRun, DoorsOpenWhenTheLastWaveHasFallen)
{
    Play(kWithRed);
    const Heard entered(UEventType::KelmirEnter);
    const Heard opened(UEventType::KelmirOpen);
    // Steps onto the spot of the right door and back to the middle, with 0.2 seconds at each for
    // the door to notice. The same visit does nothing while the door is shut and changes the room
    // once it is open.
    const auto visit = [] {
        UnitManager::GetHero()->Teleport({5.5f, -1});
        Run(0.2f);
        UnitManager::GetHero()->Teleport({});
        Run(0.2f);
    };
    visit();
    EXPECT_EQ(entered.count, 0);
    ASSERT_NO_FATAL_FAILURE(Win());
    EXPECT_EQ(opened.count, 1);
    EXPECT_TRUE(WaveManager::_stopSummoning());
    EXPECT_EQ(Kelmir_Complexity::instance->GetKelmirOpens().size(), 1);
    Run(5);
    EXPECT_TRUE(UnitManager::GetUnits(Team::B).empty());
    visit();
    EXPECT_EQ(entered.count, 1);
    EXPECT_EQ(Progress().roomID, 2);
    // The wave number goes on from the first room instead of starting anew, so room 2 begins at 4.
    EXPECT_EQ(WaveManager::wave, 4);
    EXPECT_FALSE(GetMap()._isOpen());

    // Room 2 is marked as cleared without a fight, so that the way back can be tried at once. Room
    // 1 was won above: its doors open on arrival, the event's second value is true, and no enemies
    // come again.
    Progress().AddClearRoom(2);
    Kelmir_Complexity::instance->ChangeRoom(1, true); // back
    EXPECT_TRUE(GetMap()._isOpen());
    EXPECT_TRUE(std::get<1>(opened.last));
    Run(5);
    EXPECT_TRUE(UnitManager::GetUnits(Team::B).empty());
}

TEST_F(PlainRun, TheFirstWaveOfARoomBringsItsBarrels)
{
    constexpr StatType kOfWaves = StatType::Barrel_Added_When_WaveChanged;
    Play(kWithRed);
    ASSERT_NO_FATAL_FAILURE(Win());
    // Added only after the first room is won, so the wave that starts on entering room 2 is the
    // one that brings barrels. A value of 200 makes two of them.
    StatManager::AddStat(kOfWaves, Team::A, Stat(kOfWaves, Stat::STAT_GLOBAL, {200}));
    ASSERT_NO_FATAL_FAILURE(Enter(Dir::Right));
    EXPECT_EQ(MapObjManager::GetMapObjs(MapObjType::OakBarrel).size(), 2u);
}

TEST_F(PlainRun, RedRoomsCurseAndReward)
{
    Play(kWithRed);
    // Curse and reward are fixed before anybody enters, so the test doesn't depend on what was
    // rolled for this room.
    Room& red = *Progress().Find(kRed);
    ASSERT_EQ(red.roomType, RoomType::Red);
    red.curse = 4;
    red.reward = 0; // barrels
    ASSERT_NO_FATAL_FAILURE(Win());
    ASSERT_NO_FATAL_FAILURE(Enter(Dir::Right));
    // Taken in room 2 as the measure for the red room, whose hit points have to be one and a half
    // times as high.
    const float strength = GetMap().GetHP();
    EXPECT_FALSE(IsCursed());
    ASSERT_NO_FATAL_FAILURE(Win());
    ASSERT_NO_FATAL_FAILURE(Enter(Dir::Up));
    EXPECT_TRUE(IsCursed());
    EXPECT_FLOAT_EQ(GetMap().GetHP(), strength * 1.5f);
    // Clears away barrels that lie there already, so that CountRewards sees only what winning the
    // room brings.
    MapObjManager::HideMapObjs(MapObjType::OakBarrel);
    ASSERT_NO_FATAL_FAILURE(Win());
    EXPECT_FALSE(IsCursed());
    EXPECT_GE(CountRewards(), 6);

    Run(1.5f); // the doors take nobody away from them at first
    ASSERT_NO_FATAL_FAILURE(Enter(Dir::Down));
    EXPECT_EQ(CountRewards(), 0);
    ASSERT_NO_FATAL_FAILURE(Enter(Dir::Up)); // once a run
    EXPECT_EQ(CountRewards(), 0);
    EXPECT_FALSE(IsCursed());
}

TEST_F(PlainRun, NobodyIsCarriedOffFromARedRoomsBarrels)
{
    Play(kWithRed);
    Progress().Find(kRed)->reward = 0;
    ASSERT_NO_FATAL_FAILURE(Win());
    ASSERT_NO_FATAL_FAILURE(Enter(Dir::Right));
    ASSERT_NO_FATAL_FAILURE(Win());
    ASSERT_NO_FATAL_FAILURE(Enter(Dir::Up));
    // He stands in the doorway before the room is won, so the door opens right under him. It must
    // not take him then, or he would be gone before he could break the barrels.
    for (Kelmir* door : GetMap().object->AllBelow<Kelmir>())
        if (door->dir == Dir::Down)
            UnitManager::GetHero()->Teleport(door->GetOpenEfPosition());
    ASSERT_NO_FATAL_FAILURE(Win());
    Run(3);
    EXPECT_EQ(Progress().roomID, kRed);
    // The door takes him only after he has stepped away and come back, which Enter does.
    UnitManager::GetHero()->Teleport({});
    Run(0.2f);
    ASSERT_NO_FATAL_FAILURE(Enter(Dir::Down));
}

TEST_F(PlainRun, WhoStepsIntoADoorAsItOpensLeavesNothingBehind)
{
    Play(kWithRed);
    Progress().Find(kRed)->reward = 0;
    Kelmir_Complexity::instance->ChangeRoom(kRed, false);
    Run(2);
    TakeOffers();
    // Opens the doors without a fight, so that he can be put into one at the very moment it opens.
    Kelmir_Complexity::instance->Open_Room();
    for (const Kelmir* door : Kelmir_Complexity::instance->GetKelmirOpens())
        UnitManager::GetHero()->Teleport(door->GetOpenEfPosition());
    Run(3);
    EXPECT_EQ(Progress().roomID, kRed);
    EXPECT_GE(CountRewards(), 6);

    // An item is left lying, and the door's event is sent directly, without a walk. Nothing of the
    // old room may still lie there in the next one.
    MapObjManager::CreateMapObj(MapObjType::RandItem, {5, 5});
    EventManager::Invoke_Event(UEventType::KelmirEnter, Dir::Down);
    Run(0.5f);
    TakeOffers(); // of the next one
    Run(2);
    EXPECT_NE(Progress().roomID, kRed);
    EXPECT_FALSE(MapObjManager::IsExist(MapObjType::RandItem));
}

TEST_F(PlainRun, WhoRevivesInADoorwayStillGetsWhatTheRoomGives)
{
    Play(kWithRed);
    // Another life, so that the blow below is followed by a revival and not by the end of the run.
    GameManager::Indata().life = 2;
    Progress().Find(kRed)->reward = 0;
    Kelmir_Complexity::instance->ChangeRoom(kRed, false);
    Run(2);
    TakeOffers();
    for (Kelmir* door : GetMap().object->AllBelow<Kelmir>())
        if (door->dir == Dir::Down)
            UnitManager::GetHero()->Teleport(door->GetOpenEfPosition());
    Run(2); // nothing hurts him at first
    // Far more than any hit points he could have, and from no attacker.
    UnitManager::GetHero()->GetDamage({nullptr, 1e30f});
    ASSERT_TRUE(UnitManager::GetHero()->IsDead());
    Kelmir_Complexity::instance->Open_Room(); // by his team
    // Lies in the middle while he is in the doorway. It has to be gone in the end, although he
    // never walks there.
    MapObjManager::CreateMapObj(MapObjType::RandItem, {});
    // Waits up to 15 seconds for the revival. Three more seconds then show that the door he
    // revives in doesn't carry him off.
    for (int i = 0; i < 30 && UnitManager::GetHero()->IsDead(); ++i)
        Run(0.5f);
    Run(3);
    EXPECT_EQ(Progress().roomID, kRed);
    EXPECT_GE(CountRewards(), 6);
    EXPECT_FALSE(MapObjManager::IsExist(MapObjType::RandItem));
}

TEST_F(PlainRun, BreaksARedRoomsBarrelsByItself)
{
    Play(kWithRed, true);
    Progress().Find(kRed)->reward = 0;
    for (int visit = 1; visit <= 6; ++visit) {
        // Taken off the list, the red room counts as not yet won and gives its reward again. The
        // room count is also set back, so that all six visits start alike.
        std::erase(Progress().l_clearRooms, kRed);
        Progress().roomCount = 3;
        Kelmir_Complexity::instance->ChangeRoom(kRed, false);
        std::ptrdiff_t left = -1;
        for (int i = 0; i < 900 && Progress().roomID == kRed; ++i) {
            UnitManager::GetHero()->SetHp(UnitManager::GetHero()->GetFullHp());
            for (BattleEntity* enemy : UnitManager::GetUnits(Team::B))
                enemy->Dead();
            left = CountWholeBarrels();
            Run(0.1f);
        }
        EXPECT_NE(Progress().roomID, kRed);
        EXPECT_EQ(left, 0) << "visit " << visit;
    }
}

TEST_F(PlainRun, BreaksThemAlsoWhenItsHeroStandsInADoorwayAsItOpens)
{
    Play(kWithRed, true);
    Progress().Find(kRed)->reward = 0;
    Kelmir_Complexity::instance->ChangeRoom(kRed, false);
    Run(2);
    TakeOffers();
    for (const Kelmir* door : GetMap().object->AllBelow<Kelmir>())
        if (door->dir == Dir::Down)
            UnitManager::GetHero()->Teleport(door->GetOpenEfPosition());
    // Lets him arrive in the doorway before the doors open, which is the case to be tried.
    Run(0.1f);
    Kelmir_Complexity::instance->Open_Room();
    ExpectToLeaveNoBarrelBehind();
}

TEST_F(PlainRun, BreaksThemAlsoWhenItsHeroFellBeforeTheRoomWasWon)
{
    Play(kWithRed, true);
    GameManager::Indata().life = 2;
    Progress().Find(kRed)->reward = 0;
    Kelmir_Complexity::instance->ChangeRoom(kRed, false);
    Run(8); // nothing hurts him at first
    UnitManager::GetHero()->GetDamage({nullptr, 1e30f});
    ASSERT_TRUE(UnitManager::GetHero()->IsDead());
    Kelmir_Complexity::instance->Open_Room();
    ExpectToLeaveNoBarrelBehind();
}

TEST_F(PlainRun, GoesOnByItselfWhenThePlayerSwitchesToIt)
{
    Play(kWithRed, true);
    // Stores the option first and then announces it, so that whoever hears the event already finds
    // the new value.
    const auto choose = [](bool isAutomatic) {
        LocalSaving::GetOption().SetAutoKelmir(isAutomatic);
        EventManager::Invoke_Event(UEventType::OptionChanged, OptionType::AutoKelmir, isAutomatic);
    };
    choose(false);
    ASSERT_NO_FATAL_FAILURE(Win());
    MapObjManager::HideMapObjs(MapObjType::OakBarrel);
    // Far from the door on the right, so that the 0.7 seconds below start him walking but don't
    // bring him there. Switched off again, he must stop: five seconds later he is still in room 1.
    UnitManager::GetHero()->Teleport({-4, 0});
    choose(true);
    Run(0.7f);
    choose(false);
    Run(5);
    EXPECT_EQ(Progress().roomID, 1);
    choose(true);
    Run(5);
    EXPECT_EQ(Progress().roomID, 2);
}

TEST_F(PlainRun, TheChaserComesBackUntilTheDoorsOpen)
{
    Play(kWithRed);
    ASSERT_NO_FATAL_FAILURE(Win());
    Progress().Find(kRed)->curse = 0;
    Kelmir_Complexity::instance->ChangeRoom(kRed, false);
    Run(0.5f); // the offers come a moment later
    TakeOffers();
    const auto chasers = [] { return UnitManager::GetUnits(Team::B, UnitType::Token_RedRoom_1); };
    Run(2);
    ASSERT_EQ(chasers().size(), 1);
    chasers().front()->Dead();
    Run(2);
    EXPECT_EQ(chasers().size(), 0);
    // The time until the chaser's return comes from its unit data. Two seconds after its fall it
    // isn't back yet; after this wait exactly one is.
    Run(UnitManager::GetData(UnitType::Token_RedRoom_1).GetValue(1));
    EXPECT_EQ(chasers().size(), 1);
    ASSERT_NO_FATAL_FAILURE(Win());
    Run(10);
    EXPECT_EQ(chasers().size(), 0);
}

TEST_F(PlainRun, OnlyTheBossEndsTheBossRoom)
{
    Play(kShort);
    // Both rooms before the boss are marked as cleared, so that the test can go straight to room
    // 3.
    Progress().AddClearRoom(1);
    Progress().AddClearRoom(2);
    Kelmir_Complexity::instance->ChangeRoom(3, false);
    Run(0.5f); // the offers come a moment later
    TakeOffers();
    Run(4);
    const UnitType bossType = MapHelper::GetData(kShort).GetMonFromKey("Boss");
    BattleEntity* boss = nullptr;
    // All but the boss fall. With him alone left, the room must be neither open nor over.
    for (BattleEntity* enemy : UnitManager::GetUnits(Team::B))
        if (enemy->unitType == bossType)
            boss = enemy;
        else
            enemy->Dead();
    ASSERT_TRUE(boss);
    Run(1);
    EXPECT_FALSE(GetMap()._isOpen() || GetMap()._isGameEnd());
    // A second boss of the same kind, with a million hit points, who would outlast the first by
    // far. The first one's fall decides the battle at once, the end itself follows when he is
    // down, and the second goes with him.
    BattleEntity* second = UnitManager::Create({.t = bossType, .m = Team::B, .p = {0, 4}}, {.hp = 1e6f, .att = 1});
    boss->GetDamage({nullptr, 1e30f});
    EXPECT_FALSE(GetMap()._isGameEnd()) << "he still falls";
    EXPECT_TRUE(GetMap().IsDecided()) << "and the other with him";
    Run(3);
    EXPECT_TRUE(GetMap()._isGameEnd());
    EXPECT_FALSE(second->IsActive());
    EXPECT_FALSE(GetMap()._isOpen());
}

TEST_F(PlainRun, WhoWinsGetsWhatStillLiesThere)
{
    Play(kShort);
    // Six units away from the hero, so he doesn't stand on it. It has to reach the rewards because
    // the map is won, not because he picked it up.
    MapObjManager::CreateMapObj(MapObjType::RandItem, UnitManager::GetHeroPosition() + Vec2{0, 6});
    GetMap().ClearMap();
    Run(2);
    ASSERT_EQ(end.count, 1);
    EXPECT_TRUE(Contains(GameManager::Indata().listRewards, RewardType::Item, &Reward::t));
}

TEST_F(PlainRun, ARushComesOnce)
{
    Play(kWithRed);
    // Gives room 2 a rush and takes it from all others, whatever was rolled.
    for (Room& room : *Progress().data)
        room.rush = room.id == 2;
    ASSERT_NO_FATAL_FAILURE(Win());
    ASSERT_NO_FATAL_FAILURE(Enter(Dir::Right));
    // Holds back the ordinary waves, so that the crowd counted below is the rush.
    WaveManager::Hold();
    // Watches for 52 seconds and returns the largest number of enemies alive at one moment, not
    // their sum. On the second visit 0 therefore means that not one was seen at any step.
    const auto countMost = [] {
        size_t most = 0;
        for (int i = 0; i < 52; ++i) {
            UnitManager::GetHero()->SetHp(UnitManager::GetHero()->GetFullHp());
            Run(1);
            TakeOffers();
            most = std::max(most, UnitManager::GetUnits(Team::B).size());
        }
        return most;
    };
    EXPECT_GE(countMost(), 20);
    WaveManager::Hold(false);
    ASSERT_NO_FATAL_FAILURE(Win());
    Progress().AddClearRoom(2);
    Kelmir_Complexity::instance->ChangeRoom(2, true); // again
    EXPECT_EQ(countMost(), 0);
}

// Events are rolled: twenty percent of the rooms that may have one.
TEST_F(PlainRun, EventsComeFromTheThirdRoomOnAndEndWithTheRoom)
{
    const auto isEvent = [] {
        return StatManager::IsStat(StatType::SummonMonster_Every_Second, Team::A) ||
               StatManager::IsStat(StatType::Curse_Change_Normal_Unit, Team::A);
    };
    Play(kWithRed);
    for (Room& room : *Progress().data)
        room.rush = 0;
    // Enters room 4 twenty times and counts the visits with an event. Both counters are set before
    // each visit, as they would otherwise grow and change the odds from one visit to the next.
    const auto count = [&isEvent](int room, GameState state) {
        int events = 0;
        for (int i = 0; i < 20; ++i) {
            Progress().roomCount = room;
            Progress().eventRoomCount = 0;
            Kelmir_Complexity::instance->ChangeRoom(4, false);
            // Looked at before any offer is taken, so an event seen here could only be left over
            // from the visit before.
            EXPECT_FALSE(isEvent()) << "of the room before";
            Run(0.5f);
            // The state is changed only while the offers are taken. It goes back to Battle right
            // after, so that the next visit starts from a running battle.
            GameManager::Indata().state = state;
            TakeOffers();
            GameManager::Indata().state = GameState::Battle;
            events += isEvent();
        }
        return events;
    };
    EXPECT_EQ(count(2, GameState::Battle), 0);
    const int late = count(3, GameState::Battle);
    // Twenty visits at twenty percent give four events on average. The bounds leave room for luck
    // and rule out only never and nearly always.
    EXPECT_GT(late, 0);
    EXPECT_LT(late, 15);
    EXPECT_EQ(count(3, GameState::GameEnd), 0) << "behind the result";
}

} // namespace
