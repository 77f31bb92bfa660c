/*
 * Checks pictures that are made from a fighter's template instead of being read from a file: which
 * names find one, how large it is and how its parts are put together. The chart of units decides
 * which names exist, so a table sent by a server changes what is found. The last test composes two
 * parts directly and looks at single pixels.
 */
#include "core/core.h"
#include "engine/assets/asset_root.h"
#include "engine/assets/picture_file.h"
#include "engine/assets/sprites.h"
#include "engine/engine.h"
#include "engine/templates/template.h"
#include "paths.h"
#include "rules/charts/chart_manager.h"

#include <gtest/gtest.h>

namespace {

TEST(Portraits, ShowTheFigureOfTheFightersTemplate)
{
    SetAssetRoot(GAME_ASSETS);
    RegisterEngineTypes();
    StartCore();
    Templates::Define("Hero_101", "<Object><Object name='spr'><Sprite sprite='Basic/Square'/></Object></Object>");
    for (const char* name : {"Hero/Hero_101_Icon", "Reward/Reward_Hero_101", "OutGameUI/Hero_101"})
        EXPECT_EQ(Sprites::Find(name).Size(), (Vec2{128, 128})) << name;
    EXPECT_EQ(Sprites::Find("Hero/Hero_101_Lobby").Size(), (Vec2{512, 512}));
    // No fighter has this name, so nothing is found.
    EXPECT_FALSE(Sprites::Find("Hero/Hero_0"));
}

TEST(Portraits, FollowTheTablesThatAServerSends)
{
    SetAssetRoot(GAME_ASSETS);
    RegisterEngineTypes();
    StartCore();
    Templates::Define("Hero_New", "<Object><Object name='spr'><Sprite sprite='Basic/Square'/></Object></Object>");
    // A template alone isn't enough: no row of the chart names this fighter yet.
    EXPECT_FALSE(Sprites::Find("Hero/Hero_New_Icon"));
    const std::vector<std::string> columns = {"Id", "Resource", "Image", "LobbyImage", "BuffImage", "Reward"};
    ChartTable units("Chart_Unit", columns);
    // Resource names the template and Image the picture, so Hero_New_Icon can now be found under
    // Hero/.
    units.Add(999, {"999", "Hero_New", "Hero_New_Icon", "", "", ""});
    ChartManager::SetServerChart(std::move(units));
    EXPECT_TRUE(Sprites::Find("Hero/Hero_New_Icon"));
    // The sent table replaces the whole chart, so fighters missing from it lose their pictures.
    EXPECT_FALSE(Sprites::Find("Hero/Hero_101_Icon"));
    // The chart outlives the test, so the sent table is taken away again.
    ChartManager::Reset();
}

// A white square, turned by 90 degrees, moved and tinted red; over its lower part another one in half transparent blue.
TEST(Portraits, PartsAreTurnedMovedAndTinted)
{
    const std::filesystem::path square = std::filesystem::path(GAME_ASSETS) / "sprites/Basic/Square.svg";
    const float size = ReadPictureSize(square).x;
    // Dividing by size makes the square 16 wide whatever the file's own size. Turned and moved, it
    // covers 8 to 24 both ways, which is 16 to 48 in the doubled output. The blue part covers its
    // lower half.
    const PicturePart parts[] = {{square, {{0, 16 / size}, {-16 / size, 0}, {24, 8}}, {1, 0, 0}},
                                 {square, {{16 / size, 0}, {0, 8 / size}, {8, 8}}, {0, 0, 1, 0.5f}}};
    const Pixels pixels = ComposePicture(parts, {32, 32}, 64, 64);
    EXPECT_EQ(pixels.At(32, 20), 0xFFFF0000);
    EXPECT_EQ(pixels.At(32, 44) >> 24, 0xFFu);
    // Half of blue over opaque red leaves about 128 of 255, with full alpha.
    EXPECT_NEAR(pixels.At(32, 44) & 0xFF, 0x80, 1);
    EXPECT_EQ(pixels.At(32, 10) >> 24, 0u);
    EXPECT_EQ(pixels.At(10, 32) >> 24, 0u);
}

} // namespace
