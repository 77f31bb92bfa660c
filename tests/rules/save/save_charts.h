// Small tables for the save's rules. A test may change a table's text before it is first read.
#pragma once

#include "rules/charts/chart_manager.h"
#include "rules/save/server_data.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>

// A fixture whose rules read the tables in texts instead of shipped ones. The constructor drops
// tables read before and puts the text source in place, so a derived test starts from fresh
// tables, and the destructor takes this global state down again.
class SaveCharts : public testing::Test
{
protected:
    SaveCharts()
    {
        ChartManager::Reset();
        // The source looks into texts at the moment a table is read, which is why a test can still
        // edit one in its body. A name that has no entry gives nullopt. The lambda holds this, so
        // it must be removed before the fixture is gone.
        CSVReader::SetTextSource([this](std::string_view name) {
            const auto text = texts.find(std::string(name));
            return text == texts.end() ? std::nullopt : std::optional(text->second);
        });
        // Check puts these two into a save that lacks them, so the tests can expect 1.7.0 and
        // Korean.
        ServerData::appVersion = "1.7.0";
        ServerData::deviceLanguage = SystemLanguage::Korean;
    }
    ~SaveCharts() override
    {
        // Tests point the current save at a local of their own, which has died by now.
        ServerData::SetCurrent(nullptr);
        CSVReader::SetTextSource(nullptr);
        ChartManager::Reset();
    }

    // The save comes by value, so the caller's own stays as it was and can be compared with the
    // result.
    ServerData Checked(ServerData save = {}) const
    {
        save.Check(now);
        return save;
    }

    // Of id, type, stage, account experience and item grades; the other cells are empty.
    static std::string MapTable(std::initializer_list<std::string> rows)
    {
        const std::string others = ",A,B,C,D,E,F,MidBoss,Boss,HP,ATK,BossHp,BossAtk,Kelmir,Ticket,Sotang,PortionDrop,"
                                   "BossTimer,StartBuff,Concept,Etc,BGM,Gold,ItemAcquisition,Day,UnitMax,Parser,Prefab,"
                                   "MapData,NotOpen,Name";
        // The list begins with a comma, so its 30 commas match its 30 columns, and a row of five
        // cells such as 1,1,1,0,1 grows to the 35 cells of the header.
        const std::string empty(static_cast<size_t>(std::ranges::count(others, ',')), ',');
        std::string text = "Id,Type,Stage,AccountExp,ItemGrade" + others + "\n";
        for (const std::string& row : rows)
            text += row + empty + "\n";
        return text;
    }

    // The third week of May, so row 2 of Chart_WeeklyRank applies and gives currency 3.
    DateTime now{2024, 5, 15, 12}; // a Wednesday

    // The tests count on these rows. In Chart_Unit, 201 to 207 have both Available and First set
    // and make the seven units of a new save; 208 has no First and 209 isn't available.
    std::map<std::string, std::string> texts = {
        {"Chart_Unit", "Id,Sort,Available,First,InGrade,Name\n"
                       "101,0,1,0,0,H\n102,0,1,0,2,H\n112,0,1,0,1,H\n"
                       "201,1,1,1,0,U\n202,1,1,1,0,U\n203,1,1,1,0,U\n204,1,1,1,0,U\n205,1,1,1,0,U\n206,1,1,1,0,U\n"
                       "207,1,1,1,0,U\n208,1,1,0,3,U\n209,1,0,1,3,U\n301,11,1,0,0,M\n"},
        {"Chart_Skin", "Id,HeroID\n1011,101\n1021,102\n"},
        {"Chart_Item",
         "Id,Ef,Sound,Atk,AttackSpeed,Range,Hp,Grade,Sort,Name,Explain,Resource,Prefab,Available,Life,GradePer,"
         "Value_1,Value_2,Value_3,Value_4,MainOption,Acquisition,Box_Rand,Stat_1,Stat_2\n"
         "111,,,100,1,1,0,0,1,Sword,,,,1,0,10,0,0,0,0,0,All,0,,1011|10\n"
         "121,,,101,1,1,0,0,1,Axe,,,,1,0,0,0,0,0,0,0,Box/Nowhere,1,,\n"
         "185,,,100,1,1,0,8,1,Gun,Ex_Gun,,,1,0,0,30,2,10,2,0,Stage_Normal,1,504|15,\n"
         "201,,,0,0,0,5,0,2,Shield,,,,1,0,20,0,0,0,0,502,All,1,,\n"
         "301,,,0,0,0,5,0,3,Boots,,,,0,0,0,0,0,0,0,502,All,1,,\n"},
        {"Chart_Grade", "Id,MaxLv,Collection\n0,10,1\n1,20,2\n2,30,3\n3,40,5\n4,50,8\n8,90,50\n"},
        {"Chart_ItemExtraAbility", "Id,Per,StatType,Value_1,Value_2,Etc\n7,0,501,1,2,0\n8,1,107,3/1,6/2,4\n"},
        {"Chart_Lv", "Id,OutGame_Exp,ItemScroll,ItemGold,ItemGold_Rollback,Collection_Lv,ItemDropPer,Stat_502\n"
                     "1,100,1,10,5,3,0/1,50\n2,300,2,20,6,10,0/0/1,60\n3,600,3,30,7,0,1,70\n"},
        {"Chart_Kelmir", "Id,Sort,IsAvailable,MinimumGrade,MainStat,ExtraAbility\n"
                         "1,1,1,0,501,501/502\n2,1,1,3,501,501\n201,2,1,0,501/1041,502\n301,3,0,0,501,501\n"},
        {"Chart_Quest", "Id,Kind,Mission,Value_1,Max,Score,Reward_1,Reward_2,Etc,MaxLv\n"
                        "1,0,1,10,,20,2/50,1/5,,\n2,1,1,10,,30,2/60,,,\n3,2,2,7,1,0,2/1,,,\n4,5,1,1,,0,2/15,,,\n"
                        "1700,10,31,1,,0,2/1,,,\n1701,10,32,1,,0,2/2,,,\n1702,10,5,1,,0,2/3,,1,\n"},
        {"Chart_Pass", "Id,Type,PassLv,Score,Reward,BP_Reward,DP_Reward\n"
                       "201,2,1,50,2/1,2/2,\n202,2,2,100,2/1,2/2,2/3\n299,0,0,150,2/7,2/8,2/9\n"
                       "400,113,1,10,2/1,2/1,2/1\n"},
        {"Chart_Bingo", "Id,Sort,Max,Reward,Price\n1,0,20,2/1,\n2,0,10,2/2,\n3,1,12,2/3,\n4,2,5,2/4,9\n"},
        {"Chart_BoardCell", "Id,Next\n48,47\n"},
        {"Chart_WeeklyRank", "Id,Year,Month,Week,TargetCurrency\n1,2024,2,1,2\n2,2024,5,3,3\n"},
        {"Chart_Shop", "Id,Etc,Date\n2001,0,\n2002,0,7\n2003,0,30\n88001,7,\n"},
        {"Chart_DailyShop",
         "Id,Reward,RewardID,Reward_value,Grade,Price,CostType,Limit,Per\n"
         "1,2,-1,5/6,0,0,2,1,0\n2,20,,1/2,0,10,1,1,0\n3,30,,2/4,3,7,2,1,1\n4,50,,1/2,0,7,2,99,100\n"},
        {"Chart_MapManager", MapTable({"1,1,1,0,1", "11,2,1,5,0/0/1", "12,2,2,5,1", "500,13,0,1,1"})},
    };
};
