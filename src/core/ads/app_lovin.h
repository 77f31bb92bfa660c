// Rewarded ads. One is always loaded ahead.
#pragma once

#include "core/pool/singleton_generate.h"
#include "core/sdk/rewarded_ads_sdk.h"
#include "engine/time/async.h"

class AppLovin : public Singleton_Generate<AppLovin>
{
public:
    void Init(); // later calls change nothing

    // True when the player earned the reward. A closed or failed ad answers false, and at once when there is none to
    // show, which a toast tells him.
    Task<bool> ShowRewarded();

private:
    void OnNotice(AdNotice notice, const AdImpression& impression);
    void LoadLater();

    bool isStarted = false;
    int retryAttempt = 3;    // failed loads in a row; the first one of all waits long
    Completion<bool> answer; // of the ad shown last
    bool isClosed = false;   // that one
};
