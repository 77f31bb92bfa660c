/*
 * Colours the squares under a fighter that is being placed and answers from those colours whether
 * it may stand there. OnCreated gathers the squares below the object, and CheckRoute sets their
 * states, first by closed tiles and then by colliders. The questions about building and upgrading
 * read the stored states, so they describe the last check until CheckRoute or SetState runs again.
 */
#include "battle/roster/tower_preview.h"

#include "engine/physics/collider.h"

#include <algorithm>
#include <cmath>

const AtStart towerPreview{[] { Types::Add<TowerPreview, TowerPreviewTile>(); }};

// ---- TowerPreviewTile

void TowerPreviewTile::SetState(State newState)
{
    // Indexed by State, so the order has to follow the enum; the last colour, for Hide, is fully
    // transparent.
    constexpr Color kColors[] = {{0, 1, 0, 0.2f}, {1, 1, 1, 0.4f}, {1, 0, 0, 0.2f}, {0, 0, 0, 0}};
    state = newState;
    spr->color = kColors[static_cast<size_t>(state)];
}

void TowerPreviewTile::CheckPreview()
{
    SetState(TileManager::IsAbleToBuildTower(object->Position()).isFree ? State::AbleToBuild : State::CannotBuild);
}

// ---- TowerPreview

void TowerPreview::Describe(TypeBuilder<TowerPreview>& type)
{
    FIELDS(type, isTowerThrough);
}

void TowerPreview::OnCreated()
{
    boxCollider2D = object->Get<Collider>();
    for (TowerPreviewTile* tile : object->AllBelow<TowerPreviewTile>())
        listTiles.emplace_back(tile);
}

bool TowerPreview::Any(State state) const
{
    return std::ranges::any_of(listTiles, [state](const auto& tile) { return tile->GetState() == state; });
}

bool TowerPreview::IsAbleToUpgrade() const
{
    return std::ranges::all_of(listTiles, [](const auto& tile) { return tile->GetState() == State::SameTower; });
}

bool TowerPreview::IsOnTile() const
{
    return std::ranges::all_of(listTiles, [](const auto& tile) { return tile->IsOnTile(); });
}

void TowerPreview::SetState(State state)
{
    for (const auto& tile : listTiles)
        tile->SetState(state);
}

void TowerPreview::ShowGrid(bool show)
{
    for (const auto& tile : listTiles)
        tile->ShowGrid(show);
}

void TowerPreview::SetType(UnitType towerType)
{
    for (const auto& tile : listTiles)
        tile->SetTowerType(towerType);
}

void TowerPreview::EnableCollider(bool enable)
{
    if (boxCollider2D)
        boxCollider2D->SetEnabled(enable);
}

bool TowerPreview::CheckRoute(Vec2 point)
{
    // Closed tiles are looked up around the given point, but CheckPreview uses the current
    // position of each square, so the preview should already be at that point.
    const std::vector<TileWalk*> below = GetOverlapTiles(point + object->LocalPosition());
    // One closed tile marks all squares, while otherwise each square gets a colour of its own.
    if (std::ranges::any_of(below, &TileWalk::CannotBuild))
        SetState(State::CannotBuild);
    else
        for (const auto& tile : listTiles)
            tile->CheckPreview();
    return IsAbleToBuild();
}

std::vector<TileWalk*> TowerPreview::GetOverlapTiles(Vec2 point) const
{
    std::vector<Vec2> offsets;
    // Without offsets no tile is found, so closed tiles do not matter to CheckRoute, though
    // obstacles and footprints still do.
    if (!isTowerThrough)
        for (const auto& tile : listTiles)
            offsets.push_back(tile->object->LocalPosition());
    return TileManager::GetNearTiles(point, offsets);
}

std::vector<TowerPreview::IntPair> TowerPreview::GetOverlapPositions() const
{
    std::vector<IntPair> pairs;
    // Squares off the grid add no pair, so the result can be shorter than listTiles.
    for (const auto& square : listTiles)
        if (const TileWalk* tile = TileManager::GetClosestTile(square->object->Position()))
            pairs.push_back({static_cast<int>(std::nearbyint(tile->GetPos().x)),
                             static_cast<int>(std::nearbyint(tile->GetPos().y))});
    return pairs;
}
