// TextMesh: the triangles of a text, made for one size on the screen.
#pragma once

#include "engine/drawing/painter.h"
#include "engine/text/text_layout.h"

class TextMesh
{
public:
    // `pixels` are screen pixels, `unit` units of the painted object for one unit of the letters' size.
    TextMesh(float newPixels, float newUnit) : pixels(newPixels), toObject(newUnit / newPixels) {}

    // Glyphs of one line, from `start` on its baseline (y up); tags may change the colour. With a rim, a part of the
    // letters' size, only the plain shapes that stand out behind them.
    void Add(const ShapedText& text, int first, int end, float letterSize, Vec2 start, Color color, float rim = 0);

    void BeginLayer() { layer = parts.size(); } // what is added from here on covers all before

    void Draw(Painter& painter, const Transform& place) const;

private:
    struct Part
    {
        const Texture* texture;
        std::vector<Vertex> vertices;
        std::vector<int> indices;
    };

    void AddQuad(const Texture* texture, const Rect& area, const Rect& uv, Color color); // `area` in pixels

    std::vector<Part> parts; // one for each texture of a layer: letters of one text may lie on several pages
    size_t layer = 0;
    float pixels;
    float toObject;
};
