// How a player's game speaks with the relay, the hub "IMatchHub", through which the players of a session meet:
//   AuthAsync                         as on every hub
//   List(region)             → MatchList
//   Start(MatchStart)        → MatchEntry   begins a session or joins one, and leaves the one before
//   Say(MatchNews, seen)     → reason       messages to the others, and the number of the last one heard from them
//   Resume(session, seen)    → MatchEntry   after a broken stream: the messages that were missed
//   Leave(session, MatchNews)               with the last messages
// The others' messages come as the push Hear(MatchNews).
//
// Both directions number their messages from 1 and keep them until the other end has them, so that a broken stream
// neither loses nor doubles any. A game that is silent for kPatience has left; so each calls Say every second, with or
// without messages.
#pragma once

#include "engine/json/record.h"
#include "rules/match/match_records.h"

#include <map>

namespace MatchHub {

inline constexpr const char* kName = "IMatchHub";
inline constexpr double kPatience = 15; // seconds

} // namespace MatchHub

struct SessionInfo
{
    std::string Name, Region;
    std::map<std::string, std::string> Properties; // for all who look for a session
    int MaxPlayers = 0;
    RECORD(Name, Region, Properties, MaxPlayers);
};

struct MatchList
{
    ShutdownReason reason{};
    std::vector<SessionInfo> sessions{};
    RECORD(reason, sessions);
};

struct MatchStart
{
    SessionInfo session;          // without a name: any that is like it
    std::optional<bool> create{}; // whether to begin a new one; none: if need be
    std::string version{}, tables{};
    std::string charts{}; // ServerChartLoader::Shown
    RECORD(session, create, version, tables, charts);
};

struct MatchMessage
{
    enum class Kind : int32_t
    {
        Joined, // told by the relay
        Left,   //
        Value,  // `text` is now `value`
        Call,   // of the type `value`, with `text`
        Load,   // the scene `text`, for all
        Close   // no further player may join
    };

    Kind kind{};
    int player = 0; // who; the relay knows
    std::string text{};
    JsonValue value{};
    RECORD(kind, player, text, value);
};

struct MatchNews
{
    int first = 1; // number of the first message, or of the next one when there is none
    std::vector<MatchMessage> messages{};
    RECORD(first, messages);

    void Forget(int through) // what the other end has
    {
        const int count = std::min<int>(std::max(through, first - 1) - (first - 1), std::ssize(messages));
        messages.erase(messages.begin(), messages.begin() + count);
        first += count;
    }
};

struct MatchEntry
{
    ShutdownReason reason{};
    std::string id{}; // of the session
    int player = 0;
    SessionInfo session{};
    MatchNews news{}; // who is there, with all values
    RECORD(reason, id, player, session, news);
};
