/*
 * Keeps one list of handlers for each event and calls them in order. Adding and removing build a
 * new list and swap it in, so a handler may subscribe or unsubscribe while a dispatch is running.
 */
#include "core/events/event_manager.h"

#include "engine/device/log.h"

namespace {

// A list is never changed, only replaced, so a dispatch keeps walking the one it began with.
using HandlerList = std::shared_ptr<const std::vector<EventHandler>>;
// An entry goes with its last handler, so a list found here is neither null nor empty.
std::unordered_map<const AnyBusEvent*, HandlerList> lists;

} // namespace

void EventManager::Initialize()
{
    lists.clear();
}

void EventManager::Add_Event(EventHandler handler)
{
    const AnyBusEvent& event = handler.GetEvent();
    HandlerList& list = lists[&event];
    std::vector<EventHandler> handlers = list ? *list : std::vector<EventHandler>{};
    if (handlers.size() == 1 && handlers.front() == handler) {
        Log::Warning("[이벤트 중복 딜리게이트 등록시도] {}", event.name);
        return;
    }
    // Handlers of destroyed targets are skipped when called, and leave the list here, at the next
    // subscription.
    std::erase_if(handlers, std::mem_fn(&EventHandler::IsGone));
    handlers.push_back(std::move(handler));
    list = std::make_shared<const std::vector<EventHandler>>(std::move(handlers));
}

void EventManager::Remove_Event(const EventHandler& handler)
{
    const auto entry = lists.find(&handler.GetEvent());
    if (entry == lists.end())
        return;
    std::vector<EventHandler> handlers = *entry->second;
    const auto last = std::find(handlers.rbegin(), handlers.rend(), handler);
    if (last == handlers.rend())
        return;
    // A reverse iterator's base() lies one element further on, hence the step before it.
    handlers.erase(std::next(last).base());
    if (handlers.empty())
        lists.erase(entry);
    else
        entry->second = std::make_shared<const std::vector<EventHandler>>(std::move(handlers));
}

void EventManager::Dispatch(const AnyBusEvent& event, const void* carried)
{
    const auto entry = lists.find(&event);
    if (entry == lists.end())
        return;
    // This copy keeps the list alive even if a handler empties the bus.
    const HandlerList list = entry->second;
    for (const EventHandler& handler : *list)
        try {
            handler(carried);
        } catch (const std::exception& failure) { // the others still hear of it
            Log::Mistake("A handler of {} failed: {}", event.name, failure.what());
        }
}
