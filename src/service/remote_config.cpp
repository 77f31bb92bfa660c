// The remote configuration: texts/RemoteConfig.json, which the asset check keeps complete.
#include "engine/assets/text_asset.h"
#include "service/service.h"

namespace {

JsonValue RemoteConfig(Call&, const NoBody&)
{
    JsonValue configuration;
    std::string fault = "there is no such file";
    const std::optional<std::string> text = ReadTextAsset("texts/RemoteConfig.json");
    if (!text || Json::Read(*text, configuration, &fault) != JsonRead::Done)
        throw std::runtime_error("texts/RemoteConfig.json: " + fault);
    return configuration;
}
const Route remoteConfig{"/remoteconfig", &RemoteConfig};

} // namespace
