/*
 * Checks how ChartManager and CSVReader turn text into tables, with small texts in place of the
 * shipped files. The fixture installs a text source that looks names up in `texts`; a test fills
 * in an entry and then asks for the table, which is parsed from it. Later tests put server tables
 * and A/B replacements over the parsed ones. The order matters: a text has to be in place before
 * its table is first read.
 */
#include "engine/json/json.h"
#include "rules/charts/chart_manager.h"

#include <gtest/gtest.h>

#include <map>
#include <set>

namespace {

class Charts : public testing::Test
{
protected:
    Charts()
    {
        ChartManager::Reset();
        // The lookup happens at the time of reading, so tests can add texts after this. A name
        // without a text gives nullopt, which GetChart answers with a ChartError.
        CSVReader::SetTextSource([this](std::string_view name) {
            const auto text = texts.find(std::string(name));
            return text == texts.end() ? std::nullopt : std::optional(text->second);
        });
    }
    // The source refers to `texts` and must not outlive it. The reset keeps tables made from these
    // texts out of later tests.
    ~Charts() override
    {
        CSVReader::SetTextSource(nullptr);
        ChartManager::Reset();
    }

    std::map<std::string, std::string> texts;
};

} // namespace

TEST_F(Charts, NamesAndNumbersAgree)
{
    // Numbers do not simply follow the names: Kelmir_6_1 to Kelmir_8_20 fit runs of twenty, 8042 +
    // 2 * 20 + 19 = 8101, yet Kelmir_9_5 is 8203.
    const std::pair<int, const char*> cases[] = {
        {0, "None"},          {25, "Defense_1"},    {11020, "Normal_20"},   {8101, "Kelmir_8_20"},
        {8042, "Kelmir_6_1"}, {8203, "Kelmir_9_5"}, {8122, "Kelmir_12_20"}, {8129, "Infinity_5"},
        {8520, "Tarkov_20"},  {8523, "Jelly_3"},    {8527, "Pigeon_3"},     {90013, "Chart_WeeklyRankShop"},
    };
    for (const auto& [value, name] : cases) {
        EXPECT_EQ(ChartName(static_cast<Chart>(value)), name);
        EXPECT_EQ(FindChart(name), static_cast<Chart>(value));
    }
    for (const int none : {6, 7, 90007, 8204, -1})
        EXPECT_EQ(ChartName(static_cast<Chart>(none)), "");
    // The set drops duplicates, so this counts distinct tables and has to change when one is
    // added. AllCharts is called twice and must give the same range both times.
    EXPECT_EQ(std::set(AllCharts().begin(), AllCharts().end()).size(), 238u);
}

TEST_F(Charts, ReadsCells)
{
    // Mixes \r\n, \n\r, \r and \n as line ends. The empty line ends the table, so row 10 is never
    // read.
    texts["Chart_Item"] = "Id,Name,List,Rate\r\n"
                          "7,\"a, \"b\" \\c<br>d\",10/20/30,1.5\n\r"
                          " 8 ,x\"\",,\"1,5\"\r"
                          "9,y\n"
                          "\n"
                          "10,z,1,1\n";
    const ChartTable& table = ChartManager::GetChart(Chart::Chart_Item);
    EXPECT_EQ(table.size(), 3u);
    EXPECT_EQ(table.Row(7).Text("Name"), "a, \"b\" c\nd");
    EXPECT_EQ(table.Row(8).Text("Name"), "x");
    EXPECT_EQ(ChartManager::GetDataInt(Chart::Chart_Item, 7, "List", 1), 20);
    // Without an index the cell is taken whole, and "10/20/30" is no number, hence 0.
    EXPECT_EQ(ChartManager::GetDataInt(Chart::Chart_Item, 7, "List"), 0);
    EXPECT_EQ(ChartManager::GetDataInt(Chart::Chart_Item, 8, "List", 2), 0);
    EXPECT_EQ(ChartManager::GetMaxIdx(Chart::Chart_Item, 7, "List"), 3);
    EXPECT_EQ(ChartManager::GetMaxIdx(Chart::Chart_Item, 8, "List"), 0);
    EXPECT_EQ(ChartManager::GetDataFloat(Chart::Chart_Item, 7, "Rate"), 1.5f);
    EXPECT_EQ(ChartManager::GetDataFloat(Chart::Chart_Item, 8, "Rate"), 0);
    // The header has no ParserID; the row's id answers for it.
    EXPECT_EQ(ChartManager::GetDataInt(Chart::Chart_Item, 8, "ParserID"), 8);
    EXPECT_EQ(ChartManager::GetChartMaxParserID(Chart::Chart_Item), 9);
    // Row 8 has an empty List and row 9 none at all, which leaves 7 as the highest id with a
    // value.
    EXPECT_EQ(ChartManager::GetChartMaxParserID(Chart::Chart_Item, "List"), 7);

    EXPECT_FALSE(ChartManager::IsKeyExist(Chart::Chart_Item, 9, "List")); // a short line
    EXPECT_THROW(ChartManager::GetData(Chart::Chart_Item, 9, "List"), ChartError);
    EXPECT_THROW(ChartManager::GetData(Chart::Chart_Item, 7, "List", 3), ChartError);
    EXPECT_THROW(ChartManager::GetData(Chart::Chart_Item, 10, "List"), ChartError);
    EXPECT_THROW(ChartManager::GetChart(Chart::Chart_Unit), ChartError);
}

TEST_F(Charts, BadLinesAreSkippedAlone)
{
    // Row 2 has a field too many, x is no number, the second 1 is a duplicate and "3" is a quoted
    // id. Rows 1 and 4 remain, and the first 1 wins.
    texts["Chart_Item"] = "Id,A\n1,a\n2,b,c\nx,d\n1,e\n\"3\",f\n4,g";
    const ChartTable& table = ChartManager::GetChart(Chart::Chart_Item);
    EXPECT_EQ(table.size(), 2u);
    EXPECT_EQ(table.Row(1).Text("A"), "a");
    EXPECT_EQ(table.Row(4).Text("A"), "g");

    texts["Chart_Unit"] = "Id,A,A\n1,a\n2,b,c";
    EXPECT_EQ(ChartManager::GetChartCount(Chart::Chart_Unit), 1);
}

TEST_F(Charts, ServerTablesTakeOver)
{
    texts["Chart_Item"] = "Id,A\n1,shipped\n";
    texts["Chart_Unit"] = "Id,A\n1,unit\n";
    const std::string_view shipped = ChartManager::GetData(Chart::Chart_Item, 1, "A");
    const int before = ChartManager::Revision();
    std::set<std::string> fingerprints{ChartManager::Fingerprint()};

    // Both rows have id 1, once as text and once as a number. Here the later one wins, unlike in a
    // CSV text where the first stays.
    const auto rows = Json::Parse<JsonValue>(R"([{"ParserID":"1","A":"old"},{"A":5,"ParserID":1,"B":"2/3"}])");
    // "2/3" comes last, so index 1 of B is 3 below. The shipped table and the two changed ones
    // make three fingerprints.
    for (const char* value : {"2/4", "2/3"}) {
        JsonList changed = rows->List();
        changed[1].Set("B", value);
        ChartManager::SetServerChart(ChartTable::FromJson("Chart_Item", changed));
        fingerprints.insert(ChartManager::Fingerprint());
    }
    EXPECT_EQ(fingerprints.size(), 3u);
    EXPECT_NE(ChartManager::Revision(), before);
    EXPECT_EQ(ChartManager::GetDataInt(Chart::Chart_Item, 1, "A"), 5);
    EXPECT_EQ(ChartManager::GetDataInt(Chart::Chart_Item, 1, "B", 1), 3);
    EXPECT_EQ(ChartManager::GetChartCount(Chart::Chart_Item), 1);
    EXPECT_EQ(shipped, "shipped"); // what was handed out stays
    EXPECT_THROW(ChartTable::FromJson("Chart_Item", {JsonObject{{"A", 1}}}), ChartError);

    // The replacement goes before the server table too. Chart_Skin has no text, so following the
    // second link would throw.
    ChartManager::Add_AB(Chart::Chart_Item, Chart::Chart_Unit);
    ChartManager::Add_AB(Chart::Chart_Unit, Chart::Chart_Skin); // not followed from Chart_Item
    EXPECT_EQ(ChartManager::GetData(Chart::Chart_Item, 1, "A"), "unit");
}

TEST_F(Charts, LanguageTableSkipsBadLines)
{
    // Skipped are the line without a key, the second Str_A and Str_B with its extra field. An
    // empty cell, as in Str_C, is allowed.
    texts["Chart_Language"] =
        "Key,English,Korean\nStr_A,\"one, two\",하나\n,lost,\nStr_A,again,\nStr_B,b,c,d\nStr_C,,씨\n";
    const LanguageTable table = CSVReader::ReadLanguage({"Chart_Language"});
    EXPECT_EQ(table.size(), 2u);
    EXPECT_EQ(table.at("Str_A").Text("English"), "one, two");
    EXPECT_EQ(table.at("Str_C").Text("Korean"), "씨");
}

TEST_F(Charts, SheetsAreStrict)
{
    texts["Chart_AbilityID"] = "1, 2\r\n3,-4";
    EXPECT_EQ(ChartManager::GetSheet(Chart::Chart_AbilityID), (ChartSheet{{1, 2}, {3, -4}}));
    // The line end leaves an empty last line, which a sheet does not accept, though a table does.
    texts["Chart_AbilityLevel"] = "1,2\n";
    EXPECT_THROW(ChartManager::GetSheet(Chart::Chart_AbilityLevel), ChartError);
    texts["Chart_AbilityLevel"] = "1";
    EXPECT_EQ(ChartManager::GetSheet(Chart::Chart_AbilityLevel).size(), 1u); // nothing was kept of the failed read
}
