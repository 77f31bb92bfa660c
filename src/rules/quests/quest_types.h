// Numbers of the quest and pass tables.
#pragma once

#include "engine/templates/named_enum.h"

#include <cstdint>

// A row of the quest chart; none has a name.
enum class QuestType : int32_t
{
};

// The list that a quest row belongs to.
enum class QuestSort : int32_t
{
    Daily,
    Weekly,
    Achievement,
    HWeekly,
    HNewGrowth,
    SeasonPass,
    Welcome,
    BingoMission,
    RouletteMission,
    BoardMission,
    GuideMission,
    Guild,
    Event2M,
    GuildDaily,
    EventPass,
};

// What the player does and missions count, by the quest chart's number; acts.h names those that something counts.
enum class MissionType : int32_t
{
    _0 = 0,
    _1 = 1,
    _2 = 2,
    _3 = 3,
    _4 = 4,
    _5 = 5,
    _6 = 6,
    _7 = 7,
    _8 = 8,
    _9 = 9,
    _10 = 10,
    _20 = 20,
    _21 = 21,
    _22 = 22,
    _23 = 23,
    _24 = 24,
    _25 = 25,
    _26 = 26,
    _27 = 27,
    _28 = 28,
    _30 = 30,
    _31 = 31,
    _32 = 32,
    _33 = 33,
    _34 = 34,
    _35 = 35,
    _36 = 36,
    _37 = 37,
    _40 = 40,
    _41 = 41,
    _42 = 42,
    _43 = 43,
    _44 = 44,
    _45 = 45,
    _50 = 50,
    _51 = 51,
    _52 = 52,
    _60 = 60,
    _61 = 61,
    _62 = 62,
    _81 = 81,
    _82 = 82,
    _83 = 83,
    _84 = 84,
    _85 = 85,
    _86 = 86,
    _87 = 87,
    _90 = 90,
    _91 = 91,
    _92 = 92,
    _101 = 101,
    _201 = 201,
    _301 = 301,
    _304 = 304,
    _307 = 307,
    _308 = 308,
    _309 = 309,
    _310 = 310,
    _311 = 311,
    _312 = 312,
    _313 = 313,
    _401 = 401,
    _402 = 402,
    _403 = 403,
    _404 = 404,
    _405 = 405,
    _901 = 901,
    _902 = 902,
    _904 = 904,
    _905 = 905,
    _906 = 906,
    _907 = 907,
    _908 = 908,
    _909 = 909,
    _910 = 910,
    _911 = 911,
    _912 = 912,
    _913 = 913,
    _914 = 914,
    None = 9999
};

// Hero passes are the numbers 100 to 199: the hero's unit type.
enum class PassKind : int32_t
{
    NormalStage = 1,
    Season,
    Hell,
    Level,
    Event,
    Ad,
    Medusa,
    Penguin,
    Desert,
    Hero_106 = 106,
    Hero_107,
    Hero_113 = 113,
    Hero_114,
    Hero_115,
    Hero_116,
    Hero_117,
    Hero_118,
    Hero_119,
    Hero_120,
    Hero_122 = 122,
    Hero_123,
    Hero_124,
    Hero_125,
};

enum class MonthlyEventType : int32_t
{
    Bingo,
    Roulette,
    Board,
    Both
};

enum class PassSort : int32_t
{
    Normal,
    Battle,
    Dark
};

// Leaderboards.
NAMED_ENUM(RankType, None, Stage_Normal_1, Rank_Infinity, Rank_BossDeal, Rank_Pigeon, Rank_Arena, Rank_Multi,
           Rank_Crocodile, Rank_PillBug, Rank_Ghost, Rank_Defense, WeeklyConsumption = 15, Stage_All = 100, Daily,
           Multi_1, Guild = 200, GuildDungeon);

enum class RankTier : int32_t
{
    Challenger = 1,
    Master,
    Dia,
    Platinum,
    Gold,
    Silver,
    Bronze,
    Iron,
    Max
}; // best first
