// Call(onClicked, index) calls an action, if there is one. What runs is a copy, as an action may put another one in its
// own place, or destroy who keeps it.
#pragma once

#include <functional>
#include <type_traits>

template <class... Values>
void Call(std::function<void(Values...)> action, std::type_identity_t<Values>... values)
{
    if (action)
        action(std::forward<Values>(values)...);
}
