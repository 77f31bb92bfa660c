/*
 * Counts whole seconds in real time on the master client, and gives each new one to the session
 * and to the listeners here.
 */
#include "session/match/fusion_timer.h"

#include "core/events/event_manager.h"
#include "engine/time/time.h"
#include "session/match/fusion_manager.h"
#include "session/match/match_making.h"

const AtStart fusionTimer{[] { Types::Add<FusionTimer>(); }};

void FusionTimer::OnFrame()
{
    if (!FusionManager::IsMasterClient())
        return;
    // Makes up for long frames: with 0.5 left and 2.3 gone, -1.8 remains, so two seconds are
    // counted and 0.2 is left.
    for (second -= Time::RealDelta(); second <= 0; ++second)
        Set(timer + 1);
}

void FusionTimer::Set(int seconds)
{
    if (std::exchange(timer, seconds) == seconds)
        return;
    if (FusionManager::IsMasterClient())
        MatchMaking::GetRunner()->SetValue("timer", timer);
    if (timer >= 0)
        EventManager::Invoke_Event(UEventType::FusionTimer, +timer);
}
