/*
 * Reads tiles from rows of characters that may differ in length.
 */
#include "engine/navigation/tile_map.h"

int TileMap::Right() const
{
    size_t longest = 0;
    for (const std::string& row : rows)
        longest = std::max(longest, row.size());
    return Left() + static_cast<int>(longest);
}

int TileMap::Top() const
{
    return Bottom() + static_cast<int>(rows.size());
}

bool TileMap::HasTile(int x, int y) const
{
    if (x < Left() || y < Bottom() || y >= Top())
        return false;
    // Rows run downwards: with Bottom -1 and two rows, Top is 1, and y 0 reads row 0.
    const std::string& row = rows[static_cast<size_t>(Top() - 1 - y)];
    const auto column = static_cast<size_t>(x - Left());
    return column < row.size() && row[column] != '.';
}
