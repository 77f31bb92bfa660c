// Figure: the look of a fighter, the sprites below its object, drawn as one picture: one tint for all of them and one
// rim around the whole.
#pragma once

#include "engine/drawing/drawable.h"
#include "engine/drawing/tinted.h"
#include "engine/objects/component.h"
#include "rules/units/unit_types.h"

class Figure final : public Component, public Drawable, public Tinted
{
public:
    Color color;                      // multiplies those of the parts
    std::optional<UnitGrade> outline; // a rim in the grade's colour

    static void Describe(TypeBuilder<Figure>& type);

    Color GetColor() const override { return color; }
    void SetColor(Color newColor) override { color = newColor; }
    bool DrawsBelow() const override { return true; }
    void Draw(Painter& painter) override;
};
