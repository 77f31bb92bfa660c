/*
 * Pins down the numbers of the economy: prices of abilities, the ability grids, box levels and
 * odds, and the merging of rewards. The fixtures load the shipped tables, so a change of balance
 * there can fail these tests. The ability tests also need a current ServerData, since prices
 * depend on how many abilities it holds. Random draws run from a fixed seed and are compared with
 * the odds within a tolerance.
 */
#include "engine/assets/asset_root.h"
#include "engine/random/random.h"
#include "paths.h"
#include "rules/abilities/ability_grid.h"
#include "rules/abilities/ability_helper.h"
#include "rules/charts/chart_manager.h"
#include "rules/save/server_data.h"
#include "rules/shop/shop_rules.h"

#include <gtest/gtest.h>

#include <numeric>

namespace {

class ChartTest : public testing::Test
{
protected:
    ChartTest()
    {
        SetAssetRoot(GAME_ASSETS);
        ChartManager::Reset();
    }
};
using BoxTest = ChartTest;

// The base class has the tables ready before `save` becomes the current data. The pointer is
// cleared in the destructor, before `save` itself is gone.
class AbilityTest : public ChartTest
{
protected:
    AbilityTest() { ServerData::SetCurrent(&save); }
    ~AbilityTest() override { ServerData::SetCurrent(nullptr); }

    // Replaces the list with `count` default entries; the prices tested here need just its length.
    void Learn(int count) { save.HeroData.l_ab2.assign(static_cast<size_t>(count), {}); }

    ServerData save;
};

TEST_F(AbilityTest, PricesGoByTheOrderOfLearning)
{
    struct Case
    {
        int learned, count, points;
    };
    // The first 99 abilities cost 1 point each, later ones 2. With 98 learned, two more cost 1 + 2
    // = 3; with 150 learned, three cost 6. A count of zero or less costs nothing.
    for (const auto& [learned, count, points] : {Case{0, 1, 1}, Case{0, 0, 0}, Case{0, -3, 0}, Case{98, 1, 1},
                                                 Case{98, 2, 3}, Case{99, 1, 2}, Case{150, 3, 6}}) {
        Learn(learned);
        EXPECT_EQ(AbilityHelper::GetPrice(count), points) << learned << " " << count;
    }
    Learn(0);
    EXPECT_EQ(AbilityHelper::GetNeedGold(2), 1050);
    EXPECT_EQ(AbilityHelper::GetNeedGold(-1), 0);
    Learn(2);
    EXPECT_EQ(AbilityHelper::GetTotalNeedGold(), 1050);
    EXPECT_EQ(AbilityHelper::GetResetGold(), 4000);
}

TEST_F(AbilityTest, SeasonPricesFollowTheirSegments)
{
    // The price rises by 20 a level up to 100, so level 99 costs 1000 + 99 * 20 = 2980. The later
    // figures fit steps of 50, 100, 50, 100 and 200, changing at 100, 140, 160, 220 and 320. Level
    // 1000 stays at 32000, far below the 156000 that the last step would reach.
    for (const auto& [lv, gold] : {std::pair{0, 1000},
                                   {1, 1020},
                                   {99, 2980},
                                   {101, 3050},
                                   {141, 5100},
                                   {161, 7050},
                                   {219, 9950},
                                   {221, 10100},
                                   {321, 20200},
                                   {1000, 32000}})
        EXPECT_EQ(AbilityHelper::GetSeasonNeedGold(lv), gold) << lv;
    // The pairs 50 and 51, 81 and 82 hold the places where the number goes up.
    for (const auto& [lv, nuggets] : {std::pair{9, 1}, {50, 5}, {51, 6}, {81, 8}, {82, 9}, {500, 10}})
        EXPECT_EQ(AbilityHelper::GetSeasonNeedNugget(lv), nuggets) << lv;
}

// Players' abilities lie in these grids: a draw that changes would give them others.
TEST_F(AbilityTest, GridsStayAsTheyAre)
{
    for (const int seed : {1, 20261225, std::numeric_limits<int>::min()}) {
        std::map<int, int> counts;
        const AbilityGrid grid(seed);
        for (int cell = 0; cell < AbilityGrid::kCells; ++cell)
            ++counts[grid.KindOf(cell)];
        // A kind that was never drawn counts as 0 through operator[], so its Min is still checked.
        for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_AbilityPage)) {
            EXPECT_GE(counts[row.id], row.Int("Min")) << seed << " " << row.id;
            EXPECT_LE(counts[row.id], row.Int("Max")) << seed << " " << row.id;
        }
    }
    // The limits above would hold for a different draw too; the first row of one seed shows
    // whether the draw itself has changed.
    const AbilityGrid grid(20261225);
    std::string row;
    for (int cell = 0; cell < AbilityGrid::kSide; ++cell)
        row += std::to_string(grid.KindOf(cell)) + " ";
    EXPECT_EQ(row, "15 12 18 20 10 17 12 1 23 6 8 13 6 14 12 ");
}

TEST_F(BoxTest, LevelsRiseWithDraws)
{
    // 9 and 10, 39 and 40 stand on either side of a threshold. The level stays at 9 however many
    // draws follow, and a shop entry that is no box has level 0.
    for (const auto& [draws, level] : {std::pair{0, 0}, {9, 0}, {10, 1}, {39, 1}, {40, 2}, {1'000'000, 9}})
        EXPECT_EQ(ShopRules::GetBoxLv(ShopID::Box_Item, draws), level) << draws;
    EXPECT_EQ(ShopRules::GetBoxLv(ShopID::Shop_Dia_1, 100), 0);
}

TEST_F(BoxTest, DrawsFollowTheOddsThatAreShown)
{
    constexpr int kDraws = 10'000;
    // With a fixed seed the sample is the same on each run. At 10'000 draws the standard error is
    // at most 0.5 points, so the tolerance of 2 is at least four of them.
    Random::Seed(1);
    for (const int level : {0, 9}) {
        std::map<int, int> counts;
        for (int i = 0; i < kDraws; ++i)
            ++counts[static_cast<int>(ShopRules::OpenItemBox(ShopID::Box_Item, level))];
        // Levels count from 0 and columns from 1: level 9 is read from Lv_10.
        const std::string column = "Lv_" + std::to_string(level + 1);
        for (int grade = 0; grade < 9; ++grade)
            EXPECT_NEAR(100.0 * counts[grade] / kDraws,
                        ChartManager::GetDataFloat(Chart::Chart_BoxPer, 110, column, grade), 2.0);
    }
    std::map<std::pair<RewardType, int>, int> counts; // the first level: 94 normal, 5.5 legend, 0.5 mystic, 20 heroes
    for (int i = 0; i < kDraws; ++i) {
        const Reward reward = ShopRules::OpenUnitHeroBox(ShopID::Box_HeroUnit, 0);
        ASSERT_GT(reward.id, 0);
        ++counts[{reward.t, reward.e}];
    }
    // The weights add up to 94 + 5.5 + 0.5 + 20 = 120, not 100, so shares are scaled by 120: about
    // 7833 normal units in 10'000 draws give 94.
    const auto percent = [&](RewardType type, int grade) { return 120.0 * counts[{type, grade}] / kDraws; };
    EXPECT_NEAR(percent(RewardType::Unit, 0), 94, 1.5);
    EXPECT_NEAR(percent(RewardType::Unit, 3), 5.5, 1);
    EXPECT_NEAR(percent(RewardType::Unit, 4), 0.5, 0.3);
    EXPECT_NEAR(percent(RewardType::Hero, 0), 16, 1.6);
    EXPECT_NEAR(percent(RewardType::Hero, 2), 0.8, 0.4);
}

TEST(Rewards, ComeTogetherByGood)
{
    const Reward item{.t = RewardType::Item, .c = 1, .data = "{}"};
    // Gold becomes 440 + 50 = 490, and the two "20/.../5" entries become 1 + 3 = 4. Both copies of
    // `item`, which has data of its own, stay separate, and so does "20/2/6": five entries, in the
    // order of first appearance.
    const std::vector<Reward> sums = Reward::Combine({{.t = RewardType::Gold, .c = 440},
                                                      item,
                                                      Reward::GetReward("1/50"),
                                                      Reward::GetReward("20/1/5"),
                                                      item,
                                                      Reward::GetReward("20/2/6"),
                                                      Reward::GetReward("20/3/5")});
    ASSERT_EQ(sums.size(), 5);
    EXPECT_EQ(sums[0].c, 490);
    EXPECT_EQ(sums[1], item);
    EXPECT_EQ(sums[2].c, 4);
}

} // namespace
