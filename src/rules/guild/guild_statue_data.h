// A guild's collection: statues, profile pictures and hall grounds ("Azit"), and which of them are on display.
#pragma once

#include "engine/json/record.h"

#include <vector>

enum class GuildCollectionSort : int32_t
{
    Statue,
    Profile,
    Azit
};

struct GuildCollectionItem
{
    int t = 0; // row of the collection chart
    int l = 0; // level, 0 until the first pieces were joined
    int c = 0; // pieces
    RECORD(t, l, c);
};

struct GuildStatueData
{
    std::vector<GuildCollectionItem> s; // statues,
    std::vector<GuildCollectionItem> p; // profile pictures
    std::vector<GuildCollectionItem> a; // and grounds owned
    int es = -1;                        // those on display, -1 for none
    int ep = -1;
    int ea = -1;
    RECORD(s, p, a, es, ep, ea);

    const std::vector<GuildCollectionItem>& GetList(GuildCollectionSort sort) const
    {
        return sort == GuildCollectionSort::Azit ? a : sort == GuildCollectionSort::Profile ? p : s;
    }
    int GetEquipped(GuildCollectionSort sort) const
    {
        return sort == GuildCollectionSort::Azit ? ea : sort == GuildCollectionSort::Profile ? ep : es;
    }
};
