/*
 * Plays the ghost mode, in which the hero puts out furnaces, gathers orbs and adds to a damage
 * record on a big slime until the time is up. Each test gets a battle that the fixture's
 * constructor has already started, then moves the hero with Stand or lets him lead himself. Stand
 * takes offers, heals him and removes ordinary monsters in small slices, so long stretches pass
 * without a fight deciding the result. Furnaces, record and objects are read from the running map
 * and its managers.
 */
#include "battle/hud/battle_scene.h"
#include "battle/maps/map_manager.h"
#include "battle/objects/map_drop_obj.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/objects/oak_barrel.h"
#include "characters/heroes/hero.h"
#include "characters/monsters/ghost_monsters.h"
#include "core/assets/asset_manager.h"
#include "core/local/local_saving.h"
#include "engine/storage/preferences.h"
#include "modes/ghosts.h"
#include "modes/object_r6.h"
#include "rules/main_ui_helper.h"
#include "rules/text/big_integer.h"
#include "rules/text/format.h"

namespace {

class Ghosts : public BattleScene
{
protected:
    // The test framework makes a new fixture for each test, so the battle starts afresh each time.
    // The preference and the option are set before Begin; with heroSelf on, the hero waits to be
    // led.
    Ghosts()
    {
        Preferences::Set("Map_GhostSlime_Tip", 1);
        LocalSaving::GetOption().heroSelf = true;
        Begin({}, 105);
        TakeOffers();
    }

    static Map& GetMap() { return *MapManager::GetMap(); }
    static int Burning() { return GetMap().GetActiveFurnaceCount(); }
    static BattleEntity& GetHero() { return *UnitManager::GetHero(); }
    // The result of the search is used without a check, so at least one furnace has to burn when
    // this is called.
    static Object_R6& AnyBurning()
    {
        const auto all = GetMap().object->AllBelow<Object_R6>();
        return **std::ranges::find_if(all, &Object_R6::IsOn);
    }
    // The hero stays where he is told and survives; ordinary monsters don't.
    static void Stand(Vec2 place, float seconds)
    {
        // Time passes in slices of 0.1 with a shorter last one: 0.25 seconds become 0.1, 0.1 and
        // 0.05. A long run in one piece would leave the hero unhealed and open offers unanswered.
        for (; seconds > 0; seconds -= 0.1f) {
            TakeOffers();
            GetHero().HealRatio(1);
            // Small shifts are tolerated, so the hero isn't teleported in each slice while he
            // stays at a furnace.
            if (Distance(GetHero().GetPos(), place) > 0.3f)
                GetHero().Teleport(place);
            for (BattleEntity* monster : UnitManager::GetUnits(Team::B))
                if (monster->unitType != UnitType::Mon_R6_Boss)
                    monster->Dead();
            Run(std::min(seconds, 0.1f));
        }
    }
    static int64_t Record() { return MapManager::GetMapRecord(EndResult::Win); }

    static constexpr Vec2 kAside{5.5f, 3.2f}; // out of the slime's reach
};

} // namespace

// Two stays of 0.7 seconds with a break don't add up to 1.4, but 0.7 and 0.6 without a break put
// the furnace out. With one still burning, 31 seconds light nothing new. Once the last is out, the
// field stays dark for 28 seconds and has three fires again after 30.5.
TEST_F(Ghosts, TheHeroPutsFurnacesOutByStayingWithThem)
{
    Stand(kAside, 1.2f);
    ASSERT_EQ(Burning(), 3);
    const Vec2 first = AnyBurning().object->Position();
    Stand(first, 0.7f);
    Stand(kAside, 0.2f);
    Stand(first, 0.7f);
    EXPECT_EQ(Burning(), 3) << "he went away in between";
    Stand(first, 0.6f);
    EXPECT_EQ(Burning(), 2);

    Stand(AnyBurning().object->Position(), 1.3f);
    Stand(kAside, 31);
    EXPECT_EQ(Burning(), 1) << "others wait for the last one";
    Stand(AnyBurning().object->Position(), 1.3f);
    ASSERT_EQ(Burning(), 0);
    Stand(kAside, 28);
    EXPECT_EQ(Burning(), 0);
    Stand(kAside, 2.5f);
    EXPECT_EQ(Burning(), 3);
}

// Compares each furnace with the walls of the layouts 1 to 9, whichever of them the running battle
// uses.
TEST_F(Ghosts, EveryFurnaceCanBeReached)
{
    Run(0.5f);
    for (const Object_R6* furnace : GetMap().object->AllBelow<Object_R6>())
        for (int layout = 1; layout < 10; ++layout) {
            const auto walls = AssetManager::LoadMapData(Format("MapData_Stage_Normal_{0}.txt", layout))->l_walls;
            for (const auto& wall : walls)
                EXPECT_GT(Distance(wall.GetPos(), furnace->object->Position()), 1.5f) << "layout " << layout;
        }
}

TEST_F(Ghosts, AHeroWhoLeadsHimselfPutsTheFiresOutAndGathersOrbs)
{
    constexpr int kByOrbs = 3; // levels that nobody reaches in this time by fighting
    // The option is changed through its event while the battle is already running, so the hero has
    // to react to a change in the middle of it.
    EventManager::Invoke_Event(UEventType::OptionChanged, OptionType::HeroSelf, false);
    for (int i = 0; i < 300; ++i) {
        TakeOffers();
        GetHero().HealRatio(1);
        Run(0.1f);
    }
    EXPECT_EQ(Burning(), 0);
    EXPECT_GE(GameManager::Indata().lv, kByOrbs);
}

TEST_F(Ghosts, AHeroWhoLeadsHimselfGoesForBarrelsToo)
{
    EventManager::Invoke_Event(UEventType::OptionChanged, OptionType::HeroSelf, false);
    const auto& barrel = static_cast<const OakBarrel&>(*MapObjManager::CreateOakBarrel({-5.3f, -6.2f}));
    // Gives him up to 30 seconds and stops as soon as the barrel is broken.
    for (int i = 0; i < 300 && !barrel.IsBroken(); ++i) {
        TakeOffers();
        GetHero().HealRatio(1);
        Run(0.1f);
    }
    EXPECT_TRUE(barrel.IsBroken());
}

TEST_F(Ghosts, DamageToTheSlimeIsTheRecord)
{
    Stand(kAside, 2);
    // The two seconds before may already have brought some damage, so the test compares with the
    // record of this moment instead of zero.
    const int64_t before = Record();
    EventManager::Invoke_Event(UEventType::GhostBossDamaged, BigInteger(1234567));
    EXPECT_EQ(Record(), before + 1234567);
    EXPECT_EQ(GetMap().object->FindBelow("tDamage")->Get<Label>()->text,
              MainUiHelper::FormatNumberWithCommas(before + 1234567));
}

TEST_F(Ghosts, FourOrbsAlwaysLieThere)
{
    Stand(kAside, 1);
    constexpr MapObjType kOrb = MapObjType::SpecialExp_Rank6;
    Heard gained(UEventType::ExpChanged);
    for (int i = 0; i < 3; ++i) {
        const auto orbs = MapObjManager::GetMapObjs(kOrb);
        ASSERT_EQ(orbs.size(), 4);
        const int before = gained.count;
        // Collects the orb by hand in the hero's name and hides it. No time passes before the next
        // round counts, so a replacement has to lie there at once.
        dynamic_cast<MapDropObj*>(orbs[0])->BroadCast(&GetHero());
        orbs[0]->Hide();
        EXPECT_GT(gained.count, before);
    }
}

TEST_F(Ghosts, NothingIsLaidUnderTheSlimeOrInAFurnace)
{
    Run(0.5f);
    const auto furnaces = GetMap().object->AllBelow<Object_R6>();
    for (int i = 0; i < 500; ++i) {
        const Vec2 place = GetMap().GetMapRandPositionWithOutNavObstacle();
        EXPECT_GT(place.Length(), 1.4f);
        for (const Object_R6* furnace : furnaces)
            EXPECT_GT(Distance(place, furnace->object->Position()), 0.7f);
    }
}

TEST_F(Ghosts, TheFieldGrowsWorseUntilTimeIsUp)
{
    Heard clock(UEventType::InGameTimerText);
    Heard end(UEventType::GameStateChanged);
    // The times have a fixed width of minutes and seconds, so comparing them as text also orders
    // them by time: "03:30" is greater than "03:25". The limit of 600 rounds equals 300 seconds. A
    // time must have been heard before the first call, which the three seconds of standing see to.
    const auto standUntil = [&](const char* left) {
        for (int i = 0; i < 600 && std::get<0>(clock.last) > left; ++i)
            Stand(kAside, 0.5f);
    };
    const auto count = [](UnitType type) { return UnitManager::GetUnitCnt(type, Team::B); };
    Stand(kAside, 3);
    standUntil("03:25");
    const auto boss = UnitManager::GetUnits(Team::B, UnitType::Mon_R6_Boss);
    ASSERT_EQ(boss.size(), 1);
    // Three steps of growth by 1.3 turn 50 into about 109.85.
    EXPECT_NEAR(dynamic_cast<Unit*>(boss[0])->GetBasicAtt(), 50 * 1.3f * 1.3f * 1.3f, 0.5f);
    EXPECT_LT(boss[0]->GetPos().Length(), 0.1f) << "the crowd doesn't push it";
    EXPECT_EQ(count(Mon_R6_6), 0);
    standUntil("00:30");
    TakeOffers();
    // Stand would kill the newcomers before they could be counted, so these two seconds run
    // without it.
    Run(2);
    EXPECT_GT(count(Mon_R6_6), 0);
    EXPECT_EQ(count(Mon_R6_1), 0);
    standUntil("00:00");
    Run(3); // the last second, and the closing moment
    ASSERT_EQ(end.count, 1);
    EXPECT_EQ(std::get<0>(end.last), EndResult::Win);
}

// The fixture has already started the ghost mode, which sets this static override. A battle in
// another mode must clear it, or it would carry on there.
TEST_F(Ghosts, LeaveOtherModesAsTheyWere)
{
    EXPECT_TRUE(UnitManager::gradePerLvOverride);
    Begin();
    EXPECT_FALSE(UnitManager::gradePerLvOverride);
}
