// Questions about maps, answered from the map chart. A map id is a row of that chart.
#pragma once

#include "rules/charts/chart.h"
#include "rules/maps/map_types.h"

#include <string>
#include <vector>

class MapHelper
{
public:
    struct Data
    {
        explicit Data(int mapId);

        int id;
        MapType Type;
        int Stage;
        float AccountExp; // for each wave reached
        float Gold;       // likewise
        int UnitMax;
        Chart Kelmir; // room layout of a run, or None
        std::string BGM;
        std::vector<float> ItemGradePers; // weights of dropped items by grade
    };

    static const Data& GetData(int mapId); // throws when there is no such map; valid until a chart changes
    static const Data* FindData(int mapId);
};
