// For tests of what answers over a network: frames of the time that really passes, until something is there.
#pragma once

#include "engine/time/async.h"
#include "engine/time/loop.h"

#include <chrono>
#include <optional>
#include <stdexcept>
#include <thread>

struct Frames
{
    static inline float length = 0; // of each, in seconds, for tests in which pauses shall pass quickly; 0: as it was

    static void Step()
    {
        static auto last = std::chrono::steady_clock::now();
        std::this_thread::sleep_for(std::chrono::microseconds(200));
        const auto now = std::chrono::steady_clock::now();
        const float passed = std::chrono::duration<float>(now - std::exchange(last, now)).count();
        constexpr float kLongest = 0.1f; // else calls would time out in the first frame after a service's slow start
        Loop::Step(length > 0 ? length : std::min(passed, kLongest));
    }
    template <class T>
    static T Wait(Task<T> task) // throws what the task throws
    {
        while (!task.IsDone())
            Step();
        std::optional<T> result;
        const auto take = [](Task<T> from, std::optional<T>* to) -> Task<> { *to = co_await from; };
        take(task, &result);
        return std::move(result).value();
    }
    static void Wait(const Task<>& task)
    {
        while (!task.IsDone())
            Step();
    }
    template <class Condition>
    static void WaitUntil(Condition condition)
    {
        const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end)
                throw std::runtime_error("waited in vain");
            Step();
        }
    }
};
