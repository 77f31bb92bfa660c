#include "session/backend/orvane_config.h"

#include "engine/assets/text_asset.h"
#include "engine/device/device.h"
#include "engine/device/log.h"
#include "engine/text/strings.h"

OrvaneConfig& OrvaneConfig::Instance()
{
    static OrvaneConfig config = ReadSettings<OrvaneConfig>("OrvaneConfig");
    return config;
}

bool OrvaneConfig::TryGetDomain(std::string& domain)
{
    const OrvaneConfig& config = Instance();
    const auto address = [&config]() -> std::string_view {
        switch (config.ConnectionType) {
        case ConnectionType::Dev:
            return config.ServerDomainDev;
        case ConnectionType::Live:
            return config.ServerDomainLive;
        case ConnectionType::Custom:
            return config.ServerDomainCustom;
        default:
            return config.ServerDomainLocal;
        }
    };
    domain = Trim(address());
    domain.resize(domain.find_last_not_of('/') + 1);
    if (domain.empty())
        Log::Error("[CloudManager:Orvane] Server domain is empty. ConnectionType={}. Set it in OrvaneConfig.",
                   EnumName(config.ConnectionType));
    return !domain.empty();
}

bool OrvaneConfig::IsReachable()
{
    std::string domain;
    return TryGetDomain(domain) && Device::NetworkTo(domain) != Device::Network::None;
}
