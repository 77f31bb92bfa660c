// What a start asks of the outside services before anybody signs in, in the order of the calls.
#pragma once

#include "engine/time/task.h"

#include <optional>
#include <string>

namespace Orvane {

Task<bool> Firebase(); // whether the identity service can run on this device

// Opens the way to the backend: from here on there is an Account, whose player isn't known yet, the service's clock
// runs, and the remote configuration comes from the service.
Task<bool> InitializeBackEnd();

struct VersionAnswer
{
    bool isLatest = true; // or newer
    std::string type{};   // of the update: "2" must be installed, others may wait
    bool isServed = true; // else the service is older, or charges other prices than this game shows
};
Task<std::optional<VersionAnswer>> CheckVersion(); // none: the service didn't answer

inline constexpr int kMaintenance = 2;
Task<int> CheckMaintenance(); // the service's status; -1 when it is unknown

// Shows the makers' notice for the time of a maintenance; closing it ends the game. False: there is none.
Task<bool> ShowTempNotice();

} // namespace Orvane
