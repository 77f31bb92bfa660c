// PoolGeneric: keeps idle objects of a scene by kind, so that a battle reuses fighters, projectiles and effects.
//
//     extern template class PoolGeneric<EffectBase, Ef_Type>;      // compiled once, in effect_manager.cpp
//     class EffectManager : public PoolGeneric<EffectBase, Ef_Type> { … };
//
// An idle object waits inactive below the pool and is handed out as it was left: whoever takes it places and activates
// it, whoever returns it has hidden it. T is the component that a kind's template carries.
#pragma once

#include "engine/objects/component.h"
#include "engine/templates/value.h"

#include <deque>
#include <map>

template <class T, class E>
class PoolGeneric : public Component
{
public:
    // The one that has been idle for longest, or a new one. Null when the kind has no template.
    T* Get(E kind)
    {
        if (const auto found = idle.find(kind); found != idle.end()) {
            std::deque<Ref<T>>& queue = found->second;
            while (!queue.empty()) {
                T* oldest = queue.front();
                queue.pop_front();
                if (oldest) // it goes with the parent it was left at
                    return oldest;
            }
        }
        return Create(GetResourceName(kind));
    }

    // Returned twice it waits once.
    virtual void Return(T& returned, E kind)
    {
        std::deque<Ref<T>>& queue = idle[kind];
        const auto isReturned = [id = returned.Id()](const Ref<T>& waiting) { return waiting.Id() == id; };
        if (std::none_of(queue.begin(), queue.end(), isReturned))
            queue.emplace_back(returned);
    }

    // The kind's template.
    virtual std::string GetResourceName(E kind) { return std::string(EnumName(kind)); }

    T* Create(const std::string& name)
    {
        constexpr Vec2 kOutOfSight{1000, 0};
        const Ref<Object> made = Instantiate(name, object, {.position = kOutOfSight, .active = false});
        return made ? made->template Get<T>() : nullptr;
    }

    virtual void RemoveInActive()
    {
        for (auto& [kind, queue] : idle)
            std::erase_if(queue, [](const Ref<T>& waiting) {
                if (waiting && waiting->object->ActiveSelf())
                    return false;
                if (waiting)
                    Destroy(waiting->object);
                return true;
            });
        std::erase_if(idle, [](const auto& entry) { return entry.second.empty(); });
    }

private:
    std::map<E, std::deque<Ref<T>>> idle;
};
