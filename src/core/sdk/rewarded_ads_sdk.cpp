/*
 * Reports loading at once, inside the call, and leaves the notices of a shown ad to AdScreen.
 */
#include "core/sdk/rewarded_ads_sdk.h"

#include "core/sdk/ad_screen.h"

std::unique_ptr<RewardedAdsSdk> Sdk::rewardedAds = std::make_unique<LocalRewardedAds>();

void LocalRewardedAds::Start(Listener newListener)
{
    listener = std::move(newListener);
    listener(AdNotice::Started, {});
}

void LocalRewardedAds::Load(const std::string&)
{
    ready = true;
    listener(AdNotice::Loaded, {});
}

void LocalRewardedAds::Show(const std::string&)
{
    // One load serves one ad; the next needs Load again.
    ready = false;
    AdScreen::Play(listener);
}
