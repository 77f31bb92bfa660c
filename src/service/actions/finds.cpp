#include "service/actions/finds.h"

#include "engine/lists.h"
#include "rules/items/item_helper.h"
#include "rules/maps/loot.h"
#include "rules/maps/map_helper.h"
#include "rules/save/game_result.h"

#include <cmath>
#include <numeric>
#include <set>

namespace {

// Of what comes by chance, and so often on average: as many as only one battle in ten thousand exceeds.
int GetLuckiest(double average)
{
    constexpr double kChance = 1e-4;
    double exactly = std::exp(-average), more = 1 - exactly;
    int count = 0;
    while (more > kChance) {
        exactly *= average / ++count;
        more -= exactly;
    }
    return count;
}

// Fewer than the tickets for this battle cost, or who reports empty ones would buy his next tickets with them; long
// ones bring more. A match costs less, but takes a partner; lessons are paid once.
int64_t GetMostDiamonds(const MapHelper::Data& map, int64_t seconds, int ads)
{
    constexpr int kTicketPrice = 4, kLesson = 3, kMatch = 10, kLong = 1200;
    const int tickets = MapHelper::IsForTwo(map.Type) ? kMatch : map.Ticket > 0 ? map.Ticket : kLesson;
    return kTicketPrice * tickets * (1 + seconds / kLong) / (1 + ads);
}

// Where a boss or a win brings an item for sure, so many in this time.
int CountPrizes(MapType mode, int64_t seconds)
{
    constexpr int64_t kFastestRoom = 30;
    switch (mode) {
    case MapType::Strategy:
        return 1;
    case MapType::Tarkov:
    case MapType::Multi:
    case MapType::GuildDungeon:
        return static_cast<int>(1 + seconds / kFastestRoom);
    default:
        return 0;
    }
}

// Some items are better than the map's table says: prizes, and those in the boxes of red rooms.
struct Better
{
    double share;
    int grades;
};
Better GetBetter(const MapHelper::Data& map)
{
    if (map.Type == MapType::Tarkov)
        return {0.33, 2};
    return {map.Type == MapType::Strategy ? 0.2 : map.Kelmir != Chart::None ? 0.5 : 0, 1};
}

class Items
{
public:
    Items(const GameResult& battle, const MapHelper::Data& map, int64_t seconds, double barrels)
    {
        for (const ItemAcquisition source : {map.Acquisition, ItemAcquisition::Stage_Normal}) // as in any red room's
            for (const ItemType item : ItemHelper::GetAllItems(source))
                types.insert(static_cast<int>(item));

        const std::vector<float> weights = ItemHelper::GetItemGradeWeights(map.id, battle.level);
        const auto share = [&weights](int grade) { // of this one and those above it
            const auto from = weights.begin() + std::clamp<std::ptrdiff_t>(grade, 0, std::ssize(weights));
            return std::accumulate(from, weights.end(), 0.0) / std::accumulate(weights.begin(), weights.end(), 0.0);
        };
        constexpr float kElsewhere = 2; // what monsters and red rooms leave, beside those in barrels
        const double loose = barrels * (Loot::kItem + kElsewhere) / 100;
        const int prizes = CountPrizes(map.Type, seconds);
        const auto [better, grades] = GetBetter(map);
        for (int grade = 0; grade <= static_cast<int>(ItemGrade::Divine); ++grade) {
            const double part = std::lerp(share(grade), share(grade - grades), better);
            left.push_back(std::min(GetLuckiest((loose + prizes) * part), GetLuckiest(loose * part) + prizes));
        }
    }

    bool Take(const Reward& item)
    {
        if (!types.contains(item.id) || item.e < 0 || item.e >= std::ssize(left))
            return false;
        const std::span upTo(left.data(), static_cast<size_t>(item.e) + 1);
        if (Contains(upTo, 0))
            return false;
        for (int& count : upTo)
            --count;
        return true;
    }

private:
    std::set<int> types;
    std::vector<int> left; // of each grade together with those above it
};

} // namespace

std::vector<Reward> GetBelievable(const GameResult& battle, int64_t seconds)
{
    // Seconds from one to the next for teams that live on them; in the strategy mode only some heroes bring any.
    constexpr double kBarrel = 6, kRareBarrel = 30;
    constexpr double kApple = 25; // while these fall
    constexpr int64_t kLongest = 2400;
    seconds = std::min(seconds, kLongest);
    const MapHelper::Data& map = MapHelper::GetData(battle.mapID);
    const double barrels = static_cast<double>(seconds) / (map.Type == MapType::Strategy ? kRareBarrel : kBarrel);
    Items items(battle, map, seconds, barrels);
    struct Good
    {
        RewardType type;
        int64_t left;
    } goods[] = {
        {RewardType::Gold, int64_t{Loot::kGoldPiece} * GetLuckiest(barrels * Loot::kGold / 100)},
        {RewardType::Dia,
         std::min<int64_t>(GetLuckiest(barrels * Loot::kDia / 100), GetMostDiamonds(map, seconds, battle.ads))},
        {RewardType::Apple, GetLuckiest(static_cast<double>(seconds) / kApple)},
    };
    std::vector<Reward> believed;
    for (const Reward& found : battle.found) {
        if (found.t == RewardType::Item && items.Take(found))
            believed.push_back({.t = found.t, .id = found.id, .e = found.e, .e2 = 1, .c = 1});
        if (auto* good = FindEntry(goods, found.t, &Good::type)) {
            const int64_t count = std::clamp<int64_t>(found.c, 0, good->left);
            good->left -= count;
            believed.push_back({.t = found.t, .c = count});
        }
    }
    return believed;
}
