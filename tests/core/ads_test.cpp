/*
 * Checks how AppLovin turns the notices of an ad service into one answer per request. A scripted
 * service answers loads at once and plays each ad as a coroutine that sends its notices later.
 * Show starts a request and hands out a shared number that changes when the answer comes, and
 * Seconds lets time pass in small frames. One test puts the game's own ad screen in the place of
 * the script.
 */
#include "core/ads/app_lovin.h"
#include "core/core.h"
#include "core/player_files.h"
#include "engine/assets/asset_root.h"
#include "engine/engine.h"
#include "engine/objects/world.h"
#include "engine/player.h"
#include "engine/time/loop.h"
#include "engine/time/timer.h"
#include "engine/widgets/rect_transform.h"
#include "paths.h"

#include <gtest/gtest.h>

namespace {

enum class Ending
{
    Reward,
    RewardAfterwards, // told when the ad has been closed already
    Closed,
    DisplayFails,
    LoadFails
};

// An ad service that does as it is told. An ad takes a second.
class ScriptedAds : public RewardedAdsSdk
{
public:
    // Read at Load for LoadFails and at Show for the other endings, so a test sets it before the
    // call that it is meant for.
    Ending ending = Ending::Reward;
    int loads = 0;

    std::string Name() override { return "test"; }
    void Start(Listener newListener) override
    {
        listener = std::move(newListener);
        listener(AdNotice::Started, {});
    }
    void Load(const std::string&) override
    {
        ++loads;
        ready = ending != Ending::LoadFails;
        // The notice arrives before Load returns, so a failed load is known without another frame.
        listener(ready ? AdNotice::Loaded : AdNotice::LoadFailed, {});
    }
    bool IsReady(const std::string&) override { return ready; }
    void Show(const std::string&) override
    {
        // An ad can be shown once. The next needs a Load of its own.
        ready = false;
        Play(listener, ending);
    }

private:
    // Listener and ending are copied into the coroutine. An ad under way keeps its ending when the
    // test sets another for the next one.
    static Task<> Play(Listener listener, Ending ending)
    {
        // Real time, because the game's own time may be stopped meanwhile.
        co_await Delay(1, Clock::Real);
        if (ending == Ending::DisplayFails) {
            listener(AdNotice::DisplayFailed, {});
            co_return;
        }
        if (ending == Ending::Reward)
            listener(AdNotice::Rewarded, {});
        listener(AdNotice::Hidden, {});
        if (ending != Ending::RewardAfterwards)
            co_return;
        co_await Delay(0.5f, Clock::Real);
        listener(AdNotice::Rewarded, {});
    }

    Listener listener;
    bool ready = false;
};

class Ads : public testing::Test
{
protected:
    PlayerFiles files;
    ScriptedAds& service;

    Ads() : service(*new ScriptedAds)
    {
        SetAssetRoot(GAME_ASSETS);
        RegisterEngineTypes();
        StartCore();
        // The service is owned by the Sdk from here on, and the reference is valid only until
        // another one is put in its place.
        Sdk::rewardedAds.reset(&service);
    }
    ~Ads() override { Loop::Reset(); }

    static void Seconds(float seconds)
    {
        for (float passed = 0; passed < seconds; passed += 0.1f)
            Loop::Step(0.1f);
    }
    // Whether the ad was rewarded: 1 or 0, −1 while that isn't known.
    static std::shared_ptr<int> Show()
    {
        // The number is shared because the coroutine in Keep may finish long after this method has
        // returned.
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
    const std::pair<Ending, int> cases[] = {
        {Ending::Reward, 1}, {Ending::RewardAfterwards, 1}, {Ending::Closed, 0}, {Ending::DisplayFails, 0}};
    for (const auto& [ending, expected] : cases) {
        service.ending = ending;
        const auto result = Show();
        Loop::Step();
        EXPECT_EQ(*Show(), 0); // none is ready while one is shown
        EXPECT_EQ(*result, -1);
        // Three seconds cover the longest case, whose reward comes 1.5 seconds after the start.
        Seconds(3);
        EXPECT_EQ(*result, expected);
    }
}

TEST_F(Ads, ALateRewardIsNotThatOfTheNextAd)
{
    AppLovin::instance().Init();
    Loop::Step();
    service.ending = Ending::RewardAfterwards;
    const auto first = Show();
    // The first ad closes at 1.0 and is rewarded at 1.5. The second starts at about 1.2 and closes
    // a second later, so at 1.7 the first has its reward and the second is still undecided.
    Seconds(1.2f);
    service.ending = Ending::Closed;
    const auto second = Show(); // before the reward of the first has come
    Seconds(0.5f);
    EXPECT_EQ(*first, 1);
    EXPECT_EQ(*second, -1);
    Seconds(3);
    EXPECT_EQ(*second, 0);
}

TEST_F(Ads, TheGamesOwnAdIsWatchedAndClosed)
{
    Sdk::rewardedAds = std::make_unique<LocalRewardedAds>();
    AppLovin::instance().Init();
    Loop::Step();
    for (const bool byKey : {false, true}) {
        const auto result = Show();
        Loop::Step();
        // The reference turns empty when the screen is destroyed, which is how the test sees below
        // that it has closed.
        const Ref<Object> ad = World::PersistentRoot().FindBelow("AdScreen");
        ASSERT_TRUE(ad);
        const Ref<Object> close = ad->FindBelow("btClose");
        const auto leave = [&] {
            byKey ? Player::Strike(Key::Escape) : Player::Click(close->Get<RectTransform>()->WorldBounds().Center());
        };
        // After 4 seconds neither the button nor Escape closes the ad. After 5.5 the reward is
        // granted, but the screen stays until the player leaves.
        Seconds(4);
        leave(); // too early
        EXPECT_EQ(*result, -1);
        EXPECT_EQ(Time::Scale(), 0); // the game waits
        Seconds(1.5f);
        EXPECT_EQ(*result, 1);
        ASSERT_TRUE(ad);
        leave();
        EXPECT_FALSE(ad);
        EXPECT_EQ(Time::Scale(), 1);
    }
    // Nobody closes this one. Within 12 seconds it is rewarded and goes away by itself.
    const auto unattended = Show();
    Seconds(12);
    EXPECT_EQ(*unattended, 1);
    EXPECT_FALSE(World::PersistentRoot().FindBelow("AdScreen"));
}

TEST_F(Ads, FailedLoadsAreTriedAgainEverLater)
{
    service.ending = Ending::LoadFails;
    // Game time stands still while this is held, so the waits between loads must run on real time.
    const Time::Request pause = Time::Stop();
    AppLovin::instance().Init();
    // The first retry falls between 15 and 17 seconds after the start, the second within the next
    // 32.
    Seconds(15);
    EXPECT_EQ(service.loads, 1);
    Seconds(2);
    EXPECT_EQ(service.loads, 2);
    EXPECT_EQ(*Show(), 0);
    service.ending = Ending::Reward;
    Seconds(32);
    EXPECT_EQ(service.loads, 3);
    service.ending = Ending::LoadFails;
    // With LoadFails set, a loaded ad still plays and closes without a reward. The loads that
    // follow fail, and three of them fit into 8.5 seconds because the success before has shortened
    // the waits.
    Show();
    Seconds(2 + 2 + 4 + 0.5f); // the waits are short again
    EXPECT_EQ(service.loads, 6);
}

} // namespace
