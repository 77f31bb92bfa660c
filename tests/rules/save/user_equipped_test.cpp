/*
 * Checks how a player's presets of heroes, units, items and kelmirs are filled, edited and
 * repaired, and how the language option falls back. The Presets tests change one UserEquipped
 * through its methods and read the outcome from GetPreset(), which gives the preset that
 * SetPreset() chose last. The sanitizing tests hold it against a ServerData, which says what the
 * player owns, and expect the return value to tell whether something was changed.
 */
#include "engine/json/json.h"
#include "save_charts.h"

namespace {

std::vector<UnitType> Units(std::initializer_list<int> types)
{
    std::vector<UnitType> units;
    for (const int t : types)
        units.push_back(UnitType{t});
    return units;
}

} // namespace

class Presets : public SaveCharts
{
protected:
    UserEquipped equipped;
};

TEST_F(Presets, NewOnesAreFilled)
{
    const UserEquipped::Preset& preset = equipped.GetPreset();
    EXPECT_EQ(preset.heroType, UnitType::Hero_101);
    EXPECT_EQ(preset.units, Units({201, 202, 203, 204, 205, 206, 207}));
    // -1 marks an empty slot for items and kelmirs, while units and union heroes use 0.
    EXPECT_EQ(preset.items, std::vector<int64_t>(7, -1));
    EXPECT_EQ(preset.kelmirs.size(), 7u);
    EXPECT_EQ(preset.pipes.size(), 14u);
    equipped.SetPreset(3);
    equipped.EquipHero(UnitType::Hero_102);
    // Only presets that were used are stored, so choosing number 3 adds one entry and doesn't fill
    // up 1 and 2.
    EXPECT_EQ(equipped.presets.size(), 2u);
    equipped.SetPreset(0);
    EXPECT_TRUE(equipped.IsHeroEquipped(UnitType::Hero_101));
}

TEST_F(Presets, UnitsTakeASlot)
{
    const UnitType hero = UnitType::Hero_101; // uses six
    equipped.EquipUnit(UnitType{208}, UnitType{203}, hero);
    EXPECT_EQ(equipped.GetPreset().units, Units({201, 202, 208, 204, 205, 206, 207}));
    // 299 is not in the preset, so 207 replaces 206 at index 5, the last slot that this hero uses.
    equipped.EquipUnit(UnitType{207}, UnitType{299}, hero); // the last active one; the copy outside goes
    EXPECT_EQ(equipped.GetPreset().units, Units({201, 202, 208, 204, 205, 207, 0}));
    equipped.EquipUnit(UnitType{201}, UnitType{202}, hero); // moves, which frees its old slot
    // 299 is missing again, but 201 has left index 0 empty, so 206 goes there and replaces nobody.
    equipped.EquipUnit(UnitType{206}, UnitType{299}, hero);
    EXPECT_EQ(equipped.GetEquippedUnits(hero), Units({206, 201, 208, 204, 205, 207}));
    // The length follows the hero, not the number of units: index 6 holds 0 and is still returned.
    EXPECT_EQ(equipped.GetEquippedUnits(UnitType::Hero_205).size(), 7u);
}

TEST_F(Presets, KelmirAndUnionSlots)
{
    // Ids 0 to 6 fill the seven slots, and 7 and 8 find no room until slot 1 is freed below.
    for (int64_t id = 0; id < 9; ++id)
        equipped.EquipKelmir(KelmirSort::Kelmir, id);
    EXPECT_EQ(equipped.GetEquippedCount(KelmirSort::Kelmir), 7);
    equipped.UnEquipKelmir(KelmirSort::Kelmir, 1);
    equipped.EquipKelmir(KelmirSort::Kelmir, 8);
    EXPECT_EQ(equipped.GetPreset().kelmirs[1], 8);
    // Only id 6 may stay, and it moves to the front so that no gap is left before it.
    equipped.CheckAllKelmir(std::array<int64_t, 1>{6});
    EXPECT_EQ(equipped.GetPreset().kelmirs, (std::vector<int64_t>{6, -1, -1, -1, -1, -1, -1}));
    EXPECT_TRUE(equipped.IsKelmirEquippedAnyPreset(6));
    EXPECT_FALSE(equipped.IsKelmirEquippedAnyPreset(-1));

    equipped.ChangeUnion(2, UnitType::Hero_102);
    // A hero stands in the union once, so taking slot 0 clears slot 2.
    equipped.ChangeUnion(0, UnitType::Hero_102);
    EXPECT_EQ(equipped.GetPreset().l_u, Units({102, 0, 0}));
    equipped.UnEquipUnion(UnitType::Hero_102);
    EXPECT_EQ(equipped.GetPreset().l_u, Units({0, 0, 0}));
}

TEST_F(Presets, SanitizingLeavesWhatIsOwned)
{
    ServerData save = Checked();
    EXPECT_FALSE(equipped.SanitizeForServerData(save));
    save.HeroData.l_s = {{1011}, {1021}};
    save.UnitData.AddUnit(UnitType{208}, 1);
    const int64_t boots = save.ItemData.AddItem(ItemType::Etc_Basic, ItemGrade::Normal, 1).id; // sort 3
    const int64_t creature = save.KelmirData.AddKelmir(KelmirType{1}, KelmirGrade::Normal, 1).id;

    // A reference into the stored presets, so the checks below see what SanitizeForServerData()
    // did.
    UserEquipped::Preset& preset = equipped.GetPreset();
    preset.skins = {{UnitType{101}, 0},    {UnitType{101}, 1011}, {UnitType{102}, 1011},
                    {UnitType{201}, 1011}, {UnitType{112}, 77},   {UnitType{0}, 0}};
    preset.units = Units({201, 301, 201, 999, 208, 0, 208});
    preset.items = {boots, -1, boots, 99, -1, -1, 0, 5};
    preset.kelmirs = {0, 0, creature, -1, -1, -1, -1};
    preset.creatures = {creature};
    preset.heroType = UnitType{102};
    preset.l_u = Units({112, 0, 101, 101, 201});
    EXPECT_TRUE(equipped.SanitizeForServerData(save));

    EXPECT_EQ(preset.heroType, UnitType{101}); // the only one owned
    EXPECT_EQ(preset.l_u, Units({0, 0, 101, 0, 0}));
    ASSERT_EQ(preset.skins.size(), 3u);
    EXPECT_EQ(preset.GetSkinID(UnitType{101}), 1011); // the later entry
    EXPECT_EQ(preset.GetSkinID(UnitType{102}), 0);    // another hero's skin
    EXPECT_EQ(preset.GetSkinID(UnitType{112}), 0);
    // 301, the second 201 and 999 give way to 202, 203 and 204; the empty slot stays empty, and
    // the second 208 becomes 0.
    EXPECT_EQ(preset.units, Units({201, 202, 203, 204, 208, 0, 0}));
    // Boots belong at index 2, so the pair at index 0 goes, and the eighth entry is cut off.
    EXPECT_EQ(preset.items, (std::vector<int64_t>{-1, -1, boots, -1, -1, -1, -1}));
    EXPECT_EQ(preset.kelmirs, (std::vector<int64_t>{0, -1, -1, -1, -1, -1, -1}));
    EXPECT_EQ(preset.creatures[0], creature);
    // A second pass finds nothing more to change.
    EXPECT_FALSE(equipped.SanitizeForServerData(save));
}

TEST_F(Presets, SanitizingBoundsEveryList)
{
    const ServerData save = Checked();
    constexpr size_t kMany = 10'000;
    // GetPreset() has to run first, because it creates the preset whose written size is the
    // measure here.
    const size_t usual = (equipped.GetPreset(), Json::Write(equipped).size());
    UserEquipped::Preset huge;
    huge.skins.resize(kMany);
    huge.units.resize(kMany);
    huge.items.resize(kMany, -1);
    huge.kelmirs = huge.creatures = huge.pipes = huge.items;
    huge.l_u.resize(kMany);
    equipped.presets.assign(kMany, {});
    equipped.presets[0] = huge;
    EXPECT_TRUE(equipped.SanitizeForServerData(save));
    EXPECT_LT(Json::Write(equipped).size(), usual * 6); // five presets
}

TEST(Options, Languages)
{
    UserOption option;
    option.lan = SystemLanguage::Polish; // has a name but no texts
    option.Check();
    EXPECT_EQ(option.lan, SystemLanguage::English);
    EXPECT_EQ(UserOption::LanguageName(SystemLanguage::Korean), "한국어");
    EXPECT_EQ(UserOption::AllCountryLanguages().size(), 55u);
    // Numbers outside the list, and 43 within it, get the default flag.
    for (const auto& [number, flag] : {std::pair{5, "es"},
                                       {41, "tw"},
                                       {42, "in"},
                                       {43, "DefaultFlag"},
                                       {44, "gb"},
                                       {55, "au"},
                                       {56, "DefaultFlag"},
                                       {-1, "DefaultFlag"}})
        EXPECT_EQ(UserOption::GetCountryResource(SystemLanguage{number}), flag);
}
