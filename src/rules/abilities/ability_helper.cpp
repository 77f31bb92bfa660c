/*
 * Works out prices from two sources: the number of abilities the player has learned, and tables by
 * season level that are built once at first use.
 */
#include "rules/abilities/ability_helper.h"

#include "rules/charts/chart_manager.h"
#include "rules/save/hero_data.h"

#include <algorithm>

namespace {

constexpr int kCheapAbilities = 100; // from this one on each costs two points
constexpr int kResetGold = 2000;     // for each learned one

int Learned()
{
    return static_cast<int>(HeroData::info().l_ab2.size());
}

// Both ends are included; a first beyond the last gives 0, as when nothing is to be learned.
int GoldBetween(int first, int last)
{
    int gold = 0;
    for (int place = first; place <= last; ++place)
        gold += ChartManager::GetDataInt(Chart::Chart_Lv, place, "Ability_Gold");
    return gold;
}

// Levels past the end pay the last price. A negative level turns into a huge size_t and pays it
// too.
int At(const std::vector<int>& prices, int lv)
{
    return prices[std::min(static_cast<size_t>(lv), prices.size() - 1)];
}

} // namespace

int AbilityHelper::GetPrice(int count)
{
    const int next = Learned() + 1;
    // Counts how many of the new ones are the 100th or later. With 97 learned and 5 wanted,
    // numbers 98 to 102 are bought: 98 + 5 - 100 = 3 cost double, 8 points in all.
    const int dear = std::clamp(next + count - kCheapAbilities, 0, std::max(count, 0));
    return std::max(count, 0) + dear;
}

int AbilityHelper::GetNeedGold(int count)
{
    return GoldBetween(Learned() + 1, Learned() + count);
}

int AbilityHelper::GetTotalNeedGold()
{
    return GoldBetween(1, Learned());
}

int AbilityHelper::GetResetGold()
{
    return kResetGold * Learned();
}

const std::vector<int>& AbilityHelper::Price_Gold()
{
    struct Segment
    {
        int end, step;
    };
    static const std::vector<int> prices = [] {
        std::vector<int> made{1000};
        // Each segment runs up to and including its end level: level 0 costs 1000, level 100 costs
        // 3000, level 101 costs 3050 and level 380, the last, 32000.
        for (const auto& [end, step] : {Segment{100, 20}, Segment{140, 50}, Segment{160, 100}, Segment{220, 50},
                                        Segment{320, 100}, Segment{380, 200}})
            while (static_cast<int>(made.size()) <= end)
                made.push_back(made.back() + step);
        return made;
    }();
    return prices;
}

const std::vector<int>& AbilityHelper::Price_Nugget()
{
    static const std::vector<int> prices = [] {
        constexpr int kRuns[] = {10, 10, 10, 10, 11, 10, 10, 11, 10, 1}; // of 1, 2, 3 …
        std::vector<int> made;
        // Each run repeats one price: levels 0 to 9 cost 1, levels 40 to 50 cost 5, and level 92,
        // the last, costs 10.
        for (int price = 1; const int run : kRuns)
            made.insert(made.end(), static_cast<size_t>(run), price++);
        return made;
    }();
    return prices;
}

int AbilityHelper::GetSeasonNeedGold(int lv)
{
    return At(Price_Gold(), lv);
}

int AbilityHelper::GetSeasonNeedNugget(int lv)
{
    return At(Price_Nugget(), lv);
}

// Finds the id's place in one sheet and reads the same place in the other, so both must keep the
// same shape. The first match counts.
int AbilityHelper::GetLevel(int id)
{
    const auto& ids = ChartManager::GetSheet(Chart::Chart_AbilityID);
    for (size_t row = 0; row < ids.size(); ++row)
        for (size_t column = 0; column < ids[row].size(); ++column)
            if (ids[row][column] == id)
                return ChartManager::GetSheet(Chart::Chart_AbilityLevel)[row][column];
    return 0;
}
