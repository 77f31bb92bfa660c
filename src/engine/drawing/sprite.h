// Sprite: a picture in the world, 100 pixels a unit unless its atlas says otherwise.
#pragma once

#include "engine/drawing/drawable.h"
#include "engine/drawing/painter.h"
#include "engine/drawing/pictured.h"
#include "engine/drawing/tinted.h"

#include <span>

enum class Material : uint8_t
{
    Plain,
    Flash, // the sprite's shape in the plain colour
    Add,   // light on top of what is there
    // A rim in the colour of a unit's grade; Outline1 + grade.
    Outline1,
    Outline2,
    Outline3,
    Outline4,
    Outline5
};
template <>
inline constexpr auto kEnumNames<Material> = EnumNames<Material>({{"plain", Material::Plain},
                                                                  {"flash", Material::Flash},
                                                                  {"add", Material::Add},
                                                                  {"outline1", Material::Outline1},
                                                                  {"outline2", Material::Outline2},
                                                                  {"outline3", Material::Outline3},
                                                                  {"outline4", Material::Outline4},
                                                                  {"outline5", Material::Outline5}});

class Sprite final : public Component, public Drawable, public Tinted, public Pictured
{
public:
    SpriteRef sprite; // none draws nothing
    Color color;
    Material material = Material::Plain;
    bool flipX = false, flipY = false;
    Vec2 pivot{0.5f, 0.5f}; // the part of the picture that sits on the object; a bar that shrinks to the left has 0,0.5

    static void Describe(TypeBuilder<Sprite>& type);

    Rect Area() const; // in the object's own axes
    Color GetColor() const override { return color; }
    void SetColor(Color newColor) override { color = newColor; }
    SpriteRef GetSprite() const override { return sprite; }
    void SetSprite(SpriteRef newSprite) override { sprite = newSprite; }
    void Draw(Painter& painter) override;
};

// Those on and below an object that show anything.
std::vector<const Sprite*> ShownSprites(const Object& object);

// What the pictures cover together, in the world.
Rect BoundsOf(std::span<const Sprite* const> sprites);

// A sprite as its material shows it. `unit` is what a unit of the world measures where it is painted: 100 in the UI.
void PaintSprite(Painter& painter, SpriteRef sprite, const Rect& area, const Transform& place, Painter::Look look,
                 Material material, float unit = 1);
