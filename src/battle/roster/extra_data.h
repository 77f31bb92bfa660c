#pragma once

#include <vector>

// What one fighter is spawned with.
struct ExtraData
{
    int id = 0; // shared with its card; tells it from the others of its team
    bool drop = false;
    float worth = 1; // how many fallen monsters it counts as, in experience and in what it leaves
    int monEtc = 0;
    std::vector<float> l_hp{}; // ratios of a card's members …
    int idx = 0;               // … and which one this is
    bool revived = false;

    // Read by monsters and heroes' tokens in place of the chart. A monster's move speed is a factor on the chart's.
    float hp = 0, att = 0, moveSpeed = 1, aspd = 0, range = 0;

    float GetHpRatio() const { return idx >= 0 && idx < static_cast<int>(l_hp.size()) ? l_hp[idx] : 1; }
};
