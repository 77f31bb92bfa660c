/*
 * Checks how the camera frames an area, follows a target and shakes, and how the pool of map
 * objects hands them out. The fixture defines a small template once, with the follower on the
 * outer object and the camera itself on a child. It is instantiated anew for each test, and the
 * loop is reset afterwards. Following moves the outer object while shaking moves the child, so the
 * tests can look at the two apart.
 */
#include "core/events/event_manager.h"
#include "engine/assets/asset_root.h"
#include "engine/device/screen.h"
#include "engine/engine.h"
#include "engine/templates/template.h"
#include "engine/time/loop.h"
#include "field/camera/main_camera.h"
#include "field/ground/pool_manager.h"
#include "paths.h"

#include <gtest/gtest.h>

namespace {

class CameraTest : public testing::Test
{
protected:
    static void SetUpTestSuite()
    {
        SetAssetRoot(GAME_ASSETS);
        RegisterEngineTypes();
        // The template below names these two types, so they are registered first.
        Types::Add<MainCamera, CameraSetting>();
        Templates::Define("Eye", R"(<Object> <MainCamera vOffset="0,1" cameraSetting="cam"/>
            <Object name="cam"> <Camera/> <CameraSetting mainCamera="."/> </Object>
            </Object>)");
    }
    void SetUp() override { eye = Instantiate("Eye"); }
    void TearDown() override { Loop::Reset(); }

    Ref<Object> eye;
};

TEST_F(CameraTest, ShowsTheWholeAreaOnAnyScreen)
{
    auto& setting = *eye->GetBelow<CameraSetting>();
    const Camera& camera = *eye->GetBelow<Camera>();
    for (const Vec2 area : {Vec2{720, 1280}, Vec2{1600, 900}, Vec2{400, 2000}}) {
        setting.InitCamera(area.x, area.y, 50);
        // InitCamera is given 50 for one unit, so the view times 50 is comparable with the area.
        // It must cover both sides and fit one of them exactly, otherwise a view that is far too
        // large would pass too.
        const Vec2 shown = camera.View().Size() * 50;
        EXPECT_GE(shown.x, area.x - 0.1f);
        EXPECT_GE(shown.y, area.y - 0.1f);
        EXPECT_TRUE(std::abs(shown.x - area.x) < 0.1f || std::abs(shown.y - area.y) < 0.1f);
    }
}

TEST_F(CameraTest, FollowsUnlessAUnitIsDragged)
{
    Object& hero = NewObject("hero");
    hero.SetPosition({5, 5});
    Loop::Step();
    // No target has been set yet, so the hero's place does not matter.
    EXPECT_EQ(MainCamera::GetPos(), Vec2());
    MainCamera::SetTarget(&hero);
    // The hero's (5, 5) plus the vOffset of (0, 1), reached at once without a step in between.
    EXPECT_EQ(MainCamera::GetPos(), Vec2(5, 6));
    EventManager::Invoke_Event(UEventType::UnitDrag, true);
    hero.SetPosition({9, 5});
    Loop::Step();
    EXPECT_EQ(MainCamera::GetPos(), Vec2(5, 6));
    EventManager::Invoke_Event(UEventType::UnitDrag, false);
    Loop::Step();
    // The target is kept during the drag: once it ends, a single step catches up with the hero.
    EXPECT_EQ(MainCamera::GetPos(), Vec2(9, 6));
}

TEST_F(CameraTest, ShakesAboutItsPlace)
{
    const Object& camera = *eye->GetBelow<Camera>()->object;
    MainCamera::Shake(0.4f, 0.8f, 16, 50);
    Loop::Step();
    Loop::Step();
    EXPECT_NE(camera.LocalPosition(), Vec2());
    // A second shake starts while the child is displaced. It must still come to rest at the true
    // origin, not at the place where the first shake had left it.
    MainCamera::Shake(0.4f, 0.8f, 16, 50);
    for (int i = 0; i < 30; ++i)
        Loop::Step();
    EXPECT_EQ(camera.LocalPosition(), Vec2());
    EXPECT_EQ(MainCamera::GetPos(), Vec2());
}

TEST_F(CameraTest, ObjectsOfTheMapAreFreeWhileTheyAreOff)
{
    Templates::Define("Stone", "<Object/>");
    NewObject("pool").Add<PoolManager>();
    Object* first = PoolManager::Get("Stone");
    // The object comes switched off, and switching it on is what marks it as taken. Without that
    // the next Get could return it again.
    EXPECT_FALSE(first->ActiveSelf());
    first->SetActive(true);
    Object* second = PoolManager::Get("Stone");
    EXPECT_NE(first, second);
    second->SetActive(true);
    first->SetActive(false);
    EXPECT_EQ(PoolManager::Get("Stone"), first);
}

} // namespace
