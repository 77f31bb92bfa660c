// The player's save on this device. The service keeps the save: every game action brings all of it, and the client
// takes its copy from there.
#pragma once

#include "engine/time/event.h"
#include "engine/time/task.h"
#include "rules/save/server_data.h"

#include <memory>

class User
{
public:
    ~User();

    const ServerData* Data() const { return data.get(); } // none until the first save has come
    std::string LastError; // what to tell the support about the last failed request for the save; empty when it worked

    // Asks for the save; a new player gets one.
    Task<bool> EnsureOrvaneUserData(DateTime serverTime);

    // Takes a save over, with the records of this device that travel with it; marks what is new. Throws when it cannot
    // be read, and nothing has changed then.
    void ApplyServerData(std::string_view json, DateTime serverTime);

    static inline Event<> UserChanged;

    // A text for the support: a code, then what happened in a few lines.
    static std::string BuildSupportError(int status, const std::string& reason, std::string_view detail,
                                         bool resultNull, bool dataEmpty);

private:
    std::unique_ptr<ServerData> data;
};

namespace Orvane {

inline std::unique_ptr<::User> User; // none until the first sign-in

// With a new holder: what the last player had is forgotten first.
Task<bool> GetUserData(DateTime serverTime);

} // namespace Orvane
