// The shipped tables give the save's rules something to work on everywhere.
#include "engine/assets/asset_root.h"
#include "engine/json/json.h"
#include "engine/lists.h"
#include "paths.h"
#include "rules/charts/chart_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/quests/quest_helper.h"
#include "rules/save/server_data.h"
#include "rules/units/unit_helper.h"

#include <gtest/gtest.h>

#include <set>

// A new account made from the real tables under GAME_ASSETS. The tests depend on what those tables
// say, so an edit to one can fail them.
class ShippedTables : public testing::Test
{
protected:
    ShippedTables()
    {
        // The root has to be known before the first table is read, and InitializeNewAccount
        // already reads them.
        SetAssetRoot(GAME_ASSETS);
        ChartManager::Reset();
        save.InitializeNewAccount(now, "1.7.0");
    }
    // Leaves none of the shipped tables behind for a fixture that brings its own.
    ~ShippedTables() override { ChartManager::Reset(); }

    const DateTime now{2024, 5, 15, 12};
    ServerData save;
};

TEST_F(ShippedTables, NewPlayerCanFight)
{
    UserEquipped& equipped = *save.UserEquipped;
    EXPECT_FALSE(equipped.SanitizeForServerData(save)); // all of it is owned and in its place
    const UserEquipped::Preset& preset = equipped.GetPreset();
    EXPECT_TRUE(save.HeroData.IsHero(preset.heroType));
    EXPECT_EQ(preset.heroType, UnitType::Hero_101);
    for (const UnitType t : equipped.GetEquippedUnits(preset.heroType))
        EXPECT_TRUE(save.UnitData.IsUnit(t));

    const ItemData::Item* weapon = save.ItemData.GetItem(preset.items[0]);
    ASSERT_NE(weapon, nullptr);
    EXPECT_GT(ItemHelper::GetMainWeaponAtk(weapon->t, weapon->g, weapon->l, 0), 0);
    EXPECT_GT(ItemHelper::GetData(weapon->t).AttackSpeed, 0);
    EXPECT_GT(ItemHelper::GetData(weapon->t).Range, 0);
    EXPECT_FALSE(ItemHelper::GetPrefabPath(weapon->t).empty());
    EXPECT_GT(save.KelmirData.GetKelmir(preset.kelmirs[0])->GetMainStatValue(), 0);

    // Nothing is left for the player's own check to make.
    const std::string sent = Json::Write(save);
    // The account goes out as text and comes back; Check must find it so complete that writing it
    // again gives the same text.
    ServerData received = *Json::Parse<ServerData>(sent);
    received.Check(now);
    EXPECT_EQ(Json::Write(received), sent);
}

TEST_F(ShippedTables, AwakeningAWeaponStrengthensItsEffect)
{
    constexpr ItemType kAtTheirEnd[] = {ItemType{114}, ItemType{162}}; // nobody attacks twice more often
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Item)) {
        const auto weapon = static_cast<ItemType>(row.id);
        const std::string effect = ItemHelper::GetExplain(weapon, ItemGrade::Divine, 0);
        if (ItemHelper::GetItemSort(weapon) != ItemSort::MainWeapon || effect.empty())
            continue;
        // Both sides are bools: the text at awakening 5 equals that at 0 exactly for the listed
        // weapons. A listed one that does change fails as well.
        EXPECT_EQ(effect == ItemHelper::GetExplain(weapon, ItemGrade::Divine, 5), Contains(kAtTheirEnd, weapon))
            << row.id;
    }
}

TEST_F(ShippedTables, ModesNameOnlyItemsThatTheyGive)
{
    constexpr ItemType kMasterSeal{508}, kDarkOrb{210}, kGiantBow{145}; // grades 3, 5 and 6
    const auto gives = [](ItemAcquisition source, ItemType item) {
        const std::vector<ItemType> items = ItemHelper::GetFoundItems(source);
        // Exactly one, so an item that a source lists twice doesn't pass as given.
        return std::ranges::count(items, item) == 1;
    };
    EXPECT_TRUE(gives(ItemAcquisition::Stage_Strategy, kMasterSeal));
    EXPECT_FALSE(gives(ItemAcquisition::Stage_Strategy, kDarkOrb));
    EXPECT_TRUE(gives(ItemAcquisition::Rank_Ghost, kDarkOrb));
    EXPECT_FALSE(gives(ItemAcquisition::Rank_Ghost, kGiantBow));
    EXPECT_TRUE(gives(ItemAcquisition::Stage_Normal, kGiantBow)); // in the red rooms of the last stages
    EXPECT_TRUE(gives(ItemAcquisition::Stage_Tarkov, kGiantBow));
}

TEST_F(ShippedTables, ABoardShowsWhoWearsWhatTheyDoNotKnow)
{
    const std::string first = HeroHelper::GetHeroLobbyIcon(HeroHelper::First_Hero, 0).name;
    // Without this the next comparison would also hold for two empty names.
    EXPECT_FALSE(first.empty());
    // A hero and a skin that these tables don't know both fall back to the first hero's icon.
    EXPECT_EQ(HeroHelper::GetHeroLobbyIcon(UnitType{9999}, 99999).name, first);
}

TEST_F(ShippedTables, CurrenciesTakeTurnsInTheSpendingOfTheWeeks)
{
    using Quests::WeeklyRank;
    std::set<RewardType> lately;
    // Steps from Monday to Monday, so day + 6 is the Sunday of the same week. The first week runs
    // over the new year, from 28 December to 3 January.
    for (DateTime day(2026, 12, 28); day.Year() < 2036; day = day.AddDays(7)) {
        const RewardType currency = WeeklyRank::GetTargetCurrencyFromChart(day);
        EXPECT_EQ(currency, WeeklyRank::GetTargetCurrencyFromChart(day.AddDays(6)));
        // A full round of three weeks is forgotten, so A B C B A C passes while A B A fails at its
        // third week.
        if (lately.size() == 3)
            lately.clear();
        EXPECT_TRUE(lately.insert(currency).second) << day.ToText("yyyy-MM-dd");
    }
}

// He buys all levels on the first day, and then does each day's missions.
TEST_F(ShippedTables, AMonthBringsTheExtraBoxesThatThePassPromises)
{
    int points = 0;
    for (const QuestType mission : QuestHelper::GetChartQuests(QuestSort::SeasonPass))
        points += static_cast<int>(Quests::Quest::GetQuestRewards(mission).at(0).c);
    const ChartTable& rows = ChartManager::GetChart(Chart::Chart_Pass);
    // Scores add up over the levels, so the price of one box is the step from row 230 to row 299.
    const int perBox = rows.Row(299).Int("Score") - rows.Row(230).Int("Score");
    // Multiplying first keeps the fraction: with 40 points a day and 100 a box, 1200 / 100 is 12,
    // while 40 / 100 would already be 0.
    EXPECT_GE(30 * points / perBox, SeasonPass::EXTRA_BOX_MAX);
}

TEST_F(ShippedTables, EveryRollFindsSomething)
{
    for (int grade = 0; grade <= 8; ++grade) {
        for (const ItemAcquisition from : {ItemAcquisition::Box, ItemAcquisition::All, ItemAcquisition::Stage_Normal})
            EXPECT_NE(ItemHelper::GetRandItemType(from, ItemGrade{grade}, true), ItemType::None) << grade;
        save.ItemData.AddItem(ItemType::Weapon_Basic, ItemGrade{grade}, 1).GetExtraAbilities();
    }
    for (int level = 1; level < 200; level += 40) {
        save.CostData.ResetDailyShop(now, false, level);
        ASSERT_EQ(save.CostData.dailyShop.l_p.size(), 9u);
        for (const CostData::DailyShop::Product& product : save.CostData.dailyShop.l_p)
            EXPECT_GT(product.c, 0);
    }
    for (const KelmirSort sort : {KelmirSort::Kelmir, KelmirSort::Creature, KelmirSort::Pipe})
        for (const KelmirType t : KelmirHelper::GetAllKelmir(sort))
            save.KelmirData.AddKelmir(t, KelmirGrade::Legendary, 10);

    QuestData& quests = save.QuestData;
    for (const QuestSort sort : {QuestSort::Daily, QuestSort::SeasonPass, QuestSort::BingoMission, QuestSort::Guild}) {
        // Value_1 is the count a quest asks for, so one call finishes it and there must be
        // something to collect.
        for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Quest))
            if (row.Int("Kind") == static_cast<int>(sort))
                quests.GetQuest(sort)->AchieveQuest(QuestType{row.id}, row.Int("Value_1"));
        EXPECT_FALSE(quests.GetQuest(sort)->GetAllReward().empty());
    }
    EXPECT_GT(quests.seasonPass_26_10.p.score, 0);
    EXPECT_GT(quests.seasonPass_26_10.GetLvAndMax().max, 0);
    // One ticket for each of the 25 cells. The loop ends when a draw returns a negative number, as
    // nothing is left to draw.
    quests.bingo_26_10.ticket = 25;
    while (quests.bingo_26_10.DrawBingo().first >= 0) {
    }
    // A full board of five by five has 5 rows + 5 columns + 2 diagonals = 12 lines.
    EXPECT_EQ(quests.bingo_26_10.GetBingoRewards().size(), 12u);
}
