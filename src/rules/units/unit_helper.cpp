/*
 * Answers questions about units from Chart_Unit: their values, merge lines, names and icons, and
 * which of them meet a condition. The data is reached in two ways. GetData, the merge lines and
 * what builds on them use Tables, made from the whole chart by ReadTables and held through
 * ChartManager::Keep; the filters and the look-ups of single cells read chart rows directly.
 * ReadTables takes out merges with units the chart lacks before it forms lines, so merge data
 * belongs to Tables and not to the raw cells.
 */
#include "rules/units/unit_helper.h"

#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/grade_look.h"
#include "rules/main_ui_helper.h"
#include "rules/pick.h"
#include "rules/stats/stat_helper.h"
#include "rules/text/lan.h"

#include <algorithm>
#include <iterator>
#include <unordered_map>

namespace {

constexpr GradeLook kGrades[] = {
    {"InGrade_Normal", "#777070", "Grade_01"}, {"InGrade_Rare", "#5E7A50", "Grade_02"},
    {"InGrade_Unique", "#5184B1", "Grade_03"}, {"InGrade_Legend", "#F1834A", "Grade_05"},
    {"InGrade_Mystic", "#FDEEDD", "Grade_09"}, {"InGrade_Normal", "#FFFFFF", "Grade_01"},
};

const ChartRow& Row(UnitType t)
{
    return ChartManager::GetChart(Chart::Chart_Unit).Row(static_cast<int>(t));
}

// The common filter behind the lists of units, which come in chart order. Rows not marked as
// available are left out unless inclusive is set; the condition sees only rows that passed the
// other tests.
template <class Condition>
std::vector<UnitType> Units(UnitSort sort, bool inclusive, Condition condition)
{
    std::vector<UnitType> units;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Unit))
        if (row.Int("Sort") == static_cast<int>(sort) && (inclusive || row.Int("Available") == 1) && condition(row))
            units.push_back(static_cast<UnitType>(row.id));
    return units;
}

UnitRow ReadRow(const ChartRow& cells)
{
    UnitRow row;
    const auto text = [&](std::string_view key) { return std::string(cells.Text(key)); };
    // Only a 1 counts as set; any other number is false.
    const auto flag = [&](std::string_view key) { return cells.Int(key) == 1; };
    row.t = static_cast<UnitType>(cells.id);
    row.Sort = static_cast<UnitSort>(cells.Int("Sort"));
    row.InGrade = static_cast<UnitGrade>(cells.Int("InGrade"));
    row.DistType = static_cast<DistType>(cells.Int("DistType"));
    row.ShieldType = cells.Int("ShieldType");
    row.StunImmune = flag("Tmp_3");
    row.IsBoss = flag("IsBoss");
    row.Available = flag("Available");
    row.First = flag("First");
    row.Normal = flag("Normal");
    row.SummonRand = flag("SummonRand");
    row.Atk = cells.Float("Atk");
    row.Hp = cells.Float("Hp");
    row.AttackSpeed = cells.Float("AttackSpeed");
    row.Cri = cells.Float("Cri");
    row.Range = cells.Float("Range");
    row.MoveSpeed = cells.Float("MoveSpeed");
    row.UnitCount = cells.Int("UnitCount");
    row.ReviveTime = cells.Float("ReviveTime");
    row.ExtraLife = cells.Int("ExtraLife");
    // Columns count from 1 and the array from 0: Value_1 is l_Values[0], which is also {0} in the
    // explanation text.
    for (int i = 0; i < static_cast<int>(row.l_Values.size()); ++i)
        row.l_Values[i] = cells.Float(Format("Value_{0}", i + 1));
    // Each unit gets four abilities, one per column, so their positions match the column numbers.
    // Materials are added only where the cell is above zero, so l_merges may be shorter and its
    // positions need not match.
    for (int i = 1; i <= 4; ++i) {
        StatText stat = StatHelper::GetStat(cells.Text(Format("ExtraAbility_{0}", i)));
        row.l_Abilities.emplace_back(stat.statType, 0, std::move(stat.values), std::move(stat.etc));
        if (const int material = cells.Int(Format("Merge_{0}", i)); material > 0)
            row.l_merges.push_back(static_cast<UnitType>(material));
    }
    row.Merge = static_cast<UnitType>(cells.Int("Merge"));
    row.MonProjectTile = text("MonProjectTile");
    row.MonProjectTileCnt = cells.Int("MonProjectTileCnt");
    row.Resource = text("Resource");
    row.Image = text("Image");
    row.Reward = text("Reward");
    row.Sound_Put = text("Sound_Put");
    row.sounds = {text("Sound_Attack"), text("Sound_Etc_1"), text("Sound_Etc_2"), text("Sound_Etc_3")};
    return row;
}

// The maps hold indexes, not pointers: places leads from a unit to its entry in rows, lineOf to
// its entry in lines. Rows must therefore not be reordered or erased once places is filled.
struct Tables
{
    std::vector<UnitRow> rows; // in chart order
    std::unordered_map<UnitType, size_t> places;
    std::vector<std::vector<UnitType>> lines;
    std::unordered_map<UnitType, size_t> lineOf;
};

// A line begins at its first row in the chart and has at most three members; no unit stands in two.
void AddLine(Tables& tables, const UnitRow& first)
{
    // With A merging into B and B into C, A's row makes {A, B, C}, and the later rows of B and C
    // add nothing. If B stood before A in the chart, {B, C} would be kept and A would have no
    // line.
    std::vector<UnitType> line = {first.t};
    if (first.Merge != UnitType::None) {
        line.push_back(first.Merge);
        // The at() finds its row because ReadTables has already set merges into unknown units to
        // None.
        if (const UnitType third = tables.rows[tables.places.at(first.Merge)].Merge; third != UnitType::None)
            line.push_back(third);
    }
    // Checked for the whole line before anything is stored, so a refused line leaves no traces in
    // lineOf.
    if (std::ranges::any_of(line, [&](UnitType t) { return tables.lineOf.contains(t); }))
        return;
    // The size before the push_back is the index the new line will get.
    for (const UnitType t : line)
        tables.lineOf[t] = tables.lines.size();
    tables.lines.push_back(std::move(line));
}

Tables ReadTables()
{
    Tables made;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Unit)) {
        // Taken before the push_back, so the size is the index of the row about to be added. If an
        // id came twice, the later row would win.
        made.places[static_cast<UnitType>(row.id)] = made.rows.size();
        made.rows.push_back(ReadRow(row));
    }
    // Nothing is merged into, or out of, what a newer table has dropped.
    const auto isGone = [&](UnitType t) { return !made.places.contains(t); };
    // Needs a pass of its own: a unit may merge into one further down the chart, so places must be
    // complete first. AddLine in turn needs all merges cleaned.
    for (UnitRow& row : made.rows) {
        if (isGone(row.Merge))
            row.Merge = UnitType::None;
        // One lost material empties the whole recipe; removing just that one would leave a cheaper
        // recipe.
        if (std::ranges::any_of(row.l_merges, isGone))
            row.l_merges.clear();
    }
    for (const UnitRow& row : made.rows)
        AddLine(made, row);
    return made;
}

const Tables& GetTables()
{
    return ChartManager::Keep<ReadTables>();
}

} // namespace

const UnitRow& UnitHelper::GetData(UnitType t)
{
    const Tables& tables = GetTables();
    const auto* place = FindValue(tables.places, t);
    // An unknown unit is an error here, unlike in GetUnitSort. Code that handles units from a save
    // has to check them first.
    if (!place)
        throw ChartError("Chart_Unit has no row " + std::to_string(static_cast<int>(t)));
    return tables.rows[*place];
}

const std::vector<UnitRow>& UnitHelper::GetData()
{
    return GetTables().rows;
}

float UnitHelper::GetUnitAtk(UnitType t, int lv)
{
    // Linear growth on the base value: level 1 gives the chart's Atk, each further level adds a
    // tenth of it, and level 11 doubles it.
    return (static_cast<float>(lv - 1) * 0.1f + 1) * GetData(t).Atk;
}

float UnitHelper::GetUnitHp(UnitType t, int lv)
{
    // Half the growth of the attack: level 11 gives 1.5 times the chart's Hp, level 21 twice.
    return (static_cast<float>(lv - 1) * 0.05f + 1) * GetData(t).Hp;
}

int UnitHelper::GetNeedPiece(int lv, UnitGrade grade)
{
    // The row is the level and the column carries the number of the grade, so a new grade needs
    // its own Unit_Piece column.
    return ChartManager::GetDataInt(Chart::Chart_Lv, lv, Format("Unit_Piece_{0}", static_cast<int>(grade)));
}

int UnitHelper::GetNeedMana(int lv)
{
    return ChartManager::GetDataInt(Chart::Chart_Lv, lv, "Mana");
}

std::vector<UnitType> UnitHelper::GetBasicUnits()
{
    std::vector<UnitType> units;
    // A fixed range of ids, taken without asking the chart whether they exist or are available.
    for (int t = 201; t <= 207; ++t)
        units.push_back(static_cast<UnitType>(t));
    return units;
}

int UnitHelper::GetEquippedUnitCount(UnitType hero)
{
    return hero == UnitType::Hero_205 ? 7 : 6;
}

// None for what newer tables no longer have: saves may still name it.
UnitSort UnitHelper::GetUnitSort(UnitType t)
{
    const ChartRow* row = ChartManager::GetChart(Chart::Chart_Unit).Find(t);
    return row ? static_cast<UnitSort>(row->Int("Sort")) : UnitSort::None;
}

UnitGrade UnitHelper::GetUnitGrade(UnitType t)
{
    return static_cast<UnitGrade>(Row(t).Int("InGrade"));
}

int UnitHelper::GetArenaPoints(UnitType t)
{
    const UnitGrade grade = GetUnitInGrade(t);
    // Also keeps the shift below from getting a negative or oversized count. Each step in the
    // grade's number doubles the points, so number 3 gives 8 unless ARENA_POINT_MAX is lower.
    if (grade < UnitGrade::Normal || grade > UnitGrade::Mystic)
        return 0;
    return std::min(1 << static_cast<int>(grade), ARENA_POINT_MAX); // a line-up has room for each, if only by itself
}

bool UnitHelper::IsFirst(UnitType t)
{
    return Row(t).Int("First") == 1;
}

bool UnitHelper::IsHero308SkullToken(UnitType t)
{
    constexpr UnitType kSkulls[] = {UnitType::Token_Hero308, UnitType::Token_Hero308_Skin1,
                                    UnitType::Token_Hero308_Skin2, UnitType::Token_Hero308_Skin3,
                                    UnitType::Token_Hero308_Skin4};
    return Contains(kSkulls, t);
}

std::vector<UnitType> UnitHelper::GetAllUnitsBySort(UnitSort sort, bool inclusive)
{
    return Units(sort, inclusive, [](const ChartRow&) { return true; });
}

std::vector<UnitType> UnitHelper::GetGradeUnits(UnitGrade grade)
{
    return Units(UnitSort::Unit, false,
                 [grade](const ChartRow& row) { return row.Int("InGrade") == static_cast<int>(grade); });
}

std::vector<UnitType> UnitHelper::GetAllUnitsByGrade(std::span<const UnitGrade> grades, bool inclusive)
{
    return Units(UnitSort::Unit, inclusive, [grades](const ChartRow& row) {
        return Contains(grades, static_cast<UnitGrade>(row.Int("InGrade")));
    });
}

UnitType UnitHelper::GetRandUnitInGrade(UnitGrade grade)
{
    const std::vector<UnitType> units = GetAllUnitInGrade(grade);
    // None when the grade has no units, so PickOne does not get an empty list.
    return units.empty() ? UnitType::None : PickOne(units);
}

std::vector<UnitType> UnitHelper::GetFirstGetUnits()
{
    return Units(UnitSort::Unit, false, [](const ChartRow& row) { return row.Int("First") == 1; });
}

std::vector<SynergyType> UnitHelper::GetAllSynergyTypes(UnitType t)
{
    std::vector<SynergyType> synergies;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Synergy))
        for (int part = row.Int("Available") != 0 ? row.PartCount("Unit_ID") : 0; part-- > 0;)
            if (row.Int("Unit_ID", part) == static_cast<int>(t)) {
                synergies.push_back(static_cast<SynergyType>(row.id));
                // One match is enough; going on could list the same synergy twice.
                break;
            }
    return synergies;
}

UnitType UnitHelper::GetPrevMergeUnit(UnitType t)
{
    const auto& rows = GetData();
    // Searches backwards through the merges: the unit whose Merge is t comes before it. Pass a
    // real unit, since None stands in the row of each unit that merges into nothing.
    const auto* previous = FindEntry(rows, t, &UnitRow::Merge);
    return previous ? previous->t : UnitType::None;
}

const std::vector<UnitType>& UnitHelper::GetAllNormalMergeUnits(UnitType t)
{
    // Lets the method return a reference even for a unit without a line.
    static const std::vector<UnitType> none;
    const Tables& tables = GetTables();
    const auto* line = FindValue(tables.lineOf, t);
    // The whole line whichever member is asked for: B of {A, B, C} gives all three, from the first
    // on.
    return line ? tables.lines[*line] : none;
}

std::vector<UnitType> UnitHelper::GetAllUnitsFromEquippedNormalUnits(std::span<const UnitType> units)
{
    // Two units of the same line bring that line in twice; nothing is removed here.
    std::vector<UnitType> all;
    for (const UnitType t : units) {
        const auto& line = GetAllNormalMergeUnits(t);
        all.insert(all.end(), line.begin(), line.end());
    }
    return all;
}

std::vector<UnitType> UnitHelper::GetCombinableUnits(std::span<const UnitType> sources)
{
    constexpr UnitGrade kCombined[] = {UnitGrade::Legend, UnitGrade::Mystic};
    // The sources count with their whole lines, so a recipe may ask for a unit that a source
    // merges into. Combined units are not added in turn: a recipe that needs another combined unit
    // fits only if that one stands in a source's line.
    const std::vector<UnitType> materials = GetAllUnitsFromEquippedNormalUnits(sources);
    std::vector<UnitType> units = GetAllUnitsByGrade(kCombined);
    std::erase_if(units, [&](UnitType t) {
        const auto& needed = GetMergeUnits(t);
        // The test for an empty recipe is needed because all_of is true for an empty list. How
        // often a material is needed plays no part; being among the materials once is enough.
        return needed.empty() || !std::ranges::all_of(needed, [&](UnitType m) { return Contains(materials, m); });
    });
    return units;
}

std::vector<UnitData::Unit> UnitHelper::PickRandUnit(int count, UnitGrade grade, std::span<const UnitType> except)
{
    // A copy, so erasing from it leaves the player's own list untouched.
    std::vector<UnitData::Unit> owned = UnitData::info().units;
    std::erase_if(owned, [&](const UnitData::Unit& u) {
        // The sort is asked first because it copes with units the chart no longer has. They give
        // None and are dropped before GetUnitGrade looks for their row.
        return GetUnitSort(u.t) != UnitSort::Unit || GetUnitGrade(u.t) != grade || Contains(except, u.t);
    });
    std::vector<UnitData::Unit> picked;
    for (const int i : MainUiHelper::PickRand(static_cast<int>(owned.size()), count))
        picked.push_back({owned[i].t, owned[i].l, 0});
    // Fills up when the player owns too few that fit. These are of grade Normal whatever grade was
    // asked for, and skip the excluded and those already picked. If they run out too, the result
    // is shorter than count.
    for (const UnitType t : GetAllUnitInGrade(UnitGrade::Normal)) {
        if (static_cast<int>(picked.size()) >= count)
            break;
        if (!Contains(except, t) && !Contains(picked, t, &UnitData::Unit::t))
            picked.push_back({t, 1, 0});
    }
    return picked;
}

std::string UnitHelper::GetUnitName(UnitType t)
{
    return Lan::Get(Row(t).Text("Name"));
}

std::string UnitHelper::GetUnitInGradeName(UnitGrade grade)
{
    return LookOf(kGrades, grade).GetName();
}

std::string UnitHelper::GetInGradeColorString(UnitGrade grade)
{
    return LookOf(kGrades, grade).color;
}

std::string UnitHelper::GetUnitExplain(UnitType t)
{
    const ChartRow& row = Row(t);
    const auto& values = GetData(t).l_Values;
    // The values are put into the translated text first and the digits coloured after that. The
    // shield line is added later and so stays out of the colouring.
    std::string text = MainUiHelper::ConvertDigitToColor(
        FormatList(Lan::Get(row.Text("Explain")), std::vector<FormatArgument>(values.begin(), values.end())));
    // The shield type is the index; the empty first entry only fills place 0. Other types add no
    // line.
    constexpr const char* kShields[] = {"", "Unit_Explain_Shield", "Unit_Explain_Shield_2"};
    if (const int shield = row.Int("ShieldType"); shield == 1 || shield == 2)
        text += "\n" + Lan::Get(kShields[shield]);
    return text;
}

std::string UnitHelper::GetUnitGradeNameWithColor(UnitGrade grade)
{
    return LookOf(kGrades, grade).GetNameWithColor();
}

Color UnitHelper::GetInGradeColor(UnitGrade grade)
{
    return LookOf(kGrades, grade).GetColor();
}

SpriteName UnitHelper::GetGradeIcon(UnitGrade grade)
{
    return LookOf(kGrades, grade).GetIcon();
}

SpriteName UnitHelper::GetIcon(UnitType t)
{
    // None has no row, and GetData would throw for it.
    if (t == UnitType::None)
        return {};
    const UnitRow& row = GetData(t);
    // The atlas depends on the sort: heroes and tokens have theirs, and all other sorts share
    // OutGameUI.
    const AtlasType atlas = row.Sort == UnitSort::Hero    ? AtlasType::Hero
                            : row.Sort == UnitSort::Token ? AtlasType::Unit
                                                          : AtlasType::OutGameUI;
    return {atlas, row.Image};
}

SpriteName UnitHelper::GetRewardIcon(UnitType t)
{
    return {AtlasType::Reward, GetData(t).Reward};
}

std::string UnitHelper::GetResourceName(UnitType t, int skinID)
{
    // Skins dress the hero and what two of them bring along.
    const UnitRow& row = GetData(t);
    // Stays empty without a skin (skinID 0), for units that skins do not change and where the
    // skin's cell is empty. In each case the unit's own Resource is used. Heroes read the skin's
    // Prefab, the two tokens its Etc.
    std::string_view dressed;
    if (skinID != 0 && row.Sort == UnitSort::Hero)
        dressed = ChartManager::GetData(Chart::Chart_Skin, skinID, "Prefab");
    else if (skinID != 0 && (t == UnitType::Token_Hero308 || t == UnitType::Hero_309_Token_1))
        dressed = ChartManager::GetData(Chart::Chart_Skin, skinID, "Etc");
    return dressed.empty() ? row.Resource : std::string(dressed);
}
