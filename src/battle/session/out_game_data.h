// OutGameData: everything that a battle takes from outside. The loading scene fills it from the save and the equipment
// preset; from then on the battle only reads it.
#pragma once

#include "core/tutorials/tuto_type.h"
#include "rules/charts/chart.h"
#include "rules/maps/map_types.h"
#include "rules/match/match_records.h"
#include "rules/quests/quest_types.h"
#include "rules/save/hero_data.h"
#include "rules/save/item_data.h"
#include "rules/save/kelmir_data.h"
#include "rules/save/map_data.h"
#include "rules/save/unit_data.h"
#include "rules/text/date_time.h"
#include "rules/text/system_language.h"

#include <string>
#include <unordered_map>
#include <vector>

struct OutGameData
{
    struct Union
    {
        UnitType hero{};
        int grade = 0;
    };
    struct Buff
    {
        StatType type{};
        float value = 0;
    };

    // ---- Who and what fights
    HeroData::Hero _hero; // without a type: nobody has filled this record yet
    int skinID = 0;
    std::vector<int> allSkins; // every owned one
    std::vector<ItemData::Item> l_items;
    std::vector<ItemData::SortLevel> l_sortLevels;
    std::vector<UnitData::Unit> l_units; // owned ones and the rest of the equipped ones' merge lines
    std::vector<UnitType> e_units;
    std::unordered_map<UnitType, UnitData::Unit> dictUnits; // l_units by type, and the rest of their lines
    std::vector<HeroData::Ability> l_ab;
    std::vector<KelmirData::Kelmir> l_kelmir;
    std::vector<Union> l_union;
    std::vector<ArenaData> l_def, l_atk;
    FusionPlayerInfo otherPlayerInfo; // in matches of two
    std::string otherPlayerNickname;

    int guildLevel = 0;
    bool guildDailyChecked = false;
    std::vector<Buff> guildStatueBuffs; // those that count on this map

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

    // ---- What he has bought, and switches
    bool _noAds = false;
    bool _speed = false; // unlocks the third speed
    bool _autoPack = false;
    int _reviveLeft = 3; // today
    bool ReviveNew = false;
    bool _eventRoom = false;
    bool _isApology = false;

    MapType mapType() const;
    int mapStage() const;
    TutoType tutoType() const; // the lesson that its map teaches, or none

    // Puts defaults in place of what is missing; a record that nobody has filled becomes the settings' loadout.
    void Check();
    // Drops units that are not released and adds the merge lines of the equipped ones, at their level.
    void SetUnits(std::vector<UnitData::Unit> units, std::vector<UnitType> equipped);
    int GetUnitLv(UnitType type) const; // 1 for a unit that was not brought
    int GetSortLv(ItemSort sort) const;
    void SetArenaData(ArenaData data, ArenaType type, int idx);
};
