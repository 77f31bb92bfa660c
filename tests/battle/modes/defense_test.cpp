/*
 * Drives whole battles on the defense map with finger input, direct calls and simulated time, then
 * checks what came of them. The fixture starts a battle, takes away the player's cards and offers
 * shortcuts to the tray, the bosses and the field; the tests add a card, drag or field it, let
 * time run and read positions, the time scale or the nexus. State is shared through static
 * managers, so a battle has to be started before the shortcuts are used. The seed test stands
 * apart: it needs a calendar date and no battle.
 */
#include "battle/fighters/battle_entity.h"
#include "battle/hud/battle_scene.h"
#include "battle/maps/map_manager.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/objects/object_wall.h"
#include "battle/roster/tile_manager.h"
#include "battle/waves/wave_manager.h"
#include "characters/monsters/boss_patterns.h"
#include "core/local/local_saving.h"
#include "engine/navigation/navigation.h"
#include "engine/storage/preferences.h"
#include "engine/templates/template.h"
#include "field/camera/main_camera.h"
#include "hud/move_pad.h"
#include "hud/tray/shop_area_manager.h"
#include "modes/defense.h"
#include "modes/defense_placer.h"
#include "modes/object_nexus.h"
#include "rules/text/date_time.h"

#include <algorithm>

namespace {

constexpr Team A = Team::A, B = Team::B;
constexpr auto kSwordsman = static_cast<UnitType>(201);
constexpr int kMap = 106;

// The helpers keep nothing themselves. They ask the managers anew at each call, so what they
// return fits the battle that is running now, even after a merge or a second Begin.
class Defense : public BattleScene
{
protected:
    // The cast to a reference throws when another kind of map is loaded, so a wrong map number
    // shows up here and not as a null access later.
    static Map_Defense& GetMap() { return dynamic_cast<Map_Defense&>(*MapManager::GetMap()); }

    // Whatever the offers brought is removed again, so a card that a test adds afterwards is the
    // first in the tray, which is the one TrayCard returns.
    static void Play()
    {
        Begin({}, kMap);
        TakeOffers();
        UnitManager::RemoveAllUnitCards(A);
        Run(0.1f);
    }
    // The new card is read back as the last one of the list. The step in between gives the tray a
    // frame to follow, since tests ask TrayCard right after this.
    static UnitManager::Card AddCard(UnitType type = kSwordsman)
    {
        UnitManager::AddMyUnitCard(type);
        Loop::Step();
        return UnitManager::GetMyCards().back();
    }
    // Looks the unit up by the card's first id. A card without members makes at() throw instead of
    // reading beyond the list.
    static BattleEntity& FirstOf(const UnitManager::Card& card) { return *UnitManager::GetUnit(A, card->l_id.at(0)); }
    static Object& TrayCard() { return *ShopAreaManager::instance->listShopUnitCards.at(0)->object->FindBelow("face"); }
    // Takes the units of the other team and strikes out those whose data don't mark them as
    // bosses, so the count doesn't depend on particular unit types.
    static UnitManager::Fighters Bosses()
    {
        UnitManager::Fighters found = UnitManager::GetUnits(B);
        std::erase_if(found, [](const BattleEntity* enemy) { return !UnitManager::GetData(enemy->unitType).IsBoss; });
        return found;
    }
    // The order matters: the wait comes first so that late arrivals are caught too, and each enemy
    // loses its drops before it dies, so that no loot is left to influence what the test does
    // next.
    static void ClearField()
    {
        Run(1.5f); // monsters that are announced arrive
        for (BattleEntity* enemy : UnitManager::GetUnits(B)) {
            enemy->DropNothing();
            enemy->Dead();
        }
    }
};

} // namespace

// The expected seeds follow year * 1000 + day of the year * 2, plus 1 from noon on. January 10
// gives 20 before noon and 21 from 12:00. December 31 of the leap year 2028 is day 366, and 732 +
// 1 at 23:00 makes 2028733. The first two cases lie one second apart to pin the border.
TEST(DefenseWalls, AreThoseOfTheHalfDay)
{
    struct
    {
        DateTime time;
        uint32_t seed;
    } const cases[] = {{DateTime(2026, 1, 10, 11, 59, 59), 2026020},
                       {DateTime(2026, 1, 10, 12), 2026021},
                       {DateTime(2027, 1, 1), 2027002},
                       {DateTime(2028, 12, 31, 23), 2028733}};
    for (const auto& [time, seed] : cases)
        EXPECT_EQ(Map_Defense::GetSeed(time), seed) << time.ToText("yyyy-MM-dd HH");
}

// The places are random, so one sample proves little; 2000 draws make a place within 0.7 of the
// origin likely to turn up if such places are possible.
TEST_F(Defense, NothingIsLaidInTheGuardianStone)
{
    Play();
    for (int i = 0; i < 2000; ++i)
        EXPECT_GT(GetMap().GetMapRandPositionWithOutNavObstacle().Length(), 0.7f);
}

// Reads the walls of one battle, leaves it for another scene, starts a second battle and compares
// the places in order. Equal walls in a different order would fail as well.
TEST_F(Defense, LaysTheSameWallsInEveryBattleAndLeavesWaysToTheNexus)
{
    const auto walls = [] {
        std::vector<Vec2> places;
        for (const Object_Wall* wall : GetMap().object->AllBelow<Object_Wall>())
            places.push_back(wall->object->Position());
        return places;
    };
    Begin({}, kMap);
    const std::vector<Vec2> first = walls();
    EXPECT_EQ(first.size(), 10u);
    for (const Vec2 wall : first)
        EXPECT_GE(wall.Length(), 2.5f);
    // One start in each corner of the field covers the four directions from which walls could
    // close the nexus in. The path must also be complete, because a search may succeed with a way
    // that ends short of its goal.
    for (const Vec2 corner : {Vec2{-10, -10}, Vec2{-10, 10}, Vec2{10, 10}, Vec2{10, -10}}) {
        NavPath path;
        EXPECT_TRUE(Navigation::FindPath(corner, *GetMap().GetNexusPos(), path) && path.complete)
            << "no way from " << corner.x << ", " << corner.y;
    }

    // An empty scene takes the place of the battle, and the step lets the change happen, so the
    // second battle has to lay its walls again instead of keeping the old ones.
    Templates::Define("BetweenBattles", "<Object/>");
    Scene::Load("BetweenBattles");
    Loop::Step();
    // The general random generator gets a seed of its own while the battle is prepared. Walls
    // drawn from that generator would therefore differ from the first ones.
    Begin([](OutGameData&) { Random::Seed(99); }, kMap);
    EXPECT_EQ(walls(), first);
}

// Follows a card from the tray to the field: inactive and off the stage at first, time slowed to a
// tenth while the finger drags, then normal speed and an active post after the release. The hint
// is there while somebody waits and gone once the card is placed.
TEST_F(Defense, UnitsWaitInTheTrayUntilTheyAreDraggedOntoTheGrid)
{
    Play();
    const auto card = AddCard();
    EXPECT_FALSE(card->onStage);
    EXPECT_FALSE(FirstOf(card).IsActive());
    EXPECT_TRUE(Find("hint").ActiveInHierarchy());

    const Vec2 tray = CenterOf(TrayCard());
    // The finger ends at {3, -4} while the unit is expected around {3, -2}, because a dragged unit
    // is held two units above the finger.
    const Vec2 field = MainCamera::WorldToScreen({3, -4});
    Player::Press(tray);
    Player::Move(Lerp(tray, field, 0.5f));
    EXPECT_FLOAT_EQ(Time::Scale(), 0.1f);
    Player::Move(field);
    Player::Release(field);
    EXPECT_FLOAT_EQ(Time::Scale(), 1);
    EXPECT_TRUE(card->onStage);
    EXPECT_FALSE(Find("hint").ActiveInHierarchy());
    const BattleEntity& unit = FirstOf(card);
    EXPECT_LT(Distance(unit.GetPos(), {3, -2}), 2) << "it stands above the finger";

    // The monster comes from far off at {9, 9}. A unit that went to meet it would leave its post
    // by more than 0.3 within the two seconds.
    const Vec2 post = unit.GetPos();
    UnitManager::SummonMonster(static_cast<UnitType>(1701), B, {9, 9});
    Run(2);
    EXPECT_LT(Distance(unit.GetPos(), post), 0.3f) << "it holds its ground";
}

// Finger 1 steers the hero from beginning to end, while finger 2 first taps the merge button and
// then drags the merged card. Neither may take over or end what the other one does.
TEST_F(Defense, AThumbSteersWhileAnotherFingerMergesAndDrags)
{
    constexpr Vec2 kThumb{800, 700};
    Play();
    AddCard();
    AddCard();
    const Vec2 start = UnitManager::GetHero()->GetPos();
    Player::Press(kThumb, 1);
    Player::Move(kThumb + Vec2{60, 0}, 1);
    Player::Move(kThumb + Vec2{200, 0}, 1);

    // Two swordsmen become one card of another type. The step after the merge gives the tray a
    // frame before TrayCard is asked for the new card.
    Player::Click(ShopAreaManager::instance->listShopUnitCards.at(0)->GetMergeTr()->Position(), 2);
    ASSERT_EQ(UnitManager::GetMyCards().size(), 1u);
    const auto merged = UnitManager::GetMyCards().front();
    EXPECT_NE(merged->t, kSwordsman);
    Loop::Step();

    const Vec2 tray = CenterOf(TrayCard()), field = MainCamera::WorldToScreen({3, -4});
    Player::Press(tray, 2);
    Player::Move(Lerp(tray, field, 0.5f), 2);
    Player::Move(field, 2);
    EXPECT_FLOAT_EQ(Time::Scale(), 0.1f);
    // The thumb moves between the last move and the release of the other finger. If the drag
    // listened to whichever finger moved last, the unit would land near the thumb and miss {3,
    // -2}.
    Player::Move(kThumb + Vec2{210, 0}, 1);
    Player::Release(field, 2);
    EXPECT_TRUE(merged->onStage);
    EXPECT_LT(Distance(FirstOf(merged).GetPos(), {3, -2}), 2) << "it follows the finger that took it";

    EXPECT_TRUE(MovePad::IsDragging());
    Run(0.5f);
    EXPECT_GT(UnitManager::GetHero()->GetPos().x, start.x + 0.5f);
    Player::Release(kThumb, 1);
    EXPECT_FALSE(MovePad::IsDragging());
}

// The thumb touches a unit that the other finger is still holding. Once that finger has dropped
// the unit in the tray, the thumb's further movement must not begin a drag: time stays at normal
// speed. The full drag at the end shows that no leftover of the two touches blocks the card.
TEST_F(Defense, WhoIsBackInTheTrayIsOutOfReach)
{
    constexpr int kThumb = 1, kOther = 2;
    Play();
    const auto card = AddCard();
    const Vec2 tray = CenterOf(TrayCard()), field = MainCamera::WorldToScreen({3, -4});
    Player::Press({800, 700}, kThumb);
    Player::Press(tray, kOther);
    Player::Move(Lerp(tray, field, 0.5f), kOther);
    Player::Move(field, kOther);
    Player::Release({800, 700}, kThumb);
    // Positions lie at the feet, so half a unit is added to touch the body.
    const Vec2 held = MainCamera::WorldToScreen(FirstOf(card).GetPos() + Vec2{0, 0.5f});
    Player::Press(held, kThumb);
    Player::Move(tray, kOther);
    Player::Release(tray, kOther);
    EXPECT_FALSE(FirstOf(card).IsActive());
    Player::Move(held + Vec2{0, 100}, kThumb);
    EXPECT_FLOAT_EQ(Time::Scale(), 1);
    Player::Release(held, kThumb);

    Player::Drag(tray, field);
    EXPECT_TRUE(card->onStage);
}

TEST_F(Defense, WhoIsMergedKeepsHisPost)
{
    constexpr Vec2 kPost{4, -4}, kOtherPost{-4, 4};
    Play();
    UnitManager::Field(*AddCard(), kPost);
    UnitManager::Field(*AddCard(), kOtherPost);
    UnitManager::Merge(kSwordsman);
    const auto merged = UnitManager::GetMyCards().back();
    ASSERT_NE(merged->t, kSwordsman);
    EXPECT_TRUE(merged->onStage);
    Vec2 middle;
    // Averages the members by adding each one's share: with two members at x = 4 and x = 5 the sum
    // is 2 + 2.5 = 4.5.
    for (const BattleEntity* member : UnitManager::GetMembers(*merged))
        middle += member->GetPos() / static_cast<float>(merged->l_id.size());
    EXPECT_LT(std::min(Distance(middle, kPost), Distance(middle, kOtherPost)), 1.6f);
    EXPECT_FALSE(Find("hint").ActiveInHierarchy());
}

TEST_F(Defense, BossesLandBesideTheNexusAndNotOnIt)
{
    constexpr int kJumpers[] = {362, 367};
    Play();
    // The hero stands 0.5 from the nexus. A boss that landed on him would be far inside the
    // expected ring of 2.2 to 2.8 around the nexus.
    UnitManager::GetHero()->Teleport(*GetMap().GetNexusPos() + Vec2{0.5f, 0});
    for (const int type : kJumpers) {
        auto& boss = dynamic_cast<Boss_Jump&>(
            *UnitManager::Create({.t = static_cast<UnitType>(type), .m = B, .p = {8, 8}}, {.hp = 1e9f, .att = 1}));
        Run(3);
        // With no speed of its own the boss can't walk, so the jump alone decides where it stands
        // at the end.
        boss.SetMoveSpeed(0);
        boss.Jump();
        Run(5);
        EXPECT_FALSE(boss.IsDead()) << type;
        EXPECT_NEAR(Distance(boss.GetPos(), *GetMap().GetNexusPos()), 2.5f, 0.3f) << type;
        boss.Dead();
    }
}

// The monster stands still and can hardly be killed, so a fight comes about only if the two sides
// take notice of each other after the drop. A member with less than full health proves that the
// monster struck.
TEST_F(Defense, WhoIsDroppedAmongMonstersHasToFight)
{
    Play();
    const auto card = AddCard();
    // The finger aims two units below the post, which puts the lifted unit right onto the monster.
    const Vec2 post{3, -2}, tray = CenterOf(TrayCard()), field = MainCamera::WorldToScreen(post - Vec2{0, 2});
    BattleEntity& monster =
        *UnitManager::Create({.t = static_cast<UnitType>(1701), .m = B, .p = post}, {.hp = 1e9f, .att = 1});
    Run(1);
    monster.SetMoveSpeed(0);
    Player::Press(tray);
    Player::Move(field);
    Run(10); // only a second for the others: dragging slows the battle
    Player::Release(field);
    Run(3);
    EXPECT_TRUE(std::ranges::any_of(UnitManager::GetMembers(*card), [](auto* one) { return one->GetHpRatio() < 1; }));
}

// The chameleon takes a blow that would kill it and hides. The wait comes from its own data plus
// three seconds, so it stays long enough if that value changes; then it must be targetable again,
// at its old post.
TEST_F(Defense, ChameleonsKeepTheirPostsWhenTheyHaveHidden)
{
    constexpr UnitType kChameleon{645};
    Play();
    const auto card = AddCard(kChameleon);
    BattleEntity& chameleon = FirstOf(card);
    Player::Drag(CenterOf(TrayCard()), MainCamera::WorldToScreen({5, -4}));
    const Vec2 post = chameleon.GetPos();
    Run(1);
    chameleon.GetDamage({nullptr, 1e9f});
    Run(UnitManager::GetData(kChameleon).GetValue(6) + 3);
    EXPECT_FALSE(chameleon.IsNotTargetAble());
    EXPECT_LT(Distance(chameleon.GetPos(), post), 0.5f);
}

TEST_F(Defense, ADropOnTheTrayTakesTheUnitBack)
{
    Play();
    const auto card = AddCard();
    const Vec2 tray = CenterOf(TrayCard());
    // The finger moves about 85 away from the middle of the card, which is a real drag and yet
    // still ends on the tray.
    Player::Drag(tray, tray + Vec2{60, 60});
    EXPECT_FALSE(card->onStage);
    EXPECT_FALSE(FirstOf(card).IsActive());
}

// Two parts of the game set the time scale here. Ending the drag must not replace the popup's 0
// with normal speed, and closing the popup must give 1, not the 0.1 that was in force when it
// opened.
TEST_F(Defense, APopupDuringADragKeepsTheTimeStopped)
{
    Play();
    AddCard();
    const Vec2 tray = CenterOf(TrayCard());
    Player::Press(tray);
    Player::Move(tray + Vec2{0, 300});
    EXPECT_FLOAT_EQ(Time::Scale(), 0.1f);
    PopUpManager::ShowPopUp(PopUpState::Popup_InGameOption);
    Player::Release(MainCamera::WorldToScreen({3, -4}));
    EXPECT_FLOAT_EQ(Time::Scale(), 0);
    PopUpManager::HideAll();
    Loop::Step();
    EXPECT_FLOAT_EQ(Time::Scale(), 1);
}

// The placer fields the card on its own. While a comrade still stands, a revived member returns to
// his side and the card stays on stage; when the whole group has fallen, the revived units wait
// inactive in the tray.
TEST_F(Defense, FallenUnitsReturnToTheTrayAndOneOfAGroupToItsComrades)
{
    Play();
    NewObject("thumb").Add<DefensePlacer>();
    // Picks the first ordinary unit type that comes with several members. A single unit has no
    // comrade to return to, and l_id[1] below would not exist.
    const auto group = std::ranges::find_if(UnitManager::e_units, [](UnitType type) {
        return UnitManager::GetUnitSummonCount(type) > 1 && UnitManager::GetData(type).Sort == UnitSort::Unit;
    });
    ASSERT_NE(group, UnitManager::e_units.end());
    const auto card = AddCard(*group);
    Run(1.5f);
    ASSERT_TRUE(card->onStage);

    FirstOf(card).Dead();
    UnitManager::ReviveUnit(card, true); // an offer fills the card up
    EXPECT_TRUE(card->onStage);
    EXPECT_TRUE(FirstOf(card).IsActive());
    EXPECT_LT(Distance(FirstOf(card).GetPos(), UnitManager::GetUnit(A, card->l_id[1])->GetPos()), 1.5f);

    for (const int id : card->l_id)
        UnitManager::GetUnit(A, id)->Dead();
    UnitManager::ReviveUnit(card, true);
    EXPECT_FALSE(card->onStage);
    for (const int id : card->l_id)
        EXPECT_FALSE(UnitManager::GetUnit(A, id)->IsActive());
}

TEST_F(Defense, SomeUnitsNeedNoPlacing)
{
    Play();
    for (const int type : {236, 618})
        EXPECT_TRUE(FirstOf(AddCard(static_cast<UnitType>(type))).IsActive()) << type;
    const FieldUnitData token{.t = UnitType::SUnit_28_Token, .m = A, .p = {2, 2}};
    EXPECT_TRUE(UnitManager::Create(token, {.hp = 10})->IsActive()) << "nobody could drag it from anywhere";
}

TEST_F(Defense, MonstersGrowWithEachMinute)
{
    Play();
    struct
    {
        int time;
        float hp, atk;
    } const cases[] = {{58, 1, 1}, {60, 1.2f, 1.05f}, {298, std::pow(1.2f, 4.0f), std::pow(1.05f, 4.0f)}};
    for (const auto& [time, hp, atk] : cases) {
        // Adds the difference to the current time, so the clock lands on the wanted second however
        // long the previous case ran. The 0.9 seconds that follow stay below one second, so no
        // later second brings its own monsters.
        GetMap().CheatAddTimer(time - GetMap().GetCheatTimer());
        Run(0.9f);
        const Wave& wave = *WaveManager::instance->GetWaveByTime(time);
        // A monster is due when its interval divides the second: an interval of 2 fits 58, an
        // interval of 5 doesn't. The first due entry supplies the base values for the comparison.
        const auto first =
            std::ranges::find_if(wave.l_mon, [&](const Wave::Mon& mon) { return time % mon.second == 0; });
        ASSERT_NE(first, wave.l_mon.end()) << time;
        const auto arrived = UnitManager::GetUnits(B, first->t);
        ASSERT_FALSE(arrived.empty()) << time;
        EXPECT_NEAR(arrived.back()->GetExtraData().hp, first->hp * hp, 0.01f * first->hp) << time;
        EXPECT_NEAR(arrived.back()->GetExtraData().att, first->atk * atk, 0.01f * first->atk) << time;
        ClearField();
    }
}

// A time far beyond the table yields the last wave. Its boss comes at the wave's first second, and
// after the wave has ended further ones follow at 180 and 360 seconds. ClearField removes them in
// between, so a count of 0 means that nobody new came.
TEST_F(Defense, BossesComeOnceThenEveryThreeMinutes)
{
    Play();
    const Wave& last = *WaveManager::instance->GetWaveByTime(1'000'000);
    const int end = last.time + last.duration;
    struct
    {
        int time;
        size_t bosses;
    } const cases[] = {{last.time, 1}, {last.time + 1, 0}, {end + 1, 0},
                       {end + 180, 1}, {end + 181, 0},     {end + 360, 1}};
    for (const auto& [time, bosses] : cases) {
        GetMap().CheatAddTimer(time - GetMap().GetCheatTimer());
        Run(0.9f);
        EXPECT_EQ(Bosses().size(), bosses) << time - end << " seconds after the last wave";
        ClearField();
    }
}

// A monster of type 1701 costs the nexus one point and one of type 362 costs five. After the blow
// of 6, three of the nine points are left, and the next five bring it to 0, not to -2. The fall
// must not report the end at once, must count the last enemy once and must freeze the record.
TEST_F(Defense, TheFallOfTheNexusEndsTheBattleWithItsTime)
{
    Play();
    Heard end{UEventType::GameStateChanged};
    GetMap().CheatAddTimer(75);
    ClearField();
    // The enemy gets 1.5 seconds to arrive before it is put about 0.7 from the middle. It must die
    // there by reaching the nexus, since its health is too high for a quick kill.
    const auto walk = [](int type) {
        BattleEntity& enemy =
            *UnitManager::Create({.t = static_cast<UnitType>(type), .m = B, .p = {0, 3}}, {.hp = 1e6f});
        Run(1.5f);
        enemy.SetPos({0.5f, 0.5f});
        Run(0.1f);
        EXPECT_TRUE(enemy.IsDead()) << type;
    };
    Object_Nexus& nexus = *GetMap().Nexus();
    walk(1701);
    EXPECT_EQ(nexus.Hp(), 14);
    walk(362);
    EXPECT_EQ(nexus.Hp(), 9);
    nexus.TakeDamage(6);
    // New waves are held back and the field is emptied before the kills are counted, so the one
    // that walks in next is the single expected difference.
    WaveManager::Hold();
    ClearField();
    const int kills = UnitManager::instance->monKillCnt;
    walk(362);
    EXPECT_EQ(nexus.Hp(), 0);
    EXPECT_FALSE(GetMap().GetNexusPos());
    EXPECT_EQ(UnitManager::instance->monKillCnt, kills + 1) << "it has died twice";
    EXPECT_EQ(end.count, 0);
    const int64_t record = GetMap().GetRecord(EndResult::Defeat);
    EXPECT_GE(record, 75);
    MapObjManager::CreateMapObj(MapObjType::Object_Box_Normal, UnitManager::GetHeroPosition());
    Run(1);
    EXPECT_FALSE(IsOpen(PopUpState::Popup_Buff)) << "nothing is left to choose helpers for";
    Run(1);
    ASSERT_EQ(end.count, 1);
    EXPECT_EQ(std::get<0>(end.last), EndResult::Defeat);
    EXPECT_EQ(GetMap().GetRecord(EndResult::Defeat), record) << "the clock stands still after the fall";
}

// The preference is already written while the hand is on the screen, not after the drag, so
// leaving the battle in between would count as having seen it.
TEST_F(Defense, TheHandIsShownOnce)
{
    Play();
    AddCard();
    Run(0.5f);
    EXPECT_TRUE(Preferences::Has(Map_Defense::TUTO_PREF_KEY));
    EXPECT_TRUE(Find("Ef_TouchHand_InGame").ActiveInHierarchy());
    Player::Drag(CenterOf(TrayCard()), MainCamera::WorldToScreen({3, -4}));
    EXPECT_FALSE(Find("Ef_TouchHand_InGame").ActiveInHierarchy());
}

TEST_F(Defense, EndsByItself)
{
    UserOption& option = LocalSaving::GetOption();
    option.heroSelf = false;
    option.autoBuff = true;
    // The options are changed before the battle begins, and the listener comes after it, so that
    // only state changes of the running battle are counted.
    Begin(
        [](OutGameData& loadout) {
            loadout._autoPack = true;
            loadout.Check();
        },
        kMap);
    NewObject("thumb").Add<DefensePlacer>();
    Heard end{UEventType::GameStateChanged};
    constexpr int kTenMinutes = 600;
    int placed = 0;
    for (int i = 0; i < kTenMinutes && !end.count; ++i) {
        Run(1);
        // Remembers the highest number of cards on stage at one moment. The number may fall again
        // through merges or losses, so the last value would say little.
        placed = std::max(placed, static_cast<int>(std::ranges::count_if(
                                      UnitManager::GetMyCards(), [](const auto& card) { return card->onStage; })));
    }
    EXPECT_EQ(end.count, 1);
    EXPECT_GE(placed, 3);
}
