// Progress on every map fought on, and the arena line-ups.
#pragma once

#include "engine/json/record.h"
#include "engine/lists.h"
#include "rules/maps/map_types.h"
#include "rules/text/date_time.h"
#include "rules/units/unit_types.h"

#include <vector>

struct GameResult;

enum class ArenaType : int32_t
{
    Defense,
    Attack
};

struct ArenaData // one line-up
{
    struct Unit
    {
        UnitType t{};
        int l = 0;
        int x = 0; // hundredths of a world unit
        int y = 0;
        RECORD(t, l, x, y);
    };

    int idx = 0;
    std::vector<Unit> l_units; // the hero is the last
    RECORD(idx, l_units);
};

struct Arena
{
    int score = 0;
    std::vector<ArenaData> l_def;
    std::vector<ArenaData> l_atk;
    RECORD(score, l_def, l_atk);

    void Save(ArenaData data, ArenaType type, int idx);
};

struct MapData
{
    struct Map // by map id and level
    {
        int id = 0;
        int level = 0;
        int w = 0;            // won
        int l = 0;            // lost
        int wv = 0;           // best wave
        int rc = 0;           // best room count; a win is 5
        int p = 0;            // played
        std::vector<int> l_r; // room rewards claimed, from 0
        float r = 0;          // best record,
        float r_p = 0;        // and as it stood before the last battle
        int e = 0;
        RECORD(id, level, w, l, wv, rc, p, l_r, r, r_p, e);

        void Play(const GameResult& result);
        bool IsRewardReceiveable(int idx) const;
        bool ReceiveReward(int idx);
        int GetClearCount() const { return w; }
    };

    std::vector<Map> l_maps;
    int p_s = 0; // the last battle's map
    int p_s_level = 0;
    int m = 0; // wins minus losses on normal stages not won before, from -12 to 2
    Arena arena;
    RECORD(l_maps, p_s, p_s_level, m, arena);

    static MapData& info();

    Map* GetMap(int id) { return FindEntry(l_maps, id, &Map::id); } // of any level
    Map* GetMap(int id, int level);
    bool IsStageClear(MapType mapType, int stage) const;
    void PlayMap(const GameResult& result);
    void SetArenaData(ArenaData data, ArenaType type, int idx) { arena.Save(std::move(data), type, idx); }
};
