/*
 * Answers where a unit may stand by asking the physics engine which colliders lie at a point.
 * SettingTiles turns the TileWalk components below the manager into a list, a lookup by collider
 * id and the bounds of the grid, and the queries that need these reach them through instance,
 * finding nothing while there is none. IsAbleToBuildTower joins the checks for tile, obstacle and
 * footprint, and the searches for free tiles and corners build on it.
 */
#include "battle/roster/tile_manager.h"

#include "engine/lists.h"
#include "engine/physics/physics.h"
#include "field/ground/pool_manager.h"

#include <limits>

const AtStart tileManager{[] { Types::Add<TileManager, TileWalk>(); }};

namespace {

Collider* First(Vec2 point, LayerMask layers)
{
    const std::vector<Collider*> found = Physics::At(point, layers);
    return found.empty() ? nullptr : found.front();
}

} // namespace

// ---- TileWalk

void TileWalk::Describe(TypeBuilder<TileWalk>& type)
{
    FIELDS(type, CannotBuild, grid);
    OPTIONAL_FIELDS(type, l_trs);
}

bool TileWalk::IsEmpty() const
{
    // Only the colliders at the middle of the tile count here. CannotBuild is not looked at, so
    // whoever has to respect closed tiles checks the flag as well.
    return TileManager::IsEmpty(GetPos()).isFree;
}

void TileWalk::ShowGrid(bool show)
{
    grid->object->SetActive(show && !CannotBuild);
}

Vec2 TileWalk::GetClosest(Vec2 tower, int tileX, int) const
{
    Vec2 closest;
    float nearest = std::numeric_limits<float>::max();
    // Squared distances are enough to compare, and of two equally near anchors the later one wins.
    for (const Ref<Object>& anchor : l_trs)
        if (const float distance = (anchor->Position() - tower).LengthSquared(); distance <= nearest) {
            nearest = distance;
            closest = anchor->Position();
        }
    // An odd width is centred on a tile, so x comes from the tile while y stays that of the
    // nearest anchor: width 3 on a tile at x 2.5 gives x 2.5.
    if (tileX % 2 == 1 && !l_trs.empty())
        closest.x = GetPos().x;
    return closest;
}

// ---- TileManager

LayerMask TileManager::layer_Tile()
{
    static const LayerMask mask{Layers::Mask("Tile")};
    return mask;
}

LayerMask TileManager::layer_NavObstacle()
{
    static const LayerMask mask{Layers::Mask("NavObstacle")};
    return mask;
}

LayerMask TileManager::layer_UnitTile()
{
    static const LayerMask mask{Layers::Mask("Tile_Unit")};
    return mask;
}

LayerMask TileManager::layer_ShopArea()
{
    static const LayerMask mask{Layers::Mask("Etc")};
    return mask;
}

bool TileManager::RayCast(Vec2 point, LayerMask layers)
{
    return First(point, layers) != nullptr;
}

TileWalk* TileManager::GetClosestTile(Vec2 point)
{
    // The id of the collider leads to the tile, so a tile that SettingTiles has not entered yet
    // gives null even if it contains the point.
    const Collider* tile = First(point, layer_Tile());
    if (!tile || !instance)
        return nullptr;
    const auto* found = FindValue(instance->dictTileWalks, tile->Id());
    return found ? found->Get() : nullptr;
}

std::vector<TileWalk*> TileManager::GetNearTiles(Vec2 point, std::span<const Vec2> offsets)
{
    std::vector<TileWalk*> tiles;
    // Offsets that hit no tile are skipped, so the result can be shorter than the offsets, and a
    // tile hit by two of them appears twice.
    for (const Vec2 offset : offsets)
        if (TileWalk* tile = GetClosestTile(point + offset))
            tiles.push_back(tile);
    return tiles;
}

TileManager::Place TileManager::IsEmpty(Vec2 point)
{
    // The collider handed back is the tile's own, whereas IsAbleToBuildTower hands back the
    // footprint in the way.
    Collider* tile = IsAbleToBuildTower(point).isFree ? First(point, layer_Tile()) : nullptr;
    return {tile != nullptr, tile};
}

TileWalk* TileManager::GetEmptyTile(Vec2 point)
{
    return IsEmpty(point).isFree ? GetClosestTile(point) : nullptr;
}

std::vector<TileWalk*> TileManager::GetEmptyTiles()
{
    std::vector<TileWalk*> tiles;
    // GetTile gives null past the last index, which ends the loop.
    for (int i = 0; TileWalk* tile = GetTile(i); ++i)
        if (tile->IsEmpty())
            tiles.push_back(tile);
    return tiles;
}

TileWalk* TileManager::GetTile(int idx)
{
    const bool isKnown = instance && idx >= 0 && idx < static_cast<int>(instance->listWalkTiles.size());
    return isKnown ? instance->listWalkTiles[idx].Get() : nullptr;
}

int TileManager::GetIdx(const TileWalk* tileWalk)
{
    for (int i = 0; const TileWalk* tile = GetTile(i); ++i)
        if (tile == tileWalk)
            return i;
    return -1;
}

TileManager::Place TileManager::IsAbleToBuildTower(Vec2 point)
{
    // Not free and without a collider means that the ground is the reason, not a unit.
    if (!IsAbleToBuildTower_Strategy(point))
        return {};
    Collider* footprint = First(point, layer_UnitTile());
    return {footprint == nullptr, footprint};
}

bool TileManager::IsAbleToBuildTower_Strategy(Vec2 point)
{
    return IsTile(point) && !RayCast(point, layer_NavObstacle());
}

std::optional<Vec2> TileManager::GetClosestCorner(Vec2 point)
{
    const std::vector<Vec2> corners = instance ? instance->GetBuildAblePositions() : std::vector<Vec2>();
    // Equally near corners go to the first in the list, the one with the lower x and then the
    // lower y.
    const auto closest =
        std::ranges::min_element(corners, {}, [point](Vec2 corner) { return Distance(corner, point); });
    return closest == corners.end() ? std::nullopt : std::optional(*closest);
}

bool TileManager::RayCastTrashArea(Vec2 point)
{
    return std::ranges::any_of(Physics::At(point, layer_ShopArea()),
                               [](const Collider* collider) { return collider->object->tag == "ShopArea"; });
}

void TileManager::LayTiles(std::span<const Vec2> middles)
{
    // The old tiles are hidden before new ones are laid, as this loop would otherwise hide the new
    // ones below the same object too.
    for (TileWalk* old : object->AllBelow<TileWalk>())
        old->object->SetActive(false);
    for (const Vec2 middle : middles)
        if (Object* tile = PoolManager::Get("Tile_Walk")) {
            tile->SetParent(object);
            tile->SetPosition(middle);
            tile->SetActive(true);
        }
    SettingTiles();
}

void TileManager::SettingTiles()
{
    listWalkTiles.clear();
    dictTileWalks.clear();
    for (TileWalk* tile : object->AllBelow<TileWalk>(true)) {
        // The corner half a unit beyond the tile's middle. Tiles with middles from x 0.5 to 3.5
        // give bounds 1 and 4: vMin is the first corner between tiles, vMax already the outer
        // edge.
        const Vec2 corner = tile->GetPos() + Vec2{0.5f, 0.5f};
        // The first tile sets both bounds outright, so that an earlier layout does not widen them.
        const bool isFirst = listWalkTiles.empty();
        vMin = isFirst ? corner : Vec2{std::min(vMin.x, corner.x), std::min(vMin.y, corner.y)};
        vMax = isFirst ? corner : Vec2{std::max(vMax.x, corner.x), std::max(vMax.y, corner.y)};
        listWalkTiles.emplace_back(tile);
        // A tile without a collider is still in the list, but no point leads to it.
        if (const Collider* collider = tile->object->Get<Collider>())
            dictTileWalks[collider->Id()] = tile;
    }
}

void TileManager::ShowGrid(bool show)
{
    for (const Ref<TileWalk>& tile : listWalkTiles)
        if (tile)
            tile->ShowGrid(show);
}

std::vector<Vec2> TileManager::GetBuildAblePositions() const
{
    constexpr Vec2 kAround[] = {{0.5f, 0.5f}, {-0.5f, 0.5f}, {0.5f, -0.5f}, {-0.5f, -0.5f}};
    std::vector<Vec2> corners;
    // vMax is left out because nothing lies beyond the outer edge: bounds 1 and 4 give the corners
    // 1, 2 and 3.
    for (int x = static_cast<int>(vMin.x); x < static_cast<int>(vMax.x); ++x)
        for (int y = static_cast<int>(vMin.y); y < static_cast<int>(vMax.y); ++y) {
            const Vec2 corner{static_cast<float>(x), static_cast<float>(y)};
            if (std::ranges::all_of(kAround, [corner](Vec2 way) { return IsAbleToBuildTower(corner + way).isFree; }))
                corners.push_back(corner);
        }
    return corners;
}
