// Object_Wall: an obstacle of a map, one unit wide or two. Layout files say where they stand; each picks a look.
#pragma once

#include "core/assets/asset_manager.h"
#include "engine/drawing/sprite.h"

class Object_Wall final : public Component
{
public:
    static void Describe(TypeBuilder<Object_Wall>& type);

    WallType GetWallType() const { return wallType; }
    void Position();         // onto the grid
    void LookAsIn(int room); // the same look whenever the player comes back to the room

    void OnCreated() override;

private:
    WallType wallType{};
    Ref<Sprite> spriteRenderer;
};
