// The runs through rooms, room by room, until they are won or lost; and what they count.
#include "battle/objects/map_obj_manager.h"
#include "core/account/account.h"
#include "core/events/event_manager.h"
#include "core/popups/popup_state.h"
#include "engine/lists.h"
#include "hud/ui_room_manager.h"
#include "play/runs.h"
#include "rules/maps/battle_pay.h"
#include "rules/stats/stat_type.h"
#include "rules/text/big_integer.h"

namespace {

// Plays runs on several maps and checks where the hero gets to, what the record counts and how the
// battle ends. A test begins a map through the Runs fixture, then repeats WinRoom and WalkOn,
// which move the shared progress from room to room. Rare situations are made by writing into the
// room data or the in-game data, or by raising an event, before play goes on.
// ASSERT_NO_FATAL_FAILURE stands around the helpers because a failed ASSERT inside one leaves that
// helper but not the test.
constexpr int kInfinity = 101, kJelly = 102, kPigeon = 103, kTarkov = 201, kSurvival = 401;

// ---- Doors

class Doors : public Runs
{
protected:
    // The first room has one door, on its right.
    void PlayByHand()
    {
        constexpr int kFirstRun = 2;
        // Set before the battle begins, so that the hero obeys the keys sent by Hold instead of
        // leading himself to a door.
        LocalSaving::GetOption().SetHeroSelf(true);
        Begin([](OutGameData& loadout) { loadout.Check(); }, kFirstRun);
        TakeOffers();
        Run(3);
        // Kept so that the tests can compare it with the later roomID and see whether he went
        // through.
        first = Progress().roomID;
    }
    static void OpenRoom()
    {
        // Opens the doors without a fight, so these tests depend on the doors and not on the
        // enemies.
        Kelmir_Complexity::instance->Open_Room();
        PopUpManager::HidePopup(PopUpState::Popup_Talk_Tuto); // the first run explains its doors
    }
    static void Hold(bool hold)
    {
        // D walks right, to where the door is. The key stays down until the KeyUp, so a Hold(true)
        // needs its Hold(false).
        Input::Send({.kind = hold ? InputEvent::Kind::KeyDown : InputEvent::Kind::KeyUp, .key = Key::D});
    }

    int first = 0;
};

TEST_F(Doors, LetInWhoRunsStraightAtOneFromTheMiddle)
{
    PlayByHand();
    OpenRoom();
    Hold(true);
    Run(4);
    Hold(false);
    EXPECT_NE(Progress().roomID, first);
}

TEST_F(Doors, LetInWhoStandsInOneAsItOpens)
{
    PlayByHand();
    // The reverse order of the test above: he walks for four seconds against a closed door, lets
    // go of the key and already stands there when it opens. No new step may be needed to let him
    // in.
    Hold(true);
    Run(4);
    Hold(false);
    OpenRoom();
    // Looked at twice after the opening: at 0.5 seconds he is still in the first room, at 0.5 +
    // 1.5 = 2 seconds he has left it.
    Run(0.5f);
    EXPECT_EQ(Progress().roomID, first); // he may still step out
    Run(1.5f);
    EXPECT_NE(Progress().roomID, first);
}

TEST_F(Doors, LeaveWebsBehind)
{
    PlayByHand();
    OpenRoom();
    ASSERT_TRUE(MapObjManager::CreateMapObj(MapObjType::Hero_314_Ef, {}));
    // Raises what a door raises when somebody enters, with the direction of the first open one, so
    // nobody has to walk there and the web has no time to vanish by itself.
    EventManager::Invoke_Event(UEventType::KelmirEnter, Kelmir_Complexity::instance->GetKelmirOpens().front()->dir);
    EXPECT_FALSE(MapObjManager::IsExist(MapObjType::Hero_314_Ef));
}

class ScoreRun : public Runs, public testing::WithParamInterface<int>
{
};

TEST_P(ScoreRun, LeadsToTheBossRoomAndEndsWithItsTime)
{
    Play(GetParam());
    for (int rooms = 1; Progress().currentRoom()->roomType != RoomType::Boss; ++rooms) {
        // Ends a run that never reaches a boss room: nine rooms may be won on the way, the tenth
        // round fails.
        ASSERT_LT(rooms, 10);
        ASSERT_NO_FATAL_FAILURE(WinRoom());
        ASSERT_NO_FATAL_FAILURE(WalkOn());
        // The enemies grow by half with each room: at a roomCount of 3 this expects 1.5 * 1.5 =
        // 2.25.
        EXPECT_NEAR(GetStrength(), std::pow(1.5f, Progress().roomCount - 1), 0.01f);
    }
    WaveManager::instance->GoToWave(WaveManager::finalWave);
    // Steps of one second, because Protect has to be renewed while the time runs. After 98 of them
    // the battle must still go on with its doors shut.
    for (int seconds = 0; seconds < 98; ++seconds) {
        Protect();
        Run(1);
    }
    EXPECT_FALSE(IsOver());
    EXPECT_FALSE(IsOpenRoom());
    // The reference follows the live list, while items keeps the count of this moment, so the
    // difference at the end is what came in between.
    const auto& rewards = GameManager::Indata().listRewards;
    const auto items = std::ranges::count(rewards, RewardType::Item, &Reward::t);
    constexpr float kFar = 5;
    const Vec2 hero = UnitManager::GetHeroPosition();
    // Laid on the other side of the middle in both directions, so he does not stand on it: for a
    // hero at (2, -1) it lies at (-5, 5). The end of the battle must still bring it in.
    MapObjManager::CreateMapObj(MapObjType::RandItem, {hero.x > 0 ? -kFar : kFar, hero.y > 0 ? -kFar : kFar});
    for (int i = 0; i < 10 && !IsOver(); ++i) // offers stop the time
        Run(1);
    ASSERT_TRUE(IsOver());
    EXPECT_EQ(std::ranges::count(rewards, RewardType::Item, &Reward::t), items + 1);
    EXPECT_EQ(std::get<0>(end.last), EndResult::Win);
}

INSTANTIATE_TEST_SUITE_P(Modes, ScoreRun, testing::Values(kJelly, kPigeon));

TEST_F(Runs, DamageToTheJellyBecomesPoints)
{
    Play(kJelly);
    // Raises one hit and returns the record after it. The hits add up and whole ten thousands
    // count: 6000 gives 0, 13,000 gives 1, 38,000 gives 3, 39,999 still 3, and the last single
    // point makes it 40,000 and 4.
    const auto record = [](int64_t damage) {
        EventManager::Invoke_Event(UEventType::JellyBossDamaged, BigInteger(damage));
        return MapManager::GetMapRecord(EndResult::HeroDead);
    };
    EXPECT_EQ(record(6000), 0);
    EXPECT_EQ(record(7000), 1);
    EXPECT_EQ(record(25'000), 3);
    EXPECT_EQ(record(1999), 3);
    EXPECT_EQ(record(1), 4);
}

TEST_F(Runs, EachPigeonBossThatFallsCallsAStrongerOne)
{
    Play(kPigeon);
    while (Progress().currentRoom()->roomType != RoomType::Boss) {
        ASSERT_NO_FATAL_FAILURE(WinRoom());
        ASSERT_NO_FATAL_FAILURE(WalkOn());
    }
    WaveManager::instance->GoToWave(WaveManager::finalWave);
    Run(3);
    ASSERT_EQ(Bosses().size(), 20);
    // The measure for all later bosses, taken before the first one falls.
    const float hp = Bosses().front()->GetFullHp();
    for (int fallen = 1; fallen <= 4; ++fallen) {
        Protect();
        // The one at the front falls and the newcomer is looked for at the back. The number stays
        // at 20, and the newcomers' health grows by a fifth each time: 1.2, 1.44, 1.728 and 2.0736
        // times the first.
        Bosses().front()->Dead();
        Run(4);
        EXPECT_EQ(MapManager::GetMapRecord(EndResult::Win), fallen);
        EXPECT_EQ(Bosses().size(), 20);
        EXPECT_NEAR(Bosses().back()->GetFullHp() / hp, std::pow(1.2f, fallen), 0.01f);
    }
    EXPECT_FALSE(IsOpenRoom());
}

TEST_F(Runs, TheEndlessOneCountsRoomsAndSeconds)
{
    Play(kInfinity);
    while (Progress().roomCount < 6) {
        ASSERT_NO_FATAL_FAILURE(WinRoom());
        ASSERT_NO_FATAL_FAILURE(WalkOn());
    }
    EXPECT_NEAR(GetStrength(), 3.29868f, 1e-3f);
    // The record is a thousand for each room plus the seconds: 6 * 1000 + 47 = 6047. The seconds
    // stop at 999, so 1200 of them give 6999 and never pass for another room.
    WaveManager::SetTimer(47);
    EXPECT_EQ(MapManager::GetMapRecord(EndResult::HeroDead), 6047);
    WaveManager::SetTimer(1200);
    EXPECT_EQ(MapManager::GetMapRecord(EndResult::HeroDead), 6999);
}

TEST_F(Runs, TheOpenMapFollowsTheHero)
{
    Play(kInfinity);
    ASSERT_NO_FATAL_FAILURE(WinRoom());
    // Opened before he walks on, so the map has to change while it is shown, not just when it is
    // built.
    PopUpManager::ShowPopUp(PopUpState::Popup_Map);
    ASSERT_NO_FATAL_FAILURE(WalkOn());
    for (const UiRoom* room : PopUpManager::GetPopup(PopUpState::Popup_Map)->object->AllBelow<UiRoom>())
        EXPECT_EQ(room->object->FindBelow("oHero")->ActiveInHierarchy(), room->GetData().id == Progress().roomID);
}

// ---- Extraction

class Extraction : public Runs
{
protected:
    static size_t FoundItems()
    {
        return static_cast<size_t>(std::ranges::count(GameManager::Indata().listRewards, RewardType::Item, &Reward::t));
    }
    static size_t Exits()
    {
        // Counts the exits that are left: one that is declined becomes a normal room and drops
        // out.
        return static_cast<size_t>(std::ranges::count(*Progress().data, RoomType::Exit, &Room::roomType));
    }
    void EnterExit()
    {
        Play(kTarkov);
        // With an exit in every room but the start, it does not matter which door WalkOn takes.
        for (Room& room : *Kelmir_Complexity::kelmir.data)
            if (room.roomType != RoomType::Start)
                room.roomType = RoomType::Exit;
        ASSERT_NO_FATAL_FAILURE(WinRoom());
        ASSERT_NO_FATAL_FAILURE(WalkOn());
    }
    // What counts when the game is closed now.
    static bool IsWon()
    {
        Orvane::Account.emplace().UserId = "anna";
        // Quitting keeps a result without ending the battle, so a test can ask in the middle of a
        // run and play on. A later call must see the newer state, not what an earlier one kept.
        GameManager::instance->OnQuit();
        const GameResult kept = UnsentResults::Oldest().value_or(GameResult());
        Orvane::Account.reset();
        // Checked on each call: items are paid exactly when the kept result is a won one.
        EXPECT_EQ(Contains(BattlePay::GetPay(kept, {}), RewardType::Item, &Reward::t), kept.clear);
        return kept.clear;
    }
};

TEST_F(Extraction, EndsAtTheLastExitWithoutAQuestion)
{
    Play(kTarkov);
    ASSERT_EQ(Exits(), 3);
    for (int rooms = 1; !IsOver(); ++rooms) {
        ASSERT_LT(rooms, 200);
        const bool isExit = Progress().currentRoom()->roomType == RoomType::Exit;
        // Read before the room is won, together with isExit, since the win brings a prize and the
        // answer changes the room's type.
        const size_t exits = Exits(), items = FoundItems();
        ASSERT_NO_FATAL_FAILURE(WinRoom());
        EXPECT_GT(FoundItems(), items); // the prize
        if (IsOver())
            break;
        Run(0.7f); // he reads
        ASSERT_EQ(IsOpen(PopUpState::Popup_WantExit), isExit);
        // While the question is open the exit already counts as reached; after a no, the same quit
        // counts as lost again.
        EXPECT_EQ(IsWon(), isExit);
        if (isExit) {
            Tap(In(PopUpState::Popup_WantExit, "btNo"));
            EXPECT_FALSE(IsWon());
            EXPECT_EQ(Exits(), exits - 1);
        }
        ASSERT_NO_FATAL_FAILURE(WalkOn());
    }
    // Two of the three exits were declined; the third ended the run without asking and so is still
    // an exit.
    EXPECT_EQ(Exits(), 1);
    EXPECT_EQ(std::get<0>(end.last), EndResult::Win);
    EXPECT_GT(FoundItems(), 0);
}

TEST_F(Extraction, IsSafeWhenTheBossOfAnExitBeginsToFall)
{
    ASSERT_NO_FATAL_FAILURE(EnterExit());
    // With no life and no revival left, his death further down would lose the run if the fallen
    // boss had not already secured the exit.
    GameManager::Indata().life = GameManager::Indata()._revive_left = 0;
    CallBosses();
    ASSERT_FALSE(Bosses().empty());
    Run(2); // nothing hurts him at first
    for (BattleEntity* boss : Bosses())
        boss->GetDamage({nullptr, 1e30f});
    ASSERT_TRUE(Bosses().empty());
    EXPECT_FALSE(IsOpenRoom()) << "he still falls";
    // Gives IsWon an item whose pay it can check.
    GameManager::Indata().AddReward(RewardType::Item, 1, 111, 1, 1);
    EXPECT_TRUE(IsWon());
    UnitManager::GetHero()->GetDamage({nullptr, 1e30f});
    ASSERT_TRUE(UnitManager::GetHero()->IsDead());
    for (int i = 0; i < 20 && !IsOpen(PopUpState::Popup_WantExit); ++i)
        Run(0.5f);
    ASSERT_FALSE(IsOver());
    Run(0.3f);
    Tap(In(PopUpState::Popup_WantExit, "btYes"));
    EXPECT_EQ(std::get<0>(end.last), EndResult::Win);
}

TEST_F(Extraction, WhoStandsInADoorwayIsAskedBeforeHeGoesOn)
{
    ASSERT_NO_FATAL_FAILURE(EnterExit());
    const int exit = Progress().roomID;
    CallBosses();
    // An id of 0 means that no room lies behind the door. He ends up in the last doorway that
    // leads somewhere, so he could slip out as soon as the room opens.
    for (const Kelmir* door : MapManager::GetMap()->object->AllBelow<Kelmir>())
        if (Progress().NextRoom(door->dir).id != 0)
            UnitManager::GetHero()->Teleport(door->GetOpenEfPosition());
    Run(0.1f);
    for (BattleEntity* boss : Bosses())
        boss->Dead();
    for (int i = 0; i < 20 && !IsOpen(PopUpState::Popup_WantExit); ++i)
        Run(0.5f);
    ASSERT_TRUE(IsOpen(PopUpState::Popup_WantExit));
    EXPECT_EQ(Progress().roomID, exit);
    Run(0.3f);
    Tap(In(PopUpState::Popup_WantExit, "btNo"));
    EXPECT_EQ(Progress().Find(exit)->roomType, RoomType::Normal);
    ASSERT_NO_FATAL_FAILURE(WalkOn());
}

TEST_F(Extraction, CostsWhatWasFoundWhenItIsLost)
{
    Play(kTarkov, 20);
    GameManager::Indata().AddReward(RewardType::Item, 1, 111, 1, 1);
    // One reward of each kind, to tell them apart after the loss: the item is gone, the gold is
    // paid.
    GameManager::Indata().AddReward(RewardType::Gold, 5);
    GameManager::Indata()._revive_left = 0;
    for (int i = 0; i < 300 && !IsOver(); ++i)
        Run(1);
    ASSERT_TRUE(IsOver());
    EXPECT_EQ(std::get<0>(end.last), EndResult::HeroDead);
    const std::vector<Reward> pay = BattlePay::GetPay(UnsentResults::Oldest().value(), {});
    EXPECT_FALSE(Contains(pay, RewardType::Item, &Reward::t));
    EXPECT_TRUE(Contains(pay, RewardType::Gold, &Reward::t));
}

TEST_F(Extraction, EachRoomHasItsOwnCurse)
{
    constexpr StatType kBuffs = StatType::Curse_Add_Atk_Minus_At_Buff,
                       kShots = StatType::Curse_Shoot_Hero_Every_2_Second, kWeak = StatType::InGame_All_Unit_Atk_Minus;
    Buff_Select marked(BuffType::Unit_Add, UnitType::Unit_01);
    // A curse that is neither of the two given to the rooms. Were it carried along into the next
    // room, the check of kWeak would show it.
    marked.curseValue = 3;
    constexpr int kWeakens = 2, kShoots = 4;
    Play(kTarkov);
    int curse = kWeakens;
    for (int i = 0; i < 3; ++i) {
        // Changes before its first use, so the rounds go 4, 2, 4, and a curse that outlived its
        // room would show in the next one.
        curse = curse == kWeakens ? kShoots : kWeakens;
        // All rooms get the curse, so any door will do, and no exit is left to ask its question.
        for (Room& room : *Kelmir_Complexity::kelmir.data) {
            room.curse = curse;
            if (room.roomType != RoomType::Start)
                room.roomType = RoomType::Normal;
        }
        ASSERT_NO_FATAL_FAILURE(WinRoom());
        EXPECT_FALSE(StatManager::IsStat(kShots, Team::A));        // who stays for a while is safe
        EventManager::Invoke_Event(UEventType::BuffAdded, marked); // offered while its last enemy fell
        ASSERT_NO_FATAL_FAILURE(WalkOn());
        EXPECT_EQ(StatManager::GetStatValue(kBuffs, Team::A) > 0, curse == kWeakens); // offers ignore less
        EXPECT_EQ(StatManager::IsStat(kShots, Team::A), curse == kShoots);
        EXPECT_FALSE(StatManager::IsStat(kWeak, Team::A));
    }
}

TEST_F(Extraction, TheMapShowsTheCursesThatWait)
{
    Play(kTarkov);
    PopUpManager::ShowPopUp(PopUpState::Popup_Map);
    Run(0.3f);
    int cursed = 0;
    for (const UiRoom* room : PopUpManager::GetPopup(PopUpState::Popup_Map)->object->AllBelow<UiRoom>()) {
        const RoomType type = room->GetData().roomType;
        const bool isShown = room->object->FindBelow("imgCurse")->ActiveInHierarchy();
        EXPECT_EQ(isShown, type != RoomType::Red && type != RoomType::Start) << room->GetData().id;
        // Adds one for each curse shown. Without this count the test would also pass on a map that
        // lists no rooms.
        cursed += isShown;
    }
    EXPECT_GT(cursed, 3);
}

// ---- Survival

TEST_F(Runs, SurvivalBringsMoreEachMinute)
{
    Play(kSurvival);
    // Clears the field, raises the given second of the battle's clock and returns how many bosses
    // and enemy objects stand there two seconds later. The waves are held first so that they add
    // none of their own.
    const auto newcomers = [](int second) {
        UnitManager::ReGame();
        Run(3);
        const auto count = [](UnitSort sort) {
            return std::ranges::count(UnitManager::GetUnits(Team::B), sort, &BattleEntity::GetSort);
        };
        WaveManager::Hold();
        EventManager::Invoke_Event(UEventType::InGameTimer, second, static_cast<const Wave*>(nullptr), 0);
        Run(2);
        return std::pair(count(UnitSort::Boss), count(UnitSort::EnemyObject));
    };
    using Pair = std::pair<ptrdiff_t, ptrdiff_t>;
    EXPECT_EQ(newcomers(180), Pair(0, 0)); // the waves are not over
    WaveManager::wave = WaveManager::finalWave;
    // After the last wave a full minute brings an object, and 180 seconds bring a boss as well;
    // one second later, at 181, nothing comes.
    EXPECT_EQ(newcomers(120), Pair(0, 1));
    EXPECT_EQ(newcomers(180), Pair(1, 1));
    EXPECT_EQ(newcomers(181), Pair(0, 0));
    // Called for its effect alone: at 1260 seconds, 21 minutes, the enemies' health must be 1.5
    // times what the map's data gives.
    newcomers(1260);
    EXPECT_NEAR(MapManager::GetMapHpUp() / MapHelper::GetData(kSurvival).HP, 1.5f, 1e-4f);
    WaveManager::SetTimer(1264);
    // Here the record is the plain number of seconds, with no rooms in it.
    EXPECT_EQ(MapManager::GetMapRecord(EndResult::HeroDead), 1264);
}

} // namespace
