/*
 * Answers what the entries of a guild's collection are worth, cost and look like, straight from
 * the statue chart and two small tables of weights and pieces. Nothing is cached or changed here:
 * a call looks its row up by id, and the larger answers, such as descriptions and the sprite on
 * display, are built from the smaller ones.
 */
#include "rules/guild/guild_statue_helper.h"

#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/stats/stat_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

namespace {

constexpr float kStatueWeights[] = {68, 30, 2};
constexpr float kOtherWeights[] = {60, 30, 10};

constexpr int kNoMoreLevels = 99;
// Rows are the level to rise from, columns the grade less one: from level 3 at grade 2 it takes
// kPieces[3][1], 7 pieces.
constexpr int kPieces[GuildStatueHelper::MAX_LEVEL][3] = {
    {1, 1, 1},   {3, 2, 2},    {5, 4, 3},    {10, 7, 5},   {15, 10, 7},
    {25, 14, 9}, {35, 18, 11}, {40, 22, 14}, {45, 26, 17}, {60, 30, 20},
};

const ChartRow& Row(int parserID)
{
    return ChartManager::GetChart(Chart::Chart_GuildStatue).Row(parserID);
}

} // namespace

std::span<const float> GuildStatueHelper::GetGradeWeights(GuildCollectionSort sort)
{
    const bool other = sort == GuildCollectionSort::Profile || sort == GuildCollectionSort::Azit;
    return other ? kOtherWeights : kStatueWeights;
}

int GuildStatueHelper::GetNeedPiece(int level, int grade)
{
    // A level outside 0 to 9 asks for 99, more than any real step; a grade outside 1 to 3 counts
    // as the nearest one.
    return level < 0 || level >= MAX_LEVEL ? kNoMoreLevels : kPieces[level][std::clamp(grade, 1, 3) - 1];
}

GuildCollectionSort GuildStatueHelper::GetSortByParserID(int parserID)
{
    const int thousands = parserID / 1000;
    // 2005 / 1000 is 2 and gives Profile, 3001 gives Azit; other ids, also those of no known sort,
    // count as statues.
    return thousands == 2 || thousands == 3 ? static_cast<GuildCollectionSort>(thousands - 1)
                                            : GuildCollectionSort::Statue;
}

std::vector<int> GuildStatueHelper::GetParserIDs(GuildCollectionSort sort)
{
    std::vector<int> ids;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_GuildStatue))
        if (row.Int("Type") == static_cast<int>(sort))
            ids.push_back(row.id);
    return ids;
}

std::vector<int> GuildStatueHelper::GetParserIDs(GuildCollectionSort sort, int grade)
{
    std::vector<int> ids = GetParserIDs(sort);
    std::erase_if(ids, [grade](int id) { return GetGrade(id) != grade; });
    return ids;
}

int GuildStatueHelper::GetGrade(int parserID)
{
    return Row(parserID).Int("Grade");
}

std::pair<StatType, float> GuildStatueHelper::GetBuff(int parserID)
{
    const ChartRow* row = ChartManager::GetChart(Chart::Chart_GuildStatue).Find(parserID);
    if (!row) // a guild keeps what newer tables lack
        return {};
    const StatText stat = StatHelper::GetStat(row->Text("Stat"));
    // A stat without values still has its type, with a strength of 0.
    return {stat.statType, stat.values.empty() ? 0 : stat.values[0]};
}

float GuildStatueHelper::GetBuffValue(int parserID, int level)
{
    const auto [stat, value] = GetBuff(parserID);
    // The type is tested first, so an entry that the chart lacks never reaches the row lookup.
    // Level 1 is the bare value: 5 with 0.5 added makes 6 at level 3.
    return stat == StatType::None ? 0 : value + Row(parserID).Float("Added") * static_cast<float>(level - 1);
}

std::string GuildStatueHelper::GetName(int parserID)
{
    const std::string_view name = Row(parserID).Text("Name");
    if (name.empty())
        return "";
    return "[" + Lan::Get(Format("GuildGrade_{0}", GetGrade(parserID))) + "] " + Lan::Get(name);
}

std::string GuildStatueHelper::GetSpriteName(int parserID)
{
    return std::string(Row(parserID).Text("Resource"));
}

std::string GuildStatueHelper::GetBuffDescription(int parserID, int level)
{
    const StatType stat = GetBuff(parserID).first;
    const float value = GetBuffValue(parserID, level);
    return stat == StatType::None ? "" : StatHelper::GetStatExplain(stat, {&value, 1}, {});
}

std::string GuildStatueHelper::GetEquippedOrDefaultSpriteName(const GuildStatueData* data, GuildCollectionSort sort)
{
    const int shown = data ? data->GetEquipped(sort) : -1;
    if (shown >= 0) {
        const GuildCollectionItem* item = FindEntry(data->GetList(sort), shown, &GuildCollectionItem::t);
        // What is on display must still be owned, joined to at least level 1, known to the chart
        // and have a picture; if one of these fails, the chart's first entry is shown instead.
        if (item && item->l > 0 && ChartManager::IsIDExist(Chart::Chart_GuildStatue, shown))
            if (std::string sprite = GetSpriteName(shown); !sprite.empty())
                return sprite;
    }
    const std::vector<int> ids = GetParserIDs(sort);
    return ids.empty() ? "" : GetSpriteName(ids.front());
}
