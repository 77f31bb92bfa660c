// The growth page's square of abilities. No save stores it: a seed draws the same one everywhere, so neither the draws
// nor the order of the ability chart may ever change.
#pragma once

#include <array>
#include <span>
#include <vector>

class AbilityGrid
{
public:
    static constexpr int kSide = 15;
    static constexpr int kCells = kSide * kSide;
    static constexpr int kStart = kCells / 2; // the middle is open from the beginning

    explicit AbilityGrid(int seed);

    int KindOf(int cell) const { return kinds[static_cast<size_t>(cell)]; } // a row of the ability chart

    static bool IsCell(int cell) { return cell >= 0 && cell < kCells; }
    static bool AreNeighbours(int a, int b); // by a side

    struct ParserRange // how many cells a kind gets
    {
        int Id = 0;
        int Min = 0;
        int Max = 0;
        int Assigned = 0;
    };
    // Shares out `total` cells, as far as the ranges allow.
    static void Calculate(std::span<ParserRange> ranges, int seed, int total);

private:
    std::array<int, kCells> kinds;
};
