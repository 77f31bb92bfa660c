/*
 * Queues events that carry nothing, in order of arrival and without duplicates, and raises one for
 * each call.
 */
#include "core/events/lobby_events.h"

#include "core/events/event_manager.h"

#include <algorithm>
#include <deque>

namespace {

std::deque<const BusEvent<void()>*> waiting;

} // namespace

void LobbyEvents::AddCallBack(const BusEvent<void()>& event)
{
    if (std::ranges::find(waiting, &event) == waiting.end())
        waiting.push_back(&event);
}

void LobbyEvents::RaiseNext()
{
    if (waiting.empty())
        return;
    const BusEvent<void()>& event = *waiting.front();
    // Taken out before it is raised, so that a handler can queue the same event again.
    waiting.pop_front();
    EventManager::Invoke_Event(event);
}

void LobbyEvents::Clear()
{
    waiting.clear();
}
