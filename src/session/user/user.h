// The client's copy of the player's save. The service keeps the save, and sends all of it after every game action.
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

    // Takes over a save, with the options and presets in it, and marks new things as new. When the save cannot be read,
    // it throws and changes nothing. `isSignIn`: other devices may have changed it since the last one came.
    void ApplyServerData(std::string_view json, DateTime serverTime, bool isSignIn = false);

    static inline Event<> UserChanged;

    // A text for the support: a code, then what happened in a few lines.
    static std::string BuildSupportError(int status, const std::string& reason, std::string_view detail,
                                         bool resultNull, bool dataEmpty);

private:
    std::unique_ptr<ServerData> data;
};

namespace Orvane {

inline std::unique_ptr<::User> User; // none until the first sign-in

// Fetches the save into a new User: what the last player had is forgotten first.
Task<bool> GetUserData(DateTime serverTime);

} // namespace Orvane
