#include "core/sdk/rewarded_ads_sdk.h"

#include "engine/time/task.h"

std::unique_ptr<RewardedAdsSdk> Sdk::rewardedAds = std::make_unique<LocalRewardedAds>();

namespace {

// What the ad service tells in the course of one ad.
Task<> Play(RewardedAdsSdk::Listener listener, LocalRewardedAds::Ending ending)
{
    constexpr float kAdSeconds = 1;
    co_await Delay(kAdSeconds, Clock::Real);
    if (ending == LocalRewardedAds::Ending::DisplayFails) {
        listener(AdNotice::DisplayFailed, {});
        co_return;
    }
    if (ending == LocalRewardedAds::Ending::Reward)
        listener(AdNotice::Rewarded, {});
    listener(AdNotice::Hidden, {});
}

} // namespace

void LocalRewardedAds::Start(Listener newListener)
{
    listener = std::move(newListener);
    listener(AdNotice::Started, {});
}

void LocalRewardedAds::Load(const std::string&)
{
    ready = ending != Ending::LoadFails;
    listener(ready ? AdNotice::Loaded : AdNotice::LoadFailed, {});
}

void LocalRewardedAds::Show(const std::string&)
{
    ready = false;
    Play(listener, ending);
}
