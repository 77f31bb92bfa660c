/*
 * Checks the life of barrels and drops: how they appear, are broken or taken, and are used again.
 * The fixture sets up the managers these objects need, a simple hero and a listener on the event
 * bus; tests create objects through MapObjManager, move the hero, let time pass with Run and
 * compare the manager's lists with what the listener heard. Hidden objects are handed out again,
 * so several tests make sure that nothing of an earlier life reaches the next one. Wave numbers
 * are static and are set by the tests themselves.
 */
#include "battle/fighters/battle_entity.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/objects/map_drop_obj.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/objects/oak_barrel.h"
#include "battle/stats/stat_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/events/event_manager.h"
#include "engine/assets/asset_root.h"
#include "engine/engine.h"
#include "engine/navigation/nav_surface.h"
#include "engine/physics/physics.h"
#include "engine/templates/template.h"
#include "engine/time/loop.h"
#include "paths.h"
#include "rules/stats/stat_type.h"

#include <gtest/gtest.h>

namespace {

// What the event bus said about barrels and drops.
struct Heard : Component
{
    int broken = 0;
    std::vector<MapObjType> eaten;

    void Broken() { ++broken; }
    // Keeps the type and not the pointer, because the manager may hand the same drop out again as
    // a new one.
    void Eaten(const MapObj* drop) { eaten.push_back(drop->GetMapObjType()); }
    void OnCreated() override
    {
        EventManager::Add_Event(UEventType::OakBarrel_Broken, this, &Heard::Broken);
        EventManager::Add_Event(UEventType::EatMapObj, this, &Heard::Eaten);
    }
};

class MapObjects : public testing::Test
{
protected:
    MapObjects()
    {
        SetAssetRoot(GAME_ASSETS);
        RegisterEngineTypes();
        AtStart::RunAll();
        OutGameData loadout;
        loadout.mapId = 11;
        loadout._hero.t = UnitType::Hero_101;
        GameManager::SetOutData(loadout);
        WaveManager::Hold(false);
        MapManager::Begin();
        NewObject("stats").Add<StatManager>();
        heard = NewObject("ear").Add<Heard>();
        manager = NewObject("objects").Add<MapObjManager>();
        hero = NewObject("hero");
        // Here the hero is no more than a circle with his tag and layer, which is enough for
        // barrels. The test that lets him take a drop adds the BattleEntity that Fly asks for.
        hero->tag = "Hero";
        hero->SetLayer(Layers::Find("Hero"));
        hero->Add<Collider>().SetRadius(0.4f);
    }
    ~MapObjects() override { Loop::Reset(); }

    static void Run(float seconds)
    {
        // Sixty steps make a second, so 0.4 becomes 24 steps. Rounding keeps a product that falls
        // just below a whole number from losing a step.
        for (int i = 0; i < Round(seconds * 60); ++i)
            Loop::Step();
    }
    static OakBarrel& Barrel(Vec2 place) { return *static_cast<OakBarrel*>(MapObjManager::CreateOakBarrel(place)); }
    static size_t CountOf(MapObjType type) { return MapObjManager::GetMapObjs(type).size(); }

    Ref<Heard> heard;
    Ref<MapObjManager> manager;
    Ref<Object> hero;
};

} // namespace

TEST_F(MapObjects, ABarrelBreaksWhenTheHeroStaysBesideIt)
{
    OakBarrel& barrel = Barrel({5, 0});
    // The two stays of 0.4 seconds add up to 0.8, more than the 0.6 that break the barrel further
    // down. That it is still whole shows that leaving sets the time back to zero.
    for (int visit = 0; visit < 2; ++visit) { // too short, and it begins anew
        hero->SetPosition({4, 0});
        Run(0.4f);
        EXPECT_TRUE(barrel.IsHeroIn());
        hero->SetPosition({0, 0});
        Run(0.1f);
        EXPECT_FALSE(barrel.IsHeroIn());
    }
    EXPECT_EQ(heard->broken, 0);
    hero->SetPosition({4, 0});
    Run(0.6f);
    EXPECT_TRUE(barrel.IsBroken());
    EXPECT_EQ(heard->broken, 1);
    EXPECT_GE(CountOf(MapObjType::Exp), 1u);
    EXPECT_FALSE(barrel.CanAutoInteract());

    // Used again before the old life's last timer: that one must not switch the new trigger off.
    const int life = barrel.life;
    barrel.Hide();
    // Later checks mean something only if this is the same object, hence the ASSERT; life has to
    // be one higher than before. The 1.5 seconds that follow give the old timer time to run out.
    ASSERT_EQ(&Barrel({0, 5}), &barrel);
    EXPECT_EQ(barrel.life, life + 1);
    Run(1.5f);
    EXPECT_TRUE(barrel.CanAutoInteract());
}

TEST_F(MapObjects, TheWayToABarrelBeginsAtTheNextPlaceWithEachTry)
{
    auto& ground = NewObject("ground").Add<NavSurface>();
    ground.areas = {{{-10, -10}, {10, 10}}};
    ground.Build();
    const OakBarrel& barrel = Barrel({0, 0.001f});
    Run(0.1f);
    const struct
    {
        Vec2 from;
        int start;
        // The cases fit places 30 degrees apart that change sides, beginning with the one that
        // faces the walker: 0, -30, +30, -60, +60 and so on. From {0, -5} the walker stands at -90
        // degrees; place 8 is +120 from there, which gives 30.
        float angle; // of the place that is tried first, as seen from the barrel
    } cases[] = {{{5, 0}, 0, 0}, {{5, 0}, 1, -30}, {{5, 0}, 4, 60}, {{0, -5}, 8, 30}};
    for (const auto& [from, start, angle] : cases) {
        NavPath path;
        ASSERT_TRUE(barrel.TryGetAutoApproachPath(from, start, path));
        // Angle() measures from the origin, which serves here because the barrel stands
        // practically on it.
        EXPECT_NEAR(path.corners.back().Angle(), angle, 8) << start;
    }
}

TEST_F(MapObjects, BarrelsComeBackSomeTimeAfterOneWasBroken)
{
    WaveManager::wave = 1;
    WaveManager::finalWave = 8;
    EventManager::Invoke_Event(UEventType::WaveChanged, 1, 8);
    EXPECT_EQ(CountOf(MapObjType::OakBarrel), 0u);
    // The first barrel does not come with the event itself but within the next 1.1 seconds.
    Run(1.1f);
    ASSERT_EQ(CountOf(MapObjType::OakBarrel), 1u);

    OakBarrel& barrel = *static_cast<OakBarrel*>(MapObjManager::GetMapObjs(MapObjType::OakBarrel)[0]);
    hero->SetPosition(barrel.GetPos() + Vec2{1, 0});
    Run(0.6f);
    ASSERT_TRUE(barrel.IsBroken());
    // Far away from everything, so that he cannot break the next barrel while the test waits for
    // it.
    hero->SetPosition({50, 0});
    Run(14);
    EXPECT_EQ(CountOf(MapObjType::OakBarrel), 1u); // the rubble
    // Together with the 14 seconds before, 15.5 have passed; the new barrel has to come in the
    // last 1.5 of them. The broken one is still in the list, which makes two.
    Run(1.5f);
    EXPECT_EQ(CountOf(MapObjType::OakBarrel), 2u);
    WaveManager::wave = 2;
    EventManager::Invoke_Event(UEventType::WaveChanged, 2, 8);
    EXPECT_EQ(CountOf(MapObjType::OakBarrel), 1u); // it is cleared away

    // Those standing count, broken or not.
    StatManager::AddStat(StatType::Barrel_Added, Team::A, Stat(StatType::Barrel_Added, Stat::STAT_GLOBAL, {2}));
    // The stat works at once and without a wave change: the one barrel that was left and two more
    // make three.
    EXPECT_EQ(CountOf(MapObjType::OakBarrel), 3u);
    // The value is static and the fixture does not put it back, so the test does it.
    WaveManager::finalWave = 0;
}

TEST_F(MapObjects, EachWaveBringsAsManyBarrelsAsAreDue)
{
    constexpr StatType kType = StatType::Barrel_Added_When_WaveChanged;
    WaveManager::wave = 2;
    const auto add = [](float percent) {
        StatManager::AddStat(kType, Team::A, Stat(kType, Stat::STAT_GLOBAL, {percent}));
    };
    // Sends the same wave change several times and returns by how many the list has grown; the
    // barrels are never touched, so none of them turns into rubble in between.
    const auto countNew = [](int waves) {
        const size_t before = CountOf(MapObjType::OakBarrel);
        for (; waves > 0; --waves)
            EventManager::Invoke_Event(UEventType::WaveChanged, 2, 8);
        return CountOf(MapObjType::OakBarrel) - before;
    };
    add(100);
    // 100 percent is one barrel a wave, 20 for 20 waves, and 200 percent makes 40. The negative
    // stat brings the sum back to 100, and five rounds would show a remainder that piles up.
    for (int i = 0; i < 5; ++i) { // a synergy that comes, grows and shrinks again
        EXPECT_EQ(countNew(20), 20u);
        add(100);
        EXPECT_EQ(countNew(20), 40u);
        add(-100);
    }
    add(50);
    // The sum is now 150 percent, so 200 waves should bring about 300. If the odd half is rolled
    // for each wave, the usual spread is about 7, and 40 is far beyond it.
    EXPECT_NEAR(countNew(200), 300, 40);
}

TEST_F(MapObjects, ADropIsTakenOnceItHasLanded)
{
    auto& eater = hero->Add<BattleEntity>();
    auto* drop = MapObjManager::CreateMapObj<MapDropObj>(MapObjType::Exp, {3, 0}, {ShowType::Up, 0, 2});
    Collider& circle = *drop->object->Get<Collider>();
    // While the drop is still on its way to the ground its circle is off, so it cannot be picked
    // up in the air.
    Run(0.3f);
    EXPECT_FALSE(circle.Enabled());
    Run(1.2f);
    EXPECT_TRUE(circle.Enabled());
    EXPECT_NEAR(drop->GetPos().y, 0, 1e-3f); // only to the side
    EXPECT_NEAR(drop->object->Scale().x, 1, 1e-3f);

    drop->Fly(eater);
    // The circle goes off as soon as it flies to its eater, so nobody can pick it up a second
    // time.
    EXPECT_FALSE(circle.Enabled());
    hero->SetPosition({0, 4}); // it follows him
    Run(1);
    EXPECT_EQ(heard->eaten, std::vector<MapObjType>{MapObjType::Exp});
    EXPECT_FALSE(MapObjManager::IsExist(MapObjType::Exp));

    drop = MapObjManager::CreateMapObj<MapDropObj>(MapObjType::Exp, {3, 0});
    drop->Fly(eater);
    MapObjManager::HideMapObjs(MapObjType::Exp); // on its way
    Run(1);
    // The count is still that of the first drop: one that is hidden in flight must not report that
    // it was eaten.
    EXPECT_EQ(heard->eaten.size(), 1u);
}

TEST_F(MapObjects, WhatWasHiddenWhileItAppearedIsCleanAgain)
{
    auto* drop = MapObjManager::CreateMapObj<MapDropObj>(MapObjType::Gold, {}, {ShowType::Scale});
    Run(0.1f);
    drop->Hide();
    ASSERT_EQ(MapObjManager::CreateMapObj(MapObjType::Gold, {1, 1}), drop);
    // Long enough for anything left over from the first appearance to spoil the new position or
    // scale.
    Run(0.5f);
    EXPECT_EQ(drop->GetPos(), (Vec2{1, 1}));
    EXPECT_EQ(drop->object->LocalScale(), (Vec2{1, 1}));
    EXPECT_GT(drop->GetAmount(), 0);
}

TEST_F(MapObjects, LargeBonusesLeaveNoNormalUnit)
{
    for (const StatType rare :
         {StatType::Monster_Drop_Unit_Grade_Rare_Per, StatType::Monster_Drop_Unit_Grade_Unique_Per})
        StatManager::AddStat(rare, Team::A, Stat(rare, Stat::STAT_GLOBAL, {80}));
    int unique = 0;
    for (int i = 0; i < 200; ++i) {
        auto* unit = MapObjManager::CreateMapObj<MapObj_RandUnit>(MapObjType::RandUnit, {});
        EXPECT_NE(unit->grade, UnitGrade::Normal);
        unique += unit->grade == UnitGrade::Unique;
        unit->Hide();
    }
    // Unique has 80 of a total weight of 164, so 200 * 80 / 164 gives 97 in whole numbers. Chance
    // moves that by about 7, which makes 35 a wide margin.
    EXPECT_NEAR(unique, 200 * 80 / 164, 35);
}
