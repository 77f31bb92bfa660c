#include "engine/time/ease.h"

#include <cmath>
#include <numbers>

namespace {

constexpr float kOvershoot = 1.70158f;

// Each family by its way in; out is the same backwards, in-out half of each. The enumeration has them in this order.
using WayIn = float (*)(float t, bool inOut);
constexpr WayIn kFamilies[] = {
    [](float t, bool) { return 1 - std::cos(t * std::numbers::pi_v<float> / 2); },
    [](float t, bool) { return t * t; },
    [](float t, bool) { return t * t * t; },
    [](float t, bool) { return t * t * t * t; },
    [](float t, bool inOut) {
        const float overshoot = inOut ? kOvershoot * 1.525f : kOvershoot; // keeps the height of the overshoot
        return t * t * ((overshoot + 1) * t - overshoot);
    },
};

} // namespace

float Eased(Ease ease, float progress)
{
    if (ease == Ease::Linear || progress <= 0 || progress >= 1)
        return std::clamp(progress, 0.0f, 1.0f);
    const int number = static_cast<int>(ease) - 1;
    const WayIn in = kFamilies[number / 3];
    switch (number % 3) {
    case 0:
        return in(progress, false);
    case 1:
        return 1 - in(1 - progress, false);
    default:
        return progress < 0.5f ? in(progress * 2, true) / 2 : 1 - in(2 - progress * 2, true) / 2;
    }
}
