#include "core/sdk/analytics_sdk.h"

#include "engine/device/log.h"
#include "engine/json/json.h"
#include "engine/time/loop.h"

namespace {

class LocalAnalytics : public AnalyticsSdk
{
public:
    void Start() override { Log::Info("[Analytics] started"); }
    void Error(const std::string& message) override { Log::Info("[Analytics] error {}", message); }
    void Design(const std::string& event, float value) override { Log::Info("[Analytics] {} = {}", event, value); }
    void Progression(ProgressionStatus status, const std::string& first, const std::string& second,
                     const std::string& third, int score) override
    {
        // The status is logged as its number: 1 for Start, 2 for Complete, 3 for Fail.
        Log::Info("[Analytics] progression {} {}:{}:{} {}", static_cast<int>(status), first, second, third, score);
    }
    void RewardedAd(const std::string& network, const std::string& placement) override
    {
        Log::Info("[Analytics] ad {} {}", network, placement);
    }
    void Resource(ResourceFlow flow, const std::string& currency, int64_t amount, const std::string& itemType,
                  const std::string& itemId) override
    {
        // A Sink of 30 gems for a sword from the shop ends as "resource 2 gems 30 shop:sword".
        Log::Info("[Analytics] resource {} {} {} {}:{}", static_cast<int>(flow), currency, amount, itemType, itemId);
    }
    // Empty for each key, so callers need a default of their own.
    std::string RemoteSetting(const std::string&) override { return {}; }
};

class LocalAttribution : public AttributionSdk
{
public:
    void SetUser(const std::string& userId) override { Log::Info("[Attribution] user {}", userId); }
    void Event(const std::string& name, const JsonObject& attributes) override
    {
        Log::Info("[Attribution] {} {}", name, Json::Write(JsonValue(attributes)));
    }
    void AdImpression(const JsonObject& attributes) override { Event("ad impression", attributes); }
};

class LocalSocial : public SocialSdk
{
public:
    bool IsStarted() override { return started; }
    void Start(std::function<void(bool)> answer) override
    {
        started = true;
        // Posted rather than called here, to keep the promise of an answer in a later frame;
        // IsStarted is already true before that answer comes.
        Post([answer = std::move(answer)] { answer(true); });
    }
    void ReportActivation() override { Log::Info("[Social] activated"); }

private:
    bool started = false;
};

} // namespace

// These are filled during static initialization, whose order between source files isn't fixed, so
// other static initializers must not count on them.
std::unique_ptr<AnalyticsSdk> Sdk::analytics = std::make_unique<LocalAnalytics>();
std::unique_ptr<AttributionSdk> Sdk::attribution = std::make_unique<LocalAttribution>();
std::unique_ptr<SocialSdk> Sdk::social = std::make_unique<LocalSocial>();
