// ModeRules: what a mode is. Each has its row in mode_rules.cpp, and nobody else lists modes: the game and its service
// ask the row. What depends on how a battle stands is asked of its Map.
#pragma once

#include "rules/charts/chart.h"
#include "rules/maps/loot.h"
#include "rules/maps/map_types.h"
#include "rules/quests/acts.h"

struct ModeRules
{
    enum class Placing // of units on a grid
    {
        None, // they come to the hero
        BeforeFights,
        Anytime
    };
    enum class Record
    {
        None,
        Stage, // wave and time
        RoomAndSeconds,
        Rooms,
        Seconds,
        Kills,
        Points, // of 10,000 damage
        Damage,
        GuildPoints
    };
    enum class Pay
    {
        Waves, // each that was reached
        Time,  // the part of it that the player has stood
        Win    // nothing else
    };
    enum class Rooms // how they are dealt out
    {
        AsDrawn,
        Endless,
        Ranked, // the boss waits in the last one
        Extraction,
        Match,
        Guild
    };

    static const ModeRules& Of(MapType type); // that of films for a number that no mode has
    static const ModeRules* Find(MapType type);

    MapType type;

    // ---- The way there
    static constexpr int kNever = -1;
    int opensWith = kNever; // the normal stage whose win opens it; lessons and stages open one another
    int levels = 1;         // of its one map
    bool isLesson = false;
    bool isStage = false;    // lessons, too: the boss of its last wave decides it
    bool isForTwo = false;   // a match: everybody has the same gear, and the service uses the entry
    bool isForGuild = false; // for members, some times a day

    const char* picture = ""; // of its packs in the shop; "" for none

    // ---- The battle
    bool isDuel = false;    // of two line-ups, again and again: nothing is merged, gained, lost or kept
    bool isPhased = false;  // its levels are layouts of waves and phases, not tables of waves
    bool isTimed = false;   // lasts BattlePay::kTimedField
    bool hasLives = true;   // the hero's falls are counted
    bool areWalking = true; // units; else they hold their ground
    bool hasHeroOffers = true;
    bool callsBosses = false; // an offer may bring one more
    Placing placing = Placing::None;
    const char* field = ""; // template, in place of that of the map's row; of several the first part of their names
    int fields = 1;

    // ---- Waves and rooms
    const char* table = "*"; // of waves that its maps name; "*" any, "" none
    int minRooms = 0, maxRooms = 0;
    Rooms rooms = Rooms::AsDrawn;
    Chart waves{}; // the first table for rooms; None: all share the map's
    int waveCount = 0;
    Chart bossWaves{}; // of the boss room; None: as the others
    Chart layouts{};   // of which one is drawn; None: the map's
    int layoutCount = 0;

    // ---- What it is worth
    Record record = Record::None;
    bool hasWaveClock = true; // else the clock on the wall tells how long it took
    Pay pay = Pay::Waves;
    bool paysPartOfStage = false;  // at least, by the player's best one
    bool isGearLost = false;       // in a defeat
    bool areGradesOfLevel = false; // those of items that it gives
    Loot::Items loot{};
    MissionType act = Act::PlayMode, newHeroAct = MissionType::None; // that a battle counts for
};
