// Call(onClicked, index) calls an action, if there is one. A copy of it runs, as an action may replace itself or
// destroy the object that holds it.
#pragma once

#include <functional>
#include <type_traits>

template <class... Values>
void Call(std::function<void(Values...)> action, std::type_identity_t<Values>... values)
{
    if (action)
        action(std::forward<Values>(values)...);
}
