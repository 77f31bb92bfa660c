// One-line notes, easy to search for, around the moments in which a player's progress could get lost or count twice:
// loading and applying the save, starting a battle and reporting its result, signing in. They go to the log only.
#pragma once

#include "rules/quests/quest_types.h"
#include "rules/text/format.h"

#include <string>
#include <string_view>

struct GameResult;
struct ServerData;

class LevelUpDiagnostics
{
public:
    // The message takes its arguments as Format does.
    template <class... T>
    static void Log(std::string_view area, std::string_view message, const T&... arguments)
    {
        Write(false, area, Format(message, arguments...));
    }
    template <class... T>
    static void Warning(std::string_view area, std::string_view message, const T&... arguments)
    {
        Write(true, area, Format(message, arguments...));
    }
    static void LogRuntime(std::string_view area); // the program and the device

    static std::string AccountSummary();
    static std::string Clean(std::string_view value); // on one line
    static std::string PayloadSummary(std::string_view json);
    static std::string ServerDataSummary(const ServerData* data); // null: there is none
    static std::string GameResultSummary(const GameResult* result);

private:
    static void Write(bool isWarning, std::string_view area, const std::string& text);
};
