/*
 * Searches depth first from the start cell with a stack of its own instead of recursion, so a
 * large grid does not deepen the call stack.
 */
#include "battle/roster/tile_path_finder.h"

#include <utility>

bool TilePathFinder::CanReachEnd(int x, int y) const
{
    return !grid.empty() &&
           CanReachEnd(x, y, static_cast<int>(grid.size()) - 1, static_cast<int>(grid.front().size()) - 1);
}

bool TilePathFinder::CanReachEnd(int startX, int startY, int endX, int endY) const
{
    Grid open = grid; // visited cells are closed
    std::vector<std::pair<int, int>> next = {{startX, startY}};
    while (!next.empty()) {
        const auto [x, y] = next.back();
        next.pop_back();
        // The exchange tests and closes a cell in one step, so each is expanded once at most. A
        // blocked start gives false even when it is also the end.
        if (x < 0 || y < 0 || x >= static_cast<int>(open.size()) || y >= static_cast<int>(open[x].size()) ||
            std::exchange(open[x][y], 1) == 1)
            continue;
        if (x == endX && y == endY)
            return true;
        next.insert(next.end(), {{x, y - 1}, {x, y + 1}, {x - 1, y}, {x + 1, y}}); // the last one goes first
    }
    return false;
}
