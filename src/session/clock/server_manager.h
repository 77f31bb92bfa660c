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
    // Asks the service; the clock runs on meanwhile.
    static Task<> CalculateServerTime(Backend::Caller caller = Backend::Caller::Player);
    static DateTime ConvertToKr(DateTime utc) { return ServerZone::FromUtc(utc); }

    static void CheckError(Backend::Trouble trouble);
    // Shows a message; when it is closed, the game begins again at the title.
    static void MessageAndTitle(const std::string& text);

    void OnCreated() override;
    void OnPaused(bool paused) override;

private:
    // Sets the clock. When it is far from the last time that the player saw, as he was away or it was wrong, the game
    // begins again at the title.
    Task<> Adjust(DateTime last, Backend::Caller caller);

    static inline DateTime serverTime; // at pivotRealtime
    static inline double pivotRealtime = 0;
    DateTime pauseServerTime;
};
