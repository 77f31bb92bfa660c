// What has one colour that tweens, clips and groups may change: sprites, labels, images.
#pragma once

#include "engine/math/color.h"

class Tinted
{
public:
    virtual Color GetColor() const = 0;
    virtual void SetColor(Color color) = 0;

    void SetAlpha(float alpha) { SetColor(GetColor().WithAlpha(alpha)); }

protected:
    ~Tinted() = default;
};
