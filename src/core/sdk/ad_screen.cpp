/*
 * Plays an ad as a countdown in real time. OnFrame drives it: left falls from kSeconds through 0,
 * where Reward runs once, and on to -kOpenAfterwards, where the screen closes itself. The listener
 * hears Rewarded and then Hidden, or only DisplayFailed if the screen can't be made.
 */
#include "core/sdk/ad_screen.h"

#include "engine/device/log.h"
#include "engine/objects/world.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

#include <cmath>

const AtStart adScreen{[] { Types::Add<AdScreen>(); }};

namespace {

constexpr float kSeconds = 5;
constexpr float kOpenAfterwards = 5; // an unattended game goes on

} // namespace

void AdScreen::Describe(TypeBuilder<AdScreen>& type)
{
    FIELDS(type, tLeft, bar, btClose);
    OPERATIONS(type, OnClick_Close);
}

void AdScreen::Play(RewardedAdsSdk::Listener listener)
{
    const Ref<Object> shown = Instantiate("AdScreen", &World::PersistentRoot());
    auto* screen = shown ? shown->Get<AdScreen>() : nullptr;
    if (!screen) {
        listener(AdNotice::DisplayFailed, {});
        return;
    }
    screen->listener = std::move(listener);
    screen->left = kSeconds;
    screen->pause = Time::Stop();
    screen->btClose->SetActive(false);
}

void AdScreen::OnFrame()
{
    Focus::Set(this); // the back key is the ad's, not that of what it covers
    // Real time, because Play has stopped the game's own.
    left -= Time::RealDelta();
    // With 2 of 5 seconds left the bar stands at 0.6; the clamp keeps it full once left is
    // negative.
    bar->amount = std::clamp(1 - left / kSeconds, 0.0f, 1.0f);
    if (left > 0)
        tLeft->text = Format(Lan::Get("Ad_Left"), std::ceil(left));
    else if (!isRewarded)
        Reward();
    else if (left < -kOpenAfterwards)
        OnClick_Close();
}

void AdScreen::Reward()
{
    isRewarded = true;
    tLeft->text = Lan::Get("Ad_Rewarded");
    btClose->SetActive(true);
    listener(AdNotice::Rewarded, {});
}

void AdScreen::OnKeyboard(const InputEvent& event)
{
    if (isRewarded && event.kind == InputEvent::Kind::KeyDown && event.key == Key::Escape)
        OnClick_Close();
}

void AdScreen::OnClick_Close()
{
    // Moved out first, since the member goes with the destroyed object.
    const auto told = std::move(listener);
    Destroy(object);
    told(AdNotice::Hidden, {});
}
