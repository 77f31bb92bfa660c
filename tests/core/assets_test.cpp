/*
 * Checks data that the game reads or computes without a running battle: settings and map layouts
 * from the asset folder, the places where groups of things are laid out, and the language number
 * for a device culture. The tests share no fixture, and only the first needs the asset root.
 */
#include "core/assets/asset_manager.h"
#include "core/assets/resource_list.h"
#include "core/platform/constant.h"
#include "engine/assets/asset_root.h"
#include "engine/device/device.h"
#include "paths.h"
#include "rules/text/system_language.h"

#include <gtest/gtest.h>

namespace {

TEST(Assets, SettingsAndLayoutsAreRead)
{
    SetAssetRoot(GAME_ASSETS);
    EXPECT_EQ(AssetManager::Get().heroType, UnitType::Hero_101);
    EXPECT_FALSE(AssetManager::Get().recording);
    EXPECT_EQ(ResourceList::Instance().colorsGrade.size(), 9u);

    const std::string file = AssetManager::FileName(MapType::Strategy, 3);
    EXPECT_EQ(file, "MapData_Stage_Strategy_3.txt");
    const auto layout = AssetManager::LoadMapData(file);
    // The layout is dereferenced below, so the test ends here if the file could not be read.
    ASSERT_TRUE(layout);
    EXPECT_EQ(layout->stage, 3);
    EXPECT_FALSE(layout->l_monsters.empty());
    // A file that does not exist gives an empty result and no exception.
    EXPECT_FALSE(AssetManager::LoadMapData("none.txt"));

    // Walls are stored in hundredths: 250 becomes 2.5 and −125 becomes −1.25.
    const AssetManager::MapData::Wall wall{.px = 250, .py = -125};
    EXPECT_EQ(wall.GetPos(), (Vec2{2.5f, -1.25f}));
}

TEST(Formations, HoldAsManyPlacesAsThings)
{
    // Each count from 0 to 10 has exactly as many places, so every thing finds one. Above 10 the
    // list is empty, and a caller must not index into it.
    for (int count = 0; count <= 10; ++count) {
        EXPECT_EQ(Constant::dropPos(count).size(), static_cast<size_t>(count));
        EXPECT_EQ(Constant::summonPos(count).size(), static_cast<size_t>(count));
    }
    EXPECT_TRUE(Constant::dropPos(11).empty());
    EXPECT_EQ(Constant::dropPos(10).back(), (Vec2{2, -0.5f}));
    EXPECT_EQ(Constant::dropPos(7).front(), (Vec2{-1.5f, 0.5f}));
    EXPECT_NE(Constant::dropPos(3).front(), Constant::summonPos(3).front());
}

TEST(DeviceLanguage, IsFoundByItsCulture)
{
    // The region decides for Chinese: TW is traditional, CN simplified. Norwegian is found by
    // "nb", and "hi" does without a region. "C" and an empty culture are unknown.
    const std::pair<const char*, SystemLanguage> cases[] = {{"ko-KR", SystemLanguage::Korean},
                                                            {"zh-TW", SystemLanguage::ChineseTraditional},
                                                            {"zh-CN", SystemLanguage::ChineseSimplified},
                                                            {"nb-NO", SystemLanguage::Norwegian},
                                                            {"hi", SystemLanguage::Hindi},
                                                            {"C", SystemLanguage::Unknown},
                                                            {"", SystemLanguage::Unknown}};
    for (const auto& [culture, language] : cases)
        EXPECT_EQ(Device::LanguageNumber(culture), static_cast<int>(language)) << culture;
}

} // namespace
