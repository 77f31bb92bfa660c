#include "core/ads/app_lovin.h"
#include "core/core.h"
#include "core/player_files.h"
#include "engine/assets/asset_root.h"
#include "engine/engine.h"
#include "engine/time/loop.h"
#include "engine/time/timer.h"
#include "paths.h"

#include <gtest/gtest.h>

namespace {

using Ending = LocalRewardedAds::Ending;

// An ad service whose loads can be counted.
class CountingAds : public LocalRewardedAds
{
public:
    int loads = 0;
    void Load(const std::string& unit) override
    {
        ++loads;
        LocalRewardedAds::Load(unit);
    }
};

class Ads : public testing::Test
{
protected:
    PlayerFiles files;
    CountingAds& service;

    Ads() : service(*new CountingAds)
    {
        SetAssetRoot(GAME_ASSETS);
        RegisterEngineTypes();
        StartCore();
        Sdk::rewardedAds.reset(&service);
    }
    ~Ads() override { Loop::Reset(); }

    static void Seconds(float seconds)
    {
        for (float passed = 0; passed < seconds; passed += 0.1f)
            Loop::Step(0.1f);
    }
    // 1 or 0, −1 while there is none.
    static std::shared_ptr<int> Show()
    {
        auto result = std::make_shared<int>(-1);
        Keep(AppLovin::instance().ShowRewarded(), result);
        return result;
    }
    static Task<> Keep(Task<bool> ad, std::shared_ptr<int> result) { *result = co_await ad; }
};

TEST_F(Ads, EachRequestIsAnsweredOnce)
{
    AppLovin::instance().Init();
    Loop::Step();
    const std::pair<Ending, int> cases[] = {{Ending::Reward, 1}, {Ending::Closed, 0}, {Ending::DisplayFails, 0}};
    for (const auto& [ending, expected] : cases) {
        service.ending = ending;
        const auto result = Show();
        Loop::Step();
        EXPECT_EQ(*Show(), 0); // none is ready while one is shown
        EXPECT_EQ(*result, -1);
        Seconds(3);
        EXPECT_EQ(*result, expected);
    }
}

TEST_F(Ads, FailedLoadsAreTriedAgainEverLater)
{
    service.ending = Ending::LoadFails;
    const Time::Request pause = Time::Stop();
    AppLovin::instance().Init();
    Seconds(15);
    EXPECT_EQ(service.loads, 1);
    Seconds(2);
    EXPECT_EQ(service.loads, 2);
    EXPECT_EQ(*Show(), 0);
    service.ending = Ending::Reward;
    Seconds(32);
    EXPECT_EQ(service.loads, 3);
    service.ending = Ending::LoadFails;
    Show();
    Seconds(2 + 2 + 4 + 0.5f); // from the beginning again
    EXPECT_EQ(service.loads, 6);
}

} // namespace
