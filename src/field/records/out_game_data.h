// OutGameData: everything that a battle takes from outside. The loading scene fills it from the save and the equipment
// preset; from then on the battle only reads it.
#pragma once

#include "core/tutorials/tuto_type.h"
#include "rules/charts/chart.h"
#include "rules/maps/mode_rules.h"
#include "rules/match/match_records.h"
#include "rules/quests/quest_types.h"
#include "rules/save/map_data.h"
#include "rules/stats/loadout.h"
#include "rules/text/date_time.h"
#include "rules/text/system_language.h"

#include <string>
#include <vector>

struct OutGameData : Loadout
{
    std::vector<ArenaData> l_def, l_atk;
    FusionPlayerInfo otherPlayerInfo; // in matches of two
    std::string otherPlayerNickname;

    // ---- Where
    int mapId = 0;
    int level = 0;
    Chart kelmirChart{}; // layout of a run through rooms

    // ---- The player
    std::string _nick;
    int _accountLv = 0;
    int _playCnt = 0; // battles before this one
    int _stage_winMinusLose = 0;
    int rank = 0;
    RankTier tier{};
    int _stagePlayCnt = 0; // of this map and level
    double startTime = 0;  // when the battle scene was created, in seconds of the process
    int64_t _record = 0;   // the player's best on the map's leaderboard
    int64_t _top10MinScore = 0;
    int64_t _appleOwned = 0;
    SystemLanguage _lan{};
    float _maxNormalStageExp = 0;
    DateTime _time; // the server's, when the loadout was made

    // ---- What the player has bought, and switches
    bool _noAds = false;
    bool _speed = false; // unlocks the third speed
    bool _autoPack = false;
    int _reviveLeft = 3; // today
    bool ReviveNew = false;
    bool _eventRoom = false;
    bool _isApology = false;

    MapType mapType() const;
    const ModeRules& mode() const;
    int mapStage() const;
    TutoType tutoType() const; // the lesson that its map teaches, or none

    // Puts defaults in place of what is missing. An empty record gets the loadout of the development settings.
    void Check();
    void SetArenaData(ArenaData data, ArenaType type, int idx);
};
