// Where the game's service is. The settings name an address for each kind of connection; whoever starts a service for
// this program sets the local one.
#pragma once

#include "engine/json/record.h"
#include "engine/templates/named_enum.h"

#include <string>

NAMED_ENUM(ConnectionType, Local, Dev, Live, Custom);

struct OrvaneConfig
{
    std::string FirebaseProject; // of the identity service
    std::string ServerDomainDev, ServerDomainLive, ServerDomainLocal, ServerDomainCustom;
    std::string BootstrapDomain; // where OV asks which versions may play; empty: the local server
    std::string ChatEndpoint;    // empty: the address that the service tells
    ::ConnectionType ConnectionType{};
    RECORD(FirebaseProject, ServerDomainDev, ServerDomainLive, ServerDomainLocal, ServerDomainCustom, BootstrapDomain,
           ChatEndpoint, ConnectionType);

    static OrvaneConfig& Instance();

    const std::string& Domain(::ConnectionType type) const; // the setting, unchanged

    // The address in use, without blanks and slashes at its end. False, and an error in the log, when there is none.
    static bool TryGetDomain(std::string& domain);
    static bool IsReachable(); // there is an address, and a network that leads to it
};
