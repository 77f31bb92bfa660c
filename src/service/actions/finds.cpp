#include "service/actions/finds.h"

#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/maps/loot.h"
#include "rules/maps/map_helper.h"
#include "rules/save/game_result.h"
#include "rules/stats/stat_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/units/unit_helper.h"
#include "service/settings.h"

#include <cmath>
#include <numeric>
#include <set>

namespace {

struct Chance // to find something, so many times
{
    int times;
    double percent;
};

// The most that all chances bring together; only one battle in ten thousand has more luck. It is asked for each grade
// of gear, so players would notice one in a thousand.
int GetMost(std::initializer_list<Chance> chances)
{
    constexpr double kLuckier = 1e-4, kNever = 1e-9;
    std::vector<double> odds{1, 0}; // by number: the chance that so many were found
    for (const auto& [times, percent] : chances)
        for (int i = 0; i < times && percent > 0; ++i) {
            for (size_t count = odds.size() - 1; count > 0; --count)
                odds[count] += percent / 100 * (odds[count - 1] - odds[count]);
            odds[0] *= 1 - percent / 100;
            if (odds.back() > kNever)
                odds.push_back(0);
        }
    size_t most = odds.size() - 1;
    for (double more = odds[most]; most > 0 && more <= kLuckier; more += odds[most])
        --most;
    return static_cast<int>(most);
}

// ---- Barrels

// The most that one team has of a stat: from its hero in a skin, its allies, an item in each place, and a synergy.
float GetStrongest(StatType type, size_t value = 0)
{
    const auto sum = [&](const std::vector<Stat>& stats) {
        float found = 0;
        for (const Stat& stat : stats)
            if (stat.statType == type && value < stat.l_value.size())
                found += stat.l_value[value];
        return found;
    };
    float hero = 0, allies = 0;
    for (const UnitType candidate : HeroHelper::GetAllHeroes()) {
        if (value == 0 && HeroHelper::GetUnionStatType(candidate) == type)
            allies += HeroHelper::GetUnionValue(candidate, HeroHelper::UNION_MAX - 1);
        float skin = 0;
        for (const int worn : HeroHelper::GetSkinList(candidate))
            skin = std::max(skin, sum(HeroHelper::GetSkinEquippedStats(worn)));
        hero = std::max(hero, skin + sum(UnitHelper::GetExtraAbility(candidate)));
    }
    std::map<ItemSort, float> items;
    for (const ItemType item : ItemHelper::GetAllItems()) {
        float& best = items[ItemHelper::GetItemSort(item)];
        best = std::max(best, sum(ItemHelper::GetSubOptions(item, 0)));
    }
    float synergy = 0;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Synergy))
        synergy = std::max(synergy, sum({StatHelper::GetStatGlobal(row.Text("Stat_2"))}));
    return std::accumulate(items.begin(), items.end(), hero + allies + synergy,
                           [](float all, const auto& item) { return all + item.second; });
}

// How many barrels the best team breaks.
int CountBarrels(const GameResult& battle, int seconds, int rooms)
{
    using enum StatType;
    const ModeRules& mode = MapHelper::GetData(battle.mapID).mode();
    constexpr double kByChance = 0.5; // with each wave, from the bomber and from offers
    const double ofWave = GetStrongest(Barrel_Added_When_WaveChanged) / 100 + kByChance;
    const double ofWaves = ofWave * std::max(battle.wave - 1, 0);
    constexpr int kOfFirstOffers = 6; // two can bring three each before the first fight
    if (mode.isPhased)
        return kOfFirstOffers + static_cast<int>(ofWaves);
    const double together = 1 + GetStrongest(Barrel_Added) + GetStrongest(Barrel_Added_Timer_Reduce);
    const double faster = GetStrongest(Barrel_Timer_Reduce) + GetStrongest(Barrel_Added_Timer_Reduce, 1);
    const int ofRooms = mode.rooms == ModeRules::Rooms::AsDrawn ? 0 : rooms - 1; // one waits in each next one
    return ofRooms + static_cast<int>(together * seconds / (Loot::kBarrelPeriod * (1 - faster / 100)) + ofWaves);
}

// ---- Items

// How many items a battle can have brought: for each grade, the most of that grade and all above it together.
class Items
{
public:
    Items(const GameResult& battle, const Sources& most)
    {
        const MapHelper::Data& map = MapHelper::GetData(battle.mapID);
        for (const ItemAcquisition source : {map.Acquisition, ItemAcquisition::Stage_Normal}) // from boxes of red rooms
            for (const ItemType item : ItemHelper::GetAllItems(source))
                types.insert(static_cast<int>(item));

        const Loot::Items loot = map.mode().loot;
        const int fallen =
            map.mode().record == ModeRules::Record::Kills ? static_cast<int>(battle.record) : most.monsters;
        const int redRooms = std::max<int>(loot.redRooms, map.Kelmir != Chart::None);
        const std::vector<float> weights = ItemHelper::GetItemGradeWeights(map.id, battle.level);
        const auto share = [&weights](int grade) { // of this one and those above it
            const auto from = weights.begin() + std::clamp<std::ptrdiff_t>(grade, 0, std::ssize(weights));
            return std::accumulate(from, weights.end(), 0.0) / std::accumulate(weights.begin(), weights.end(), 0.0);
        };
        for (int grade = 0; grade <= static_cast<int>(ItemGrade::Divine); ++grade) {
            const double ofPrize =
                std::lerp(share(grade), share(grade - loot.better.grades), loot.better.chance / 100.0);
            const double ofRoom = // where there are prizes, the player takes the best
                loot.better.chance > 0 ? 1 - std::pow(1 - ofPrize, Loot::kPrizes) : ofPrize;
            left.push_back(
                GetMost({{most.barrels, Loot::kItem * share(grade)},
                         {fallen, loot.fallen * share(grade)},
                         {loot.feat.most, loot.feat.chance * share(grade)},
                         {most.rooms, loot.room * ofRoom},
                         {std::min(most.rooms, redRooms), Loot::kBoxOfRedRoom * share(grade - Loot::kBoxGrades)}}));
        }
    }

    bool Take(const Reward& item)
    {
        if (item.id == Offer("Etc") && item.e == Offer("Etc2") && offers > 0) {
            --offers;
            return true;
        }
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
    static int Offer(const char* column)
    {
        return ChartManager::GetDataInt(Chart::Chart_Buff, Loot::kItemOffer, column);
    }

    std::set<int> types;
    std::vector<int> left;
    int offers = Offer("Count"); // that bring an item
};

} // namespace

// The next room opens with the death of a boss, which comes half a minute after the hero.
int GetMostRooms(int64_t seconds, int players)
{
    constexpr int64_t kRooms = 36, kFastest = 30;
    return static_cast<int>(std::min(kRooms, 1 + players * seconds / kFastest));
}

// In 250 battles of each mode, tools/pay has seen one player win 29 rooms at most, or 19 where two share them. None had
// more than 91 % of these barrels, or 75 % of these monsters. The swamp's row is for 11 guests.
Sources GetMostSources(const GameResult& battle, int seconds)
{
    constexpr int kMostRooms = 32, kMostOfTwo = 23;
    const ModeRules& mode = MapHelper::GetData(battle.mapID).mode();
    const int rooms = std::min(mode.isForTwo ? kMostOfTwo : kMostRooms, GetMostRooms(seconds));
    return {.rooms = mode.isPhased ? battle.clear : rooms,
            .barrels = CountBarrels(battle, seconds, rooms),
            .monsters = mode.loot.monsters * seconds};
}

std::vector<Reward> GetBelievable(const GameResult& battle, int seconds)
{
    const Sources most = GetMostSources(battle, seconds);
    Items items(battle, most);
    struct Good
    {
        RewardType type;
        int64_t left;
    } goods[] = {
        {RewardType::Gold, int64_t{Loot::kGoldPiece} * GetMost({{most.barrels, Loot::kGold}})},
        {RewardType::Dia, GetMost({{most.barrels, Loot::kDia}})},
        {RewardType::Apple, GetMost({{most.monsters, Loot::kApple}})},
    };
    std::vector<Reward> believed;
    for (const Reward& found : battle.found) {
        if (found.t == RewardType::Item && items.Take(found))
            believed.push_back({.t = found.t, .id = found.id, .e = found.e, .e2 = 1, .c = 1});
        if (found.t == RewardType::Kelmir && Settings::isDeveloper) // only a cheat lays parts
            believed.push_back(found);
        if (auto* good = FindEntry(goods, found.t, &Good::type)) {
            const int64_t count = std::clamp<int64_t>(found.c, 0, good->left);
            good->left -= count;
            believed.push_back({.t = found.t, .c = count});
        }
    }
    return believed;
}
