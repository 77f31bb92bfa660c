/*
 * Turns the item, level, grade and ability charts into typed answers about items: their looks,
 * prices, strength, and where and at what grade they are found. The item chart and the collection
 * steps are read once into tables that the lookups share; level and grade costs are read from
 * their charts on each call. Random picks and lists of candidates build on the same filters, so
 * what is shown as obtainable follows the rules of the draws. The player's items are only read,
 * though some methods return pointers into the lists they were given or into the save.
 */
#include "rules/items/item_helper.h"

#include "engine/lists.h"
#include "engine/text/strings.h"
#include "rules/charts/chart_manager.h"
#include "rules/grade_look.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/loot.h"
#include "rules/maps/map_helper.h"
#include "rules/pick.h"
#include "rules/save/user_equipped.h"
#include "rules/shared/weapon_awakening.h"
#include "rules/stats/stat_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/text/lan.h"

#include <cmath>
#include <map>
#include <unordered_map>

namespace {

using Shared::WeaponAwakeningEffectRule;
using Shared::WeaponAwakeningRule;

constexpr GradeLook kGrades[] = {
    {"Str_Normal", "#FFFFFF", "Grade_01"},    {"Str_Common", "#6E7B63", "Grade_02"},
    {"Str_Uncommon", "#567BA1", "Grade_03"},  {"Str_Rare", "#87688E", "Grade_04"},
    {"Str_Epic", "#C37350", "Grade_05"},      {"Str_Unique", "#00F4C2", "Grade_06"},
    {"Str_Legendary", "#ECDB87", "Grade_07"}, {"Str_Mystic", "#FF6970", "Grade_08"},
    {"Str_Divine", "#F9F1E3", "Grade_09"},    {"", "", ""},
};

// The place in this list is the number of the sort, so a new sort needs its name at the matching
// place.
constexpr const char* kSortNames[] = {"",           "Str_MainWeapon", "Str_SubWeapon", "Str_Boots",
                                      "Str_Helmet", "Str_Etc",        "Str_Armor"};

std::vector<ItemAcquisition> ReadAcquisitions(std::string_view text)
{
    std::vector<ItemAcquisition> acquisitions;
    // A cell may name several sources, split by slashes; a part that matches no known name is
    // dropped.
    for (const std::string_view part : Split(text, '/'))
        for (const auto& [name, acquisition] : kEnumNames<ItemAcquisition>)
            if (name == part)
                acquisitions.push_back(acquisition);
    return acquisitions;
}

ItemHelper::Data ReadItem(const ChartRow& row)
{
    // Makes strings of its own from the row's text, so an entry does not depend on the row it came
    // from.
    const auto text = [&row](std::string_view column) { return std::string(row.Text(column)); };
    return {
        .type = static_cast<ItemType>(row.id),
        .Ef = text("Ef"),
        .Sound = text("Sound"),
        .Atk = row.Int("Atk"),
        .AttackSpeed = row.Float("AttackSpeed"),
        .Range = row.Float("Range"),
        .Hp = row.Int("Hp"),
        .Grade = static_cast<ItemGrade>(row.Int("Grade")),
        .Sort = static_cast<ItemSort>(row.Int("Sort")),
        .Name = text("Name"),
        .Explain = text("Explain"),
        .Resource = text("Resource"),
        .Prefab = text("Prefab"),
        .Available = row.Int("Available") == 1,
        .Life = row.Int("Life"),
        .GradePer = row.Int("GradePer"),
        .Value = {row.Float("Value_1"), row.Float("Value_2"), row.Float("Value_3"), row.Float("Value_4")},
        .MainOption = static_cast<StatType>(row.Int("MainOption")),
        .Acquisitions = ReadAcquisitions(row.Text("Acquisition")),
        .Box_Rand = row.Int("Box_Rand") != 0,
    };
}

int LevelCell(int lv, std::string_view column)
{
    return ChartManager::GetDataInt(Chart::Chart_Lv, lv, column);
}

int SumLevels(int from, int to, std::string_view column)
{
    // The end is left out: from 3 to 5 adds the costs of levels 3 and 4, the two steps up. With
    // `to` at or below `from` the sum is 0.
    int sum = 0;
    for (int lv = from; lv < to; ++lv)
        sum += LevelCell(lv, column);
    return sum;
}

// What the item and level charts say.
struct Tables
{
    std::vector<ItemHelper::Data> items; // in chart order
    // Places in `items`; these stay right only because nothing is reordered or removed after
    // reading.
    std::unordered_map<ItemType, size_t> places;
    // Level 1 is at place 0, so a place plus one is a level.
    std::vector<int> collectionNeeds; // from level 1 to the highest that has one
};

Tables ReadTables()
{
    Tables made;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Item)) {
        // The size before the push is the place the item is about to take, so this line must come
        // first.
        made.places[static_cast<ItemType>(row.id)] = made.items.size();
        made.items.push_back(ReadItem(row));
    }
    int top = ChartManager::GetChartCount(Chart::Chart_Lv);
    // Rows at the end that have no collection step are cut off; it stops at level 1, so a level
    // chart with rows leaves at least one step.
    while (top > 1 && LevelCell(top, "Collection_Lv") <= 0)
        --top;
    for (int lv = 1; lv <= top; ++lv)
        made.collectionNeeds.push_back(LevelCell(lv, "Collection_Lv"));
    return made;
}

const Tables& GetTables()
{
    // The tables stay with the chart manager and callers get a reference, so the charts are not
    // read again for each lookup.
    return ChartManager::Keep<ReadTables>();
}

float GradeGrowth(const ItemHelper::Data& item, ItemGrade g)
{
    // With 20 percent a grade, grade 3 gives 1 + 60 * 0.01 = 1.6 and grade 0 gives 1.
    return 1 + static_cast<float>(static_cast<int>(g) * item.GradePer) * 0.01f;
}

bool IsAwakenable(ItemType t, ItemGrade g)
{
    // The shared rule knows neither enum, so grade and sort go in as numbers.
    return WeaponAwakeningRule::IsEligible(static_cast<int>(g), static_cast<int>(ItemHelper::GetItemSort(t)));
}

// The best grade of items that can lie on the map, at its highest level.
int GetBestGrade(const MapHelper::Data& map)
{
    // Map levels count from 0 and chart rows from 1. A level exists if its row is there and has
    // drop chances.
    const auto exists = [](int level) {
        const ChartRow* row = ChartManager::GetChart(Chart::Chart_Lv).Find(level + 1);
        return row && row->HasValue("ItemDropPer");
    };
    int level = 0;
    // Stops at the first gap, so rows with drop chances after a row without them are not reached.
    while (exists(level + 1))
        ++level;
    const std::vector<float> weights = ItemHelper::GetItemGradeWeights(map.id, level);
    // Searched from the end, for the last grade with any chance at all.
    const auto best = std::ranges::find_if(weights | std::views::reverse, [](float weight) { return weight > 0; });
    // The base of a reverse iterator lies one past its element: for weights 50, 30, 20, 0 it is at
    // 3, which makes grade 2. If no weight is above 0 the result is -1, below every grade.
    return static_cast<int>(best.base() - weights.begin()) - 1;
}

} // namespace

ItemGrade ItemHelper::LV_CEIL_1(int boxLv)
{
    const ItemGrade grades[] = {ItemGrade::Uncommon, ItemGrade::Rare, ItemGrade::Epic, ItemGrade::Unique};
    // Each limit that is passed adds one to the place: box level 8 passes 2 and 8 and gives Epic,
    // level 1 gives Uncommon, 14 and above Unique.
    return grades[(boxLv >= 2) + (boxLv >= 8) + (boxLv >= 14)];
}

ItemGrade ItemHelper::LV_CEIL_2(int boxLv)
{
    // Always one grade above the first ceiling, so a change to its steps moves both.
    return static_cast<ItemGrade>(static_cast<int>(LV_CEIL_1(boxLv)) + 1);
}

const ItemHelper::Data& ItemHelper::GetData(ItemType t)
{
    const Tables& tables = GetTables();
    const auto* place = FindValue(tables.places, t);
    // An unknown type throws here; code that may meet withdrawn types asks GetItemSort first.
    if (!place)
        throw ChartError("no item type " + std::to_string(static_cast<int>(t)));
    return tables.items[*place];
}

ItemSort ItemHelper::GetItemSort(ItemType t)
{
    // Never throws: a type that the chart lacks has sort None, which the lists of owned items use
    // to leave it out.
    return GetTables().places.contains(t) ? GetData(t).Sort : ItemSort::None;
}

SpriteName ItemHelper::GetIcon(ItemType t)
{
    return {AtlasType::OutGameUI, GetData(t).Resource};
}

SpriteName ItemHelper::GetScrollIcon(ItemSort sort)
{
    return {AtlasType::Reward, Format("UpgradeScroll_{0}", static_cast<int>(sort))};
}

SpriteName ItemHelper::GetGradeIcon(ItemGrade g)
{
    return LookOf(kGrades, g).GetIcon();
}

std::string ItemHelper::GetItemGradeName(ItemGrade g)
{
    return LookOf(kGrades, g).GetName();
}

std::string ItemHelper::GetItemGradeColorString(ItemGrade g)
{
    return LookOf(kGrades, g).color;
}

Color ItemHelper::GetGradeColor(ItemGrade g)
{
    return LookOf(kGrades, g).GetColor();
}

std::string ItemHelper::GetItemGradeNameWithColor(ItemGrade g)
{
    return LookOf(kGrades, g).GetNameWithColor();
}

std::string ItemHelper::GetName(ItemType t, ItemGrade g)
{
    return GetItemGradeNameWithColor(g) + " " + Lan::Get(GetData(t).Name);
}

std::string ItemHelper::GetSortString(ItemSort sort)
{
    const auto index = static_cast<size_t>(sort);
    // A negative number becomes a huge index, so one test rejects everything outside the names.
    return sort == ItemSort::None || index >= std::size(kSortNames) ? "" : Lan::Get(kSortNames[index]);
}

std::vector<ItemSort> ItemHelper::GetAllItemSorts()
{
    return {ItemSort::MainWeapon, ItemSort::SubWeapon, ItemSort::Boots,
            ItemSort::Helmet,     ItemSort::Etc,       ItemSort::Armor};
}

std::string ItemHelper::GetExplain(ItemType t, ItemGrade g, int awakening)
{
    // Items that cannot be awakened are described at level 0, whatever level was passed in.
    const int level = GetEffectAwakening(t, g, awakening);
    std::string lines;
    for (const Stat& stat : GetSubOptions(t, level))
        lines += (lines.empty() ? "" : "\n") + MainUiHelper::ConvertDigitToColor(StatHelper::GetStatExplain(stat));
    const std::string& key = GetData(t).Explain;
    if (key.empty())
        return lines;
    // All four values are worked out, whether or not the item's text has a place for each.
    const auto value = [&](int index) { return GetWeaponEffectValue(t, index, level); };
    const std::string text =
        MainUiHelper::ConvertDigitToColor(Format(Lan::Get(key), value(0), value(1), value(2), value(3)));
    // The effect's own text comes first and the sub options follow, one on each line.
    return lines.empty() ? text : text + "\n" + lines;
}

int ItemHelper::GetMaxLv(ItemGrade g)
{
    return ChartManager::GetDataInt(Chart::Chart_Grade, g, "MaxLv");
}

int ItemHelper::GetScrollNeedCount(int lv)
{
    return LevelCell(lv, "ItemScroll");
}

int ItemHelper::GetScrollNeedCount(int from, int to)
{
    // The cost of rising from one level to another, without the row of the level reached.
    return SumLevels(from, to, "ItemScroll");
}

int ItemHelper::GetNeedGold(int lv)
{
    return LevelCell(lv, "ItemGold");
}

int ItemHelper::GetNeedGold(int from, int to)
{
    return SumLevels(from, to, "ItemGold");
}

int ItemHelper::GetRollBackNeedGold(int lv)
{
    return LevelCell(lv, "ItemGold_Rollback");
}

int ItemHelper::GetSellGold(ItemGrade g)
{
    return ChartManager::GetDataInt(Chart::Chart_Grade, g, "Sell_Gold");
}

int ItemHelper::GetSellScrolls(ItemGrade g)
{
    return ChartManager::GetDataInt(Chart::Chart_Grade, g, "Sell_Scroll");
}

int ItemHelper::GetCollectionNeed(int lv)
{
    return LevelCell(lv, "Collection_Lv");
}

int ItemHelper::GetCollectionMax()
{
    return static_cast<int>(GetTables().collectionNeeds.size());
}

int ItemHelper::GetCollectionLv(int exp)
{
    const std::vector<int>& needs = GetTables().collectionNeeds;
    // Finds the first step still out of reach; a need that is met exactly counts as reached. With
    // needs of 5, 15 and 30, an exp of 15 gives level 3.
    const auto level = std::ranges::find_if(needs, [exp](int need) { return need > exp; });
    // With every need met the search ends past the list, and the minimum holds the level at the
    // top: 40 in that example stays at level 3, not 4.
    return std::min(static_cast<int>(level - needs.begin()) + 1, GetCollectionMax());
}

std::pair<StatType, float> ItemHelper::GetMainOption(ItemType t, ItemGrade g, int lv)
{
    const Data& item = GetData(t);
    // The level chart has a column for each stat, named by the stat's number, so an item's main
    // option chooses the column.
    const std::string column = Format("Stat_{0}", static_cast<int>(item.MainOption));
    return {item.MainOption, ChartManager::GetDataFloat(Chart::Chart_Lv, lv, column) * GradeGrowth(item, g)};
}

float ItemHelper::GetMainWeaponAtk(ItemType t, ItemGrade g, int lv, int awakening)
{
    const Data& item = GetData(t);
    const float levelGrowth = 1 + static_cast<float>(lv - 1) * 0.1f;
    // A tenth of the base is added for each level above the first: attack 100 at level 6 with a
    // grade growth of 1.2 is 1.5 * 120 = 180. Regrouping the float products could tip a value that
    // lies close to a half.
    const float atk = levelGrowth * (GradeGrowth(item, g) * static_cast<float>(item.Atk));
    // Rounded before awakening, so the multiplier works on the whole number and the result may
    // have a fraction again.
    return std::nearbyint(atk) * (IsAwakenable(t, g) ? WeaponAwakeningRule::Multiplier(awakening) : 1);
}

int ItemHelper::GetEffectAwakening(ItemType t, ItemGrade g, int level)
{
    // Saved levels are forced into the range of the rule; an item that cannot be awakened has
    // level 0.
    return IsAwakenable(t, g) ? std::clamp(level, 0, WeaponAwakeningRule::MaxLevel) : 0;
}

float ItemHelper::GetWeaponEffectValue(ItemType t, int index, int awakening)
{
    // Any index outside 0 to 2 reads the fourth value, so the array is never left.
    const float value = GetData(t).Value[index >= 0 && index < 3 ? index : 3];
    // Passes -1 where sub options pass their stat type, which keeps the weapon's own effect apart
    // from them.
    return WeaponAwakeningEffectRule::GetValue(static_cast<int>(t), -1, index, value, awakening);
}

std::vector<Stat> ItemHelper::GetSubOptions(ItemType t, int awakening)
{
    const ChartRow& row = ChartManager::GetChart(Chart::Chart_Item).Row(static_cast<int>(t));
    std::vector<Stat> stats;
    for (const char* column : {"Stat_1", "Stat_2", "Stat_3", "Stat_4"}) {
        // A chart may have fewer of these columns, and the first missing one ends the search; a
        // cell without a stat is only skipped, so later ones still count.
        if (!row.HasKey(column))
            break;
        StatText stat = StatHelper::GetStat(row.Text(column));
        if (stat.statType == StatType::None)
            continue;
        // Each value is adjusted by its own place, since a stat can hold several. This must be
        // done before the values are moved into the result.
        for (size_t i = 0; i < stat.values.size(); ++i)
            stat.values[i] = WeaponAwakeningEffectRule::GetValue(static_cast<int>(t), static_cast<int>(stat.statType),
                                                                 static_cast<int>(i), stat.values[i], awakening);
        stats.emplace_back(stat.statType, Stat::STAT_GLOBAL, std::move(stat.values), std::move(stat.etc));
    }
    return stats;
}

std::vector<Stat> ItemHelper::GetSubOptions(const ItemData::Item& item)
{
    // Goes through GetEffectAwakening, so the raw level in the save never reaches the effect
    // rules.
    return GetSubOptions(item.t, GetEffectAwakening(item.t, item.g, item.awakening));
}

std::vector<const ItemData::Item*> ItemHelper::GetEquippedItems(const UserEquipped& equipped)
{
    // Pointers into the saved list, in its order and not by slot; they hold only until that list
    // changes.
    std::vector<const ItemData::Item*> items;
    for (const ItemData::Item& item : ItemData::info().l_items2)
        if (equipped.IsItemEquipped(item.id))
            items.push_back(&item);
    return items;
}

std::vector<std::array<const ItemData::Item*, 3>> ItemHelper::GetMixAbleList(std::span<const ItemData::Item> items,
                                                                             ItemGrade grade,
                                                                             std::span<const int64_t> lockedIds,
                                                                             const UserEquipped& equipped)
{
    std::vector<std::vector<const ItemData::Item*>> groups; // by type, in order of first appearance
    for (const ItemData::Item& item : items) {
        const bool isShown = GetItemSort(item.t) != ItemSort::None; // else its type has been withdrawn
        // Being worn in any preset protects an item from mixing, not just in the one in use.
        if (item.g != grade || !isShown || Contains(lockedIds, item.id) || equipped.IsItemEquippedAnyPreset(item.id))
            continue;
        // A new group gets its first item at once, so front() never meets an empty one.
        auto* group = FindIf(groups, [&item](const auto& g) { return g.front()->t == item.t; });
        (group ? *group : groups.emplace_back()).push_back(&item);
    }
    std::vector<std::array<const ItemData::Item*, 3>> triples;
    // Seven items of a type make two triples and leave one over. Adding to i, not subtracting from
    // the size, avoids an unsigned wrap for groups of one or two.
    for (const auto& group : groups)
        for (size_t i = 0; i + 3 <= group.size(); i += 3)
            triples.push_back({group[i], group[i + 1], group[i + 2]});
    return triples;
}

std::vector<ItemData::Item> ItemHelper::PickRandItem(int count, ItemSort sort)
{
    // Pointers save copying every owned item; only the picked ones are copied into the result.
    std::vector<const ItemData::Item*> owned;
    for (const ItemData::Item& item : ItemData::info().l_items2)
        if (GetItemSort(item.t) == sort)
            owned.push_back(&item);
    std::vector<ItemData::Item> picked;
    for (const int index : MainUiHelper::PickRand(static_cast<int>(owned.size()), count))
        picked.push_back(*owned[index]);

    const std::array<ItemType, 4> fillers =
        sort == ItemSort::MainWeapon ? std::array{ItemType::Axe, ItemType::Wand, ItemType::Bow, ItemType::Hammer}
                                     : std::array{ItemType::Sub_Basic, ItemType{208}, ItemType{202}, ItemType{209}};
    // Fillers are Normal items of types not yet picked. There are only four, so the result can be
    // shorter than asked.
    for (const ItemType filler : fillers)
        if (static_cast<int>(picked.size()) < count && !FindEntry(picked, filler, &ItemData::Item::t))
            picked.push_back({0, filler, ItemGrade::Normal, 1, 0, {}});
    return picked;
}

std::vector<ItemType> ItemHelper::GetAllItems(const std::function<bool(ItemType)>& condition)
{
    std::vector<ItemType> types;
    for (const Data& item : GetTables().items)
        if (item.Available && (!condition || condition(item.type)))
            types.push_back(item.type);
    return types;
}

std::vector<ItemType> ItemHelper::GetAllItems(ItemAcquisition acq)
{
    return GetAllItems([acq](ItemType t) {
        const auto& from = GetItemAcquisitions(t);
        // All works both ways: asked for, it matches every available item, and on an item it
        // matches every source.
        return acq == ItemAcquisition::All || Contains(from, acq) || Contains(from, ItemAcquisition::All);
    });
}

std::vector<ItemType> ItemHelper::GetCandidates(ItemAcquisition acq, ItemGrade grade)
{
    std::vector<ItemType> types = GetAllItems(acq);
    // A type stays if its lowest grade is not above the wanted one, so it can exist at that grade.
    std::erase_if(types, [grade](ItemType t) { return GetMinimumItemGrade(t) > grade; });
    return types;
}

ItemType ItemHelper::GetRandItemType(ItemAcquisition acq, ItemGrade grade, bool rand)
{
    std::vector<ItemType> types = GetCandidates(acq, grade);
    if (rand)
        std::erase_if(types, [](ItemType t) { return !GetData(t).Box_Rand; });
    // None tells that nothing fits, and callers must be ready for it.
    return types.empty() ? ItemType::None : PickOne(types);
}

std::vector<float> ItemHelper::GetItemGradeWeights(int mapID, int level)
{
    const MapHelper::Data& map = MapHelper::GetData(mapID);
    // Such maps have the same weights at every level, so `level` is not used for them.
    if (!map.mode().areGradesOfLevel)
        return map.ItemGradePers;
    // Level 0 reads row 1.
    const ChartRow& row = ChartManager::GetChart(Chart::Chart_Lv).Row(level + 1);
    std::vector<float> weights;
    // The parts of the cell are in order of grade, so the place of a weight is its grade.
    for (int grade = 0; grade < row.PartCount("ItemDropPer"); ++grade)
        weights.push_back(row.Float("ItemDropPer", grade));
    return weights;
}

// By the same grades as the draws: an item whose lowest one the maps never reach is not found there.
std::vector<ItemType> ItemHelper::GetFoundItems(ItemAcquisition acq)
{
    // With no map for the source these stay -1, and as no lowest grade is that small, no
    // candidates come of it.
    int best = -1, bestInBoxes = -1;
    for (const MapHelper::Data& map : MapHelper::GetAll()) {
        if (map.Acquisition != acq)
            continue;
        const int around = GetBestGrade(map);
        // Counts the grades by which the mode can improve its loot: a best of 4 with 1 on top lets
        // in items whose lowest grade is 5.
        best = std::max(best, around + map.mode().loot.better.grades);
        // Only maps with a Kelmir chart count for the boxes, which have a bonus of their own.
        if (map.Kelmir != Chart::None)
            bestInBoxes = std::max(bestInBoxes, around + Loot::kBoxGrades);
    }
    std::vector<ItemType> items = GetCandidates(acq, static_cast<ItemGrade>(best));
    // Boxes give items of Stage_Normal whichever source was asked for; those already listed are
    // not added twice.
    for (const ItemType item : GetCandidates(ItemAcquisition::Stage_Normal, static_cast<ItemGrade>(bestInBoxes)))
        if (!Contains(items, item))
            items.push_back(item);
    return items;
}

ItemGrade ItemHelper::GetRandItemGrade(int mapID, int level)
{
    // The pick returns a place among the weights, which is the grade itself.
    return static_cast<ItemGrade>(MainUiHelper::Pick_Among_Possibility(GetItemGradeWeights(mapID, level)));
}

int ItemHelper::GetRandExtraAbilityStatType()
{
    const ChartTable& table = ChartManager::GetChart(Chart::Chart_ItemExtraAbility);
    std::vector<float> weights;
    for (const ChartRow& row : table)
        weights.push_back(row.Float("Per"));
    // The weights follow the order of the rows, so the picked place finds its row; the result is
    // that row's id, not the place.
    return table.Rows().at(MainUiHelper::Pick_Among_Possibility(weights)).id;
}

ItemGrade ItemHelper::GetItemBoxGrade()
{
    return PickByWeight(ItemBoxGradePer);
}
