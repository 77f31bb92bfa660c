// Ref<T>: the only way to remember an object or a component across a frame, an await or a callback.
// It turns empty the moment the thing is destroyed. Raw pointers live for one call.
#pragma once

#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

// What a Ref can point to. Each one has an id that no other thing of this process ever gets; a slot table tells
// whether the id still lives, so a Ref is checked without touching the memory it points to.
class Referable
{
public:
    Referable(const Referable&) = delete;
    Referable& operator=(const Referable&) = delete;

    uint64_t Id() const { return id; }

protected:
    Referable();
    ~Referable() { Expire(); }

    void Expire(); // every Ref to this is empty from here on
    bool Expired() const { return living[slot] != id; }

private:
    template <class T>
    friend class Ref;

    [[noreturn]] static void ThrowEmpty(const std::type_info& pointer);

    static inline std::vector<uint64_t> living; // by slot: the id that lives there, or 0
    static inline std::vector<uint32_t> freeSlots;

    uint64_t id;
    uint32_t slot;
};

template <class T>
class Ref
{
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T& newTarget) : Ref(&newTarget) {}
    Ref(T* newTarget) : target(newTarget)
    {
        if (!target)
            return;
        const Referable* thing;
        if constexpr (std::is_convertible_v<T*, const Referable*>)
            thing = target;
        else
            thing = dynamic_cast<const Referable*>(target); // an interface that some component has
        id = thing->id;
        slot = thing->slot;
    }
    template <class U>
    requires(!std::is_same_v<T, U> && std::is_convertible_v<U*, T*>) Ref(const Ref<U>& other) : Ref(other.Get()) {}

    T* Get() const { return target && Referable::living[slot] == id ? target : nullptr; }
    operator T*() const { return Get(); }
    T* operator->() const // throws when it is empty
    {
        T* const thing = Get();
        if (!thing) [[unlikely]]
            Referable::ThrowEmpty(typeid(T*)); // T itself may be incomplete here
        return thing;
    }
    T& operator*() const { return *operator->(); }

    // Of what it was made from, also when that is gone; 0 for none.
    uint64_t Id() const { return id; }

private:
    T* target = nullptr;
    uint64_t id = 0;
    uint32_t slot = 0;
};

// An action for later, which does nothing once `owner` is gone:
//     dialog->SetCallBack_Common(IfAlive(this, [this] { Run(Sell(), Alive); }));
template <class T, class Action>
auto IfAlive(T* owner, Action action)
{
    return [owner = Ref(owner), action = std::move(action)](auto&&... values) {
        if (owner)
            action(std::forward<decltype(values)>(values)...);
    };
}
