#pragma once

#include "app/thumb.h"
#include "lobby/frame/page_type.h"
#include "rules/text/system_language.h"

#include <cstdint>
#include <optional>
#include <string>

enum class PopUpState : int32_t;

// What the command line asks for.
struct Options
{
    enum class Run
    {
        Game,    // from the logo on
        Look,    // one page, popup or scene around the lobby
        Studio,  // single fighters, for pictures
        Match,   // for two, that plays itself
        Battles, // without lobby and service
    };

    bool headless = false;
    bool checkAssets = false;
    std::optional<uint32_t> seed;
    std::optional<float> seconds;
    std::string screenshot;
    std::string dataFolder;
    std::string record, replay; // files
    PopUpState popup{};
    PageType page = PageType::Max;
    std::optional<int> picking; // the choice before a match of two, after so many choices
    std::string match;          // room code of a match that nobody plays; `map` may be that of the guild's dungeon
    bool developer = false;
    bool studio = false;
    bool verbose = false;
    std::optional<SystemLanguage> language;
    std::string service;    // address of a running one; empty: the game starts its own
    int map = 0;            // plays only this one; 0 begins with the title
    int level = 1;          // of a map that has several
    int event = 0;          // of a run; 0 leaves it to chance
    int hero = 0, skin = 0; // without a hero the one of the settings fights
    Thumb thumb{};
    int fighterLevel = 0; // 0 leaves the levels of the settings

    Run GetRun() const;

    // Prints the fault or the help and gives nothing when the program should end; `exitCode` tells how.
    static std::optional<Options> Read(int count, char** arguments, int& exitCode);
};
