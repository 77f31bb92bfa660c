#include "core/events/event_manager.h"

#include "engine/device/log.h"
#include "engine/text/type_name.h"

namespace {

// A list is never changed, only replaced, so a dispatch keeps walking the one it began with.
using HandlerList = std::shared_ptr<const std::vector<EventHandler>>;
std::array<HandlerList, kEventTypeCount> lists;

UEventType dispatched{}; // the event whose handlers are running

HandlerList& ListOf(UEventType type)
{
    return lists[static_cast<size_t>(type)];
}

} // namespace

void EventManager::Initialize()
{
    lists.fill(nullptr);
}

void EventManager::Add_Event(UEventType type, EventHandler handler)
{
    HandlerList& list = ListOf(type);
    std::vector<EventHandler> handlers = list ? *list : std::vector<EventHandler>{};
    if (handlers.size() == 1 && handlers.front() == handler) {
        Log::Warning("[이벤트 중복 딜리게이트 등록시도] {}", EventName(type));
        return;
    }
    handlers.push_back(std::move(handler));
    list = std::make_shared<const std::vector<EventHandler>>(std::move(handlers));
}

void EventManager::Remove_Event(UEventType type, const EventHandler& handler)
{
    HandlerList& list = ListOf(type);
    if (!list)
        return;
    const auto last = std::find(list->rbegin(), list->rend(), handler);
    if (last == list->rend())
        return;
    std::vector<EventHandler> handlers = *list;
    handlers.erase(handlers.begin() + (list->rend() - last - 1));
    list = handlers.empty() ? nullptr : std::make_shared<const std::vector<EventHandler>>(std::move(handlers));
}

bool EventManager::HasHandlers(UEventType type)
{
    return ListOf(type) != nullptr;
}

void EventManager::Dispatch(UEventType type, const EventArgs& args)
{
    const HandlerList list = ListOf(type);
    const auto outer = std::exchange(dispatched, type);
    for (const EventHandler& handler : *list)
        try {
            handler(args);
        } catch (const std::exception& failure) { // the others still hear of it
            Log::Mistake("A handler of {} failed: {}", EventName(type), failure.what());
        }
    dispatched = outer;
}

void EventArgs::Mistaken(size_t index, const std::type_info& raised, const std::type_info& read)
{
    Log::Mistake("{}: value {} is raised as {} and read as {}", EventName(dispatched), index, TypeName(raised),
                 TypeName(read));
}
