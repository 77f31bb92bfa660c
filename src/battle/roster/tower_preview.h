// TowerPreview: the coloured squares under a fighter that is being placed: green where it may stand.
#pragma once

#include "battle/roster/tile_manager.h"
#include "rules/units/unit_types.h"

class TowerPreviewTile final : public Component
{
public:
    enum class State
    {
        AbleToBuild,
        SameTower,
        CannotBuild,
        Hide
    };

    static void Describe(TypeBuilder<TowerPreviewTile>& type) { FIELDS(type, spr); }

    void SetState(State newState);
    State GetState() const { return state; }
    void CheckPreview(); // colours it by the tile below it
    bool IsOnTile() const { return TileManager::IsTile(object->Position()); }
    void ShowGrid(bool show) { spr->object->SetActive(show); }
    void SetTowerType(UnitType towerType) { unitType = towerType; }

    void OnCreated() override { ShowGrid(false); }

    UnitType unitType{};

private:
    State state = State::AbleToBuild;
    Ref<Sprite> spr;
};

class TowerPreview final : public Component
{
public:
    using State = TowerPreviewTile::State;

    struct IntPair
    {
        int Item1 = 0, Item2 = 0;
        bool operator==(const IntPair&) const = default;
    };

    static void Describe(TypeBuilder<TowerPreview>& type);

    bool CheckRoute(Vec2 point); // colours the squares for a fighter that would stand there
    bool IsAbleToBuild() const { return !Any(State::SameTower) && !Any(State::CannotBuild) && !Any(State::Hide); }
    bool IsAbleToUpgrade() const;
    bool IsOneTileAbleToUpgrade() const { return Any(State::SameTower); }
    bool IsHide() const { return Any(State::Hide); }
    bool IsCannotBuild() const { return Any(State::CannotBuild); }
    bool IsOnTile() const;
    void SetState(State state);
    void ShowGrid(bool show);
    void SetType(UnitType towerType);
    void EnableCollider(bool enable);
    std::vector<TileWalk*> GetOverlapTiles(Vec2 point) const; // none when it goes through tiles
    std::vector<IntPair> GetOverlapPositions() const;

    void OnCreated() override;

private:
    bool Any(State state) const;

    std::vector<Ref<TowerPreviewTile>> listTiles;
    bool isTowerThrough = false; // closed tiles do not stop it
    Ref<Collider> boxCollider2D;
};
