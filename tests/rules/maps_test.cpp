/*
 * Feeds a small made-up map table to the charts and checks which rows MapHelper accepts and which
 * one it finds by type, stage or rank. The fixture installs the table as text source and takes it
 * away again, with a reset of the charts each time. The last test needs no table: it checks that
 * stage, wave and time are packed into one number that sorts like the ranking.
 */
#include "rules/charts/chart_manager.h"
#include "rules/maps/map_helper.h"
#include "rules/maps/rank_record.h"
#include "rules/save/map_data.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

constexpr std::string_view kColumns =
    "Id,Type,Stage,Sotang,ItemGrade,Rank,AccountExp,NotOpen,Boss,Parser,HP,ATK,BossHp,BossAtk,Kelmir,Ticket,"
    "PortionDrop,BossTimer,StartBuff,Concept,Etc,BGM,Gold,ItemAcquisition,Day,UnitMax,Prefab,MapData,Name,A,B,C,D,E,"
    "F,MidBoss\n";

class MapTable : public testing::Test
{
protected:
    MapTable()
    {
        // Charts that were read before would otherwise be used in place of the table below.
        ChartManager::Reset();
        CSVReader::SetTextSource([](std::string_view) {
            std::string table(kColumns);
            // The rows below name the first nine columns and so bring eight commas; the rest fills
            // them up to the width of the header. Row 15 names a tenth column as well.
            const std::string rest(static_cast<size_t>(std::ranges::count(kColumns, ',')) - 8, ',');
            // Three rows have one bad cell each: 13 has a Sotang without its second half, 14 a
            // letter as item grade, and 15 a Parser that names no chart. They are left out without
            // harm to the rows after them.
            for (const char* row : {"11,2,1,30/5,60/30.5,1,12,2,351", "12,2,2,,1,1,13,1,353", "13,2,3,7,1,1,14,0,353",
                                    "14,2,4,,a,1,15,0,353", "15,2,5,,1,1,16,0,353,Nowhere", "20,2,2,,1,,50,0,353",
                                    "30,14,9,,1,7,0,0,353"})
                table += row + rest + "\n";
            return table;
        });
    }
    ~MapTable() override
    {
        CSVReader::SetTextSource(nullptr);
        ChartManager::Reset();
    }
};

MapData::Map Won(int id, int wins)
{
    MapData::Map map;
    map.id = id;
    map.w = wins;
    return map;
}

} // namespace

TEST_F(MapTable, ReadsRowsAndLeavesOutBrokenOnes)
{
    const MapHelper::Data& first = MapHelper::GetData(11);
    EXPECT_EQ(first.Sotang, 30);
    EXPECT_EQ(first.Sotang2, 5);
    EXPECT_EQ(first.ItemGradePers, (std::vector<float>{60, 30.5f}));
    EXPECT_EQ(first.GetMonFromKey("Boss"), static_cast<UnitType>(351));
    EXPECT_EQ(first.GetMonFromKey("G"), UnitType::None);
    EXPECT_FALSE(first.NotOpen); // only 1 locks
    EXPECT_TRUE(MapHelper::GetData(12).NotOpen);
    EXPECT_EQ(MapHelper::GetData(12).Sotang, 0);
    EXPECT_FALSE(MapHelper::FindData(13));
    EXPECT_FALSE(MapHelper::FindData(14));
    EXPECT_FALSE(MapHelper::FindData(15)); // it would have no waves
    // FindData answers with nothing for a missing map, while GetData throws.
    EXPECT_THROW(MapHelper::GetData(13), ChartError);
}

TEST_F(MapTable, TheFirstRowThatFitsCounts)
{
    EXPECT_EQ(MapHelper::GetMapID(MapType::Normal), 11);
    EXPECT_EQ(MapHelper::GetMapID(MapType::Normal, 2), 12);
    EXPECT_EQ(MapHelper::GetMapID(MapType::Normal, 9), -1);
    EXPECT_EQ(MapHelper::GetMapID(RankType::Rank_Crocodile), 30);
    EXPECT_EQ(MapHelper::GetMapID(RankType::None), 20); // an empty cell is no board
    EXPECT_EQ(MapHelper::GetMapID(MapType::Arena), -1);
    // The broken rows claim stages 3 to 5 and must not count here.
    EXPECT_EQ(MapHelper::GetMaxStage(), 2);
    EXPECT_EQ(MapHelper::GetMaxStrategyStage(), 9);
    EXPECT_TRUE(MapHelper::GetTutorialMapIds().empty());
}

TEST_F(MapTable, TheHighestStageWonGivesItsExperience)
{
    MapData& progress = MapData::info();
    // The progress is global, so it is copied here and put back at the end.
    const MapData before = progress;
    // A map without a win doesn't count, and neither does map 30, which was won but is of another
    // type.
    progress.l_maps = {Won(12, 0), Won(30, 1)};
    EXPECT_EQ(MapHelper::GetMaxClearedNormalStageExp(), 0);
    progress.l_maps = {Won(11, 2), Won(12, 1), Won(20, 1)};
    EXPECT_EQ(MapHelper::GetMaxClearedNormalStageExp(), 13); // of equal stages the first one played
    progress = before;
}

TEST(RankRecords, HigherStageThenWaveThenLessTime)
{
    using RankRecord::Normal_ToRecord;
    // The record is (stage * 101 + wave) * 10000 + 9999 - time. Here 12 * 101 + 30 = 1242 and 9999
    // - 125 = 9874. Values out of range are capped, in the next case to stage 999, wave 100 and
    // time 0.
    EXPECT_EQ(Normal_ToRecord(12, 30, 125), 12429874);
    EXPECT_EQ(Normal_ToRecord(1200, 150, -5), 1009999999);
    // The factor 101 leaves room for wave 100: stage 2 with wave 1 gives 203, stage 1 with wave
    // 100 only 201.
    EXPECT_GT(Normal_ToRecord(2, 1, 9999), Normal_ToRecord(1, 100, 0));
    EXPECT_GT(Normal_ToRecord(2, 2, 500), Normal_ToRecord(2, 1, 10));
    EXPECT_GT(Normal_ToRecord(2, 2, 80), Normal_ToRecord(2, 2, 81));
}
