// What a finished battle reports: how it went and what was found, not what it pays (rules/maps/battle_pay.h). The
// client keeps it until the server has taken it; its members' names are stored.
#pragma once

#include "engine/json/record.h"
#include "rules/quests/quest_types.h"
#include "rules/shop/reward.h"
#include "rules/units/unit_types.h"

#include <string>
#include <vector>

struct GameResult
{
    struct Mission
    {
        MissionType t{};
        int c = 0;
        RECORD(t, c);
    };
    struct Etc // kills
    {
        int id = 0; // a unit type
        int c = 0;
        RECORD(id, c);
    };

    bool clear = false;
    int mapID = 0;
    int level = 0;
    int wave = 0;
    int room = 0; // rooms cleared; without rooms 1 for a win
    int mapEtc = 0;
    UnitType heroType{};
    int heroLv = 0;
    int accountLv = 0;
    int ads = 0; // each doubles the pay
    int64_t record = 0;
    int rank_p = 0;
    RankTier tier{};
    int lose_consequently = 0;
    int time = 0; // seconds
    bool revive = false;
    bool autoPack = false;
    std::vector<Mission> listMission;
    std::vector<Etc> listEtc;
    std::vector<Reward> found;   // on the field
    float moreGold = 0;          // percent that the player's stats add to what the waves pay
    std::vector<Reward> rewards; // only from older versions, which kept all that the battle had shown
    std::string battleId;        // the battle's own: a result that was sent twice is paid once
    RECORD(clear, mapID, level, wave, room, mapEtc, heroType, heroLv, accountLv, ads, record, rank_p, tier,
           lose_consequently, time, revive, autoPack, listMission, listEtc, found, moreGold, rewards, battleId);

    void ReadOlder(); // takes what was found from an older version's list
};
