/*
 * Downloads the configuration and answers questions about it from one shared JSON value. Download
 * asks the source that SetSource gave, checks the reply, and replaces the JSON only when the new
 * one is an object; the getters read whatever is in force. A success also sets the switch and the
 * opening date of the weekly rank.
 */
#include "core/config/remote_config.h"

#include "core/analytics/analytics_manager.h"
#include "core/analytics/error_report.h"
#include "engine/device/log.h"
#include "engine/json/json.h"
#include "engine/text/strings.h"
#include "rules/save/weekly_rank.h"
#include "rules/shop/shop_rules.h"

#include <algorithm>

namespace {

RemoteConfig::Source source;

struct UnreadableReport : FailureReport
{
    int status = 200;
    RECORD(type, status, errorName, detail, userId, version, platform);
};

} // namespace

void RemoteConfig::SetSource(Source newSource)
{
    source = std::move(newSource);
}

Task<bool> RemoteConfig::Download()
{
    lastError.clear();
    Reply reply;
    // Without a source the reply keeps its default status 503 and ends as a failed download.
    if (source)
        reply = co_await source();
    if (reply.status != 200) {
        lastError = fmt::format("RemoteConfig {}", reply.status);
        Log::Warning("RemoteConfig download failed: {}", lastError);
        co_return false;
    }
    // The text for JSON that can be parsed but is, say, a list.
    std::string fault = "not an object";
    std::optional<JsonValue> loaded = Json::Parse<JsonValue>(reply.text, &fault);
    if (!loaded || !loaded->IsObject()) {
        lastError = "RemoteConfig ParseError";
        Log::Warning("RemoteConfig parse failed: {}", fault);
        AnalyticsManager::ErrorEvents(Json::Write(UnreadableReport{{"RemoteConfigFailure", "ParseError", fault}}));
        co_return false;
    }
    json = std::move(*loaded);
    // Set after the new JSON is in place, since both getters read it.
    Quests::WeeklyRank::enabled = b_costRank();
    Quests::WeeklyRank::OpenDate = CostRankOpenDate();
    co_return true;
}

std::string RemoteConfig::GetString(std::string_view key, std::string_view otherwise)
{
    const JsonValue* value = json.Find(key);
    return value ? value->ToText() : std::string(otherwise);
}

bool RemoteConfig::IsOn(std::string_view key, bool unloaded, bool missing)
{
    return json.IsNull() ? unloaded : json[key].ToBool(missing);
}

DateTime RemoteConfig::CostRankOpenDate()
{
    return Quests::WeeklyRank::ReadOpenDate(CostRank_Start());
}

bool RemoteConfig::IsBlockedShop(int shopID)
{
    return ShopRules::IsListed(BlockedShopIDs(), shopID);
}

std::map<std::string, std::string> RemoteConfig::GetServerChartDict()
{
    std::map<std::string, std::string> files;
    const std::string list = ServerCharts_5();
    for (const std::string_view entry : Split(list, ',')) {
        const std::vector<std::string_view> parts = Split(entry, ':');
        // "a:1, b : 2, c" gives file 1 for a and file 2 for b; c names no file and is left out. Of
        // two entries for one table the later one wins.
        if (parts.size() == 2 && !Trim(parts[0]).empty() && !Trim(parts[1]).empty())
            files[std::string(Trim(parts[0]))] = Trim(parts[1]);
    }
    return files;
}
