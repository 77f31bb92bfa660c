/*
 * Works out what a Kelmir part is worth, costs and looks like, and which parts and slots are
 * within reach. Each answer is computed when asked for, from chart rows, the constant tables at
 * the top and the arguments, so a changed chart shows in the next call. The limits build on one
 * another: a part's grade caps its enhancement level, grade and capped level together give its
 * ability points, and those points cut its list of extra abilities.
 */
#include "rules/kelmir/kelmir_helper.h"

#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/grade_look.h"
#include "rules/main_ui_helper.h"
#include "rules/pick.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

#include <algorithm>

namespace {

// The caller's condition is tested last, so it sees only available rows of the wanted sort.
template <class Condition>
std::vector<KelmirType> Parts(KelmirSort sort, Condition condition)
{
    std::vector<KelmirType> types;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Kelmir))
        if (row.Int("Sort") == static_cast<int>(sort) && row.Int("IsAvailable") == 1 && condition(row))
            types.push_back(static_cast<KelmirType>(row.id));
    return types;
}

// (base + factor × grade ÷ 5) × (level + 1). Stats that are not listed are worth nothing as a main stat.
struct MainStat
{
    StatType stat;
    float creatureBase, creatureFactor;
    float bodyBase, bodyFactor;
};
// Searched by stat, so the order of rows is free, but a stat should appear once.
constexpr MainStat kMainStats[] = {
    {StatType::Hero_Hp, 1, 1, 1, 1},
    {StatType::Hero_Atk, 1, 1, 2, 1},
    {StatType::All_Unit_Atk_Per_Up, 1, 1, 2, 1},
    {StatType::All_Unit_Hp_Per_Up, 1, 1, 2, 1},
    {StatType::Hero_CriDmg, 1, 2, 3, 1},
    {StatType::All_Unit_CriDmg_Up, 1, 2, 3, 1},
    {StatType::Legend_God_Unit_Atk_Per_Up, 1, 2, 3, 4},
    {StatType::Legend_God_Unit_Hp_Per_Up, 1, 2, 3, 4},
};

struct ExtraAbilityValue
{
    StatType stat;
    float value;
};
constexpr ExtraAbilityValue kExtraAbilities[] = {
    {StatType::Hero_Hp, 20},
    {StatType::Hero_Atk, 20},
    {StatType::Hero_Aspd, 5},
    {StatType::Normal_Unit_Atk_Per_Up, 40},
    {StatType::Normal_Unit_Hp_Per_Up, 40},
    {StatType::Legend_God_Unit_Atk_Per_Up, 150},
    {StatType::Legend_God_Unit_Hp_Per_Up, 150},
    {StatType::Hero_CriDmg, 40},
    {StatType::All_Unit_CriDmg_Up, 50},
    {StatType::All_Unit_Atk_Per_Up, 20},
    {StatType::All_Unit_Hp_Per_Up, 20},
};

// Entry i is the account level that opens slot i. The assertion below ties the lengths to the slot
// constants, so adding a slot means changing both.
constexpr int kBodyLevels[] = {1, 15, 30, 50, 75, 140, 200};
constexpr int kOtherLevels[] = {1, 15, 25, 35, 45, 55, 65, 75, 85, 95, 150, 175, 220, 250};
static_assert(std::size(kBodyLevels) == KelmirHelper::KELMIR_EQUIPPED_MAX &&
              std::size(kOtherLevels) == KelmirHelper::CREATURE_EQUIPPED_MAX);

// Rows follow the numbers of KelmirGrade; the sixth stands at the number of Max.
constexpr GradeLook kGrades[] = {
    {"Str_Normal", "#FFFFFF", "Grade_01"},    {"Str_Rare", "#789052", "Grade_02"},
    {"Str_Epic", "#527290", "Grade_03"},      {"Str_Unique", "#734F87", "Grade_04"},
    {"Str_Legendary", "#AA6B3C", "Grade_05"}, {"Str_Normal", "#000000", "Grade_01"},
};

} // namespace

std::span<const int> KelmirHelper::dictKelmirUnLockLv(KelmirSort sort)
{
    // Every sort but Kelmir shares the longer list. The explicit span is needed because the arrays
    // differ in length: without it both would decay to plain pointers and lose their sizes.
    return sort == KelmirSort::Kelmir ? std::span<const int>(kBodyLevels) : kOtherLevels;
}

int KelmirHelper::GetEquipAbleCount(KelmirSort sort, int accountLv)
{
    // A slot opens at exactly its level: account level 50 opens four body slots (1, 15, 30, 50)
    // and five of the others (1 to 45).
    return static_cast<int>(
        std::ranges::count_if(dictKelmirUnLockLv(sort), [accountLv](int level) { return level <= accountLv; }));
}

KelmirSort KelmirHelper::GetSort(KelmirType t)
{
    const ChartRow* row = t == KelmirType::None ? nullptr : ChartManager::GetChart(Chart::Chart_Kelmir).Find(t);
    return row ? static_cast<KelmirSort>(row->Int("Sort")) : KelmirSort::None;
}

std::vector<KelmirType> KelmirHelper::GetAllKelmir(KelmirSort sort)
{
    return Parts(sort, [](const ChartRow&) { return true; });
}

std::vector<KelmirType> KelmirHelper::GetAllKelmirForDraw(KelmirSort sort, int grade)
{
    // A part qualifies from its minimum grade upwards, so grade 2 admits parts with minimum 0, 1
    // or 2.
    return Parts(sort, [grade](const ChartRow& row) { return row.Int("MinimumGrade") <= grade; });
}

float KelmirHelper::GetMainStatValue(const KelmirData::Kelmir& part)
{
    const KelmirSort sort = GetSort(part.t);
    const auto* main = FindEntry(kMainStats, part.m, &MainStat::stat);
    // Pipes and unknown types have no main stat value, whatever stat they carry.
    if (!main || (sort != KelmirSort::Creature && sort != KelmirSort::Kelmir))
        return 0;
    const bool creature = sort == KelmirSort::Creature;
    const float base = creature ? main->creatureBase : main->bodyBase;
    const float factor = creature ? main->creatureFactor : main->bodyFactor;
    // The divisor is Max, 5, not the highest real grade, so Legendary reaches only 0.8. A
    // Legendary creature with Hero_CriDmg and a_l 2 gets (1 + 2 × 0.8) × 3 = 7.8.
    const float grade = std::clamp(static_cast<float>(part.g) / static_cast<float>(KelmirGrade::Max), 0.0f, 1.0f);
    return (base + factor * grade) * static_cast<float>(part.a_l + 1);
}

float KelmirHelper::GetExtraAbilityValue(StatType stat)
{
    const auto* ability = FindEntry(kExtraAbilities, stat, &ExtraAbilityValue::stat);
    return ability ? ability->value : 0;
}

StatText KelmirHelper::GetSubStat(KelmirType t, int rank)
{
    const ChartRow& row = ChartManager::GetChart(Chart::Chart_Kelmir).Row(static_cast<int>(t));
    // Joins the stat's number and the value column of the rank; ranks below 1 read Value_1.
    std::string text = Format("{0}|{1}", row.Int("SubStat"), row.Text(Format("Value_{0}", std::max(rank, 1))));
    // The first bar, written by the format above, must stay. Only the second one, which comes from
    // the value itself, is replaced: stat 12 with value "5|3" turns from "12|5|3" into "12|5e3".
    if (const size_t extras = text.find('|', text.find('|') + 1); extras != std::string::npos)
        text[extras] = 'e'; // as stat texts separate them
    return StatHelper::GetStat(text);
}

bool KelmirHelper::IsNotDuplicate(KelmirType t)
{
    return ChartManager::GetDataInt(Chart::Chart_Kelmir, t, "IsNotDuplicate") == 1;
}

int KelmirHelper::GetEnhanceCountByGrade(KelmirGrade grade)
{
    constexpr int kCaps[] = {3, 3, 4, 5, 6};
    const auto index = static_cast<size_t>(grade);
    // Max and numbers beyond it get 0, and so does a negative one, which becomes a huge index in
    // the cast.
    return index < std::size(kCaps) ? kCaps[index] : 0;
}

int KelmirHelper::GetCappedLevel(const KelmirData::Kelmir& part)
{
    return std::clamp(part.l, 0, GetEnhanceCountByGrade(part.g));
}

int KelmirHelper::GetCappedTotalAbilityCount(const KelmirData::Kelmir& part)
{
    // Normal at level 3 has 0 + 3 points, Legendary at level 6 has 4 + 6.
    return static_cast<int>(std::clamp(part.g, KelmirGrade::Normal, KelmirGrade::Legendary)) + GetCappedLevel(part);
}

std::vector<KelmirData::Kelmir::ExtraAbility> KelmirHelper::GetCappedExtraAbilities(const KelmirData::Kelmir& part)
{
    std::vector<KelmirData::Kelmir::ExtraAbility> abilities;
    int left = GetCappedTotalAbilityCount(part);
    // Taken by value, so the cut below leaves the saved part as it is. Earlier entries are served
    // first.
    for (KelmirData::Kelmir::ExtraAbility ability : part.l_e) {
        if (left <= 0)
            break;
        // An entry uses l + 1 points, and the check above keeps left - 1 from going negative. With
        // 4 points, entries of l 2 and 3 take 3 and 1: the second is cut to l 0 and later ones are
        // dropped.
        ability.l = std::min(ability.l, left - 1);
        left -= ability.l + 1;
        abilities.push_back(ability);
    }
    return abilities;
}

KelmirGrade KelmirHelper::GetRandomGrade()
{
    return PickByWeight(dictKelmirGradePer);
}

std::vector<std::pair<KelmirGrade, float>> KelmirHelper::GetKelmirRandBoxPer(int boxGrade)
{
    using enum KelmirGrade;
    switch (boxGrade) {
    case 0:
        return {{Normal, 100}};
    case 1:
        return {{Rare, 100}};
    case 2:
        return {{Epic, 75}, {Unique, 23}, {Legendary, 2}};
    case 3:
        return {{Unique, 90}, {Legendary, 10}};
    default:
        return {{Legendary, 100}};
    }
}

int KelmirHelper::GetEnhanceCostByGrade(KelmirSort sort, int level)
{
    const char* column = sort == KelmirSort::Creature ? "Creature_Gold"
                         : sort == KelmirSort::Pipe   ? "Pipe_Gold"
                                                      : "Kelmir_Gold";
    // The price of a step stands in the row of the level it leads to: going from 0 to 1 reads row
    // 1.
    return ChartManager::GetDataInt(Chart::Chart_Lv, level + 1, column);
}

int KelmirHelper::GetNeedGold(KelmirSort sort, int from, int to)
{
    int gold = 0;
    // Unlike the sums in ItemHelper, this includes the step that starts at the last level: 0 to 2
    // adds three steps and ends at level 3. It is 0 when from exceeds to.
    for (int level = from; level <= to; ++level)
        gold += GetEnhanceCostByGrade(sort, level);
    return gold;
}

int KelmirHelper::GetSellPrice(KelmirGrade g)
{
    return ChartManager::GetDataInt(Chart::Chart_Grade, g, "Sell_Kelmir");
}

int KelmirHelper::GetDrawCost(int64_t made, int count)
{
    // With 1 made and 5 wanted, 2 are free and 3 cost 900. Once three were made the difference is
    // no longer positive and the clamp holds it at 0. The count must not be negative, or the
    // clamp's bounds would cross.
    const int64_t free = std::clamp<int64_t>(kFreeParts - made, 0, count);
    return kDrawCost * static_cast<int>(count - free);
}

bool KelmirHelper::IsAcqusition(KelmirType t, KelmirAcquisition source)
{
    return ChartManager::GetDataInt(Chart::Chart_Kelmir, t, "KelmirAcquisition") == static_cast<int>(source);
}

KelmirGrade KelmirHelper::GetMinimumGrade(KelmirType t)
{
    return static_cast<KelmirGrade>(ChartManager::GetDataInt(Chart::Chart_Kelmir, t, "MinimumGrade"));
}

SpriteName KelmirHelper::GetIcon(KelmirType t)
{
    return {AtlasType::Reward, std::string(ChartManager::GetData(Chart::Chart_Kelmir, t, "Icon"))};
}

SpriteName KelmirHelper::GetKelmirSprite(KelmirType t)
{
    return {AtlasType::Kelmir, std::string(ChartManager::GetData(Chart::Chart_Kelmir, t, "Image"))};
}

SpriteName KelmirHelper::GetGradeIcon(KelmirGrade g)
{
    return LookOf(kGrades, g).GetIcon();
}

SpriteName KelmirHelper::GetRewardIcon(RewardType box, int boxGrade)
{
    using enum RewardType;
    // Sprite names count grades from 1, so box grade 2 ends in 3; -1 stands for a box of all
    // grades.
    const std::string suffix = boxGrade == -1 ? "All" : std::to_string(boxGrade + 1);
    switch (box) {
    case RandKelmir:
        return {AtlasType::Reward, "Random_Kelmir_" + suffix};
    case RandCreature:
    case SelectCreature:
        return {AtlasType::Reward, "Random_Creature_" + suffix};
    case RandPipe:
        return {AtlasType::Reward, "Random_Pipe_" + suffix};
    case RandKelmirCreaturePipe:
        return {AtlasType::Reward, Format("Random_KelmirAll_{0}", boxGrade + 1)};
    default:
        return {AtlasType::Reward, "Random_Kelmir_Select"};
    }
}

Color KelmirHelper::GetGradeColor(KelmirGrade g)
{
    // Max gets a default colour here, while GetGradeColorString reads the table for it too.
    return g < KelmirGrade::Max ? LookOf(kGrades, g).GetColor() : Color{};
}

std::string KelmirHelper::GetGradeColorString(KelmirGrade g)
{
    return LookOf(kGrades, g).color;
}

std::string KelmirHelper::GetGradeName(KelmirGrade g)
{
    return LookOf(kGrades, g).GetName();
}

std::string KelmirHelper::GetGradeNameWithColor(KelmirGrade g)
{
    return LookOf(kGrades, g).GetNameWithColor();
}

std::string KelmirHelper::GetName(KelmirType t)
{
    return Lan::Get(ChartManager::GetData(Chart::Chart_Kelmir, t, "Name"));
}

std::string KelmirHelper::GetKelmirName(KelmirType t, KelmirGrade g)
{
    return GetGradeNameWithColor(g) + " " + GetName(t);
}

std::string KelmirHelper::GetSortName(KelmirSort sort)
{
    // Indexed by the number of the sort, so the order must match KelmirSort.
    constexpr const char* kNames[] = {"", "Str_Creature", "Str_Kelmir", "Str_Pipe"};
    return sort == KelmirSort::None ? "" : Lan::Get(kNames[static_cast<size_t>(sort)]);
}

std::string KelmirHelper::GetExplain(KelmirType t, int rank)
{
    const StatText stat = GetSubStat(t, rank);
    return MainUiHelper::ConvertDigitToColor(StatHelper::GetStatExplain(stat.statType, stat.values, stat.etc));
}
