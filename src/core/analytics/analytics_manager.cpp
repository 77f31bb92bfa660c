/*
 * Passes the game's reports on to the analytics, attribution and social services. Analytics calls
 * look at `started` first, while attribution calls go through ToAttribution, which keeps their
 * failures from the caller. The two components at the end start the services from the scene.
 */
#include "core/analytics/analytics_manager.h"

#include "core/sdk/rewarded_ads_sdk.h"
#include "engine/device/log.h"
#include "engine/lists.h"

#include <map>

const AtStart analyticsManager{[] { Types::Add<FacebookInit, MyAnalytics>(); }};

namespace {

// Set once by Start and never cleared, so a second MyAnalytics in the same run changes nothing.
bool started = false;

template <class Call>
void ToAttribution(Call call)
{
    // Only standard exceptions are caught and logged; a report must not interrupt the play that
    // caused it.
    try {
        call(*Sdk::attribution);
    } catch (const std::exception& failure) { // the game goes on without it
        Log::Warning("The attribution service was not told: {}", failure.what());
    }
}

} // namespace

void AnalyticsManager::Start()
{
    if (std::exchange(started, true))
        return;
    Sdk::analytics->Start();
}

void AnalyticsManager::ErrorEvents(const std::string& message)
{
    if (started)
        Sdk::analytics->Error(message);
}

void AnalyticsManager::SendDesignEvent(const std::string& eventName, float eventValue)
{
    if (started)
        Sdk::analytics->Design(eventName, eventValue);
}

void AnalyticsManager::ProgressionEvent(ProgressionStatus status, const std::string& progression_01,
                                        const std::string& progression_02, const std::string& progression_03, int score)
{
    if (started)
        Sdk::analytics->Progression(status, progression_01, progression_02, progression_03, score);
}

void AnalyticsManager::AdEvents(const std::string& placement)
{
    if (started)
        Sdk::analytics->RewardedAd(Sdk::rewardedAds->Name(), placement);
}

void AnalyticsManager::ResourceEvent(ResourceFlow source, const std::string& rewardType, int64_t amount,
                                     const std::string& acquisition, int itemId)
{
    if (started)
        Sdk::analytics->Resource(source, rewardType, amount, acquisition, std::to_string(itemId));
}

void AnalyticsManager::SetUser(const std::string& userId)
{
    ToAttribution([&userId](AttributionSdk& service) { service.SetUser(userId); });
}

void AnalyticsManager::SendAirbridgeEvent(const std::string& category, const JsonObject& customAttributes)
{
    ToAttribution([&](AttributionSdk& service) { service.Event(category, customAttributes); });
}

const std::string& AnalyticsManager::GetAB(const std::string& key)
{
    static std::map<std::string, std::string> settings;
    const auto* known = FindValue(settings, key);
    // The first answer is kept for the whole run, even an empty one, so ask only when the service
    // can already give the right value. The returned reference stays valid because a std::map
    // doesn't move its entries when others are added.
    return known ? *known : settings.emplace(key, Sdk::analytics->RemoteSetting(key)).first->second;
}

void FacebookInit::OnCreated()
{
    // The service may already be running when this component is created; then only the activation
    // is reported.
    if (Sdk::social->IsStarted()) {
        Sdk::social->ReportActivation();
        return;
    }
    // The activation waits for the callback, and a failed start reports none.
    Sdk::social->Start([](bool isStarted) {
        if (isStarted)
            Sdk::social->ReportActivation();
    });
}
