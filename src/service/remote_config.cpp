// The remote configuration stands in texts/RemoteConfig.json, which the asset check keeps complete.
#include "service/remote_config.h"

#include "engine/assets/text_asset.h"
#include "rules/main_ui_helper.h"
#include "rules/quests/quest_helper.h"
#include "rules/save/weekly_rank.h"
#include "rules/shared/edition.h"
#include "rules/shop/shop_rules.h"
#include "service/charts.h"
#include "service/service.h"

namespace {

const JsonValue& Configuration()
{
    // Read once, at first use, and then shared by reference for as long as the program runs. If
    // reading throws, nothing is kept and the next call tries again.
    static const JsonValue configuration = [] {
        JsonValue read;
        std::string fault = "there is no such file";
        const std::optional<std::string> text = ReadTextAsset("texts/RemoteConfig.json");
        // The preset message stands if there is no text; a failed parse puts its own in its place.
        if (!text || Json::Read(*text, read, &fault) != JsonRead::Done)
            throw std::runtime_error("texts/RemoteConfig.json: " + fault);
        return read;
    }();
    return configuration;
}

// Events whose end is "month" run until the next one begins, and begin anew with it.
constexpr std::string_view kMonth = "month";

JsonValue Answer(Call& call)
{
    // A copy, so the values filled in below hold for this answer only and the shared configuration
    // keeps its "month".
    JsonObject answer = Configuration().Members();
    for (auto& [name, value] : answer)
        if (value.Text() == kMonth)
            value = MainUiHelper::GetEndOfMonthMidnight(call.now).ToText("yyyy-MM-ddTHH:mm:ss");
        else if (name == "ServerCharts_5")
            value = ServiceCharts::List();
    answer.emplace_back("edition", Edition::Own());
    return answer;
}
const Route route{"/remoteconfig", &Answer};

} // namespace

// As the first use reads the file, a missing or broken one already throws here. The two settings
// go into static members, where the rules find them without knowing the service.
void ServiceConfig::Load()
{
    Quests::WeeklyRank::enabled = Configuration()["b_costRank"].ToBool(true);
    Quests::WeeklyRank::OpenDate = Quests::WeeklyRank::ReadOpenDate(Configuration()["CostRank_Start"].Text());
}

bool ServiceConfig::HasEnded(std::string_view event, DateTime now)
{
    const std::optional<DateTime> end = QuestHelper::ReadEnd(Configuration()[event].Text());
    // At the very moment of its end an event still runs.
    return end && now > *end;
}

bool ServiceConfig::IsBlockedShop(int shopId)
{
    return ShopRules::IsListed(Configuration()["BlockedShopIDs"].Text(), shopId);
}
