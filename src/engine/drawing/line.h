// Line: through points of the world, which code sets.
#pragma once

#include "engine/drawing/drawable.h"
#include "engine/drawing/painter.h"
#include "engine/drawing/tinted.h"

class Line final : public Component, public Drawable, public Tinted
{
public:
    std::vector<Vec2> points; // fewer than two draw nothing
    float width = 0.1f;       // in units
    Color color;
    Blend blend = Blend::Normal;

    static void Describe(TypeBuilder<Line>& type);

    void SetPoint(int index, Vec2 position); // adds points as needed
    Color GetColor() const override { return color; }
    void SetColor(Color newColor) override { color = newColor; }
    void Draw(Painter& painter) override;
};
