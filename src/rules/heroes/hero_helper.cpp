/*
 * Answers questions about heroes, their union bonuses, grades, pictures and skins from the unit,
 * skin and level charts. Most methods are plain lookups by hero or skin id, and the longer ones
 * filter or combine their results. Only the random pick reads the player's save, and it works on a
 * copy of the hero list. Union grades count from 0 here, in the chart's column names as well as in
 * the constants.
 */
#include "rules/heroes/hero_helper.h"

#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/grade_look.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"
#include "rules/units/unit_helper.h"

#include <numeric>

namespace {

// 0 where the chart lacks the column.
float UnionCell(UnitType hero, const std::string& column)
{
    const ChartRow& row = ChartManager::GetChart(Chart::Chart_Unit).Row(static_cast<int>(hero));
    return row.HasKey(column) ? row.Float(column) : 0;
}

std::vector<Stat> SkinStats(int skinID, std::initializer_list<const char*> columns)
{
    std::vector<Stat> stats;
    // Skin 0 means none and gives no stats, without a lookup.
    if (skinID > 0)
        for (const char* column : columns) {
            Stat stat = StatHelper::GetStatGlobal(ChartManager::GetData(Chart::Chart_Skin, skinID, column));
            // An empty cell leaves no entry, so callers get real stats only and perhaps none.
            if (stat.statType != StatType::None)
                stats.push_back(std::move(stat));
        }
    return stats;
}

constexpr GradeLook kGrades[] = {{"HeroGrade_Normal", "#67605C", "Grade_01"},
                                 {"HeroGrade_Rare", "#4D6C90", "Grade_03"},
                                 {"HeroGrade_Legend", "#BC7A4C", "Grade_05"},
                                 {"HeroGrade_Normal", "#FFFFFF", "Grade_01"}};

std::string UnitText(UnitType hero, std::string_view column)
{
    return std::string(ChartManager::GetData(Chart::Chart_Unit, hero, column));
}
std::string SkinText(int skinID, std::string_view column)
{
    return std::string(ChartManager::GetData(Chart::Chart_Skin, skinID, column));
}

} // namespace

int HeroHelper::GetUnionGrade(int lv)
{
    int grade = 0;
    // Climbs while the next grade's level is reached: level 9 passes 8 but not 12 and gives grade
    // 1. The first threshold is never tested, and the bound on grade + 1 keeps the index inside
    // the table at the top grade.
    while (grade + 1 < UNION_MAX && lv >= UNION_HERO_LV_GRADE[grade + 1])
        ++grade;
    return grade;
}

StatType HeroHelper::GetUnionStatType(UnitType hero)
{
    // The cell is read as a float and cut to a whole number before it becomes a type; a missing
    // column gives type number 0.
    return static_cast<StatType>(static_cast<int>(UnionCell(hero, "Union_StatType")));
}

float HeroHelper::GetUnionValue(UnitType hero, int unionGrade)
{
    return UnionCell(hero, Format("Union_V{0}", unionGrade));
}

float HeroHelper::GetUnionSecondaryValue(UnitType hero, int unionGrade)
{
    // The second number of the same grade: grade 2 reads Union_V2_2 beside Union_V2.
    return UnionCell(hero, Format("Union_V{0}_2", unionGrade));
}

std::vector<float> HeroHelper::GetUnionValueList(UnitType hero, int unionGrade)
{
    std::vector<float> values = {GetUnionValue(hero, unionGrade)};
    // The first value is kept even at 0 so that its place in the text stays filled; the second
    // joins only when it is above 0.
    if (const float second = GetUnionSecondaryValue(hero, unionGrade); second > 0)
        values.push_back(second);
    return values;
}

std::string HeroHelper::GetUnionExplanation(UnitType hero, int unionGrade)
{
    const StatType type = GetUnionStatType(hero);
    return type == StatType::None ? "" : StatHelper::GetStatExplain(type, GetUnionValueList(hero, unionGrade), {});
}

SpriteName HeroHelper::GetUnionSprite(int unionGrade)
{
    // Sprites count from 1, so grade 0 shows Grade_Union_1.
    return {AtlasType::OutGameUI, Format("Grade_Union_{0}", unionGrade + 1)};
}

StatType HeroHelper::GetUnionSSBonusStatType(UnitType hero)
{
    return static_cast<StatType>(static_cast<int>(UnionCell(hero, "Union_SSBonus_StatType")));
}

float HeroHelper::GetUnionSSBonusValue(UnitType hero)
{
    return UnionCell(hero, "Union_SSBonus_Value");
}

std::vector<Stat> HeroHelper::GetSkinEquippedStats(int skinID)
{
    return SkinStats(skinID, {"Stat_Equip_1", "Stat_Equip_2"});
}

std::vector<Stat> HeroHelper::GetSkinPossessStats(int skinID)
{
    return SkinStats(skinID, {"Stat_Possess_1"});
}

std::vector<UnitType> HeroHelper::GetAllHeroes()
{
    return UnitHelper::GetAllUnitsBySort(UnitSort::Hero, false);
}

std::vector<UnitType> HeroHelper::GetGradeHeroes(HeroGrade grade)
{
    std::vector<UnitType> heroes = GetAllHeroes();
    // The unit's grade is a plain number in the unit data, and matches the hero grades by value.
    std::erase_if(heroes, [grade](UnitType t) { return static_cast<HeroGrade>(UnitHelper::GetUnitGrade(t)) != grade; });
    return heroes;
}

std::vector<UnitType> HeroHelper::GetAllHeroesBySort()
{
    std::vector<UnitType> heroes = GetAllHeroes();
    // The sort has to be stable, or heroes of one grade would lose their chart order.
    std::ranges::stable_sort(heroes, {}, GetHeroGrade);
    return heroes;
}

std::vector<HeroData::Hero> HeroHelper::PickRandHero(int count, std::span<const UnitType> except)
{
    constexpr UnitType kFallbacks[] = {UnitType::Hero_101, UnitType::Hero_102, UnitType::Hero_103, UnitType::Hero_104};
    // A copy, since the next step removes entries that must stay in the save.
    std::vector<HeroData::Hero> owned = HeroData::info().l_h;
    std::erase_if(owned, [except](const HeroData::Hero& hero) {
        // The saved list can hold units of other sorts, which are no choice here.
        return UnitHelper::GetUnitSort(hero.t) != UnitSort::Hero || Contains(except, hero.t);
    });
    std::vector<HeroData::Hero> picked;
    // PickRand gives places in the filtered list, so nothing may be added to or removed from
    // `owned` before they are used.
    for (const int i : MainUiHelper::PickRand(static_cast<int>(owned.size()), count))
        picked.push_back(owned[i]);
    // Fills up in this order and skips heroes already there: with Hero_102 picked and three
    // wanted, Hero_101 and Hero_103 follow. Only four can be added, so a larger count may not be
    // met.
    for (const UnitType t : kFallbacks)
        if (static_cast<int>(picked.size()) < count && !Contains(picked, t, &HeroData::Hero::t))
            picked.push_back({t, 1, 0, 0});
    return picked;
}

int HeroHelper::GetNeedPiece(int lv)
{
    return ChartManager::GetDataInt(Chart::Chart_Lv, lv, "Hero_Piece");
}

// ---- Grades

HeroGrade HeroHelper::GetHeroGrade(UnitType hero)
{
    return static_cast<HeroGrade>(UnitHelper::GetUnitGrade(hero));
}

std::string HeroHelper::GetHeroGradeName(HeroGrade grade)
{
    return LookOf(kGrades, grade).GetName();
}

std::string HeroHelper::GetHeroGradeNameWithColor(HeroGrade grade)
{
    return LookOf(kGrades, grade).GetNameWithColor();
}

std::string HeroHelper::GetHeroGradeColorString(HeroGrade grade)
{
    return LookOf(kGrades, grade).color;
}

Color HeroHelper::GetHeroGradeColor2(HeroGrade grade)
{
    return LookOf(kGrades, grade).GetColor();
}

SpriteName HeroHelper::GetHeroGradeIcon(HeroGrade grade)
{
    return LookOf(kGrades, grade).GetIcon();
}

float HeroHelper::GetHeroGachaPercentage(HeroGrade grade)
{
    // Dividing by the sum keeps the shares right even if the weights stop adding up to 100.
    const int all = std::accumulate(HERO_GRADE_GACHA_PER.begin(), HERO_GRADE_GACHA_PER.end(), 0);
    // Grade 1 gets 16 / (80 + 16 + 4) = 0.16; a grade outside the table throws.
    return static_cast<float>(HERO_GRADE_GACHA_PER.at(static_cast<size_t>(grade))) / static_cast<float>(all);
}

// ---- Pictures and skins

// Other players may have heroes and skins that only newer tables know, or older ones: the first hero stands for them.
SpriteName HeroHelper::GetHeroLobbyIcon(UnitType hero, int skinID)
{
    // A skin that the chart knows decides alone, whatever the hero; without one the hero's own
    // picture is used.
    if (ChartManager::IsIDExist(Chart::Chart_Skin, skinID))
        return GetSkinIcon(skinID);
    const bool isKnown = ChartManager::IsIDExist(Chart::Chart_Unit, hero);
    return {AtlasType::Hero, UnitText(isKnown ? hero : First_Hero, "LobbyImage")};
}

SpriteName HeroHelper::GetHeroIcon(UnitType hero, int skinID)
{
    return {AtlasType::OutGameUI, skinID != 0 ? GetSkinPrefabName(skinID) : UnitText(hero, "Resource")};
}

SpriteName HeroHelper::GetHeroMiniIcon(UnitType hero)
{
    const std::string resource = UnitText(hero, "Resource");
    // Without a resource the result is an empty sprite, not the bare prefix as a name.
    return resource.empty() ? SpriteName{} : SpriteName{AtlasType::OutGameUI, "Miniicon_" + resource};
}

SpriteName HeroHelper::GetHeroSkinImage(UnitType hero, int skinID)
{
    const int number = static_cast<int>(hero);
    // The name is made from the numbers alone, without a chart: hero 101 with skin 5 is
    // Hero_101_Skin5.
    return {AtlasType::OutGameUI,
            skinID != 0 ? Format("Hero_{0}_Skin{1}", number, skinID) : Format("Hero_{0}", number)};
}

std::vector<int> HeroHelper::GetAllSkins()
{
    std::vector<int> skins;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Skin))
        if (ChartManager::IsIDExist(Chart::Chart_Unit, row.Int("HeroID"))) // newer tables may have dropped the hero
            skins.push_back(row.id);
    return skins;
}

std::vector<int> HeroHelper::GetSkinList(UnitType hero)
{
    std::vector<int> skins = GetAllSkins();
    // Filters the skins whose hero is still in the unit chart, so a hero dropped from it has none.
    std::erase_if(skins, [hero](int skinID) { return GetHeroTypeFromSkin(skinID) != hero; });
    return skins;
}

UnitType HeroHelper::GetHeroTypeFromSkin(int skinID)
{
    return static_cast<UnitType>(ChartManager::GetDataInt(Chart::Chart_Skin, skinID, "HeroID"));
}

std::string HeroHelper::GetSkinPrefabName(int skinID)
{
    return SkinText(skinID, "Prefab");
}

UnitType HeroHelper::GetSkinToken(int skinID, int index, UnitType otherwise)
{
    if (skinID == 0)
        return otherwise;
    const std::string names = SkinText(skinID, "Etc");
    const auto tokens = SplitValue(names, '|');
    // A negative index turns into a huge number and fails the bound below, like one beyond the
    // list, so both give `otherwise`.
    const auto place = static_cast<size_t>(index);
    // The skin lists resources, not types, so the token is found by comparing: for "A|B" and index
    // 1 it is the one whose resource is B. A name that no token has also gives `otherwise`.
    for (const UnitType type : UnitHelper::GetAllUnitsBySort(UnitSort::Token, true))
        if (place < tokens.size() && UnitHelper::GetData(type).Resource == tokens[place])
            return type;
    return otherwise;
}

SpriteName HeroHelper::GetSkinIcon(int skinID)
{
    return {AtlasType::Hero, SkinText(skinID, "Image")};
}
