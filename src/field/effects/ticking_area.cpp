/*
 * Counts down per collider and reports those that are due once the countdowns are done.
 */
#include "field/effects/ticking_area.h"

#include "engine/time/time.h"

void TickingArea::Enter(Collider& other)
{
    const auto isThis = [&](const Timer& timer) { return timer.collider == &other; };
    if (other.object->tag == "Unit" && std::ranges::none_of(inside, isThis))
        inside.push_back({other});
}

void TickingArea::Exit(Collider& other)
{
    std::erase_if(inside, [&](const Timer& timer) { return !timer.collider || timer.collider == &other; });
}

void TickingArea::Step(float tick, const Report& report)
{
    std::vector<Ref<Collider>> due;
    for (Timer& timer : inside)
        if ((timer.time -= Time::Delta()) <= 0) {
            // Overshoot is dropped: with tick 1 and frames of 0.3, the next report comes after
            // four frames.
            timer.time = tick;
            due.push_back(timer.collider);
        }
    if (due.empty() || !report)
        return;
    // The report may destroy its own source or empty `inside`, hence the copy and the separate
    // list.
    const Report call = report;
    for (const Ref<Collider>& collider : due)
        if (collider)
            call(*collider);
}
