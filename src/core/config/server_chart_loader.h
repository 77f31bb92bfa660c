// Takes the tables that the remote configuration lists from the backend's content service and gives them to the chart
// store, where they replace the shipped ones. Nothing here can keep the player out of the lobby: what does not arrive
// whole stays as shipped, and the next lobby entry tries again.
#pragma once

#include "engine/json/record.h"
#include "engine/time/task.h"

#include <optional>
#include <string>
#include <vector>

struct PublishedChart
{
    std::string chartId;
    std::string fileId; // the version that counts
    RECORD(chartId, fileId);
};
struct ChartContent
{
    std::string chartId;
    std::string rows; // JSON list of row objects
    RECORD(chartId, rows);
};

class ChartContentService
{
public:
    virtual ~ChartContentService() = default;

    // Both throw what went wrong.
    virtual Task<std::vector<PublishedChart>> GetTable() = 0;
    virtual Task<std::vector<ChartContent>> GetContents(std::vector<std::string> chartIds) = 0;
};

class ServerChartLoader
{
public:
    static void SetService(ChartContentService* newService); // forgets what the lobby has shown
    // At each lobby entry: a game that stays open for days would else show old prices. Loads each version once.
    static Task<> LoadServerCharts();
    static bool IsUpToDate(); // by the newest remote configuration
    // By what the lobby shows prices and matches are played, also on the way from there into a battle: a digest of the
    // list, and the game's edition. Empty before the first.
    static std::string Shown();
};
