/*
 * Follows the analytics and the error report from before their start to the first reported error.
 * Two fake services write into the shared lists, where the test reads what got through. It matters
 * that events are sent both before and after Start.
 */
#include "core/analytics/analytics_manager.h"
#include "core/analytics/error_report.h"
#include "core/player_files.h"
#include "engine/device/log.h"
#include "engine/time/loop.h"

#include <gtest/gtest.h>

namespace {

// Kept outside the fakes, since these are handed over to the Sdk.
std::vector<std::string> errors;
std::vector<std::string> events;

class Analytics : public AnalyticsSdk
{
public:
    void Start() override {}
    void Error(const std::string& message) override { errors.push_back(message); }
    void Design(const std::string& event, float) override { events.push_back(event); }
    void Progression(ProgressionStatus, const std::string&, const std::string&, const std::string&, int) override {}
    void RewardedAd(const std::string&, const std::string&) override {}
    void Resource(ResourceFlow, const std::string&, int64_t, const std::string&, const std::string&) override {}
    std::string RemoteSetting(const std::string&) override { return {}; }
};
class Attribution : public AttributionSdk
{
public:
    void Event(const std::string& name, const JsonObject&) override
    {
        events.push_back(name);
        // Thrown after the event has been noted. The calls below must return normally although
        // this service fails each time.
        throw std::runtime_error("offline");
    }
    void SetUser(const std::string&) override {}
    void AdImpression(const JsonObject&) override {}
};

// The services start once in a process, so this is one story.
TEST(AnalyticsTest, DropsEarlyEventsAndReportsTheFirstError)
{
    const PlayerFiles files;
    Sdk::analytics = std::make_unique<Analytics>();
    Sdk::attribution = std::make_unique<Attribution>();
    // Before Start the design event is dropped, while the attribution event already goes out.
    AnalyticsManager::SendDesignEvent("early", 0);
    AnalyticsManager::SendEvent("Login", {});
    EXPECT_EQ(events, std::vector<std::string>{"Login"});
    AnalyticsManager::Start();
    AnalyticsManager::SendDesignEvent("late", 0);
    EXPECT_EQ(events.back(), "late");

    // Of the four lines below only "first" is reported: a warning is no error, the RenderTexture
    // message is passed over, and "second" comes after the one report that is made.
    ErrorLog::ReportFirstError();
    Log::Warning("a warning");
    Log::Error("RenderTexture is too small");
    Log::Error("first");
    Log::Error("second");
    Loop::Step();
    // The test must stop here if the list is empty, because its first element is read next.
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_NE(errors[0].find(R"("con":"first")"), std::string::npos);
    EXPECT_NE(errors[0].find(R"("popup":"no")"), std::string::npos);
    EXPECT_EQ(events.back(), "Error");
    // Without this, errors of later tests in the process would still go to the hook.
    Log::SetHook(nullptr);
    Loop::Reset();
}

} // namespace
