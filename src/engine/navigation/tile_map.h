// TileMap: which cells of a field hold a tile. Cells are one unit wide; the template draws them row by row from the
// top, and `corner` is the lowest cell at the left:
//
//     <TileMap corner="-2,-1" rows="##.#; ####"/>
//
//     for (int y = map.Bottom(); y < map.Top(); ++y)
//         for (int x = map.Left(); x < map.Right(); ++x)
//             if (map.HasTile(x, y))
//                 Place(TileMap::Center(x, y));
#pragma once

#include "engine/templates/type.h"

class TileMap final : public Component
{
public:
    std::vector<std::string> rows; // '.' is a cell without a tile
    Vec2 corner;

    static void Describe(TypeBuilder<TileMap>& type) { FIELDS(type, rows, corner); }

    int Left() const { return static_cast<int>(corner.x); }
    int Bottom() const { return static_cast<int>(corner.y); }
    int Right() const; // the first column beyond the map
    int Top() const;   // the first row beyond it

    bool HasTile(int x, int y) const;
    static Vec2 Center(int x, int y) { return {static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f}; }
};
