// ServerManager: the service's clock, and the one answer to what any call to the backend may run into. It lives from
// the first start of the backend to the end of the program.
#pragma once

#include "core/pool/singleton_generate.h"
#include "engine/time/task.h"
#include "rules/text/server_zone.h"
#include "session/backend/backend.h"

class ServerManager : public Singleton_Generate<ServerManager>
{
public:
    static void Start(); // once; later calls only set the clock again

    // Until the service was asked, and when it can't be, the device's clock counts.
    static DateTime GetServerTime();
    static Task<> CalculateServerTime(); // asks the service; the clock runs on meanwhile
    static DateTime ConvertToKr(DateTime utc) { return ServerZone::FromUtc(utc); }

    static void CheckError(Backend::Trouble trouble);
    // A message that can only be closed, and then the game begins again at the title.
    static void MessageAndTitle(const std::string& text);

    void OnCreated() override;
    void OnPaused(bool paused) override; // a long absence ends at the title

private:
    Task<> Return();

    static inline DateTime serverTime; // at pivotRealtime
    static inline double pivotRealtime = 0;
    DateTime pauseServerTime;
};
