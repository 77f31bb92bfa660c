/*
 * Shows rewarded ads one at a time and turns the ad service's notices into a single yes or no for
 * the caller. ShowRewarded opens a fresh `answer` and waits for it; OnNotice completes it, keeps
 * the next ad loading and passes on revenue. Init has to run first, since it connects the notices.
 */
#include "core/ads/app_lovin.h"

#include "core/popups/toast_manager.h"
#include "core/sdk/analytics_sdk.h"
#include "engine/assets/text_asset.h"
#include "engine/device/application.h"
#include "engine/device/device.h"
#include "engine/input/first_look.h"
#include "engine/objects/world.h"
#include "engine/time/timer.h"
#include "rules/save/user_option.h"
#include "rules/text/lan.h"

#include <cmath>

namespace {

struct Settings
{
    std::string adUnitId;
    std::string partnerKey; // of the ad service, as the attribution service calls it
    RECORD(adUnitId, partnerKey);

    static const Settings& Get()
    {
        static const Settings settings = ReadSettings<Settings>("Ads");
        return settings;
    }
};

void ReportRevenue(const AdImpression& impression)
{
    constexpr const char* kUnused = "12345"; // the service wants a value
    // NaN and infinity can't be written as JSON numbers, so they are reported as 0.
    const double revenue = std::isfinite(impression.revenue) ? impression.revenue : 0;
    const auto language = static_cast<SystemLanguage>(Device::LanguageNumber());
    const JsonObject partner = {{"app_version", Application::kVersion},
                                {"adunit_id", Settings::Get().adUnitId},
                                {"adunit_name", kUnused},
                                {"adunit_format", impression.format},
                                {"id", kUnused},
                                {"currency", "USD"},
                                {"publisher_revenue", revenue},
                                {"adgroup_id", kUnused},
                                {"adgroup_name", kUnused},
                                {"adgroup_type", kUnused},
                                {"adgroup_priority", kUnused},
                                {"country", UserOption::GetCountryResource(language)},
                                {"precision", impression.precision},
                                {"network_name", impression.networkName},
                                {"network_placement_id", impression.networkPlacement},
                                {"demand_partner_data", kUnused}};
    Sdk::attribution->AdImpression(
        {{"value", revenue}, {"adPartners", JsonObject{{Settings::Get().partnerKey, partner}}}});
}

} // namespace

void AppLovin::Init()
{
    if (std::exchange(isStarted, true))
        return;
    Sdk::rewardedAds->Start([](AdNotice notice, const AdImpression& impression) { // on any thread
        // Post moves the work off the service's thread, so the members need no lock. The capture
        // copies the impression, which may be gone by the time this runs.
        Post([=] { instance().OnNotice(notice, impression); });
    });
}

Task<bool> AppLovin::ShowRewarded()
{
    // A notice doesn't tell which ad it is about. So the next ad waits until a late reward for the last one can't come.
    if (const Task<bool> last = answer; isClosed)
        co_await last;
    // Tested after the wait above, during which the next ad may have finished loading.
    if (!Sdk::rewardedAds->IsReady(Settings::Get().adUnitId)) {
        ToastManager::SetText(Lan::Get("NoAds"), 1);
        co_return false;
    }
    // Whoever still waits for that ad gets his false here; replacing `answer` first would leave
    // him waiting.
    answer.Complete(false); // of an ad that never ended
    answer = Completion<bool>();
    isClosed = false;
    Sdk::rewardedAds->Show(Settings::Get().adUnitId);
    co_return co_await answer;
}

void AppLovin::OnNotice(AdNotice notice, const AdImpression& impression)
{
    constexpr float kRewardDelay = 1; // some networks tell of the reward after the ad was closed
    switch (notice) {
    case AdNotice::Loaded:
        retryAttempt = 0;
        break;
    case AdNotice::LoadFailed:
        LoadLater();
        break;
    case AdNotice::DisplayFailed:
        answer.Complete(false);
        Sdk::rewardedAds->Load(Settings::Get().adUnitId);
        break;
    case AdNotice::Hidden:
        // From here until the next ad is shown, ShowRewarded waits for this ad's answer first.
        isClosed = true;
        FirstLook::LookOnly(World::PersistentRoot()); // the rewards for it have opened beneath
        // The timer holds this ad's own answer, so it can't end a later one. A reward that arrives
        // within the second has already answered true, and the false then comes too late to
        // matter. Real time is used so that a paused game doesn't delay it.
        After(this, kRewardDelay, Clock::Real, [closed = answer] { closed.Complete(false); });
        // A closed ad is used up, so the next one is loaded just as after the start.
        [[fallthrough]];
    case AdNotice::Started:
        Sdk::rewardedAds->Load(Settings::Get().adUnitId);
        break;
    case AdNotice::Rewarded:
        answer.Complete(true);
        break;
    case AdNotice::Paid:
        ReportRevenue(impression);
        break;
    }
}

void AppLovin::LoadLater()
{
    constexpr int kLongestWait = 6; // as a power of two, in seconds
    // The wait doubles with each failure: 2, 4, 8 seconds and so on up to 64. As the counter
    // begins at 3, a failure before any ad has loaded waits 16 seconds.
    const float seconds = std::ldexp(1.0f, std::min(++retryAttempt, kLongestWait));
    After(this, seconds, Clock::Real, [] { Sdk::rewardedAds->Load(Settings::Get().adUnitId); });
}
