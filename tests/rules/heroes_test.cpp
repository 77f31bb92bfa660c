/*
 * Checks the hero rules against the game's own charts: union values by level and grade, lists by
 * grade, draw chances, skins and random picks. The tests run on a fixture that sets the asset
 * root, resets the charts and empties the global HeroData before each one, then empties HeroData
 * again. A test that needs owned heroes writes them into HeroData::info() before it calls
 * HeroHelper.
 */
#include "engine/assets/asset_root.h"
#include "engine/random/random.h"
#include "paths.h"
#include "rules/charts/chart_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/save/server_data.h"
#include "rules/stats/stat_type.h"

#include <gtest/gtest.h>

namespace {

class HeroesTest : public testing::Test
{
protected:
    HeroesTest()
    {
        SetAssetRoot(GAME_ASSETS);
        ChartManager::Reset();
        // HeroData is one object for the whole process, so heroes left by one test would change
        // what the next one picks.
        HeroData::info() = {};
    }
    ~HeroesTest() override { HeroData::info() = {}; }

    static std::vector<UnitType> Types(const std::vector<HeroData::Hero>& heroes)
    {
        std::vector<UnitType> types;
        for (const HeroData::Hero& hero : heroes)
            types.push_back(hero.t);
        return types;
    }
};

} // namespace

TEST_F(HeroesTest, UnionGradeGrowsWithTheLevel)
{
    // The pairs stand on both sides of each step: up to 7 the grade is 0, from 8 it is 1, from 12
    // it is 2 and from 16 it is 3. Level 20 shows that it stops there, though another four levels
    // have passed.
    constexpr std::pair<int, int> kGrades[] = {{1, 0},  {4, 0},  {7, 0},  {8, 1}, {11, 1},
                                               {12, 2}, {15, 2}, {16, 3}, {20, 3}};
    for (const auto& [lv, grade] : kGrades)
        EXPECT_EQ(HeroHelper::GetUnionGrade(lv), grade) << lv;
}

TEST_F(HeroesTest, UnionValuesComeWithTheirGrade)
{
    for (const UnitType hero : HeroHelper::GetAllHeroes())
        for (int grade = 0; grade < HeroHelper::UNION_MAX; ++grade) {
            const auto values = HeroHelper::GetUnionValueList(hero, grade);
            // The main value comes first; a second entry exists only when the secondary value is
            // above 0.
            EXPECT_FLOAT_EQ(values[0], HeroHelper::GetUnionValue(hero, grade));
            EXPECT_EQ(values.size(), HeroHelper::GetUnionSecondaryValue(hero, grade) > 0 ? 2u : 1u);
            const std::string text = HeroHelper::GetUnionExplanation(hero, grade);
            EXPECT_EQ(text.empty(), HeroHelper::GetUnionStatType(hero) == StatType::None);
            // A brace left over would be a placeholder that got no argument.
            EXPECT_EQ(text.find('{'), std::string::npos) << text;
            EXPECT_EQ(text.find("+%"), std::string::npos) << text << " lacks its value";
        }
}

TEST_F(HeroesTest, ListsGoByGrade)
{
    const auto sorted = HeroHelper::GetAllHeroesBySort();
    EXPECT_EQ(sorted.size(), HeroHelper::GetAllHeroes().size());
    // The projection compares grades alone, so heroes of one grade may stand in any order. The
    // size check above makes sure that sorting lost nobody.
    EXPECT_TRUE(std::ranges::is_sorted(sorted, {}, HeroHelper::GetHeroGrade));
    float chances = 0;
    for (const HeroGrade grade : {HeroGrade::Normal, HeroGrade::Rare, HeroGrade::Legend})
        chances += HeroHelper::GetHeroGachaPercentage(grade);
    // The chances are fractions of 1, not of 100.
    EXPECT_FLOAT_EQ(chances, 1);
    EXPECT_EQ(HeroHelper::GetHeroGradeNameWithColor(HeroGrade::Rare),
              "<color=#4D6C90>[" + HeroHelper::GetHeroGradeName(HeroGrade::Rare) + "]</color>");
}

TEST_F(HeroesTest, SkinsKnowTheirHero)
{
    for (const int skin : HeroHelper::GetSkinList(UnitType::Hero_303)) {
        EXPECT_EQ(HeroHelper::GetHeroTypeFromSkin(skin), UnitType::Hero_303);
        EXPECT_EQ(HeroHelper::GetHeroIcon(UnitType::Hero_303, skin).name, HeroHelper::GetSkinPrefabName(skin));
        EXPECT_EQ(HeroHelper::GetSkinEquippedStats(skin).size(), 2u);
    }
    // The count also guards the loop above, which would pass without a single check on an empty
    // list.
    EXPECT_EQ(HeroHelper::GetSkinList(UnitType::Hero_303).size(), 3u);
    EXPECT_TRUE(HeroHelper::GetSkinEquippedStats(0).empty());
    EXPECT_TRUE(HeroHelper::GetSkinPossessStats(-1).empty());
}

TEST_F(HeroesTest, PickedOnesAreToppedUp)
{
    HeroData::info().l_h = {{UnitType::Hero_102, 7, 0, 0}};
    // One hero is owned and two are asked for: the owned one comes first with its 7, and the gap
    // is filled by another that starts at 1.
    const auto picked = HeroHelper::PickRandHero(2);
    EXPECT_EQ(Types(picked), (std::vector{UnitType::Hero_102, UnitType::Hero_101}));
    EXPECT_EQ(picked[0].l, 7);
    EXPECT_EQ(picked[1].l, 1);
    // Excepting Hero_102 moves it behind Hero_101 but doesn't drop it, as the list must still hold
    // two.
    const std::vector except{UnitType::Hero_102};
    EXPECT_EQ(Types(HeroHelper::PickRandHero(2, except)), (std::vector{UnitType::Hero_101, UnitType::Hero_102}));
}
