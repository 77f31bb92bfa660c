#pragma once

// A countdown for effects that come again and again. Without a period it never fires.
struct Periodic
{
    float second = 0; // until it fires next
    float FullTime = 0;

    bool Flow(float deltaTime) // true when it fires
    {
        if (FullTime <= 0)
            return false;
        second -= deltaTime;
        if (second > 0)
            return false;
        second = FullTime;
        return true;
    }
};
