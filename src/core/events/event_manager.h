// EventManager: the bus over which fighters, maps, widgets and popups notify each other without knowing each other.
//
//     EventManager::Add_Event(UEventType::UnitCreated, this, &UiBoss::OnUnitCreated);        // subscribe
//     void UiBoss::OnUnitCreated(const EventArgs& args) { auto* unit = args.Get<BattleEntity*>(0); … }
//     EventManager::Invoke_Event(UEventType::WaveChanged, wave, finalWave);                   // raise
//
// Handlers run at once, in the order in which they were added, over a snapshot of the list. A scene change empties the
// bus: what lives on subscribes again. What each event carries stands beside its name in event_types.h.
#pragma once

#include "core/events/event_types.h"
#include "engine/objects/component.h"

#include <any>
#include <array>
#include <cstring>
#include <functional>
#include <memory>
#include <typeindex>

// What an event carries. Components are found by any class or interface they have, all else by its exact type. A
// missing value reads as the default one, and so does one of another type, which is a mistake and is reported.
class EventArgs
{
public:
    template <class... Values>
    explicit EventArgs(Values&&... newValues) : values{Pack(std::forward<Values>(newValues))...}
    {
    }

    size_t Count() const { return values.size(); }

    template <class T>
    T Get(size_t index) const
    {
        if (index >= values.size())
            return T{};
        if constexpr (std::is_pointer_v<T>) {
            if (Component* const* component = std::any_cast<Component*>(&values[index]))
                return dynamic_cast<T>(*component);
        }
        if (const T* value = std::any_cast<T>(&values[index]))
            return *value;
        Mistaken(index, values[index].type(), typeid(T));
        return T{};
    }

private:
    static void Mistaken(size_t index, const std::type_info& raised, const std::type_info& read);

    template <class T>
    static std::any Pack(T&& value)
    {
        using Value = std::decay_t<T>;
        if constexpr (std::is_convertible_v<Value, Component*>)
            return static_cast<Component*>(value);
        else if constexpr (std::is_convertible_v<Value, const char*>)
            return std::string(value);
        else
            return Value(std::forward<T>(value));
    }

    std::vector<std::any> values;
};

// A target and one of its methods; two are equal when both are the same.
class EventHandler
{
public:
    template <class T, class D>
    EventHandler(T* newTarget, void (D::*method)(const EventArgs&))
        : target(newTarget), methodType(typeid(method)),
          call([newTarget, method](const EventArgs& args) { (newTarget->*method)(args); })
    {
        static_assert(sizeof(method) <= sizeof(methodBits));
        std::memcpy(methodBits.data(), &method, sizeof(method));
        if constexpr (std::is_convertible_v<T*, const Referable*>) {
            owned = true;
            owner = static_cast<Referable*>(newTarget);
        }
    }

    bool operator==(const EventHandler& other) const // something new may stand where another target was
    {
        return target == other.target && owner.Id() == other.owner.Id() && methodType == other.methodType &&
               methodBits == other.methodBits;
    }
    void operator()(const EventArgs& args) const
    {
        if (!owned || owner) // not on what was destroyed meanwhile
            call(args);
    }

private:
    void* target;
    std::type_index methodType;
    std::array<char, 2 * sizeof(void*)> methodBits{};
    std::function<void(const EventArgs&)> call;
    bool owned = false;
    Ref<Referable> owner;
};

class EventManager
{
public:
    static void Initialize(); // drops every subscription

    // The sole handler of an event is not added twice; beside others it is, and then runs as often as it was added.
    static void Add_Event(UEventType type, EventHandler handler);
    static void Remove_Event(UEventType type, const EventHandler& handler); // its last subscription, if any

    template <class T, class D>
    static void Add_Event(UEventType type, T* target, void (D::*method)(const EventArgs&))
    {
        Add_Event(type, EventHandler(target, method));
    }
    template <class T, class D>
    static void Remove_Event(UEventType type, T* target, void (D::*method)(const EventArgs&))
    {
        Remove_Event(type, EventHandler(target, method));
    }

    template <class... Values>
    static void Invoke_Event(UEventType type, Values&&... values)
    {
        if (HasHandlers(type))
            Dispatch(type, EventArgs(std::forward<Values>(values)...));
    }

private:
    static bool HasHandlers(UEventType type);
    static void Dispatch(UEventType type, const EventArgs& args);
};
