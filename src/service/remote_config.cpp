// It stands in texts/RemoteConfig.json, which the asset check keeps complete.
#include "service/remote_config.h"

#include "engine/assets/text_asset.h"
#include "rules/shop/shop_rules.h"
#include "service/service.h"

namespace {

const JsonValue& Configuration()
{
    static const JsonValue configuration = [] {
        JsonValue read;
        std::string fault = "there is no such file";
        const std::optional<std::string> text = ReadTextAsset("texts/RemoteConfig.json");
        if (!text || Json::Read(*text, read, &fault) != JsonRead::Done)
            throw std::runtime_error("texts/RemoteConfig.json: " + fault);
        return read;
    }();
    return configuration;
}

JsonValue Answer(Call&, const NoBody&)
{
    return Configuration();
}
const Route route{"/remoteconfig", &Answer};

} // namespace

bool ServiceConfig::HasEnded(std::string_view event, DateTime now)
{
    const std::optional<DateTime> end = DateTime::Parse(Configuration()[event].Text());
    return end && now > *end;
}

bool ServiceConfig::IsBlockedShop(int shopId)
{
    return ShopRules::IsListed(Configuration()["BlockedShopIDs"].Text(), shopId);
}
