// Image: a picture, or a plain area, that fills the rectangle of its object. It works in the world too, where it takes
// the natural size of its sprite when the object has no rectangle.
#pragma once

#include "engine/drawing/drawable.h"
#include "engine/drawing/sprite.h"
#include "engine/widgets/hit_area.h"
#include "engine/widgets/layout.h"

enum class Fill : uint8_t
{
    Whole,
    Right, // grows from the left end to the right
    Up,
    Ring // from the top, clockwise
};
template <>
inline constexpr auto kEnumNames<Fill> =
    EnumNames<Fill>({{"whole", Fill::Whole}, {"right", Fill::Right}, {"up", Fill::Up}, {"ring", Fill::Ring}});

class Image final : public Component,
                    public Drawable,
                    public Tinted,
                    public Pictured,
                    public RequestsSize,
                    public HitArea
{
public:
    SpriteRef sprite; // none: the colour fills the area
    Color color;
    Material material = Material::Plain;
    Insets slice;            // borders of the sprite, in its pixels, that keep their size when the rest stretches
    bool keepAspect = false; // as large as fits without distorting the sprite
    bool repeats = false;    // as high as the area, undistorted, side by side to its right end
    Fill fill = Fill::Whole;
    float amount = 1; // of the fill, 0 to 1
    bool hits = true; // takes presses, also where it is transparent

    static void Describe(TypeBuilder<Image>& type);

    void SetNativeSize(); // gives the object the size of the sprite

    void Draw(Painter& painter) override;
    SizeRequest RequestSize(Axis axis) const override; // the size of the sprite
    bool Hits(Vec2 worldPoint) const override;
    Color GetColor() const override { return color; }
    void SetColor(Color newColor) override { color = newColor; }
    SpriteRef GetSprite() const override { return sprite; }
    void SetSprite(SpriteRef newSprite) override { sprite = newSprite; }

private:
    Rect Area() const;
    void DrawSliced(Painter& painter, const Rect& area, const Painter::Look& look) const;
    void DrawRow(Painter& painter, const Rect& area, const Painter::Look& look) const;
    void DrawRing(Painter& painter, const Rect& area, const Painter::Look& look) const;
};
