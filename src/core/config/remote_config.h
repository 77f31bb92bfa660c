// The configuration that the service hands out at every lobby entry: switches, end dates of events, products that are
// not sold, tables to replace. Before the first download, and for keys that it lacks, the values below count.
#pragma once

#include "engine/json/json_value.h"
#include "engine/time/task.h"
#include "rules/text/date_time.h"

#include <functional>
#include <map>
#include <string>
#include <string_view>

// Holds the last configuration that was downloaded and gives typed access to it, without an
// instance: everything is static. SetSource comes first, then Download fills the JSON, and each
// accessor looks its key up anew at every call, so a new download shows at once. The switches and
// texts are lists of names from which macros make one accessor each; switches go through IsOn and
// texts through GetString.
class RemoteConfig
{
public:
    // Asks the service: HTTP status 200 and the configuration as JSON, or another status. It throws nothing.
    struct Reply
    {
        // Counts when nobody sets a status: a Reply left as it is means failure, so Download
        // doesn't take it for a configuration.
        int status = 503;
        std::string text;
    };
    using Source = std::function<Task<Reply>()>;
    // Set it before the first Download, which otherwise fails with status 503 and asks nobody.
    static void SetSource(Source newSource);

    // True only for status 200 with a JSON object. An empty object is a success too: from then on
    // switches use their value for a missing key, no longer the one for the time before the
    // download. LastError is cleared at the start, so it is empty after a success.
    static Task<bool> Download(); // a failed one leaves the last configuration in force
    static const std::string& LastError() { return lastError; }

    // Returns a copy, so the text outlives the next Download. A fallback that is itself an
    // accessor is called even when the key is there: EvEventEnd first asks EvBoardEnd, then its
    // own key. With both keys missing it ends at the built-in date of EvBoardEnd.
    static std::string GetString(std::string_view key, std::string_view otherwise = {});

    // Switches: name, value before the first download, value when the key is missing.
#define REMOTE_SWITCHES(X)                                                                                             \
    X(ReviveNew, true, false)                                                                                          \
    X(EventRoom, true, false)                                                                                          \
    X(EventRoom2, true, false)                                                                                         \
    X(Guild, true, false)                                                                                              \
    X(MapCrocodile, true, false)                                                                                       \
    X(MapSoul, true, false)                                                                                            \
    X(MultiMode, false, false)                                                                                         \
    X(RandSkin, false, false)                                                                                          \
    X(RobotisShop, false, false)                                                                                       \
    X(ChatTranslation, true, true)                                                                                     \
    X(b_eventPass, true, true)                                                                                         \
    X(b_eventApology, true, true)                                                                                      \
    X(b_costRank, true, true)
// #name makes the accessor's own name the key, so renaming one in the list asks the configuration
// for another key.
#define REMOTE_SWITCH(name, unloaded, missing)                                                                         \
    static bool name()                                                                                                 \
    {                                                                                                                  \
        return IsOn(#name, unloaded, missing);                                                                         \
    }
    // For example, X(ReviveNew, true, false) becomes ReviveNew(), which is on before the first
    // download, and after it off unless the configuration has the key with a true value.
    REMOTE_SWITCHES(REMOTE_SWITCH)
#undef REMOTE_SWITCH

    // Texts: name, value when there is none. A date that only a fallback gives has passed: the event is over.
#define REMOTE_TEXTS(X)                                                                                                \
    X(EvEventEnd, EvBoardEnd())                                                                                        \
    X(EvEventEndV2, "2026-09-01T00:00:00.000Z")                                                                        \
    X(EvEventEndV3, "2026-10-01T00:00:00.000Z")                                                                        \
    X(EvEventEndV4, "2026-11-01T00:00:00.000Z")                                                                        \
    X(EvEventEnd2, EvShop2End())                                                                                       \
    X(EvShop2End, "2026-04-01T00:00:00.000Z")                                                                          \
    X(EvBoardEnd, "2026-07-01T00:00:00.000Z")                                                                          \
    X(EvBingoEnd, "2026-07-01T00:00:00.000Z")                                                                          \
    X(EvShopEnd, "2026-07-01T00:00:00.000Z")                                                                           \
    X(EvBingoShopEnd, "2026-06-01T23:59:59")                                                                           \
    X(EvBoardShopEnd, "2026-06-01T23:59:59")                                                                           \
    X(EvPassEnd, "2026-07-01T00:00:00.000Z")                                                                           \
    X(EvApologyEnd, "2026-05-31T23:59:59")                                                                             \
    X(CostRank_Start, "03/02/2026 00:00:00")                                                                           \
    X(BlockedShopIDs, "")                                                                                              \
    X(ServerCharts, "")                                                                                                \
    X(ServerCharts_2, "")                                                                                              \
    X(ServerCharts_3, "")                                                                                              \
    X(ServerCharts_4, "")                                                                                              \
    X(ServerCharts_5, "")
#define REMOTE_TEXT(name, otherwise)                                                                                   \
    static std::string name()                                                                                          \
    {                                                                                                                  \
        return GetString(#name, otherwise);                                                                            \
    }
    REMOTE_TEXTS(REMOTE_TEXT)
#undef REMOTE_TEXT

    static DateTime CostRankOpenDate();
    // Reads BlockedShopIDs at each call, so a download can block or release a product while the
    // game runs.
    static bool IsBlockedShop(int shopID);
    // Takes ServerCharts_5 alone: entries are split at commas, table and file at a colon. An entry
    // that isn't such a pair is skipped.
    static std::map<std::string, std::string> GetServerChartDict(); // table name → file id

private:
    // unloaded counts while the JSON is null, missing once there is an object without the key.
    static bool IsOn(std::string_view key, bool unloaded, bool missing);

    // Replaced as a whole by a successful Download and not changed in part, so all accessors agree
    // on one configuration.
    static inline JsonValue json; // null until the first download
    static inline std::string lastError;
};
