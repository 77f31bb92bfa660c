// Outside services that hear what players do. The program chooses them at its start; until it does, local ones stand in
// and write to the log.
#pragma once

#include "engine/json/json_value.h"

#include <functional>
#include <memory>
#include <string>

enum class ProgressionStatus
{
    Start = 1,
    Complete,
    Fail
};
enum class ResourceFlow
{
    Source = 1,
    Sink
};

class AnalyticsSdk
{
public:
    virtual ~AnalyticsSdk() = default;

    virtual void Start() = 0;
    virtual void Error(const std::string& message) = 0;
    virtual void Design(const std::string& event, float value) = 0;
    virtual void Progression(ProgressionStatus status, const std::string& first, const std::string& second,
                             const std::string& third, int score) = 0;
    virtual void RewardedAd(const std::string& network, const std::string& placement) = 0;
    virtual void Resource(ResourceFlow flow, const std::string& currency, int64_t amount, const std::string& itemType,
                          const std::string& itemId) = 0;
    virtual std::string RemoteSetting(const std::string& key) = 0;
};

class AttributionSdk
{
public:
    virtual ~AttributionSdk() = default;

    virtual void SetUser(const std::string& userId) = 0;                           // from now on
    virtual void Event(const std::string& name, const JsonObject& attributes) = 0; // attributes of the game's own
    virtual void AdImpression(const JsonObject& attributes) = 0;                   // attributes of the service
};

class SocialSdk
{
public:
    virtual ~SocialSdk() = default;

    virtual bool IsStarted() = 0;
    virtual void Start(std::function<void(bool started)> answer) = 0; // answers once, in a later frame
    virtual void ReportActivation() = 0;
};

namespace Sdk {

extern std::unique_ptr<AnalyticsSdk> analytics;
extern std::unique_ptr<AttributionSdk> attribution;
extern std::unique_ptr<SocialSdk> social;

} // namespace Sdk
