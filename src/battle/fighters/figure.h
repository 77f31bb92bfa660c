// Figure: the look of a fighter, the sprites below its object, drawn as one picture: one tint for all of them and one
// rim around the whole. It also shows that it was struck: it gives way, and sparks fly.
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
    float enlarged = 1;               // only the picture: a weapon's reach, for one, stays as it is

    static void Describe(TypeBuilder<Figure>& type);

    // `attacker` may be null. The figure gives way by `force`, which is 1 for most fighters.
    void Strike(const Component* attacker, float force, bool isHard);

    Color GetColor() const override { return color; }
    void SetColor(Color newColor) override { color = newColor; }
    bool DrawsBelow() const override { return true; }
    void Draw(Painter& painter) override;

private:
    bool IsStruck() const; // a moment ago
    void DrawSparks(Painter& painter, float part) const;

    double struckAt = -1e9; // of the scene's time
    Vec2 lastBlow;
    bool isHard = false;
    float sparksTurn = 0;
};
