// The outside service that shows rewarded ads. The program chooses one at its start; until it does, a local one stands
// in.
#pragma once

#include <functional>
#include <memory>
#include <string>

struct AdImpression
{
    double revenue = 0;
    std::string format;
    std::string precision;
    std::string networkName;
    std::string networkPlacement;
};

enum class AdNotice
{
    Started,
    Loaded,
    LoadFailed,
    DisplayFailed,
    Hidden,
    Rewarded,
    Paid // the only one with an impression
};

class RewardedAdsSdk
{
public:
    using Listener = std::function<void(AdNotice notice, const AdImpression& impression)>;

    virtual ~RewardedAdsSdk() = default;

    virtual std::string Name() = 0;                 // of the network
    virtual void Start(Listener listener) = 0;      // notices may come on any thread
    virtual void Load(const std::string& unit) = 0; // one ad ahead
    virtual bool IsReady(const std::string& unit) = 0;
    virtual void Show(const std::string& unit) = 0;
};

// Ads of the game's own, always at hand.
class LocalRewardedAds : public RewardedAdsSdk
{
public:
    std::string Name() override { return "local"; }
    void Start(Listener newListener) override;
    void Load(const std::string& unit) override;
    bool IsReady(const std::string&) override { return ready; }
    void Show(const std::string& unit) override;

private:
    Listener listener;
    bool ready = false;
};

namespace Sdk {

extern std::unique_ptr<RewardedAdsSdk> rewardedAds;

} // namespace Sdk
