// Rules of the guild collection, answered from its chart. A row's id tells its sort: 1xxx statues, 2xxx profile
// pictures, 3xxx grounds.
#pragma once

#include "rules/guild/guild_statue_data.h"

#include <span>
#include <string>
#include <utility>

enum class StatType : int32_t;

class GuildStatueHelper
{
public:
    static constexpr int GACHA_COST_X1 = 300; // of the guild's third goods
    static constexpr int GACHA_COST_X5 = 1500;
    static constexpr int MAX_LEVEL = 10;
    static constexpr int GACHA_WEIGHT_STATUE = 80;
    static constexpr int GACHA_WEIGHT_PROFILE = 18;
    static constexpr int GACHA_WEIGHT_AZIT = 2;
    static constexpr int PROFILE_BOX_RARE_PER = 80;
    static constexpr int PROFILE_BOX_LEGEND_PER = 20;

    static std::span<const float> GetGradeWeights(GuildCollectionSort sort); // by grade - 1
    static int GetNeedPiece(int level, int grade);                           // to rise from that level
    static GuildCollectionSort GetSortByParserID(int parserID);

    static std::vector<int> GetParserIDs(GuildCollectionSort sort); // in chart order
    static std::vector<int> GetParserIDs(GuildCollectionSort sort, int grade);
    static int GetItemCount(GuildCollectionSort sort) { return static_cast<int>(GetParserIDs(sort).size()); }

    static int GetGrade(int parserID);
    static std::pair<StatType, float> GetBuff(int parserID); // at level 1
    static float GetBuffValue(int parserID, int level);
    static std::string GetName(int parserID);
    static std::string GetSpriteName(int parserID); // in the guild atlas
    static std::string GetBuffDescription(int parserID, int level);
    // What a guild shows of a sort: the entry on display, else the chart's first. `data` may be null.
    static std::string GetEquippedOrDefaultSpriteName(const GuildStatueData* data, GuildCollectionSort sort);
};
