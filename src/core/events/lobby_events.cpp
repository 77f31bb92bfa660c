#include "core/events/lobby_events.h"

#include "core/events/event_manager.h"

#include <algorithm>
#include <deque>

namespace {

std::deque<UEventType> waiting;

} // namespace

void LobbyEvents::AddCallBack(UEventType type)
{
    if (std::ranges::find(waiting, type) == waiting.end())
        waiting.push_back(type);
}

void LobbyEvents::RaiseNext()
{
    if (waiting.empty())
        return;
    const UEventType type = waiting.front();
    waiting.pop_front();
    EventManager::Invoke_Event(type);
}

void LobbyEvents::Clear()
{
    waiting.clear();
}
