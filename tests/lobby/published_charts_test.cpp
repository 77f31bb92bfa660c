// Tables that the service publishes, on their way into the game.
#include "lobby/lobby_player.h"
#include "rules/charts/chart_manager.h"

#include <fstream>

namespace {

TEST_F(LobbyPlayer, PublishedTablesReplaceTheShippedOnesInTheLobby)
{
    service.reset();
    std::filesystem::create_directories(folder / "charts");
    std::ofstream(folder / "charts/Chart_Relics.json") << R"([{"ParserID": 7, "Name": "published"}])";
    // These count for nobody.
    std::ofstream(folder / "charts/Chart_Unit.json") << R"([{"Name": "without an id"}])";
    std::ofstream(folder / "charts/Chart_MapManager.json") << R"([{"ParserID": 11, "Type": 2, "Sotang": "half"}])";
    service = std::make_unique<LocalService>(folder);
    OrvaneConfig::Instance().ServerDomainLocal = service->Address();

    EnterLobby([](ServerData&) {});
    EXPECT_EQ(ChartManager::GetData(Chart::Chart_Relics, 7, "Name"), "published");
    EXPECT_GT(ChartManager::GetChartCount(Chart::Chart_Unit), 1);
    EXPECT_GT(ChartManager::GetChartCount(Chart::Chart_MapManager), 1);
}

} // namespace
