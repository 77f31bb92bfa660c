/*
 * Makes the text that stands for a build's version and prices, and compares two such texts. Equal
 * texts are served; otherwise only the versions before the colon decide.
 */
#include "rules/shared/edition.h"

#include "engine/crypto/crypto.h"
#include "engine/device/application.h"
#include "rules/charts/chart.h"
#include "rules/charts/csv_reader.h"
#include "rules/text/version_number.h"

namespace {

// The texts are hashed in this order, so moving an entry changes the digest.
constexpr Chart kPrices[] = {Chart::Chart_Bingo, Chart::Chart_DailyShop, Chart::Chart_GuildShop,
                             Chart::Chart_Lv,    Chart::Chart_Shop,      Chart::Chart_WeeklyRankShop};

std::optional<VersionNumber> VersionOf(std::string_view edition)
{
    return VersionNumber::Parse(edition.substr(0, edition.find(':')));
}

} // namespace

std::string Edition::Own()
{
    static const std::string own = [] {
        std::string prices;
        for (const Chart table : kPrices)
            prices += CSVReader::ReadText(ChartName(table)).value_or("");
        // Only these two columns count; other changes to the map table leave the digest alone.
        for (const ChartRow& map : CSVReader::ReadFile(ChartName(Chart::Chart_MapManager)))
            prices.append(map.Text("Ticket")).append(",").append(map.Text("Sotang")) += '\n';
        return Application::kVersion + ":" + Crypto::Sha256(prices);
    }();
    return own;
}

bool Edition::IsServed(std::string_view game, std::string_view service)
{
    // Two digests under one version are not served. A game version that does not parse is an empty
    // optional, which sorts below any parsed one.
    return game == service || VersionOf(game) < VersionOf(service);
}
