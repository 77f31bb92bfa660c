/*
 * Turns quads, meshes and triangles into points, indices and batches in pixels, ready for the
 * graphics device. Quad and Mesh choose the picture and its sharpness, then hand their vertices to
 * Triangles, which applies the space, the colour and the clip on top of their stacks. What follows
 * in order with the same texture, blend and clip joins the last batch. Begin or SetSpace has to
 * come before any painting, since they lay the bottom entries of the colour and clip stacks, and
 * each push needs its pop.
 */
#include "engine/drawing/painter.h"

#include "engine/device/screen.h"

#include <array>
#include <cmath>

namespace {

uint8_t ToByte(float part)
{
    return static_cast<uint8_t>(std::clamp(part, 0.0f, 1.0f) * 255.0f + 0.5f);
}

// Needs at least one point; Triangles has turned away empty input before it asks.
Rect Extent(std::span<const Painter::Point> points)
{
    Rect around{{points[0].x, points[0].y}, {points[0].x, points[0].y}};
    for (const Painter::Point& point : points)
        around = {Min(around.min, {point.x, point.y}), Max(around.max, {point.x, point.y})};
    return around;
}

// Maps two opposite corners only, which is enough as long as the transform keeps upright
// rectangles upright.
Rect Place(const Rect& area, const Transform& toPixels)
{
    return Around({toPixels.Apply(area.min), toPixels.Apply(area.max)});
}

// The side of a square with the area that one unit square takes: scales of 4 and 9 give 6. The
// area is negative where y is flipped, hence the absolute value.
float UnitLength(const Transform& space)
{
    return std::sqrt(std::abs(Cross(space.x, space.y)));
}

bool Covers(const Rect& a, const Rect& b)
{
    constexpr float kRounding = 0.01f; // pixels
    return a.min.x <= b.min.x + kRounding && a.min.y <= b.min.y + kRounding && a.max.x >= b.max.x - kRounding &&
           a.max.y >= b.max.y - kRounding;
}

// Both triangles begin at corner 0 and share corner 2. The renderer's IsPlainRectangle knows a
// quad by this order, so the two must change together.
constexpr std::array kQuadIndices{0, 1, 2, 0, 2, 3};

} // namespace

void Painter::Begin(Vec2 screenPixels)
{
    points.clear();
    indices.clear();
    batches.clear();
    // Flips y: in a window 600 pixels high, y = 0 goes to 600, the lower edge, and y = 600 to 0.
    SetSpace({{1, 0}, {0, -1}, {0, screenPixels.y}}, {{0, 0}, screenPixels});
}

void Painter::SetSpace(const Transform& toPixels, const Rect& view)
{
    space = toPixels;
    pixelsPerUnit = UnitLength(space);
    // All stacks start anew. Colours and clips keep one entry at the bottom, because painting
    // reads their back() without asking whether there is one.
    outerSpaces.clear();
    colors.assign(1, Color{});
    clips.clear();
    clips.push_back(Place(view, space));
}

void Painter::PushSpace(const Transform& inner)
{
    outerSpaces.push_back(space);
    // The inner transform is applied first, then the one that was there.
    space = space * inner;
    pixelsPerUnit = UnitLength(space);
}

void Painter::PopSpace()
{
    space = outerSpaces.back();
    outerSpaces.pop_back();
    pixelsPerUnit = UnitLength(space);
}

void Painter::PushColor(Color color)
{
    colors.push_back(colors.back() * color);
}

void Painter::PushClip(const Rect& area, const Transform& place)
{
    // Clips are kept in pixels, so a space that is pushed later does not move them. Cut with the
    // one below, a nested clip can only shrink.
    clips.push_back(Intersect(clips.back(), Place(area, space * place)));
}

Painter::Batch& Painter::BatchFor(const Texture* texture, Blend blend, int first)
{
    // Only the last batch may be joined, else things would change their order: textures A, B, A
    // make three batches. `first` matters to a new batch alone, whose indices count from that
    // point.
    if (batches.empty() || batches.back().texture != texture || batches.back().blend != blend ||
        batches.back().clip != clips.back())
        batches.push_back({texture, blend, clips.back(), first, 0, static_cast<int>(indices.size()), 0});
    return batches.back();
}

void Painter::Triangles(const Texture* texture, Blend blend, std::span<const Vertex> vertices,
                        std::span<const int> newIndices, const Transform& place)
{
    const Color tint = colors.back();
    if (vertices.empty() || newIndices.empty() || tint.a <= 0)
        return;
    // Plain colour comes from a white spot on the pages, so it needs no draw call of its own.
    const Vec2 white = Pages::White().uv.Center();
    const Transform toPixels = space * place;
    const size_t first = points.size();
    for (const Vertex& vertex : vertices) {
        const Vec2 at = toPixels.Apply(vertex.position), uv = texture ? vertex.uv : white;
        const Color color = vertex.color * tint;
        points.push_back({at.x, at.y, ToByte(color.r), ToByte(color.g), ToByte(color.b), ToByte(color.a), uv.x, uv.y});
    }
    if (!texture)
        texture = Pages::White().texture;
    const Rect around = Extent(std::span(points).subspan(first));
    const Rect& clip = clips.back();
    // Wholly outside the clip, or just touching it. The points go again before a batch counts
    // them, so that batches and points stay in step.
    if (around.max.x <= clip.min.x || around.max.y <= clip.min.y || around.min.x >= clip.max.x ||
        around.min.y >= clip.max.y) {
        points.resize(first);
        return;
    }
    Batch& batch = BatchFor(texture, blend, static_cast<int>(first));
    // Indices count from the batch's first point: when that is 10 and these vertices begin at 14,
    // index 2 becomes 6.
    const int offset = static_cast<int>(first) - batch.firstPoint;
    batch.pointCount += static_cast<int>(vertices.size());
    batch.indexCount += static_cast<int>(newIndices.size());
    for (int index : newIndices)
        indices.push_back(offset + index);
}

void Painter::Mesh(SpriteRef sprite, Blend blend, std::span<const Vertex> vertices, std::span<const int> newIndices,
                   const Transform& place)
{
    if (newIndices.size() < 3)
        return;
    const Vertex &a = vertices[newIndices[0]], &b = vertices[newIndices[1]], &c = vertices[newIndices[2]];
    const Transform toPixels = space * place;
    // Compares twice the area of the first triangle on the screen with twice its area in the
    // sprite's own measure: 400 against 100 gives a scale of 2. A triangle without area in the uv
    // takes 1, which avoids a division by zero.
    const float shown = std::abs(
        Cross(toPixels.ApplyDirection(b.position - a.position), toPixels.ApplyDirection(c.position - a.position)));
    const Vec2 size = sprite.Size();
    const float natural = std::abs(Cross((b.uv - a.uv) * size, (c.uv - a.uv) * size));
    const Picture picture = sprite.Get(natural > 0 ? std::sqrt(shown / natural) : 1);
    std::vector<Vertex> onPage(vertices.begin(), vertices.end());
    // The height of the picture's uv is negative, so this also turns y up into y down.
    for (Vertex& vertex : onPage)
        vertex.uv = picture.uv.min + vertex.uv * picture.uv.Size();
    Triangles(picture.texture, blend, onPage, newIndices, place);
}

void Painter::Quad(SpriteRef sprite, const Rect& area, const Transform& place, const Look& look)
{
    // Nothing would show, and SoftQuad divides by both sides.
    if (area.Size().x == 0 || area.Size().y == 0)
        return;
    Picture picture;
    const Transform toPixels = space * place;
    if (sprite) {
        // Units for a sprite pixel times screen pixels for a unit: 0.01 at 200 pixels a unit gives
        // 2 screen pixels for each pixel of the sprite.
        float scale = look.pixelSize * UnitLength(toPixels);
        if (scale == 0) {
            // A bar that is squeezed along one axis stays sharp along the other; a strip that is stretched along one
            // needs no more pixels for it.
            const Vec2 shown = area.Size() * toPixels.Scale(), natural = sprite.Size() * look.part.Size();
            const float x = std::abs(shown.x / natural.x), y = std::abs(shown.y / natural.y);
            // With Screen::PixelsPerUnit() at 2: x = 0.5 and y = 3 give 2, the larger one held
            // back; x = 3 and y = 4 give 3, since the smaller one is not held back.
            scale = std::max(std::min(x, y), std::min(std::max(x, y), Screen::PixelsPerUnit()));
        }
        picture = sprite.Get(scale, look.white);
        if (!picture.texture)
            return; // its file cannot be read
    }
    // Zero while the x axis runs straight across or straight up the screen, where edges meet the
    // pixels evenly and need no fading.
    const bool isTurned = toPixels.x.x * toPixels.x.y != 0;
    if (isTurned && (picture.fillsBorder || !sprite) && look.pixelSize == 0) {
        SoftQuad(picture, area, place, look, toPixels.Scale());
        return;
    }
    // What a plain colour hides wholly is forgotten: it may move without the screen being drawn again.
    if (!sprite && look.blend == Blend::Normal && look.color.a * colors.back().a >= 1) {
        const Rect hidden = Intersect(Place(area, toPixels), clips.back());
        // Each batch draws only within its clip, so the clips stand for all that was painted; a
        // single one that sticks out keeps everything. The quad itself is added after the
        // clearing.
        if (std::ranges::all_of(batches, [&hidden](const Batch& batch) { return Covers(hidden, batch.clip); })) {
            points.clear();
            indices.clear();
            batches.clear();
        }
    }
    // Interpolates from one corner of the picture to the other, so a part with min and max swapped
    // comes out flipped without a case of its own.
    const Vec2 from = picture.uv.min + look.part.min * picture.uv.Size();
    const Vec2 to = picture.uv.min + look.part.max * picture.uv.Size();
    const std::array<Vertex, 4> corners{{{area.min, from, look.color},
                                         {{area.max.x, area.min.y}, {to.x, from.y}, look.color},
                                         {area.max, to, look.color},
                                         {{area.min.x, area.max.y}, {from.x, to.y}, look.color}}};
    Triangles(picture.texture, look.blend, corners, kQuadIndices, place);
}

// The colour fades over the pixel at each edge, else a turned edge would look like stairs.
void Painter::SoftQuad(const Picture& picture, const Rect& area, const Transform& place, const Look& look,
                       Vec2 pixelsPerSide)
{
    const Vec2 size = area.Size();
    // Half a pixel in units of the area: at 2 pixels a unit, 0.25 to either side of the edge, so
    // the fade is one pixel wide. No more than half the side, else the inner lines of a thin quad
    // would cross.
    const Vec2 half{std::min(0.5f / pixelsPerSide.x, size.x / 2), std::min(0.5f / pixelsPerSide.y, size.y / 2)};
    const std::array xs{area.min.x - half.x, area.min.x + half.x, area.max.x - half.x, area.max.x + half.x};
    const std::array ys{area.min.y - half.y, area.min.y + half.y, area.max.y - half.y, area.max.y + half.y};
    std::array<Vertex, 16> vertices;
    std::array<int, 9 * 6> nine;
    auto index = nine.begin();
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column) {
            const Vec2 at{xs[column], ys[row]};
            // Its border goes on outside. A small picture at the edge of a page would reach beyond that, and the device
            // refuses all that is drawn with it.
            const Vec2 part{std::clamp((at.x - area.min.x) / size.x, 0.0f, 1.0f),
                            std::clamp((at.y - area.min.y) / size.y, 0.0f, 1.0f)};
            const Vec2 uv = look.part.min + part * look.part.Size();
            const bool isRim = row % 3 == 0 || column % 3 == 0;
            const int corner = row * 4 + column;
            vertices[corner] = {at, picture.uv.min + uv * picture.uv.Size(),
                                isRim ? look.color.WithAlpha(0) : look.color};
            // Two triangles for each of the nine cells, named by its first corner: cell 5 gives 5,
            // 6, 10 and 5, 10, 9.
            if (row < 3 && column < 3)
                for (int next : {0, 1, 5, 0, 5, 4})
                    *index++ = corner + next;
        }
    Triangles(picture.texture, look.blend, vertices, nine, place);
}
