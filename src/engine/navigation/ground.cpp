/*
 * Keeps a grid of cells, where zero means open, and turns it into a Detour navigation mesh tile by
 * tile. The constructor opens the areas, closes a margin of the walker's radius along their edges
 * and then closes the walls. Mark changes cells and flags the tiles they touch; Query rebuilds the
 * flagged tiles before it hands out the query, so many changes between two queries cost one
 * rebuild per tile. The world's y is Detour's z throughout.
 */
#include "engine/navigation/ground.h"

#include "engine/device/log.h"

#include <recastnavigation/DetourNavMeshBuilder.h>
#include <recastnavigation/DetourTileCacheBuilder.h>

#include <utility>

namespace {

constexpr float kCell = 0.125f;
// A tile is 80 * 0.125 = 10 units long.
constexpr int kTile = 80;              // cells along a side of a tile
constexpr float kMostDeviation = 1.1f; // of the mesh's edges from those of the cells, in cells
constexpr int kSearchNodes = 2048;
// Both are powers of two because Detour packs tile and polygon into one reference: with 32 bits,
// 10 + 12 leave 10 for its salt, the least it accepts.
constexpr int kMostTiles = 1 << 10, kMostPolygons = 1 << 12; // of a tile
constexpr float kClimb = 1;                                  // the ground is flat; Detour still asks

// The four neighbours of a cell, in Detour's order.
constexpr int kStepX[] = {-1, 0, 1, 0};
// The index of a side becomes a bit in BuildTile: 0 is left, 1 up, 2 right, 3 down.
constexpr int kStepY[] = {0, 1, 0, -1};

// What Detour makes of one tile, step by step.
struct TileParts
{
    // Must stay the first member: the two below are allocated from it as they are initialized.
    dtTileCacheAlloc memory;
    dtTileCacheContourSet* contours = dtAllocTileCacheContourSet(&memory);
    dtTileCachePolyMesh* polygons = dtAllocTileCachePolyMesh(&memory);

    ~TileParts()
    {
        dtFreeTileCacheContourSet(&memory, contours);
        dtFreeTileCachePolyMesh(&memory, polygons);
    }
};

} // namespace

Ground::Ground(const std::vector<Rect>& areas, const std::vector<Shape>& walls, float walkerRadius)
    : radius(walkerRadius)
{
    // Lay comes first since it sets the size of the grid. KeepFromEdges must run before the walls:
    // it sets cells to 1 outright, which would wipe out counts that Mark has added up.
    Lay(areas);
    KeepFromEdges();

    // Rounded up: 81 cells need two tiles.
    tilesAcross = (width + kTile - 1) / kTile;
    tilesUp = (height + kTile - 1) / kTile;
    // All tiles start outdated, so the first Query builds them.
    outdated.assign(tilesAcross * tilesUp, true);
    for (const Shape& wall : walls)
        Close(wall);

    dtNavMeshParams parameters{};
    parameters.orig[0] = origin.x;
    parameters.orig[2] = origin.y;
    parameters.tileWidth = parameters.tileHeight = kTile * kCell;
    parameters.maxTiles = kMostTiles;
    parameters.maxPolys = kMostPolygons;
    mesh.reset(dtAllocNavMesh());
    query.reset(dtAllocNavMeshQuery());
    // The query is tied to the mesh, so the mesh is initialized first.
    if (dtStatusFailed(mesh->init(&parameters)) || dtStatusFailed(query->init(mesh.get(), kSearchNodes)))
        Log::Error("The ground of {} by {} cells cannot be made", width, height);
}

void Ground::Lay(const std::vector<Rect>& areas)
{
    // Without areas the bounds have no size, and the grid is 2 by 2 closed cells.
    Rect bounds = areas.empty() ? Rect{} : areas[0];
    for (const Rect& area : areas)
        bounds = {Min(bounds.min, area.min), Max(bounds.max, area.max)};
    origin = bounds.min - Vec2{kCell, kCell}; // a closed cell all around
    // Two more for the closed border: an area 10 wide takes 80 + 2 = 82 cells. KeepFromEdges needs
    // closed cells inside the grid to start from.
    width = Round(bounds.Size().x / kCell) + 2;
    height = Round(bounds.Size().y / kCell) + 2;
    closed.assign(width * height, 1);
    for (const Rect& area : areas) {
        const int left = Round((area.min.x - origin.x) / kCell), right = Round((area.max.x - origin.x) / kCell);
        const int top = Round((area.max.y - origin.y) / kCell);
        for (int y = Round((area.min.y - origin.y) / kCell); y < top; ++y)
            std::fill(&closed[y * width + left], &closed[y * width + right], 0);
    }
}

void Ground::KeepFromEdges()
{
    // Collected before anything is closed; otherwise freshly closed cells would count as edge too
    // and the margin would keep growing.
    std::vector<std::pair<int, int>> edge;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            if (!IsOpen(x, y) && (IsOpen(x - 1, y) || IsOpen(x + 1, y) || IsOpen(x, y - 1) || IsOpen(x, y + 1)))
                edge.emplace_back(x, y);

    // Half a cell leads from the middle to the border of the cell: a radius of 0.5 gives 0.5 /
    // 0.125 + 0.5 = 4.5 cells.
    const float reach = radius / kCell + 0.5f; // from the middle of the closed cell
    const int most = static_cast<int>(reach);
    for (const auto& [x, y] : edge)
        for (int offY = std::max(-most, -y); offY <= std::min(most, height - 1 - y); ++offY) {
            // Half the width of the disc in this row: with a reach of 4.5 and 4 rows off, the root
            // of 4.25 is cut to 2, so 5 cells are closed.
            const int half = static_cast<int>(std::sqrt(reach * reach - static_cast<float>(offY * offY)));
            const int left = std::max(x - half, 0), right = std::min(x + half + 1, width);
            // `right` may equal `width`, which in the last row is past the end of the vector, so
            // it is added to the pointer and not to the index.
            std::fill(&closed[(y + offY) * width + left], &closed[(y + offY) * width] + right, 1);
        }
}

// Cells outside the grid aren't open, so neighbours can be asked for without a check.
bool Ground::IsOpen(int x, int y) const
{
    return x >= 0 && y >= 0 && x < width && y < height && !closed[y * width + x];
}

// Cells hold counts, so obstacles may overlap: a cell marked twice with 1 holds 2 and stays closed
// when one is taken back with -1. Taking back needs the same shape as before.
void Ground::Mark(const Shape& obstacle, int change)
{
    if (!obstacle.count)
        return;
    const Rect bounds = obstacle.Bounds();
    // Clamped before the cast, so obstacles beyond the grid give a valid or empty range. The cast
    // rounds down; the upper ends get one cell more because they are exclusive.
    const auto cell = [](float along, int most) {
        return static_cast<int>(std::clamp(along / kCell, 0.f, static_cast<float>(most)));
    };
    const int left = cell(bounds.min.x - radius - origin.x, width);
    const int right = cell(bounds.max.x + radius - origin.x + kCell, width);
    const int bottom = cell(bounds.min.y - radius - origin.y, height);
    const int top = cell(bounds.max.y + radius - origin.y + kCell, height);
    for (int y = bottom; y < top; ++y)
        for (int x = left; x < right; ++x) {
            const Vec2 middle = origin + Vec2{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f} * kCell;
            if (Measure(obstacle, middle).distance < radius)
                closed[y * width + x] += change;
        }
    // A tile also looks at the cells next to it.
    for (int y = std::max(bottom - 1, 0) / kTile; y <= std::min(top, height - 1) / kTile; ++y)
        for (int x = std::max(left - 1, 0) / kTile; x <= std::min(right, width - 1) / kTile; ++x)
            outdated[y * tilesAcross + x] = true;
}

// The flag is cleared before building, so a tile that fails isn't tried again until Mark touches
// it.
const dtNavMeshQuery& Ground::Query()
{
    for (int y = 0; y < tilesUp; ++y)
        for (int x = 0; x < tilesAcross; ++x)
            if (std::exchange(outdated[y * tilesAcross + x], false))
                BuildTile(x, y);
    return *query;
}

void Ground::BuildTile(int tileX, int tileY)
{
    const int left = tileX * kTile, bottom = tileY * kTile;
    // The last tiles may be smaller: of 82 cells across, the second tile has 2.
    const int across = std::min(kTile, width - left), up = std::min(kTile, height - bottom);

    dtTileCacheLayerHeader header{};
    header.width = static_cast<unsigned char>(across);
    header.height = static_cast<unsigned char>(up);
    std::vector<unsigned char> heights(across * up), areas(across * up), connections(across * up), regions(across * up);
    for (int y = 0; y < up; ++y)
        for (int x = 0; x < across; ++x) {
            // Closed cells keep area 0, which Detour takes as not walkable, and no connections.
            if (!IsOpen(left + x, bottom + y))
                continue;
            unsigned char& connection = connections[y * across + x];
            areas[y * across + x] = DT_TILECACHE_WALKABLE_AREA;
            for (int side = 0; side < 4; ++side) {
                const int nextX = x + kStepX[side], nextY = y + kStepY[side];
                const bool inTile = nextX >= 0 && nextY >= 0 && nextX < across && nextY < up;
                // The low four bits join cells of this tile, the high four lead to the next: an
                // open cell to the right across the border sets bit 2 + 4 = 6.
                if (IsOpen(left + nextX, bottom + nextY))
                    connection |= 1 << (inTile ? side : side + 4); // within the tile, or a way into the next
            }
        }
    dtTileCacheLayer layer{&header, 0, heights.data(), areas.data(), connections.data(), regions.data()};

    TileParts parts;
    // Each step works on the result of the one before, so the first failure ends the chain.
    const bool made =
        dtStatusSucceed(dtBuildTileCacheRegions(&parts.memory, layer, kClimb)) &&
        dtStatusSucceed(dtBuildTileCacheContours(&parts.memory, layer, kClimb, kMostDeviation, *parts.contours)) &&
        dtStatusSucceed(dtBuildTileCachePolyMesh(&parts.memory, *parts.contours, *parts.polygons));
    if (!made)
        Log::Error("The ground about {}, {} is too broken up", origin.x + kCell * (left + across / 2),
                   origin.y + kCell * (bottom + up / 2));

    // Removed even when building failed or left no polygons, so no old way remains over closed
    // cells. It also frees the place, as addTile refuses one that is taken.
    mesh->removeTile(mesh->getTileRefAt(tileX, tileY, 0), nullptr, nullptr);
    if (!made || !parts.polygons->npolys)
        return;
    // Detour's default filter passes over polygons without flags, so each gets one.
    const std::vector<unsigned short> flags(parts.polygons->npolys, 1);
    dtNavMeshCreateParams parameters{};
    parameters.verts = parts.polygons->verts;
    parameters.vertCount = parts.polygons->nverts;
    parameters.polys = parts.polygons->polys;
    parameters.polyAreas = parts.polygons->areas;
    parameters.polyFlags = flags.data();
    parameters.polyCount = parts.polygons->npolys;
    parameters.nvp = parts.polygons->nvp;
    parameters.walkableHeight = parameters.walkableClimb = kClimb;
    parameters.tileX = tileX;
    parameters.tileY = tileY;
    parameters.cs = kCell;
    parameters.ch = 1;
    parameters.buildBvTree = true;
    // The corner in world units; the vertices themselves are counted in cells from here and scaled
    // by `cs`.
    parameters.bmin[0] = origin.x + kCell * left;
    parameters.bmin[2] = origin.y + kCell * bottom;
    parameters.bmax[0] = parameters.bmin[0] + kCell * across;
    parameters.bmax[1] = 1;
    parameters.bmax[2] = parameters.bmin[2] + kCell * up;
    unsigned char* data = nullptr;
    int size = 0;
    // Once added, the mesh owns the data and frees it; if adding fails, it is still ours to free.
    if (dtCreateNavMeshData(&parameters, &data, &size) &&
        dtStatusFailed(mesh->addTile(data, size, DT_TILE_FREE_DATA, 0, nullptr)))
        dtFree(data);
}
