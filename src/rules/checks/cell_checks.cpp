// The columns of every table and the form of their cells.
#include "engine/assets/asset_root.h"
#include "engine/lists.h"
#include "engine/text/strings.h"
#include "rules/checks/data_report.h"
#include "rules/shop/reward.h"
#include "rules/stats/stat_helper.h"
#include "rules/text/lan.h"
#include "rules/units/unit_types.h"

#include <algorithm>
#include <set>
#include <span>

namespace {

// The form picks the branch in CheckPart. A new one needs a branch there, an entry in PartsOf if
// its cells are lists, and a case in IsReadable if the code can fail to read it, since the default
// there accepts any text.
enum class Form
{
    Whole,     // a whole number or nothing
    Number,    // a decimal number or nothing
    Numbers,   // such numbers joined by '/'
    Free,      // any text
    Text,      // key of a text with at most so many placeholders
    Texts,     // such keys joined by '/'
    StatType,  // number of a stat, 0 for none
    StatTypes, // such numbers joined by '/'
    Stat,      // type|value/value…
    Reward,    // type/count/id…
    Id,        // a row of the table, 0 for none
    Ids,       // such rows joined by '/'
    Table,     // name of a shipped table
    // A name from the listData of settings/SoundData.json.
    Sound,
    // A name that ArtLookup knows; a missing one goes to the report for art, as with Sprite.
    Template,
    Sprite, // of the atlas
};

// Names: "Value_1-3" stands for Value_1, Value_2 and Value_3; "Reward_*" for Reward_1 and all that follow it; "!" after
// a name asks for a filled cell.
struct Columns
{
    Form form;
    // Separated by single spaces. A column may stand under two forms and must then satisfy both.
    std::string_view names;
    // One int serves all three meanings: In packs a Chart or an AtlasType into it, and CheckPart
    // casts it back by the form.
    int detail = 0; // placeholders, table or atlas, as the form says
};

// Tells a name that the list lacks from a listed one whose table is absent.
constexpr const char* kNotListed = " (it is not listed in src/rules/charts/chart.h)";

// The span only refers to its array, so the column lists have to be constants that live as long as
// the program.
struct TableForm
{
    Chart chart;
    std::span<const Columns> columns;
};

constexpr int In(Chart chart)
{
    return static_cast<int>(chart);
}
constexpr int In(AtlasType atlas)
{
    return static_cast<int>(atlas);
}

// A column that no entry names goes unchecked. The id isn't listed because CheckLines tests it.
// Union_V0 to Union_V3 are spelled out, since a range counts from 1 behind the last '_':
// "Union_V0-3" would ask for Union_1, Union_2 and Union_3.
constexpr Columns kUnit[] = {
    {Form::Whole, "Sort! Available! First InGrade! Normal DistType! ShieldType Tmp_3 UnitCount ExtraLife"},
    {Form::Whole, "IsBoss MonProjectTileCnt SummonRand"},
    {Form::Number, "Atk! Hp! AttackSpeed! Cri! Range! MoveSpeed! ReviveTime Value_1-7 Union_V0 Union_V1 Union_V2"},
    {Form::Number, "Union_V3 Union_V0_2 Union_V1_2 Union_V2_2 Union_V3_2 Union_SSBonus_Value"},
    {Form::StatType, "Union_StatType Union_SSBonus_StatType"},
    {Form::Stat, "ExtraAbility_1-4"},
    {Form::Id, "Merge Merge_1-4", In(Chart::Chart_Unit)},
    {Form::Sound, "Sound_Put Sound_Attack Sound_Etc_1-3"},
    {Form::Template, "MonProjectTile Resource!"},
    {Form::Sprite, "Reward", In(AtlasType::Reward)},
    {Form::Sprite, "LobbyImage", In(AtlasType::Hero)},
    {Form::Sprite, "BuffImage", In(AtlasType::InGameUI)},
    {Form::Free, "Image"}, // its atlas goes by the sort
    {Form::Text, "Name! SimpleEx"},
    {Form::Text, "Explain", 7},
};
constexpr Columns kSynergy[] = {
    {Form::Whole, "Available! Count_1! Count_2! Global"},
    {Form::Ids, "Unit_ID!", In(Chart::Chart_Unit)},
    {Form::Stat, "Stat_1! Stat_2"},
    {Form::Number, "Value_1-4"},
    {Form::Text, "Name!"},
    {Form::Text, "Explain!", 4},
    {Form::Sprite, "Image!", In(AtlasType::InGameUI)},
};
constexpr Columns kBuff[] = {
    {Form::Number, "Per! Normal_1-3"},
    {Form::Whole, "Unit! Count! Etc Etc2 WaveBuff UpdateStat NeedCondition"},
    {Form::StatType, "StatType"},
    {Form::Text, "Explain!", 3},
    {Form::Sprite, "Resource", In(AtlasType::InGameUI)},
};
constexpr Columns kItem[] = {
    {Form::Whole, "Sort! Grade! Available! Box_Rand! Atk! Hp! Life GradePer!"},
    {Form::Free, "Acquisition!"},
    {Form::Number, "AttackSpeed Range Value_1-4"},
    {Form::StatType, "MainOption"},
    {Form::Stat, "Stat_*"},
    {Form::Template, "Prefab Ef"},
    {Form::Sound, "Sound"},
    {Form::Text, "Name!"},
    {Form::Text, "Explain", 4},
    {Form::Sprite, "Resource!", In(AtlasType::OutGameUI)},
};
constexpr Columns kGrade[] = {{Form::Whole, "MaxLv! Collection! Sell_Gold! Sell_Scroll! Sell_Kelmir"}};
constexpr Columns kItemExtraAbility[] = {
    {Form::Number, "Per!"}, {Form::StatType, "StatType!"}, {Form::Numbers, "Value_1-8!"}, {Form::Whole, "Etc"}};
// Prefab stands under two forms: each cell has to name a template and also a sprite of the
// OutGameUI atlas.
constexpr Columns kSkin[] = {
    {Form::Id, "HeroID!", In(Chart::Chart_Unit)},
    {Form::Whole, "Type!"},
    {Form::Template, "Prefab!"},
    {Form::Sprite, "Prefab!", In(AtlasType::OutGameUI)},
    {Form::Sprite, "Image!", In(AtlasType::Hero)},
    {Form::Stat, "Stat_Equip_1! Stat_Equip_2! Stat_Possess_1!"},
    {Form::Free, "Etc"},
};
// Parser and Kelmir have to name listed tables that exist. The contents of those tables are tested
// separately, with the forms that FormsOf picks.
constexpr Columns kMapManager[] = {
    {Form::Whole, "Type! Stage! BossTimer StartBuff Concept UnitMax! ItemAcquisition! Ticket NotOpen Day Rank"},
    {Form::Number, "HP! ATK! BossHp! BossAtk! Etc PortionDrop Gold! AccountExp!"},
    {Form::Id, "A! B! C! D! E! F! MidBoss! Boss!", In(Chart::Chart_Unit)},
    {Form::Numbers, "ItemGrade! Sotang"},
    {Form::Text, "Name!"},
    {Form::Template, "Prefab"},
    {Form::Table, "Parser Kelmir"},
    {Form::Free, "MapData"},
    {Form::Sound, "BGM!"},
    {Form::Reward, "Reward_*"},
};
// For tables outside kTables that have a column "Wave". Mon_* and Count_* take any text, but at
// least Mon_1 and Count_1 must exist.
constexpr Columns kWaves[] = {{Form::Whole, "Wave! Kind! Time! Duration!"},
                              {Form::Number, "MoveSpeed! Hp_* Atk_*"},
                              {Form::Free, "Mon_* Count_*"}};
// For the tables outside kTables that have no column "Wave".
constexpr Columns kRooms[] = {{Form::Free, "Type!"}, {Form::Whole, "X! Y! Left! Up! Right! Down!"}};
constexpr Columns kKelmir[] = {
    {Form::Whole, "Sort! IsAvailable! MinimumGrade! KelmirAcquisition! IsNotDuplicate"},
    {Form::StatType, "SubStat!"},
    {Form::Free, "Value_1-4!"},
    {Form::StatTypes, "MainStat! ExtraAbility!"},
    {Form::Text, "Name!"},
    {Form::Sprite, "Icon!", In(AtlasType::Reward)},
    {Form::Sprite, "Image", In(AtlasType::Kelmir)},
    {Form::Template, "Prefab"},
};
constexpr Columns kShop[] = {
    {Form::Text, "Name!", 2},
    {Form::Text, "Explain", 2},
    {Form::Numbers, "Price!"},
    {Form::Id, "PriceType!", In(Chart::Chart_Reward)},
    {Form::Whole, "Pack_Type! Pack_Limit Limit_Lv Etc Etc2 Etc3 TimerType AD InAppType Date"},
    {Form::Template, "Prefab"},
    {Form::Sprite, "Edge", In(AtlasType::OutGameUI)},
    {Form::Free, "pID"},
    {Form::Number, "Pack_Value USD"},
    {Form::Reward, "Reward_*"},
};
constexpr Columns kBoxPer[] = {{Form::Whole, "MaxLv!"}, {Form::Numbers, "Exp!"}, {Form::Free, "Lv_*"}};
constexpr Columns kReward[] = {
    {Form::Text, "Name!", 1},
    {Form::Text, "Tag"},
    {Form::Text, "Explain", 5},
    {Form::Texts, "Get"},
    {Form::Sprite, "Resource", In(AtlasType::Reward)},
};
constexpr Columns kDailyShop[] = {
    {Form::Id, "Reward! CostType!", In(Chart::Chart_Reward)},
    {Form::Whole, "RewardID Grade Price! Limit!"},
    {Form::Numbers, "Reward_value!"},
    {Form::Number, "Per!"},
};
constexpr Columns kQuest[] = {{Form::Whole, "Kind! Mission! Value_1! Max Score Move_Page! Move_Sort Etc MaxLv"},
                              {Form::Reward, "Reward_*"}};
constexpr Columns kPass[] = {{Form::Whole, "Type! PassLv! Score! Max!"}, {Form::Reward, "Reward BP_Reward DP_Reward"}};
constexpr Columns kContentsReward[] = {{Form::Whole, "Etc1 Min Max"}, {Form::Reward, "Reward_*"}};
constexpr Columns kBingo[] = {{Form::Whole, "Sort! Max! Price"}, {Form::Reward, "Reward!"}};
constexpr Columns kBoard[] = {{Form::Whole, "Etc!"}, {Form::Reward, "Reward!"}};
// Next and Jump point back into the same table. Next must be filled, so a cell without a successor
// holds 0, which passes as none.
constexpr Columns kBoardCell[] = {
    {Form::Whole, "Type! Dir!"}, {Form::Id, "Next! Jump", In(Chart::Chart_BoardCell)}, {Form::Reward, "Reward"}};
constexpr Columns kWeeklyRank[] = {{Form::Whole, "Year! Month! Week!"},
                                   {Form::Id, "TargetCurrency!", In(Chart::Chart_Reward)}};
constexpr Columns kWeeklyRankShop[] = {{Form::Whole, "Price! Max!"}, {Form::Reward, "Reward!"}};
constexpr Columns kGuildStatue[] = {
    {Form::Whole, "Type! Grade!"},
    {Form::Number, "Added"},
    {Form::Stat, "Stat"},
    {Form::Text, "Name!"},
    {Form::Sprite, "Resource!", In(AtlasType::Guild)},
};
constexpr Columns kGuildShop[] = {
    {Form::Number, "Per!"},           {Form::Id, "Reward! CostType!", In(Chart::Chart_Reward)},
    {Form::Numbers, "Reward_value!"}, {Form::Free, "RewardID"}, // no number: drawn
    {Form::Whole, "Grade Price!"},
};
// Unit_Piece_0 stands by itself because a range starts at 1.
constexpr Columns kLv[] = {
    {Form::Whole, "InGame_Exp Unit_Piece_0 Unit_Piece_1-4 Hero_Piece Mana ItemScroll ItemGold ItemGold_Rollback"},
    {Form::Whole, "Collection_Lv Ability_Gold Creature_Gold Kelmir_Gold Pipe_Gold Guild_Exp"},
    {Form::Number, "OutGame_Exp!"},
    {Form::Numbers, "ItemDropPer"},
};
constexpr Columns kRank[] = {{Form::Free, "Tier_1-8"}};
constexpr Columns kAbilityPage[] = {
    {Form::StatType, "StatType!"},
    {Form::Number, "Value!"},
    {Form::Whole, "Etc Min! Max!"},
    {Form::Sprite, "Image!", In(AtlasType::InGameUI)},
};

// An empty list still has the table's presence, header and ids tested, but no cell.
// Chart_AbilityID and Chart_AbilityLevel are missing here because they are sheets without a
// header; CheckFiles compares them.
const TableForm kTables[] = {
    {Chart::Chart_Unit, kUnit},
    {Chart::Chart_Synergy, kSynergy},
    {Chart::Chart_Buff, kBuff},
    {Chart::Chart_ClientData, {}},
    {Chart::Chart_Lv, kLv},
    {Chart::Chart_Item, kItem},
    {Chart::Chart_Grade, kGrade},
    {Chart::Chart_BoxPer, kBoxPer},
    {Chart::Chart_Shop, kShop},
    {Chart::Chart_Reward, kReward},
    {Chart::Chart_Quest, kQuest},
    {Chart::Chart_DailyShop, kDailyShop},
    {Chart::Chart_ContentsReward, kContentsReward},
    {Chart::Chart_Pass, kPass},
    {Chart::Chart_ItemExtraAbility, kItemExtraAbility},
    {Chart::Chart_Stat, {}},
    {Chart::Chart_Skin, kSkin},
    {Chart::Chart_Rank, kRank},
    {Chart::Chart_Kelmir, kKelmir},
    {Chart::Chart_MapManager, kMapManager},
    {Chart::Chart_Bingo, kBingo},
    {Chart::Chart_Board, kBoard},
    {Chart::Chart_BoardCell, kBoardCell},
    {Chart::Chart_AbilityPage, kAbilityPage},
    {Chart::Chart_AbilityType, {}},
    {Chart::Chart_Relics, {}},
    {Chart::Chart_Rune, {}},
    {Chart::Chart_GuildShop, kGuildShop},
    {Chart::Chart_GuildStatue, kGuildStatue},
    {Chart::Chart_WeeklyRank, kWeeklyRank},
    {Chart::Chart_WeeklyRankShop, kWeeklyRankShop},
};

// Numbers that some rewards carry instead of a row.
constexpr struct
{
    // Both ends belong to the range, which follows the order of RewardType: a type inserted
    // between them falls under the same limits.
    RewardType first, last;
    // Limits for the reward's id, both allowed: a RandItem may carry 0 to 8, an ItemScroll 1 to 6.
    int from, to;
} kRewardNumbers[] = {
    {RewardType::RandItem, RewardType::RandItem, 0, 8},
    {RewardType::SelectItem, RewardType::SelectItemAll, 0, 8},
    {RewardType::RandHero, RewardType::RandHero, 0, 2},
    {RewardType::SelectHero, RewardType::SelectHero, 0, 2},
    {RewardType::RandUnit, RewardType::RandUnit, 0, 4},
    {RewardType::SelectUnit, RewardType::SelectUnit, 0, 4},
    {RewardType::ItemScroll, RewardType::ItemScroll, 1, 6},
    {RewardType::ItemBox_Part, RewardType::ItemBox_Part, 1, 6},
    {RewardType::RandKelmir, RewardType::RandKelmirCreaturePipe, 0, 4},
    {RewardType::SelectKelmir, RewardType::SelectKelmirAll, 0, 4},
};

// Rewards whose id must be a row of the given table. Types in neither this list nor the one above
// have only their type tested.
constexpr struct
{
    RewardType type;
    Chart chart;
    // Null where the table sets no lower limit for the reward's grade.
    const char* lowestGrade; // its column
} kRewardRows[] = {
    {RewardType::Item, Chart::Chart_Item, "Grade"},
    {RewardType::Unit, Chart::Chart_Unit, nullptr},
    {RewardType::Hero, Chart::Chart_Unit, nullptr},
    {RewardType::Skin, Chart::Chart_Skin, nullptr},
    {RewardType::Kelmir, Chart::Chart_Kelmir, "MinimumGrade"},
    {RewardType::GuildCollection, Chart::Chart_GuildStatue, nullptr},
    {RewardType::InApp, Chart::Chart_Shop, nullptr},
};

// The whole cell, or each entry of a list.
std::vector<std::string_view> PartsOf(Form form, std::string_view text)
{
    // Stat and Reward are left out although their cells contain '/': there it separates the fields
    // of one entry, which their own parsers need whole. "3/5" as Numbers gives "3" and "5", as a
    // Reward it stays "3/5".
    constexpr Form kLists[] = {Form::Numbers, Form::Texts, Form::StatTypes, Form::Ids};
    return Contains(kLists, form) ? Split(text, '/') : std::vector{text};
}

// The reader is more lenient: it would take an exponent for extra numbers.
std::optional<StatText> ReadStat(std::string_view text)
{
    // "1|5/2.5" goes on to the parser; "5" and "1|2|3" are refused here for their number of '|'.
    if (std::ranges::count(text, '|') != 1 || text.find_first_not_of("0123456789.-/|e") != std::string_view::npos)
        return std::nullopt;
    try {
        // The parser reports a bad text by throwing; as an empty result, CheckStat can report it
        // and IsReadable can return false.
        return StatHelper::GetStat(text);
    } catch (const std::invalid_argument&) {
        return std::nullopt;
    }
}

// Tests filled cells against their form, including whether what they name exists. Faults of the
// data and missing art go to two reports, so the caller can treat them differently. Both reports
// and the lookup are held by reference and must outlive the checker.
class CellChecker
{
public:
    CellChecker(DataReport& cells, DataReport& artReport, const ArtLookup& artLookup)
        : report(cells), missingArt(artReport), art(artLookup)
    {
        // Read once here, as sound cells in many rows are compared with it.
        const JsonValue data = report.ReadJson("settings/SoundData.json");
        for (const JsonValue& sound : data["listData"].List())
            sounds.insert(sound["name"].ToText());
    }

    // Meant for filled cells: the callers test HasValue first and decide themselves whether an
    // empty one is a fault.
    void Check(const ChartRow& row, std::string_view column, const Columns& columns)
    {
        for (const std::string_view part : PartsOf(columns.form, row.Text(column)))
            CheckPart(row, column, columns, part);
    }

    void CheckSprite(const ChartRow& row, std::string_view column, AtlasType atlas)
    {
        const SpriteName sprite{atlas, std::string(row.Text(column))};
        // Without a lookup function the test passes, so the checks also run where no art can be
        // asked for.
        missingArt.Expect(!art.hasSprite || art.hasSprite(sprite), row, column, "no sprite \"{}\" in atlas {}",
                          sprite.name, static_cast<int>(atlas));
    }

private:
    void CheckPart(const ChartRow& row, std::string_view column, const Columns& columns, std::string_view text)
    {
        switch (columns.form) {
        case Form::Whole:
            report.Expect(ParseInt(text).has_value(), row, column, "\"{}\" is not a whole number", text);
            break;
        case Form::Number:
        case Form::Numbers:
            report.Expect(ParseFloat(text).has_value(), row, column, "\"{}\" is not a number", text);
            break;
        case Form::Free:
            break;
        case Form::Text:
        case Form::Texts:
            report.CheckText(row, column, text, static_cast<size_t>(columns.detail));
            break;
        case Form::StatType:
        case Form::StatTypes: {
            // Type 7 is looked up as the text Stat_Explain_0007, and 0 passes as none. A text that
            // is no number becomes -1 and asks for Stat_Explain_-001.
            const int type = ParseInt(text).value_or(-1);
            report.Expect(type == 0 || Lan::Has(fmt::format("Stat_Explain_{:04}", type)), row, column, "no stat \"{}\"",
                          text);
            break;
        }
        case Form::Stat:
            CheckStat(row, column, text);
            break;
        case Form::Reward:
            CheckReward(row, column, text);
            break;
        case Form::Id:
        case Form::Ids:
            // Only the exact text "0" means none. A text that is no number is looked up as row -1
            // and reported in that form.
            if (text != "0")
                ExpectRow(row, column, static_cast<Chart>(columns.detail), ParseInt(text).value_or(-1));
            break;
        case Form::Table: {
            const auto chart = FindChart(text);
            // `chart` is tested first, as an unlisted name gives no value to pass on.
            report.Expect(chart && HasChart(*chart), row, column, "no table \"{}\"{}", text, chart ? "" : kNotListed);
            break;
        }
        case Form::Sound:
            report.Expect(sounds.contains(text), row, column, "no sound \"{}\"", text);
            break;
        case Form::Template:
            missingArt.Expect(!art.hasTemplate || art.hasTemplate(text), row, column, "no template \"{}\"", text);
            break;
        case Form::Sprite:
            CheckSprite(row, column, static_cast<AtlasType>(columns.detail));
            break;
        }
    }

    void ExpectRow(const ChartRow& row, std::string_view column, Chart chart, int id)
    {
        // Asks ChartManager, so the row is sought in the table that counts at this moment,
        // redirected or published ones included.
        report.Expect(ChartManager::IsIDExist(chart, id), row, column, "no row {} in {}", id, ChartName(chart));
    }

    void CheckStat(const ChartRow& row, std::string_view column, std::string_view text)
    {
        // Only a text that parses has a type and counts to compare; any other gets one message
        // about its form.
        if (const std::optional<StatText> stat = ReadStat(text))
            report.CheckStat(row, column, stat->statType, stat->values.size(), stat->etc.size());
        else
            report.Add(row, column, fmt::format("\"{}\" is not type|value/value…", text));
    }

    void CheckReward(const ChartRow& row, std::string_view column, std::string_view text)
    {
        Reward reward;
        try {
            reward = Reward::GetReward(text);
        } catch (const std::invalid_argument& error) {
            // Nothing below makes sense without a parsed reward, so a bad text gives just this one
            // message.
            return report.Add(row, column, error.what());
        }
        // The number of a reward's type is at the same time its row in Chart_Reward.
        ExpectRow(row, column, Chart::Chart_Reward, static_cast<int>(reward.t));
        for (const auto& [first, last, from, to] : kRewardNumbers)
            if (reward.t >= first && reward.t <= last)
                report.Expect(reward.id >= from && reward.id <= to, row, column, "\"{}\" needs a number from {} to {}",
                              text, from, to);
        for (const auto& [type, chart, lowestGrade] : kRewardRows) {
            if (reward.t != type)
                continue;
            ExpectRow(row, column, chart, reward.id);
            // A missing row was reported just above, and GetDataInt would throw for it. The
            // reward's `e` is compared as its grade, and one equal to the lowest passes.
            if (lowestGrade && ChartManager::IsIDExist(chart, reward.id))
                report.Expect(reward.e >= ChartManager::GetDataInt(chart, reward.id, lowestGrade), row, column,
                              "\"{}\" is below the lowest grade", text);
        }
    }

    DataReport& report;
    DataReport& missingArt;
    const ArtLookup& art;
    // std::less<> lets a string_view be looked up without building a string.
    std::set<std::string, std::less<>> sounds;
};

// Calls `use` with each column that the pattern stands for; false when the table lacks one.
template <class F>
bool ForEachColumn(const ChartTable& table, std::string_view pattern, F use)
{
    // For "Value_1-3" this is the place of the '3' with a '-' before it. The upper end is thus a
    // single digit, at most 9. The test for less than 2 keeps one-letter names such as "A" from
    // reading before the start. The pattern must not be empty.
    const auto digit = pattern.size() - 1;
    const bool all = pattern.back() == '*';
    // For a plain name the comma operator calls `use` and then yields true; a missing column skips
    // the call.
    if (!all && (digit < 2 || pattern[digit - 1] != '-'))
        return table.Columns().Find(pattern) >= 0 && (use(std::string(pattern)), true);
    // Everything up to the last '_': "Value_1-3" gives "Value_" and "Reward_*" gives "Reward_".
    const std::string prefix(pattern.substr(0, pattern.rfind('_') + 1));
    for (int n = 1; all || n <= pattern[digit] - '0'; ++n) {
        const std::string column = prefix + std::to_string(n);
        // A range needs each of its columns. A '*' needs the first and ends at the first gap: with
        // Reward_1, Reward_2 and Reward_4 it visits two. Columns before a missing one have already
        // been passed to `use`.
        if (table.Columns().Find(column) < 0)
            return all && n > 1;
        use(column);
    }
    return true;
}

// Lines that the reader would skip, cut off or fail at later.
void CheckLines(DataReport& report, const ChartTable& table)
{
    const auto& names = table.Columns().Names();
    const std::string file = ChartFile(table.Columns().Table());
    // Quotes and spaces would become part of the name, as headers aren't cleaned like cells. 0xEF
    // is the first byte of the UTF-8 byte order mark, which would stick to the first name.
    for (const std::string& name : names)
        report.Expect(!name.empty() && name.find_first_of("\" \xEF") == std::string::npos, file,
                      "bad column name \"{}\"", name);
    report.Expect(table.Columns().UniqueCount() == names.size(), file, "a column stands twice");

    // Goes back to the file because the table no longer shows the lines that the reader dropped.
    const std::string text = ReadAsset(file);
    const auto lines = CSVReader::SplitLines(text);
    std::set<int> ids;
    for (size_t i = 1; i < lines.size(); ++i) {
        const auto fields = CSVReader::SplitFields(lines[i]);
        const int line = static_cast<int>(i) + 1;
        if (fields[0].empty()) {
            // An empty last line just means that the file ends with a line feed. Anywhere else the
            // reader stops here and loses the rows below.
            if (i + 1 < lines.size())
                report.problems.push_back({file, line, "an empty line or id ends the table"});
            return;
        }
        // Stricter than the reader, which takes a line with too few cells and leaves the last
        // columns absent.
        if (fields.size() != names.size())
            report.problems.push_back(
                {file, line, fmt::format("{} cells for {} columns", fields.size(), names.size())});
        const auto id = ParseInt(fields[0]);
        if (!id || !ids.insert(*id).second)
            report.problems.push_back({file, line, fmt::format("the id \"{}\" is bad or repeated", fields[0])});
    }
}

void CheckTable(DataReport& report, CellChecker& cells, Chart chart, std::span<const Columns> forms)
{
    // Has to come before GetChart, which would throw for a missing table.
    if (!HasChart(chart)) {
        report.problems.push_back({ChartFile(ChartName(chart)), 0, "the table is missing"});
        return;
    }
    const ChartTable& table = ChartManager::GetChart(chart);
    // The report is shared by all tables, so only growth since here tells that this one has bad
    // lines. Its cells are then left alone, as they may be shifted against the header and each
    // would raise a false message.
    const size_t before = report.problems.size();
    CheckLines(report, table);
    if (report.problems.size() > before)
        return;
    for (const Columns& columns : forms)
        for (std::string_view name : Split(columns.names, ' ')) {
            // The mark has to go before ForEachColumn sees the name, because that judges a pattern
            // by its last character.
            const bool needed = name.ends_with('!');
            name.remove_suffix(needed);
            const bool found = ForEachColumn(table, name, [&](const std::string& column) {
                // HasValue throws for a cell that is absent, not just empty. CheckLines found as
                // many cells as columns in every line, so rows from that file have them all.
                for (const ChartRow& row : table)
                    if (row.HasValue(column))
                        cells.Check(row, column, columns);
                    else if (needed)
                        report.Add(row, column, "the cell is empty");
            });
            // Applies without '!' too: the mark asks for filled cells, while the column itself
            // must exist in any case.
            report.Expect(found, ChartFile(ChartName(chart)), "no column {}", name);
        }
}

// Of a wave or room table, which maps choose.
std::span<const Columns> FormsOf(const ChartTable& table)
{
    // Known tables come first, so the column "Wave" decides only for the others.
    if (const TableForm* known = FindEntry(kTables, FindChart(table.Columns().Table()), &TableForm::chart))
        return known->columns;
    const bool waves = table.Columns().Find("Wave") >= 0;
    return waves ? std::span<const Columns>(kWaves) : kRooms;
}

// Whether the code takes the cell, whatever it names.
bool IsReadable(Form form, std::string_view text)
{
    // A list is readable only if each part is. Text keys, sounds, templates and sprites end in the
    // default: a wrong name there is still a text that can be read.
    return std::ranges::all_of(PartsOf(form, text), [form](std::string_view part) {
        switch (form) {
        case Form::Whole:
        case Form::StatType:
        case Form::StatTypes:
        case Form::Id:
        case Form::Ids:
            return ParseInt(part).has_value();
        case Form::Number:
        case Form::Numbers:
            return ParseFloat(part).has_value();
        case Form::Stat:
            return ReadStat(part).has_value();
        case Form::Reward:
            try {
                // Only whether it throws matters, so the reward is dropped.
                static_cast<void>(Reward::GetReward(part));
                return true;
            } catch (const std::invalid_argument&) {
                return false;
            }
        default:
            return true;
        }
    });
}

void CheckFiles(DataReport& report)
{
    // Finds files that no entry of the list would ever load, such as a misspelt name. The opposite
    // case, a listed table without a file, is left to CheckTable.
    for (const auto& entry : std::filesystem::directory_iterator(AssetRoot() / "charts"))
        report.Expect(entry.path().extension() == ".csv" && FindChart(entry.path().stem().string()),
                      "charts/" + entry.path().filename().string(), "no table has this name{}", kNotListed);
    try {
        // Compares the lengths of the rows, not their numbers: both sheets need as many rows, and
        // row n of one must be as long as row n of the other.
        report.Expect(std::ranges::equal(ChartManager::GetSheet(Chart::Chart_AbilityID),
                                         ChartManager::GetSheet(Chart::Chart_AbilityLevel), {}, &std::vector<int>::size,
                                         &std::vector<int>::size),
                      ChartFile("Chart_AbilityLevel"), "the sheet has another shape than Chart_AbilityID");
    } catch (const ChartError& error) {
        // A sheet that is missing or holds a bad field throws while it is read; it becomes one
        // entry and the other checks still run.
        report.problems.push_back({"charts", 0, error.what()});
    }
}

// A fighter's picture lies where its sort is shown.
void CheckUnitImages(CellChecker& cells)
{
    // Needs the row's Sort to choose the atlas, which a Columns entry can't express; kUnit
    // therefore lists Image as free text.
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Unit)) {
        const auto sort = static_cast<UnitSort>(row.Int("Sort"));
        if (row.HasValue("Image"))
            cells.CheckSprite(row, "Image",
                              sort == UnitSort::Hero    ? AtlasType::Hero
                              : sort == UnitSort::Token ? AtlasType::Unit
                                                        : AtlasType::OutGameUI);
    }
}

} // namespace

// Runs from files to lines to cells, each step relying on the one before. Faults are collected,
// not thrown, so one run shows as many as possible.
void CheckForms(DataReport& report, DataReport& missingArt, const ArtLookup& art)
{
    CheckFiles(report);
    CellChecker cells(report, missingArt, art);
    for (const auto& [chart, columns] : kTables)
        CheckTable(report, cells, chart, columns);
    // Names that begin with "Chart_" are passed over, as kTables covers those that have forms. An
    // absent table is no fault here, while one in kTables is.
    for (const Chart chart : AllCharts()) // the wave and room tables that maps choose
        if (chart != Chart::None && !ChartName(chart).starts_with("Chart_") && HasChart(chart))
            CheckTable(report, cells, chart, FormsOf(ChartManager::GetChart(chart)));
    // Int("Sort") throws when the column is absent, so this waits for a report without problems,
    // including those that the caller had already put there.
    if (report.problems.empty())
        CheckUnitImages(cells);
}

// Throws at the first cell that the code could not read. It tests the form alone: whether a row,
// text, sound or picture of that name exists is not asked, so a table can pass here and still have
// entries in CheckForms.
void RequireReadable(const ChartTable& table)
{
    for (const Columns& columns : FormsOf(table))
        for (std::string_view name : Split(columns.names, ' ')) {
            const bool isNeeded = name.ends_with('!');
            name.remove_suffix(isNeeded);
            // Elsewhere an empty cell counts as 0, or as no text.
            const bool mayLack = !isNeeded || (columns.form != Form::Reward && columns.form != Form::Template);
            // The result is ignored, so a table may lack a column. HasKey goes first because
            // HasValue throws for an absent cell. In Chart_Unit an empty "Resource" throws, as a
            // template that is needed, while an empty "Hp" passes.
            ForEachColumn(table, name, [&](const std::string& column) {
                for (const ChartRow& row : table)
                    if (row.HasKey(column) &&
                        !(row.HasValue(column) ? IsReadable(columns.form, row.Text(column)) : mayLack))
                        throw ChartError(table.Columns().Table(), row.id,
                                         fmt::format(", {}: \"{}\" can't be read", column, row.Text(column)));
            });
        }
}
