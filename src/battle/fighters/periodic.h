#pragma once

#include "engine/time/time.h"

// Comes round again and again. The time until the next one is asked anew each time; without any it never comes.
class Periodic
{
public:
    explicit Periodic(float first = 0) : second(first) {}

    bool Flow(float period) // once a frame; true when it comes
    {
        if (period <= 0)
            return false;
        second -= Time::Delta();
        if (second > 0)
            return false;
        second = period;
        return true;
    }

private:
    float second; // until it comes next
};
