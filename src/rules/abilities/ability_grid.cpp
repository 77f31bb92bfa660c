/*
 * Draws the square from a seed in two passes: Calculate first settles how many cells each kind
 * gets, then the constructor deals the kinds out cell by cell until their shares are used up.
 */
#include "rules/abilities/ability_grid.h"

#include "rules/charts/chart_manager.h"
#include "rules/seeded_random.h"

#include <cstdlib>

AbilityGrid::AbilityGrid(int seed)
{
    std::vector<ParserRange> ranges;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_AbilityPage))
        ranges.push_back({.Id = row.id, .Min = row.Int("Min"), .Max = row.Int("Max")});
    Calculate(ranges, seed, kCells);

    // A new generator from the same seed, so the dealing doesn't depend on how many draws
    // Calculate needed.
    SeededRandom random(seed);
    for (int& kind : kinds) {
        const auto range = ranges.begin() + random.Next(static_cast<int>(ranges.size()));
        kind = range->Id;
        // A kind whose share is used up leaves the list and can't be drawn again.
        if (--range->Assigned == 0)
            ranges.erase(range);
    }
}

void AbilityGrid::Calculate(std::span<ParserRange> ranges, int seed, int total)
{
    SeededRandom random(seed);
    int sum = 0;
    for (ParserRange& range : ranges)
        sum += range.Assigned = random.Next(range.Min, range.Max + 1);
    while (sum != total) {
        const int step = sum < total ? 1 : -1;
        std::vector<ParserRange*> open;
        for (ParserRange& range : ranges)
            if (range.Assigned != (step > 0 ? range.Max : range.Min))
                open.push_back(&range);
        // Every range is at its limit, so the sum stays off the total.
        if (open.empty())
            return;
        open[static_cast<size_t>(random.Next(static_cast<int>(open.size())))]->Assigned += step;
        sum += step;
    }
}

bool AbilityGrid::AreNeighbours(int a, int b)
{
    // Rows and columns are compared apart: cells 14 and 15 follow each other but lie at the ends
    // of two rows, 1 + 14 = 15 steps away.
    return std::abs(a / kSide - b / kSide) + std::abs(a % kSide - b % kSide) == 1;
}
