// ModeRules: what a mode is. Each has its row in mode_rules.cpp, and nobody else lists modes: the game and its service
// ask the row. What depends on how a battle stands is asked of its Map.
#pragma once

#include "rules/charts/chart.h"
#include "rules/maps/loot.h"
#include "rules/maps/map_types.h"
#include "rules/quests/acts.h"

#include <array>
#include <optional>
#include <span>

struct ModeRules
{
    enum class Placing // of units on a grid
    {
        None, // they come to the hero
        BeforeFights,
        Anytime // and there they hold their ground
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
        Waves,        // each that was reached
        WavesOrStage, // the same, and at least a part of what the player's best stage pays
        Time,         // the part of BattlePay::kTimedField that he has stood
        TimeOver      // nothing before that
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
    struct Tables // with numbers in a row, of which one is drawn
    {
        Chart first{}; // None: the one that the map names
        int count = 1;
    };

    static std::span<const ModeRules> All();  // in the order in which their leaderboards are shown
    static const ModeRules& Of(MapType type); // that of films for a number that no mode has
    static const ModeRules* Find(MapType type);

    bool IsStage() const { return record == Record::Stage; } // or a lesson: the boss of its last wave decides it
    bool IsTimed() const { return pay == Pay::Time || pay == Pay::TimeOver; } // lasts BattlePay::kTimedField

    MapType type;

    // ---- The way there
    std::optional<int> opensWith{}; // the normal stage whose win opens it; lessons and stages open one another
    int levels = 1;                 // of its one map
    bool isLesson = false;
    bool isForTwo = false;    // a match: everybody has the same gear, and the service uses the entry
    bool isForGuild = false;  // for members, some times a day
    const char* picture = ""; // of its packs in the shop; "" for none

    // ---- The battle
    bool isDuel = false;   // of two line-ups, again and again: nothing is merged, gained, lost or kept
    bool isPhased = false; // its levels are layouts of waves and phases, not tables of waves
    bool hasLives = true;  // the hero's falls are counted
    bool hasHeroOffers = true;
    Placing placing = Placing::None;
    std::array<const char*, 3> fields{}; // templates of which one is drawn; none: the map's Prefab

    // ---- Rooms and waves
    Rooms rooms = Rooms::AsDrawn;
    int minRooms = 0;  // 0: it has none
    Tables layouts{};  // of its rooms
    Tables waves{};    // one for each room
    Chart bossWaves{}; // of the boss room; None: as the others

    // ---- What it is worth
    Record record = Record::None;
    Pay pay = Pay::Waves;
    bool isGearLost = false;       // in a defeat
    bool areGradesOfLevel = false; // those of items that it gives
    Loot::Items loot{};
    MissionType act = Act::PlayMode, newHeroAct = MissionType::None; // that a battle counts for
};
