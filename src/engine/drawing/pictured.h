// What shows one sprite that clips and code may change: sprites in the world, images in the UI.
#pragma once

#include "engine/assets/sprites.h"

class Pictured
{
public:
    virtual SpriteRef GetSprite() const = 0;
    virtual void SetSprite(SpriteRef sprite) = 0;

protected:
    ~Pictured() = default;
};
