// TileManager: the grid of the modes in which the player places units.
//
// Tiles are unit squares around half-integer points. A unit stands on a corner, an integer point, and covers the four
// tiles around it. Who covers a tile is stored nowhere: each question looks at the colliders on the layers of tiles,
// footprints and obstacles.
#pragma once

#include "engine/drawing/sprite.h"
#include "engine/objects/layers.h"

#include <optional>
#include <span>
#include <unordered_map>

class Collider;

class TileWalk final : public Component
{
public:
    static void Describe(TypeBuilder<TileWalk>& type);

    Vec2 GetPos() const { return object->Position(); }
    bool IsEmpty() const;
    void ShowGrid(bool show);
    // The anchor nearest to a tower; one that is an odd number of tiles wide stands in the middle of the tile.
    Vec2 GetClosest(Vec2 tower, int tileX, int tileY) const;

    bool CannotBuild = false; // takes nobody and shows no outline

private:
    Ref<Sprite> grid;
    std::vector<Ref<Object>> l_trs; // anchors
};

class TileManager final : public Component
{
public:
    static inline SceneInstance<TileManager> instance; // none in modes without a grid

    static LayerMask layer_Tile();
    static LayerMask layer_NavObstacle();
    static LayerMask layer_UnitTile(); // what placed units cover
    static LayerMask layer_ShopArea();

    struct Place
    {
        bool isFree = false;
        Collider* collider = nullptr;
    };

    static bool RayCast(Vec2 point, LayerMask layers); // whether something there contains the point
    static bool IsTile(Vec2 point) { return RayCast(point, layer_Tile()); }
    static TileWalk* GetClosestTile(Vec2 point); // the one that contains it, or none
    static std::vector<TileWalk*> GetNearTiles(Vec2 point, std::span<const Vec2> offsets);
    static Place IsEmpty(Vec2 point); // with the free tile
    static TileWalk* GetEmptyTile(Vec2 point);
    static std::vector<TileWalk*> GetEmptyTiles();
    static TileWalk* GetTile(int idx);
    static int GetIdx(const TileWalk* tileWalk);             // -1 when it is none of the grid's
    static Place IsAbleToBuildTower(Vec2 point);             // with the footprint that is in the way
    static bool IsAbleToBuildTower_Strategy(Vec2 point);     // also where units stand
    static std::optional<Vec2> GetClosestCorner(Vec2 point); // where a unit fits; none when the grid is full
    static bool RayCastTrashArea(Vec2 point);                // where dropped units go back to the tray

    void LayTiles(std::span<const Vec2> middles); // in place of those that lie there
    void SettingTiles();                          // after tiles below have been added, removed or moved
    void ShowGrid(bool show);
    std::vector<Vec2> GetBuildAblePositions() const; // corners with four usable tiles

    void OnCreated() override { instance.Set(this); }

private:
    std::vector<Ref<TileWalk>> listWalkTiles;
    std::unordered_map<uint64_t, Ref<TileWalk>> dictTileWalks; // by collider
    Vec2 vMin, vMax;
};
