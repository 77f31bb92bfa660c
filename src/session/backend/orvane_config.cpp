/*
 * Reads the service's addresses from the settings once, at first use, and picks the one for the
 * chosen kind of connection.
 */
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

const std::string& OrvaneConfig::Domain(::ConnectionType type) const
{
    switch (type) {
    case ConnectionType::Dev:
        return ServerDomainDev;
    case ConnectionType::Live:
        return ServerDomainLive;
    case ConnectionType::Custom:
        return ServerDomainCustom;
    // Local, and any value without a case of its own.
    default:
        return ServerDomainLocal;
    }
}

bool OrvaneConfig::TryGetDomain(std::string& domain)
{
    const OrvaneConfig& config = Instance();
    domain = Trim(config.Domain(config.ConnectionType));
    // "host//" becomes "host", so that paths can be added with their own slash. If nothing but
    // slashes is left, npos + 1 is 0 and the text becomes empty.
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
