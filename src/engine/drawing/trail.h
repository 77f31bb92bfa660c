// Trail: a band that follows its object and thins out behind it.
#pragma once

#include "engine/drawing/drawable.h"
#include "engine/drawing/painter.h"
#include "engine/drawing/tinted.h"

#include <deque>

class Trail final : public Component, public Drawable, public Tinted
{
public:
    float seconds = 0.3f; // that a point lasts
    float width = 0.2f;   // at the object, in units
    Color color;
    Blend blend = Blend::Normal;

    static void Describe(TypeBuilder<Trail>& type);

    void Clear() { marks.clear(); } // before the object is put elsewhere
    Color GetColor() const override { return color; }
    void SetColor(Color newColor) override { color = newColor; }
    void Draw(Painter& painter) override;

    void OnDisabled() override { Clear(); }
    void OnLateFrame() override;

private:
    struct Mark
    {
        Vec2 position;
        float age;
    };
    std::deque<Mark> marks; // oldest first
};
