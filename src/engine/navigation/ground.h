// Ground: where the middle of a walker may be, and the Detour mesh made of it.
//
// The ground is a grid of cells, open or closed. Obstacles count up on the cells that they close, and count down when
// they go, so they may overlap. Detour's mesh comes in tiles; a tile is made anew from its cells when a path is asked
// for after something in it has changed. Game x, y are mesh x, z.
#pragma once

#include "engine/math/rect.h"
#include "engine/physics/shape.h"

#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshQuery.h>

#include <memory>
#include <vector>

class Ground
{
public:
    Ground(const std::vector<Rect>& areas, const std::vector<Shape>& walls, float walkerRadius);

    void Close(const Shape& obstacle) { Mark(obstacle, 1); }
    void Open(const Shape& obstacle) { Mark(obstacle, -1); } // one that Close was given

    const dtNavMeshQuery& Query(); // of the ground as it is now

private:
    struct Free
    {
        void operator()(dtNavMesh* freed) const { dtFreeNavMesh(freed); }
        void operator()(dtNavMeshQuery* freed) const { dtFreeNavMeshQuery(freed); }
    };

    void Lay(const std::vector<Rect>& areas);
    void KeepFromEdges();
    void Mark(const Shape& obstacle, int change);
    void BuildTile(int tileX, int tileY);
    bool IsOpen(int x, int y) const;

    float radius;
    Vec2 origin;
    int width = 0, height = 0; // in cells
    int tilesAcross = 0, tilesUp = 0;
    std::vector<uint16_t> closed;  // by cell: how many things close it
    std::vector<uint8_t> outdated; // by tile
    std::unique_ptr<dtNavMesh, Free> mesh;
    std::unique_ptr<dtNavMeshQuery, Free> query;
};
