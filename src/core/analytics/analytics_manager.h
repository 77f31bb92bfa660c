// What the game reports about its players. Events of the analytics service are dropped until it has been started;
// those of the attribution service are always sent.
#pragma once

#include "core/sdk/analytics_sdk.h"
#include "engine/objects/component.h"

// For a report: the value's name or, without one, its number.
template <class E>
std::string NameOrNumber(E value)
{
    const std::string_view name = EnumName(value);
    return name.empty() ? std::to_string(static_cast<int>(value)) : std::string(name);
}

class AnalyticsManager
{
public:
    static void Start();

    static void ErrorEvents(const std::string& message);
    static void SendDesignEvent(const std::string& eventName, float eventValue);
    static void ProgressionEvent(ProgressionStatus status, const std::string& progression_01,
                                 const std::string& progression_02, const std::string& progression_03, int score);
    static void AdEvents(const std::string& placement); // a rewarded ad is shown
    static void ResourceEvent(ResourceFlow source, const std::string& rewardType, int64_t amount,
                              const std::string& acquisition, int itemId);

    // To the attribution service.
    static void SetUser(const std::string& userId);
    static void SendAirbridgeEvent(const std::string& category, const JsonObject& customAttributes);
    static void SendEvent(const std::string& key, const JsonObject& properties) { SendAirbridgeEvent(key, properties); }

    // A setting that the analytics service keeps for this player; asked for once.
    static const std::string& GetAB(const std::string& key);
};

// Start the services; the start-up scene holds one of each.
class MyAnalytics : public Component
{
public:
    void OnFirstFrame() override { AnalyticsManager::Start(); }
};
class FacebookInit : public Component
{
public:
    void OnCreated() override;
};
