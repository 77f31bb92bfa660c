// How much the player has bought in the shop of an event, by the rows of its table.
#pragma once

#include "engine/json/record.h"
#include "engine/lists.h"

#include <vector>

namespace Quests {

struct EventShop
{
    struct Product
    {
        int id = 0;
        int cnt = 0;
        RECORD(id, cnt);
    };

    std::vector<Product> l_p;
    RECORD(l_p);

    int GetBuyCount(int id) const
    {
        const Product* product = FindEntry(l_p, id, &Product::id);
        return product ? product->cnt : 0;
    }
    void Buy(int id) { ++FindOrAdd(l_p, id, &Product::id).cnt; }
};

} // namespace Quests
