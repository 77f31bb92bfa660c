/*
 * Checks the items of a save and the rules around them: rolled abilities, slot levels and scrolls,
 * attack values, collections, merging, random drops and the texts shown. The fixture makes its own
 * save the current one, because some helpers take no save as an argument, and the small tables it
 * reads come from texts, which a test may change before a helper asks. One test swaps tables after
 * they were read, to see that no helper holds on to old rows. Random picks can be compared exactly
 * where the tables leave a single outcome.
 */
#include "rules/items/item_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/stats/stat_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/text/lan.h"
#include "save_charts.h"

class Items : public SaveCharts
{
protected:
    // Members are built before this body runs, so the save is complete when it becomes the current
    // one. GetEquippedItems, for one, is handed only the equipped ids and has to find the items
    // there.
    Items() { ServerData::SetCurrent(&save); }

    // Items come out newest first with ids counted from 0, which the tests below rely on.
    ItemData::Item& Add(int t, ItemGrade g = ItemGrade::Normal) { return save.ItemData.AddItem(ItemType{t}, g, 0); }

    ServerData save;
};

TEST_F(Items, AbilitiesFollowTheGrade)
{
    for (const auto& [grade, count] : {std::pair{ItemGrade::Normal, 0}, {ItemGrade::Rare, 3}, {ItemGrade::Divine, 4}}) {
        ItemData::Item& item = Add(111, grade);
        // Reroll sits in the loop's step, so the first round checks what AddItem rolled and the
        // next four what Reroll gave.
        for (int roll = 0; roll < 5; ++roll, item.Reroll()) {
            EXPECT_EQ(item.e.size(), static_cast<size_t>(count));
            int levels = 0;
            for (const ItemData::ExtraAbility& ability : item.e)
                levels += ability.l;
            // An item's ability levels add up to the number of its grade, however the roll spreads
            // them.
            EXPECT_EQ(levels, static_cast<int>(grade));
        }
    }
    EXPECT_EQ(save.ItemData.l_items2[0].id, 2);
    EXPECT_EQ(save.ItemData.l_items2[0].l, 1);
    // Each copy adds to the collection by its grade: 1 for Normal, 5 for Rare, 50 for Divine.
    EXPECT_EQ(save.ItemData.GetCollection(ItemType::Weapon_Basic)->e, 1 + 5 + 50);

    ItemData::Item item;
    item.e = {{7, 1}, {9, 1}, {8, 2}}; // the table has no 9 any more
    const std::vector<Stat> stats = item.GetExtraAbilities();
    // An ability whose row is gone is left out, and the ones after it still count. Asserted, since
    // the lines below index into the list.
    ASSERT_EQ(stats.size(), 2U);
    EXPECT_EQ(stats[0].id, Stat::STAT_GLOBAL);
    EXPECT_EQ(stats[1].id, 4); // an in-grade stat
    EXPECT_EQ(stats[1].l_value, (std::vector<float>{6, 2}));
}

TEST_F(Items, SlotLevelsAndScrolls)
{
    ItemData& data = save.ItemData;
    EXPECT_EQ(data.GetSortLv(ItemSort::Boots), 1);
    data.SetSortLv(ItemSort::Boots, 7);
    EXPECT_EQ(data.GetSortLv(ItemSort::Boots), 7);
    // Removing from a kind that was never added does nothing and makes no entry. Once there is
    // one, the count isn't held at zero: 2 - 5 is -3.
    data.RemoveItemScroll(ItemSort::Etc, 5);
    EXPECT_EQ(data.GetItemScroll(ItemSort::Etc), nullptr);
    data.AddItemScroll(ItemSort::Etc, 2);
    data.RemoveItemScroll(ItemSort::Etc, 5);
    EXPECT_EQ(data.GetItemScroll(ItemSort::Etc)->c, -3);
}

TEST_F(Items, Strength)
{
    const ItemType sword = ItemType::Weapon_Basic;
    EXPECT_EQ(ItemHelper::GetMainWeaponAtk(sword, ItemGrade::Uncommon, 6, 3), 180);
    EXPECT_EQ(ItemHelper::GetMainWeaponAtk(ItemType::Axe, ItemGrade::Normal, 6, 0), 152); // 151.5: to the even one
    EXPECT_EQ(ItemHelper::GetMainWeaponAtk(sword, ItemGrade::Divine, 1, 2), 396);
    EXPECT_EQ(ItemHelper::GetMainOption(ItemType::Sub_Basic, ItemGrade::Uncommon, 2),
              (std::pair{StatType::Hero_Hp, 84.0f}));

    // Awakening counts for a main weapon of the highest grade only.
    const ItemType gun{185};
    // Awakening is cut to 5, so a 9 in a save counts no more than that.
    EXPECT_EQ(ItemHelper::GetEffectAwakening(gun, ItemGrade::Divine, 9), 5);
    EXPECT_EQ(ItemHelper::GetEffectAwakening(gun, ItemGrade::Mystic, 5), 0);
    EXPECT_EQ(ItemHelper::GetEffectAwakening(ItemType::Sub_Basic, ItemGrade::Divine, 5), 0);
    EXPECT_EQ(ItemHelper::GetWeaponEffectValue(gun, 3, 5), 1);

    ItemData::Item item;
    item.t = gun;
    item.g = ItemGrade::Divine;
    item.awakening = 1;
    const std::vector<Stat> options = ItemHelper::GetSubOptions(item);
    ASSERT_EQ(options.size(), 1u); // the other cell is empty
    // One awakening makes this 17; the explanation of a Normal gun in Texts shows 15, as awakening
    // doesn't count there.
    EXPECT_EQ(options[0].l_value, std::vector<float>{17});
}

TEST_F(Items, Collections)
{
    EXPECT_EQ(ItemHelper::GetCollectionMax(), 2);
    // Level 2 starts at 3 and is the last the table has, so any larger amount stays there.
    for (const auto& [exp, level] : {std::pair{0, 1}, {2, 1}, {3, 2}, {9, 2}, {10, 2}, {99, 2}})
        EXPECT_EQ(ItemHelper::GetCollectionLv(exp), level) << exp;
    EXPECT_EQ(ItemHelper::GetNeedGold(1, 3), 30);
    // Going from 3 down to 1 asks for nothing instead of a negative count.
    EXPECT_EQ(ItemHelper::GetScrollNeedCount(3, 1), 0);
}

TEST_F(Items, MergeTriplesLeaveLockedAndEquippedOut)
{
    // Ids 0 to 7 can merge. Id 8 is of another type and id 9 of another grade, so both stay out.
    for (int i = 0; i < 8; ++i)
        Add(121);
    Add(111);
    Add(121, ItemGrade::Common);
    UserEquipped equipped;
    const std::vector<int64_t> locked = {3};
    auto triples = ItemHelper::GetMixAbleList(save.ItemData.l_items2, ItemGrade::Normal, locked, equipped);
    ASSERT_EQ(triples.size(), 2u);
    // Without the locked 3, newest first, the list is 7 6 5, 4 2 1, and 0 is left alone. So the
    // first triple begins with 7, and 2 is in the middle of the second.
    EXPECT_EQ(triples[0][0]->id, 7);
    EXPECT_EQ(triples[1][1]->id, 2);

    equipped.SetPreset(4); // any preset counts
    equipped.EquipItem(ItemSort::MainWeapon, 5);
    equipped.SetPreset(0);
    equipped.EquipItem(ItemSort::MainWeapon, 6);
    triples = ItemHelper::GetMixAbleList(save.ItemData.l_items2, ItemGrade::Normal, locked, equipped);
    // 5 and 6 are worn now, which leaves 7, 4, 2, 1 and 0: enough for one triple, not for two.
    EXPECT_EQ(triples.size(), 1u);
    // Here only the active preset counts, unlike in the merge: 6 is found, the 5 of preset 4 is
    // not.
    EXPECT_EQ(ItemHelper::GetEquippedItems(equipped).at(0)->id, 6);
}

TEST_F(Items, Rolls)
{
    Add(121);
    Add(201);
    const auto picked = ItemHelper::PickRandItem(2, ItemSort::MainWeapon);
    ASSERT_EQ(picked.size(), 2u);
    EXPECT_EQ(picked[0].t, ItemType::Axe);
    EXPECT_EQ(picked[1].t, ItemType::Wand);

    const auto types = [](std::initializer_list<int> ids) {
        std::vector<ItemType> list;
        for (const int id : ids)
            list.push_back(ItemType{id});
        return list;
    };
    EXPECT_EQ(ItemHelper::GetAllItems(ItemAcquisition::All), types({111, 121, 185, 201}));
    // 185 can be owned but doesn't come out of a box.
    EXPECT_EQ(ItemHelper::GetAllItems(ItemAcquisition::Box), types({111, 121, 201}));
    EXPECT_EQ(ItemHelper::GetCandidates(ItemAcquisition::Stage_Normal, ItemGrade::Mystic), types({111, 201}));
    EXPECT_EQ(ItemHelper::GetRandItemType(ItemAcquisition::Stage_Normal, ItemGrade::Normal, true), ItemType::Sub_Basic);

    EXPECT_EQ(ItemHelper::GetRandItemGrade(11, 0), ItemGrade::Uncommon);
    EXPECT_EQ(ItemHelper::GetRandItemGrade(500, 0), ItemGrade::Common); // by the run's level
    EXPECT_EQ(ItemHelper::GetRandItemGrade(500, 1), ItemGrade::Uncommon);
    EXPECT_EQ(ItemHelper::GetRandExtraAbilityStatType(), 8);
}

// Whoever keeps what a table said must notice a new one.
TEST_F(Items, ServerTablesReplaceWhatWasRead)
{
    // These first reads are needed: they fill whatever the helpers keep, so that the second round
    // can tell a kept value from a fresh one.
    EXPECT_EQ(ItemHelper::GetData(ItemType::Axe).Atk, 101);
    EXPECT_EQ(ItemHelper::GetCollectionMax(), 2);
    EXPECT_EQ(MapHelper::GetData(11).Stage, 1);

    // Changes only the attack of row 121. If the row were ever written differently, find would
    // give npos and replace would throw, so the test can't pass unnoticed.
    texts["Chart_Item"].replace(texts["Chart_Item"].find("121,,,101"), 9, "121,,,500");
    ChartManager::SetServerChart(CSVReader::ReadFile("Chart_Item"));
    // With a single row left, the highest collection level drops from 2 to 1.
    texts["Chart_Lv"] = "Id,OutGame_Exp,Collection_Lv\n1,10,1\n";
    ChartManager::SetServerChart(CSVReader::ReadFile("Chart_Lv"));
    texts["Chart_MapManager"] = MapTable({"11,2,8,5,1"});
    ChartManager::SetServerChart(CSVReader::ReadFile("Chart_MapManager"));

    EXPECT_EQ(ItemHelper::GetData(ItemType::Axe).Atk, 500);
    EXPECT_EQ(ItemHelper::GetCollectionMax(), 1);
    EXPECT_EQ(MapHelper::GetData(11).Stage, 8);
    EXPECT_EQ(save.HeroData.GetAccountLvTuple().need, 10);
}

TEST_F(Items, Texts)
{
    texts["Chart_Language"] = "Key,English\nStat_Explain_0504,Crit +{0}%\nStat_Explain_0107,{0} attack +{1} {2}\n"
                              "Ex_Gun,Stuns {0}% for {1}s\nInGrade_Rare,Rare\nStr_Divine,Divine\nGun,Cannon\n";
    // The words may have been read already, so they are read again from the new table.
    Lan::Reload();
    EXPECT_EQ(ItemHelper::GetName(ItemType{185}, ItemGrade::Divine), "<color=#F9F1E3>[Divine]</color> Cannon");
    const std::string digits = "<color=#FF7F50>";
    // Each number is coloured on its own, without the % or s behind it, and the item's stat
    // follows on a new line.
    EXPECT_EQ(ItemHelper::GetExplain(ItemType{185}, ItemGrade::Normal, 5),
              "Stuns " + digits + "30</color>% for " + digits + "2</color>s\nCrit +" + digits + "15</color>%");
    // Nothing fills {2}, so it vanishes and the space before it stays at the end.
    EXPECT_EQ(StatHelper::GetStatExplain(Stat(StatType::Unit_Ingrade_AtkPer_Up, 0, {2.5f}, {1})),
              "<color=#5E7A50>Rare</color> attack +2.5 ");
    // A grade outside the list gives an empty name, not an exception.
    EXPECT_EQ(ItemHelper::GetItemGradeName(ItemGrade{9}), "");
    EXPECT_EQ(ItemHelper::GetGradeColor(ItemGrade::Normal), Color{});
    Lan::Reload();
}

TEST(StatTexts, Parse)
{
    // Values stand before the e and extra numbers after it, both parted by slashes. Among the
    // extras a part that is no number is skipped, so 3/x/4 gives 3 and 4.
    const StatText plain = StatHelper::GetStat("1011|10e3/x/4");
    EXPECT_EQ(plain.statType, StatType::Att_Percent_Up);
    EXPECT_EQ(plain.values, std::vector<float>{10});
    EXPECT_EQ(plain.etc, (std::vector<int>{3, 4}));
    EXPECT_EQ(StatHelper::GetStat("").statType, StatType::None);
    // The id comes from the extra number after the e; without one the stat is global.
    EXPECT_EQ(StatHelper::GetStatGlobal("110|5e2").id, 2);
    EXPECT_EQ(StatHelper::GetStatGlobal("1011|5").id, Stat::STAT_GLOBAL);
    // Only the wholly empty text means no stat. A missing bar, a type or value that is no number,
    // or no value at all is refused.
    for (const char* bad : {"1011", "x|1", "1011|", "1011|1/b"})
        EXPECT_THROW(StatHelper::GetStat(bad), std::invalid_argument) << bad;
}
