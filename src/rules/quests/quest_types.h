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

// What the player does and missions count: the quest chart's number. acts.h names those that something counts.
enum class MissionType : int32_t
{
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
