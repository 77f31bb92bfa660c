// TilePathFinder: whether a way leads from one cell of a grid to another, by its four neighbours.
#pragma once

#include <vector>

class TilePathFinder
{
public:
    using Grid = std::vector<std::vector<int>>; // [x][y]; 1 is blocked

    explicit TilePathFinder(Grid newGrid) : grid(std::move(newGrid)) {}

    bool CanReachEnd(int x, int y) const; // the last cell
    bool CanReachEnd(int startX, int startY, int endX, int endY) const;

private:
    Grid grid;
};
