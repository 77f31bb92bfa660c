// One leaderboard entry as the client reports it. The short names travel and are stored.
#pragma once

#include "engine/json/record.h"
#include "rules/items/item_types.h"
#include "rules/kelmir/kelmir_types.h"
#include "rules/maps/map_types.h"
#include "rules/quests/quest_types.h"
#include "rules/text/system_language.h"
#include "rules/units/unit_types.h"

#include <string>
#include <vector>

// What a leaderboard keeps beside a score.
struct RankLite
{
    MapType t{};
    UnitType h{};                // hero
    int sk = 0;                  // his skin, 0 for none
    std::vector<KelmirType> l_h; // Kelmir parts taken along
    std::string n;               // nickname
    std::string n_2;             // the co-op partner's
    int l = 0;                   // account level
    int64_t r = 0;               // the record
    SystemLanguage la = SystemLanguage::Unknown;
    std::string uid;
    bool ho = false; // owns a title
    RECORD(t, h, sk, l_h, n, n_2, l, r, la, uid, ho);
};

struct RankData : RankLite
{
    using Lite = RankLite;
    struct Multi // the partner of a co-op entry
    {
        std::string n;
        SystemLanguage la = SystemLanguage::Unknown;
        RECORD(n, la);
    };

    std::vector<UnitType> l_t{};
    std::vector<ItemType> l_i{};
    int w = 0;       // wave reached
    int h_l = 0;     // hero level
    int s = 0;       // stage, from 1
    std::string e{}; // JSON of a Multi, or nothing
    std::string v{}; // client version
    RECORD(t, h, sk, l_t, l_i, l_h, n, n_2, w, l, h_l, s, r, la, e, v, uid, ho);

    const Lite& ToLite() const { return *this; }
    static RankData From(const Lite& lite) { return {lite}; }
};

// An entry that is still to be sent.
struct RankDataSave
{
    RankType t{};
    RankTier tier{};
    RankData data;
    std::string week{}; // the Sunday that ends it
    RECORD(t, tier, data, week);
};
