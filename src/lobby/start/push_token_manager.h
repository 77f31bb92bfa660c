// PushTokenManager: the device's permission to show notifications, for which the player is asked when this is first
// used, and the device's address for those who send them.
#pragma once

#include "core/pool/singleton_generate.h"
#include "engine/time/task.h"

class PushTokenManager : public Singleton_Generate<PushTokenManager>
{
public:
    static Task<> GetPushToken(); // tells the backend where this device is reached
    static bool IsNotificationAllowed();
    static void OpenSettings(); // of the device, for this game

    void OnCreated() override;
};
