// Painter: takes what is drawn, in drawing order, and gathers it into as few draw calls as that order allows.
//
// Places are given in the space that is being painted, world units below a camera or UI units in the overlay (both with
// y up); cameras and overlays set it. Colours are multiplied by the colour stack, and what lies outside the
// clip stack is cut off.
#pragma once

#include "engine/assets/sprites.h"
#include "engine/math/transform.h"

#include <span>

enum class Blend : uint8_t
{
    Normal,
    Add // light on top of what is there
};
template <>
inline constexpr auto kEnumNames<Blend> = EnumNames<Blend>({{"normal", Blend::Normal}, {"add", Blend::Add}});

struct Vertex
{
    Vec2 position;
    Vec2 uv; // 0 to 1; of a texture from its top left corner, of a sprite from its lower left one
    Color color;
};

class Painter
{
public:
    // Three indices a triangle. `place` maps the vertices into the painted space; no texture means plain colour.
    void Triangles(const Texture* texture, Blend blend, std::span<const Vertex> vertices, std::span<const int> indices,
                   const Transform& place = {});

    // A sprite on any shape: the uv of the vertices goes over the whole sprite. Its first triangle decides how sharply
    // the sprite is rasterised.
    void Mesh(SpriteRef sprite, Blend blend, std::span<const Vertex> vertices, std::span<const int> indices,
              const Transform& place = {});

    struct Look
    {
        Color color{};
        Blend blend = Blend::Normal;
        bool white = false;           // the sprite's shape in the plain colour
        Rect part = {{0, 0}, {1, 1}}; // which part of the sprite is shown; min and max swapped flips it
        // Units of the area for one pixel of the sprite: parts of one picture, as the borders of a panel, look alike
        // when they give the same. 0 takes it from the area.
        float pixelSize = 0;
    };
    // A sprite, or part of it, filling `area`. Without a sprite the area is filled with the colour.
    void Quad(SpriteRef sprite, const Rect& area, const Transform& place, const Look& look);
    void Quad(SpriteRef sprite, const Rect& area, const Transform& place = {}) { Quad(sprite, area, place, Look{}); }

    void PushColor(Color color); // multiplies all that follows, until it is popped
    void PopColor() { colors.pop_back(); }
    void PushClip(const Rect& area, const Transform& place = {}); // upright rectangles; nested ones intersect
    void PopClip() { clips.pop_back(); }

    void PushSpace(const Transform& inner); // places are given in `inner` from here on, until it is popped
    void PopSpace();

    // Screen pixels for one unit of the painted space: for what rasterises itself, as text does.
    float PixelsPerUnit() const { return pixelsPerUnit; }
    const Transform& ToPixels() const { return space; } // from the top left corner, y down

    // ---- For whoever starts the painting: cameras, overlays, tests.

    void Begin(Vec2 screenPixels); // forgets all that was painted
    // The space from here on: `toPixels` maps it to pixels from the top left corner; nothing is drawn outside `view`.
    void SetSpace(const Transform& toPixels, const Rect& view);

    struct Point // as the graphics device takes it
    {
        float x, y;
        uint8_t r, g, b, a;
        float u, v;
    };
    struct Batch // one draw call
    {
        const Texture* texture; // never none
        Blend blend;
        Rect clip; // in pixels from the top left corner
        int firstPoint, pointCount;
        int firstIndex, indexCount; // the indices count from the first point
    };
    const std::vector<Point>& Points() const { return points; }
    const std::vector<int>& Indices() const { return indices; }
    const std::vector<Batch>& Batches() const { return batches; }

private:
    void SoftQuad(const Picture& picture, const Rect& area, const Transform& place, const Look& look,
                  Vec2 pixelsPerSide);
    Batch& BatchFor(const Texture* texture, Blend blend, int first);

    Transform space;
    float pixelsPerUnit = 1;
    std::vector<Transform> outerSpaces;
    std::vector<Color> colors;
    std::vector<Rect> clips;
    std::vector<Point> points;
    std::vector<int> indices;
    std::vector<Batch> batches;
};
