// Wave: a row of a wave table: when it comes and which monsters it brings.
#pragma once

#include "rules/units/unit_types.h"

#include <vector>

class ChartRow;

struct Wave
{
    enum class Kind
    {
        Normal = 1,
        Boss,
        FinalBoss
    };
    struct Mon
    {
        UnitType t{};
        int count = 0;         // at a time
        int second = 0;        // seconds between
        float hp = 0, atk = 0; // of one, before the map's multipliers
    };

    // Keys in place of monsters ("A", "Boss") stand for those of the map. Throws when a cell has a wrong form.
    Wave(const ChartRow& row, int mapId);

    const Mon* GetBoss() const; // none without one
    // Averages of the wave's monsters, `crowd` of which count as one; room bosses and helpers take their strength from
    // them. 0 without monsters. A boss counts once at most, or his helpers would be stronger than he.
    float GetAverageHp(float times = 1) const { return GetAverage(&Mon::hp, times); }
    float GetAverageAtk(float times = 1) const { return GetAverage(&Mon::atk, times); }

    int parserID;
    int wave; // its number, as the player sees it
    Kind kind;
    int time;          // second of the clock at which it begins …
    int duration;      // … and how long it lasts
    int room;          // of a run, or 0
    int summonCnt = 0; // seconds in which it has brought monsters
    std::vector<Mon> l_mon;
    float moveSpeed; // a factor
    float crowd;     // so many of its monsters are worth one, in experience and loot; a boss counts as one

private:
    float GetAverage(float Mon::*value, float times) const;
};
