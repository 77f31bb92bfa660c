// Prices of the growth page. An ability costs more, the more of them the signed-in player has learned already.
#pragma once

#include <array>
#include <vector>

class AbilityHelper
{
public:
    static int GetPrice(int count);    // points to learn so many more
    static int GetNeedGold(int count); // gold to learn so many more
    static int GetTotalNeedGold();     // what all learned ones have cost
    static int GetResetGold();

    static const std::vector<int>& Price_Gold(); // by season level, as are the nuggets
    static const std::vector<int>& Price_Nugget();
    static constexpr std::array Price_Level = {120, 450, 1800, 6400, 25600, 76800, 250000};
    static constexpr std::array Cost_Level = {1, 1, 1, 1, 2, 3, 4};
    static int GetSeasonNeedGold(int lv);
    static int GetSeasonNeedNugget(int lv);
    static int GetLevel(int id); // 0 for an ability that the sheets don't hold
};
