#pragma once

#include "engine/time/time.h"

// Something that happens again and again. Each call names the time between two of them; 0 means never.
class Periodic
{
public:
    explicit Periodic(float first = 0) : second(first) {}

    bool Flow(float period) // called once a frame; true when it is time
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
    float second; // until the next time
};
