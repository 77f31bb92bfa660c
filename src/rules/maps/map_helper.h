// Questions about maps, answered from the map chart. A map id is a row of that chart; where several maps fit a question
// the first row counts.
#pragma once

#include "engine/lists.h"
#include "rules/charts/chart.h"
#include "rules/items/item_types.h"
#include "rules/maps/mode_rules.h"
#include "rules/quests/quest_types.h"
#include "rules/units/unit_types.h"

#include <array>
#include <string>
#include <string_view>
#include <vector>

class ChartRow;

class MapHelper
{
public:
    struct Data
    {
        // Names that wave tables use for a map's monsters.
        static constexpr std::array<std::string_view, 8> kMonsterKeys{"A", "B", "C", "D", "E", "F", "MidBoss", "Boss"};

        explicit Data(const ChartRow& row); // throws when a list cell has a wrong form

        const ModeRules& mode() const { return ModeRules::Of(Type); }
        UnitType GetMonFromKey(std::string_view key) const; // None for an unknown key

        int id;
        std::array<UnitType, kMonsterKeys.size()> monsters{}; // behind each key
        MapType Type;
        int Stage;             // within the mode, from 1
        float HP;              // what enemies' hit points …
        float ATK;             // … and attack are multiplied by
        float BossHp, BossAtk; // of a run's boss, on the current wave's averages
        Chart Kelmir;          // room layout of a run, or None
        int Ticket;            // entry cost
        int Sotang, Sotang2;   // costs of a sweep
        float PortionDrop;     // percent of slain monsters that leave a potion
        int BossTimer;         // seconds to kill a boss; 0 is no limit
        int StartBuff;         // buff choices at the start
        int Concept;           // looks of a run's rooms
        float Etc;             // seconds between extra object monsters; 0 is none
        std::string BGM;
        float Gold, AccountExp;           // for each wave reached
        std::vector<float> ItemGradePers; // weights of dropped items by grade
        ItemAcquisition Acquisition;      // where dropped items are drawn from
        int Day;                          // plays a day
        int UnitMax;
        std::string Parser;  // table of waves
        std::string Prefab;  // template
        std::string MapData; // layout of the walls
        bool NotOpen;        // visible but locked
        std::string Name;    // text key
    };

    static const std::vector<Data>& GetAll(); // in chart order; valid until a chart changes
    static const Data& GetData(int mapId);    // throws when there is no such map; likewise
    static const Data* FindData(int mapId) { return FindEntry(GetAll(), mapId, &Data::id); }

    static int GetMapID(RankType board);        // these give -1 when there is none
    static int GetMapID(ItemAcquisition items); // whose battles give these, apart from lessons
    static int GetMapID(MapType mode);
    static int GetMapID(MapType mode, int stage);
    static RankType GetRankType(int mapId); // of its leaderboard

    static std::string GetName(int mapId); // empty when there is no such map
    static std::string GetName(MapType mode) { return GetName(GetMapID(mode)); }

    static int GetMaxStage() { return GetMaxStage(MapType::Normal); }
    static int GetMaxStrategyStage() { return GetMaxStage(MapType::Strategy); }
    static std::vector<int> GetTutorialMapIds();
    static float GetMaxClearedNormalStageExp(); // AccountExp of the highest stage that the player has won
    static int GetLastWave(const Data& map);    // 0 for a mode without a table of waves

    // A stage has a gift for each room, or, without rooms, for some of its waves; the last one is for its win.
    static constexpr int kStageGifts = 5;
    // The wave that has to be over for it.
    static int GetGiftWave(const Data& map, int gift) { return GetLastWave(map) * (gift + 1) / kStageGifts; }
    static int GetGiftsOfWaves(const Data& map, int wave); // earned when this one has begun

private:
    static int GetMaxStage(MapType mode); // 0 without maps
};
