/*
 * Follows the remote configuration through failed and good downloads, and then the server charts
 * that it names. Download sets the reply, lets the source answer a frame later and returns whether
 * that succeeded. Content plays the chart service and checks which files are asked for in each
 * round. The configuration is kept for the whole process, so the order of the steps matters
 * throughout.
 */
#include "core/config/remote_config.h"
#include "core/config/server_chart_loader.h"
#include "engine/assets/asset_root.h"
#include "engine/time/loop.h"
#include "paths.h"
#include "rules/charts/chart_manager.h"
#include "rules/save/weekly_rank.h"

#include <gtest/gtest.h>

namespace {

// Outside the function because the source captures nothing and reads it only after a frame has
// passed.
RemoteConfig::Reply reply;
bool Download(int status, std::string text = {})
{
    reply = {status, std::move(text)};
    RemoteConfig::SetSource([]() -> Task<RemoteConfig::Reply> {
        co_await NextFrame();
        co_return reply;
    });
    const Task<bool> download = RemoteConfig::Download();
    EXPECT_FALSE(download.IsDone());
    bool succeeded = false;
    // The coroutine gets all it needs as arguments, which live in its frame. Captures would be
    // gone with the temporary lambda.
    [](Task<bool> awaited, bool* result) -> Task<> { *result = co_await awaited; }(download, &succeeded);
    for (int i = 0; i < 3; ++i)
        Loop::Step();
    EXPECT_TRUE(download.IsDone());
    return succeeded;
}

class Content : public ChartContentService
{
public:
    int asked = 0;
    std::vector<ChartContent> contents;

    Task<std::vector<PublishedChart>> GetTable() override
    {
        ++asked;
        // Pairs of file id and name. The configuration names files by name, and their contents are
        // fetched by id.
        co_return std::vector<PublishedChart>{{"1", "old"}, {"2", "buffs"}, {"3", "units"}, {"4", "newer"}};
    }
    Task<std::vector<ChartContent>> GetContents(std::vector<std::string> ids) override
    {
        // What each round may ask for: both files first, then twice only "buffs", which is still
        // missing, and last the newly named file. GetTable has counted the round before this is
        // read.
        const std::vector<std::string> expected[] = {{"2", "3"}, {"2"}, {"2"}, {"4"}};
        EXPECT_EQ(ids, expected[asked - 1]);
        co_return contents;
    }
};

// One configuration serves the process, so this is one story.
TEST(RemoteConfigTest, ValuesBeforeDuringAndAfterDownloads)
{
    // Guild is on by default, and the first good download below turns it off. If it is off
    // already, the defaults can't be checked any more.
    if (!RemoteConfig::Guild())
        GTEST_SKIP() << "another test has loaded a configuration";
    EXPECT_FALSE(RemoteConfig::MultiMode());
    EXPECT_EQ(RemoteConfig::EvEventEndV4(), "2026-11-01T00:00:00.000Z");
    EXPECT_EQ(RemoteConfig::EvEventEnd2(), "2026-04-01T00:00:00.000Z");
    EXPECT_EQ(RemoteConfig::CostRankOpenDate(), DateTime(2026, 3, 2));
    EXPECT_FALSE(Download(503));
    EXPECT_EQ(RemoteConfig::LastError(), "RemoteConfig 503");

    // Two entries of the chart list are whole, one of them with blanks around its colon. The other
    // three have a part too many or an empty side, and no file is asked for because of them.
    EXPECT_TRUE(Download(200, R"({"MultiMode": true, "b_eventPass": false, "EvShop2End": "2036-01-01",
        "CostRank_Start": "2035-05-06T07:08:09Z", "BlockedShopIDs": "101, 102",
        "ServerCharts_5": "Chart_Unit:units, Chart_Buff : buffs,a:b:c,:x,y:"})"));
    EXPECT_EQ(RemoteConfig::LastError(), "");
    EXPECT_TRUE(RemoteConfig::MultiMode());
    EXPECT_FALSE(RemoteConfig::b_eventPass());
    EXPECT_TRUE(RemoteConfig::b_costRank());
    EXPECT_FALSE(RemoteConfig::Guild()); // missing now
    EXPECT_EQ(RemoteConfig::EvEventEnd2(), "2036-01-01");
    EXPECT_EQ(RemoteConfig::CostRankOpenDate(), DateTime(2035, 5, 6, 7, 8, 9));
    // The start is 07:08:09 on 6 May, so the midnight before it is closed and the one after it
    // open.
    EXPECT_FALSE(Quests::WeeklyRank::IsOpen(DateTime(2035, 5, 6)));
    EXPECT_TRUE(Quests::WeeklyRank::IsOpen(DateTime(2035, 5, 7)));
    EXPECT_TRUE(RemoteConfig::IsBlockedShop(102));
    // Ids are compared whole: 10 is not blocked although 101 begins with it.
    EXPECT_FALSE(RemoteConfig::IsBlockedShop(10));

    // Broken text, an array and an empty reply all fail, and the values of the last good download
    // stay.
    for (const char* text : {"<html>", "[1]", ""}) {
        EXPECT_FALSE(Download(200, text));
        EXPECT_EQ(RemoteConfig::LastError(), "RemoteConfig ParseError");
    }
    EXPECT_TRUE(RemoteConfig::MultiMode());

    SetAssetRoot(GAME_ASSETS);
    Content content;
    ServerChartLoader::SetService(&content);
    // The units hold id 5 twice, once as a number and once as text, and the later row wins. The
    // second buff row has no id, so the shipped buffs stay in use and the file is asked for again.
    content.contents = {{"2", R"([{"ParserID": 1, "Name": "a"}, {"Name": "no id"}])"},
                        {"3", R"([{"ParserID": 5, "Name": "early", "Resource": "Unit"},
                  {"ParserID": "5", "Name": "late", "Resource": "Unit"}])"}};
    const int shipped = ChartManager::GetChartCount(Chart::Chart_Buff);
    ServerChartLoader::LoadServerCharts();
    EXPECT_EQ(ChartManager::GetChartCount(Chart::Chart_Buff), shipped); // one bad row spoils the whole table
    EXPECT_EQ(ChartManager::GetData(Chart::Chart_Unit, 5, "Name"), "late");

    content.contents.clear(); // an answer without the table that was asked for
    ServerChartLoader::LoadServerCharts();
    content.contents = {{"2", R"([{"ParserID": 1, "Name": "a"}])"}};
    for (int i = 0; i < 3; ++i)
        ServerChartLoader::LoadServerCharts();
    EXPECT_EQ(ChartManager::GetData(Chart::Chart_Buff, 1, "Name"), "a");
    EXPECT_EQ(content.asked, 3); // once all is there, nobody asks again

    // Only the units have a new file name. The buffs are loaded already and are not fetched again.
    EXPECT_TRUE(Download(200, R"({"ServerCharts_5": "Chart_Unit:newer,Chart_Buff:buffs"})"));
    content.contents = {{"4", R"([{"ParserID": 5, "Name": "newer", "Resource": "Unit"}])"}};
    ServerChartLoader::LoadServerCharts();
    EXPECT_EQ(ChartManager::GetData(Chart::Chart_Unit, 5, "Name"), "newer");
    // The service is a local object, so the loader must let go of it before the test ends.
    ServerChartLoader::SetService(nullptr);
    ChartManager::Reset();
}

} // namespace
