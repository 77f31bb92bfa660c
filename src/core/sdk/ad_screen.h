// AdScreen: a short ad over the whole game, which waits meanwhile. When its time is over the reward is given and the ad
// can be closed; left alone, it closes by itself.
#pragma once

#include "core/sdk/rewarded_ads_sdk.h"
#include "engine/input/focus.h"
#include "engine/text/label.h"
#include "engine/time/time.h"
#include "engine/widgets/image.h"

class AdScreen final : public Component, public KeyboardUser
{
public:
    static void Describe(TypeBuilder<AdScreen>& type);

    static void Play(RewardedAdsSdk::Listener listener); // hears of the reward and the end

    void OnFrame() override;
    void OnKeyboard(const InputEvent& event) override;
    void OnFocusLost() override {}
    void OnClick_Close();

private:
    void Reward();

    RewardedAdsSdk::Listener listener;
    float left = 0; // seconds until the reward; below 0, since then
    bool isRewarded = false;
    Time::Request pause;
    Ref<Label> tLeft;
    Ref<Image> bar;
    Ref<Object> btClose;
};
