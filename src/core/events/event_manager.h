// EventManager: the bus over which fighters, maps, widgets and popups notify each other without knowing each other.
//
//     EventManager::Add_Event(UEventType::UnitCreated, this, &UiBoss::UnitCreated);     // subscribe, in OnCreated
//     EventManager::Listen(UEventType::GuildChanged, this, &Page_Guild::OnGuild);       // while enabled, in OnEnabled
//     void UiBoss::UnitCreated(BattleEntity* fighter) { … }
//     EventManager::Invoke_Event(UEventType::WaveChanged, wave, finalWave);             // raise
//
// Handlers run at once, in the order in which they were added, over a snapshot of the list. A scene change empties the
// bus: what lives on subscribes again. What each event carries stands in event_types.h; a handler may leave out the
// last values, or all.
#pragma once

#include "core/events/event_types.h"
#include "engine/objects/component.h"

#include <array>
#include <cstring>
#include <tuple>
#include <typeindex>

// An event, and a target with one of its methods. Two are equal when all of these are the same.
class EventHandler
{
public:
    template <class... Values, class T, class D, class... Taken>
    EventHandler(const BusEvent<void(Values...)>& newEvent, T* newTarget, void (D::*method)(Taken...))
        : event(&newEvent), target(newTarget), methodType(typeid(method)),
          call([newTarget, method](const void* carried) {
              Call(newTarget, method, *static_cast<const std::tuple<Values...>*>(carried),
                   std::index_sequence_for<Taken...>());
          })
    {
        static_assert(sizeof(method) <= sizeof(methodBits));
        std::memcpy(methodBits.data(), &method, sizeof(method));
        if constexpr (std::is_convertible_v<T*, const Referable*>) {
            owned = true;
            owner = static_cast<Referable*>(newTarget);
        }
    }

    // The same, but only while the target is active and enabled.
    static EventHandler WhileEnabled(const auto& event, auto* target, auto method)
    {
        EventHandler handler(event, target, method);
        handler.call = [target, call = std::move(handler.call)](const void* carried) {
            if (target->ActiveAndEnabled())
                call(carried);
        };
        return handler;
    }

    const AnyBusEvent& GetEvent() const { return *event; }
    bool IsGone() const { return owned && !owner; }  // destroyed
    bool operator==(const EventHandler& other) const // a new target may have an old one's address
    {
        return event == other.event && target == other.target && owner.Id() == other.owner.Id() &&
               methodType == other.methodType && methodBits == other.methodBits;
    }
    void operator()(const void* carried) const
    {
        if (!IsGone())
            call(carried);
    }

private:
    template <class T, class D, class... Values, class... Taken, size_t... index>
    static void Call(T* target, void (D::*method)(Taken...), const std::tuple<Values...>& carried,
                     std::index_sequence<index...>)
    {
        (target->*method)(Taken{std::get<index>(carried)}...); // braces: a number isn't cut to fit another type
    }

    const AnyBusEvent* event;
    void* target;
    std::type_index methodType;
    std::array<char, 2 * sizeof(void*)> methodBits{};
    std::function<void(const void* carried)> call;
    bool owned = false;
    Ref<Referable> owner;
};

class EventManager
{
public:
    static void Initialize(); // drops every subscription

    // A handler that is the event's only one isn't added again. Beside others it is, and then runs that many times.
    static void Add_Event(EventHandler handler);
    static void Remove_Event(const EventHandler& handler); // its last subscription, if any
    // For a component's OnEnabled: nothing has to end it, and it may be called each time.
    template <class Signature, class T, class Method>
    static void Listen(const BusEvent<Signature>& event, T* target, Method method)
    {
        const EventHandler handler = EventHandler::WhileEnabled(event, target, method);
        Remove_Event(handler);
        Add_Event(handler);
    }

    template <class Signature, class T, class Method>
    static void Add_Event(const BusEvent<Signature>& event, T* target, Method method)
    {
        Add_Event(EventHandler(event, target, method));
    }
    template <class Signature, class T, class Method>
    static void Remove_Event(const BusEvent<Signature>& event, T* target, Method method)
    {
        Remove_Event(EventHandler(event, target, method));
    }

    template <class... Values>
    static void Invoke_Event(const BusEvent<void(Values...)>& event, std::type_identity_t<Values>... values)
    {
        const std::tuple<Values...> carried(values...);
        Dispatch(event, &carried);
    }

private:
    static void Dispatch(const AnyBusEvent& event, const void* carried);
};
