/*
 * Picks fighters out of a list the caller provides, without changing that list. The searches for
 * several fighters end in one ranking helper that sorts by a number, smallest first, and cuts the
 * result to the wanted count; searches for the largest or farthest negate the number. Target
 * searches first ask who taunts the chooser, then look at priority, and use distance only among
 * equals.
 */
#include "battle/fighters/battle_helper.h"

namespace {

using Fighters = BattleHelper::Fighters;
using List = std::span<BattleEntity* const>;

Fighters Without(List from, const BattleEntity* except)
{
    Fighters candidates(from.begin(), from.end());
    std::erase(candidates, except);
    return candidates;
}

// The `count` candidates with the smallest value, smallest first; equal ones keep their order.
template <class Value>
Fighters Smallest(Fighters candidates, int count, Value value)
{
    // Each value is computed once, before sorting, so a costly selector does not run again for
    // each comparison.
    std::vector<std::pair<float, BattleEntity*>> ranked;
    ranked.reserve(candidates.size());
    for (BattleEntity* candidate : candidates)
        ranked.emplace_back(value(*candidate), candidate);
    // Sorting looks only at the number. Comparing whole pairs would order equal candidates by
    // address and lose their given order.
    std::ranges::stable_sort(ranked, {}, &std::pair<float, BattleEntity*>::first);
    // A negative count becomes 0 before the cast, which would otherwise turn it into a huge size.
    // With fewer candidates than wanted, all of them are returned.
    ranked.resize(std::min(ranked.size(), static_cast<size_t>(std::max(count, 0))));
    candidates.clear();
    for (const auto& [rank, candidate] : ranked)
        candidates.push_back(candidate);
    return candidates;
}

// The squared distance gives the same order without a square root: an offset of 3 and 4 counts as
// 25.
auto DistanceTo(Vec2 pos)
{
    return [pos](const BattleEntity& fighter) { return (fighter.GetPos() - pos).LengthSquared(); };
}

} // namespace

BattleEntity* BattleHelper::FindBestTargetSingle(const BattleEntity* me, List from, Vec2 pos,
                                                 const BattleEntity* except)
{
    // The taunter wins even if it is not in the list or is the excluded fighter.
    if (BattleEntity* taunter = me ? me->GetTaunter() : nullptr)
        return taunter;
    BattleEntity* best = nullptr;
    float bestPriority = 0, bestDistance = 0;
    for (BattleEntity* candidate : from) {
        if (candidate == except)
            continue;
        const float priority = candidate->GetPriority();
        const float distance = (candidate->GetPos() - pos).LengthSquared();
        // Priority 2 at distance 9 beats priority 1 at distance 1. Both comparisons are strict, so
        // the earlier of two equals stays. An empty list gives null.
        if (!best || priority > bestPriority || (priority == bestPriority && distance < bestDistance)) {
            best = candidate;
            bestPriority = priority;
            bestDistance = distance;
        }
    }
    return best;
}

Fighters BattleHelper::FindBestTarget(const BattleEntity* me, List from, Vec2 pos, int count,
                                      const BattleEntity* except)
{
    Fighters targets;
    if (BattleEntity* taunter = me ? me->GetTaunter() : nullptr)
        targets.push_back(taunter); // one more than `count`, and it may be chosen again below
    // Holds only the highest priority met so far. Lower ones never fill up the count: priorities
    // 1, 3, 3, 2 with a count of 3 give just the two with 3.
    Fighters best;
    float bestPriority = 0;
    for (BattleEntity* candidate : from) {
        if (candidate == except)
            continue;
        const float priority = candidate->GetPriority();
        if (best.empty() || priority > bestPriority) {
            best.clear();
            bestPriority = priority;
        }
        if (priority == bestPriority)
            best.push_back(candidate);
    }
    const Fighters nearest = Smallest(std::move(best), count, DistanceTo(pos));
    targets.insert(targets.end(), nearest.begin(), nearest.end());
    return targets;
}

Fighters BattleHelper::GetFarthestUnit(List from, Vec2 pos, int count, const BattleEntity* except)
{
    return Smallest(Without(from, except), count,
                    [distance = DistanceTo(pos)](const BattleEntity& fighter) { return -distance(fighter); });
}

Fighters BattleHelper::GetClosestUnit(List from, Vec2 pos, int count, const BattleEntity* except)
{
    return Smallest(Without(from, except), count, DistanceTo(pos));
}

Fighters BattleHelper::GetMinBy(List from, const Selector& value, int count, const BattleEntity* except)
{
    return Smallest(Without(from, except), count, value);
}

Fighters BattleHelper::GetMaxBy(List from, const Selector& value, int count, const BattleEntity* except)
{
    return Smallest(Without(from, except), count, [&value](const BattleEntity& fighter) { return -value(fighter); });
}
