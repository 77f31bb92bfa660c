/*
 * Draws a sprite or a plain colour into an area that is worked out anew for each draw, and answers
 * layout and pointer questions about it. Draw settles the look and then takes the first way that
 * applies: a ring for a partial ring fill, nine parts for a sprite with borders, a row for a
 * repeated one, else a single quad. A full ring is drawn like a whole image.
 */
#include "engine/widgets/image.h"

#include <array>

namespace {

// Both corners are given as shares of the whole: from 0.25 to 0.5 of a span from 10 to 30 is 15 to
// 20. It serves for areas and for parts of a sprite alike.
constexpr Rect Part(const Rect& whole, Vec2 from, Vec2 to)
{
    return {whole.min + whole.Size() * from, whole.min + whole.Size() * to};
}

} // namespace

void Image::Describe(TypeBuilder<Image>& type)
{
    FIELDS(type, sprite, color, material, slice, keepAspect, repeats, fill, amount, hits);
    DescribeSorting(type);
}

Rect Image::Area() const
{
    Rect area = LocalRect(*object);
    const Vec2 natural = sprite.Size();
    if (!object->Get<RectTransform>()) {
        const Vec2 half = natural / sprite.PixelsPerUnit() * 0.5f;
        return {-half, half};
    }
    // A sprite of 50 by 50 in an area of 200 by 100 grows by the smaller factor, 2, and stands in
    // the middle as 100 by 100. A size of zero would divide by zero, so it leaves the area as it
    // is.
    if (keepAspect && natural.x > 0 && natural.y > 0) {
        const Vec2 size = area.Size();
        const Vec2 fitting = natural * std::min(size.x / natural.x, size.y / natural.y);
        area = {area.Center() - fitting * 0.5f, area.Center() + fitting * 0.5f};
    }
    return area;
}

void Image::Draw(Painter& painter)
{
    const float shown = std::clamp(amount, 0.0f, 1.0f);
    if (color.a <= 0 || (fill != Fill::Whole && shown == 0))
        return;
    Painter::Look look{.color = color};
    look.white = material == Material::Flash;
    look.blend = material == Material::Add ? Blend::Add : Blend::Normal;
    const Rect area = Area();
    if (fill == Fill::Ring && shown < 1)
        DrawRing(painter, area, look);
    else if (sprite && slice != Insets{})
        DrawSliced(painter, area, look);
    else if (sprite && repeats)
        DrawRow(painter, area, look);
    else {
        const Vec2 end{fill == Fill::Right ? shown : 1, fill == Fill::Up ? shown : 1};
        // The sprite is cut along with the area, so a fill uncovers the picture instead of
        // squeezing it: Right at 0.25 shows the left quarter of the sprite on the left quarter of
        // the area.
        look.part.max = end;
        PaintSprite(painter, sprite, Part(area, {}, end), object->World(), look, material, IsInUi(*object) ? 100 : 1);
    }
}

// Nine parts: corners in their own size, edges stretched along, the middle both ways. A fill cuts them off.
void Image::DrawSliced(Painter& painter, const Rect& area, const Painter::Look& look) const
{
    const Vec2 natural = sprite.Size(), size = area.Size();
    const float pixel = IsInUi(*object) ? 1 : 1 / sprite.PixelsPerUnit(); // in units
    // Borders that don't fit shrink evenly.
    const float fit = std::min(
        {pixel, size.x / std::max(slice.left + slice.right, 1.0f), size.y / std::max(slice.bottom + slice.top, 1.0f)});
    const std::array xs{0.0f, slice.left * fit, size.x - slice.right * fit, size.x};
    const std::array ys{0.0f, slice.bottom * fit, size.y - slice.top * fit, size.y};
    // The cuts in the sprite don't shrink with fit, so a smaller corner still shows its whole
    // border.
    const std::array us{0.0f, slice.left / natural.x, 1 - slice.right / natural.x, 1.0f};
    const std::array vs{0.0f, slice.bottom / natural.y, 1 - slice.top / natural.y, 1.0f};
    const float shown = std::clamp(amount, 0.0f, 1.0f);
    const Vec2 end{fill == Fill::Right ? size.x * shown : size.x, fill == Fill::Up ? size.y * shown : size.y};

    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            const Vec2 from{xs[column], ys[row]}, full{xs[column + 1], ys[row + 1]};
            const Vec2 to = Min(full, end);
            // Skips parts beyond the fill and parts without size, which also keeps the divisions
            // below from dividing by zero.
            if (to.x <= from.x || to.y <= from.y)
                continue;
            const Vec2 part{(to.x - from.x) / (full.x - from.x), (to.y - from.y) / (full.y - from.y)};
            Painter::Look piece = look;
            piece.pixelSize = fit;
            piece.part = ::Part({{us[column], vs[row]}, {us[column + 1], vs[row + 1]}}, {}, part);
            painter.Quad(sprite, {area.min + from, area.min + to}, object->World(), piece);
        }
}

void Image::DrawRow(Painter& painter, const Rect& area, const Painter::Look& look) const
{
    const float width = area.Size().y * sprite.Size().x / sprite.Size().y;
    // An area 100 wide with copies 30 wide gets three whole ones and a last one 10 wide that shows
    // a third of the sprite. Without the check of the width, a width of zero would never reach the
    // right end.
    for (float left = area.min.x; width > 0 && left < area.max.x; left += width) {
        const float right = std::min(left + width, area.max.x);
        Painter::Look piece = look;
        piece.part.max.x = (right - left) / width;
        painter.Quad(sprite, {{left, area.min.y}, {right, area.max.y}}, object->World(), piece);
    }
}

// A fan around the centre whose rim runs along the edges of the area.
void Image::DrawRing(Painter& painter, const Rect& area, const Painter::Look& look) const
{
    const float end = amount * 360;
    std::vector<Vertex> vertices{{area.Center(), {0.5f, 0.5f}, look.color}};
    std::vector<int> indices;
    const auto addRim = [&](float clockwise) {
        const Vec2 direction = Vec2::FromAngle(90 - clockwise);
        // Scales the direction until its longer side is 0.5, which puts it on the edge of a unit
        // square; at 45 degrees that is the corner. Stretching to the area comes after, so the
        // corners stay at 45 degrees in oblong areas too.
        const Vec2 onEdge = direction * (0.5f / std::max(std::abs(direction.x), std::abs(direction.y)));
        vertices.push_back({area.Center() + onEdge * area.Size(), Vec2{0.5f, 0.5f} + onEdge, look.color});
    };
    addRim(0);
    // The corners need points of their own, or the rim would cut across them. Half a ring has rim
    // points at 0, 45, 135 and 180, which make three triangles around vertex 0.
    for (float corner = 45; corner < end; corner += 90)
        addRim(corner);
    addRim(end);
    for (int i = 1; i + 1 < static_cast<int>(vertices.size()); ++i)
        indices.insert(indices.end(), {0, i, i + 1});
    painter.Mesh(sprite, look.blend, vertices, indices, object->World());
}

SizeRequest Image::RequestSize(Axis axis) const
{
    return {0, Along(sprite.Size(), axis), 0};
}

void Image::SetNativeSize()
{
    if (auto* rect = object->Get<RectTransform>())
        rect->SetSize(sprite.Size());
}

bool Image::Hits(Vec2 worldPoint) const
{
    // Tests the whole rectangle, so margins left by keepAspect and the part that a fill hides take
    // presses as well.
    return hits && LocalRect(*object).Contains(object->World().Inverse(worldPoint));
}
