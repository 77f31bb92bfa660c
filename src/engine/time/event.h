// Event<Args…>: a list of handlers, called in the order of subscription over a snapshot: what is added during a call
// waits for the next one. A handler may name an owner, an object or component, and ends with it.
#pragma once

#include "engine/objects/ref.h"

#include <functional>
#include <memory>
#include <vector>

// Ends one subscription, any number of times; letting go of the token does not end it.
class Subscription
{
public:
    Subscription() = default;
    explicit Subscription(std::weak_ptr<bool> state) : live(std::move(state)) {}

    void Stop()
    {
        if (const auto flag = live.lock())
            *flag = false;
    }

private:
    std::weak_ptr<bool> live;
};

template <class... Args>
class Event
{
public:
    using Handler = std::function<void(Args...)>;

    Subscription Add(Handler handler)
    {
        entries.push_back(std::make_shared<Entry>(Entry{std::move(handler), {}, false, true}));
        return Token(entries.back());
    }
    Subscription Add(Referable* owner, Handler handler)
    {
        entries.push_back(std::make_shared<Entry>(Entry{std::move(handler), owner, true, true}));
        return Token(entries.back());
    }

    void Raise(Args... args)
    {
        std::erase_if(entries, [](const auto& entry) { return !entry->Alive(); });
        const auto snapshot = entries;
        for (const auto& entry : snapshot)
            if (entry->Alive())
                entry->handler(args...);
    }

private:
    struct Entry
    {
        Handler handler;
        Ref<Referable> owner;
        bool owned;
        bool live;

        bool Alive() const { return live && (!owned || owner); }
    };

    static Subscription Token(const std::shared_ptr<Entry>& entry)
    {
        return Subscription(std::shared_ptr<bool>(entry, &entry->live));
    }

    std::vector<std::shared_ptr<Entry>> entries;
};
