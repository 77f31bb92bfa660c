// ServerManager: the service's clock, and the one place that tells the player when a call to the backend ran into
// trouble. It lives from the first start of the backend to the end of the program.
#pragma once

#include "core/pool/singleton_generate.h"
#include "engine/time/task.h"
#include "rules/text/server_zone.h"
#include "session/backend/backend.h"

class ServerManager : public Singleton_Generate<ServerManager>
{
public:
    static void Start(); // once; later calls only set the clock again

    // By the device's clock until the service has answered.
    static DateTime GetServerTime();
    static Task<> CalculateServerTime(); // asks the service; the clock runs on meanwhile
    static DateTime ConvertToKr(DateTime utc) { return ServerZone::FromUtc(utc); }

    static void CheckError(Backend::Trouble trouble);
    // Shows a message; when it is closed, the game begins again at the title.
    static void MessageAndTitle(const std::string& text);

    void OnCreated() override;
    void OnPaused(bool paused) override; // a long absence ends at the title

private:
    Task<> Return();

    static inline DateTime serverTime; // at pivotRealtime
    static inline double pivotRealtime = 0;
    DateTime pauseServerTime;
};
