/*
 * Turns sprites into quads for the painter and measures the box they fill in the world.
 * Sprite::Draw settles flips and colour, then hands over to PaintSprite, which chooses whiteness
 * and blend from the material and lays a rim beneath the picture where the material asks for one.
 * Drawing and BoundsOf both start from Area, so what is measured matches the painted picture,
 * though without its rim.
 */
#include "engine/drawing/sprite.h"

namespace {

constexpr Color kOutlineColors[] = {
    {0.86f, 0.88f, 0.92f}, {0.27f, 0.62f, 1.0f}, {0.71f, 0.36f, 1.0f}, {1.0f, 0.72f, 0.16f}, {1.0f, 0.27f, 0.34f},
};
constexpr float kOutlineWidth = 0.035f; // units

// The white copy, moved in eight directions, shows around the sprite.
constexpr float kDiagonal = 0.7071f;
constexpr Vec2 kAround[] = {{1, 0},  {kDiagonal, kDiagonal},   {0, 1},  {-kDiagonal, kDiagonal},
                            {-1, 0}, {-kDiagonal, -kDiagonal}, {0, -1}, {kDiagonal, -kDiagonal}};

} // namespace

void Sprite::Describe(TypeBuilder<Sprite>& type)
{
    FIELDS(type, sprite, color, material, flipX, flipY, pivot);
    DescribeSorting(type);
}

Rect Sprite::Area() const
{
    // 200 by 100 pixels at 100 a unit with pivot 0.5,0.5 give a size of 2 by 1, from -1,-0.5 to
    // 1,0.5.
    const Vec2 size = sprite.Size() / sprite.PixelsPerUnit();
    const Vec2 corner = -(size * pivot);
    return {corner, corner + size};
}

std::vector<const Sprite*> ShownSprites(const Object& object)
{
    std::vector<const Sprite*> shown;
    for (const Sprite* sprite : object.AllBelow<Sprite>(true))
        if (sprite->sprite && sprite->color.a > 0)
            shown.push_back(sprite);
    return shown;
}

Rect BoundsOf(std::span<const Sprite* const> sprites)
{
    constexpr float kFar = 1e9f;
    // Starts inside out so that the first point replaces both ends; without sprites the box is
    // returned like this, min above max.
    Rect bounds{{kFar, kFar}, {-kFar, -kFar}};
    for (const Sprite* sprite : sprites) {
        for (const Vec2 corner : sprite->Area().Corners()) {
            const Vec2 point = sprite->object->World().Apply(corner);
            bounds = {Min(bounds.min, point), Max(bounds.max, point)};
        }
    }
    return bounds;
}

void PaintSprite(Painter& painter, SpriteRef sprite, const Rect& area, const Transform& place, Painter::Look look,
                 Material material, float unit)
{
    // Relies on the outlines standing last and in a row in the enum: Outline3 takes colour 2.
    if (material >= Material::Outline1) {
        Painter::Look rim = look;
        rim.white = true;
        rim.color = kOutlineColors[static_cast<int>(material) - static_cast<int>(Material::Outline1)];
        rim.color.a = look.color.a;
        for (Vec2 direction : kAround) {
            Transform moved = place;
            moved.origin += direction * (kOutlineWidth * unit);
            painter.Quad(sprite, area, moved, rim);
        }
    }
    look.white = material == Material::Flash;
    look.blend = material == Material::Add ? Blend::Add : Blend::Normal;
    painter.Quad(sprite, area, place, look);
}

void Sprite::Draw(Painter& painter)
{
    if (!sprite || color.a <= 0)
        return;
    // Flips swap the ends of the picture's part, not the area, so an off-centre pivot keeps its
    // place.
    Painter::Look look{.color = color};
    if (flipX)
        std::swap(look.part.min.x, look.part.max.x);
    if (flipY)
        std::swap(look.part.min.y, look.part.max.y);
    PaintSprite(painter, sprite, Area(), object->World(), look, material);
}
