/*
 * Builds the quads of a text and paints them, batched by texture within a layer. Add places the
 * glyphs of a line in screen pixels, where rounding keeps heights and underlines on whole pixels;
 * AddQuad scales the corners to units of the object and puts the quad into the part of its
 * texture. Draw paints the parts in the order they were made, so a later layer covers an earlier
 * one.
 */
#include "engine/text/text_mesh.h"

#include "engine/drawing/pages.h"
#include "engine/text/direction.h"
#include "engine/text/glyph_pictures.h"
#include "engine/text/legible.h"

namespace {

// Of the letters' size: where an underline lies below the baseline, and how thick it is.
constexpr float kUnderline = 0.12f;
constexpr float kUnderlineHeight = 0.06f;

} // namespace

void TextMesh::Add(const ShapedText& text, int first, int end, float letterSize, Vec2 start, Color color, float rim)
{
    const bool isOnDark = OnDark(color) == color; // light text is written on dark grounds
    float right = start.x;
    for (const int i : FromLeftToRight(text, first, end)) {
        const ShapedGlyph& glyph = text.glyphs[i];
        if (glyph.endsLine)
            break;
        const TextSpan& span = text.marked.spans[glyph.span];
        const float size = SizeOf(span, letterSize);
        // A rim ignores the colours of the spans, so it has one colour behind the whole line.
        const Color tint = !span.color || rim ? color : isOnDark ? OnDark(*span.color) : *span.color;

        const float wanted = size * pixels;
        const float drawn = PictureSize(wanted);
        float x = (right + glyph.offset.x * size) * pixels;
        const float y = std::round((start.y + glyph.offset.y * size) * pixels);
        const GlyphPicture& letter = GetGlyphPicture(*glyph.face, glyph.glyph, drawn, span.italic, x, rim * drawn);
        // A glyph without a texture adds no quad, but still moves `right` on and gets its
        // underline.
        if (letter.picture.texture) {
            // Wanted 300 and drawn 200 stretch by 1.5; a difference of up to one pixel is left
            // alone.
            const float stretch = drawn < wanted - 1 ? wanted / drawn : 1; // larger than any picture
            const Vec2 corner = Vec2{x, y} + letter.corner * stretch;
            AddQuad(letter.picture.texture, {corner, corner + letter.size * stretch}, letter.picture.uv, tint);
        }

        const float next = right + glyph.advance * size;
        if (span.underlined && !rim) {
            const float top = std::round((start.y - kUnderline * size) * pixels);
            const float height = std::max(1.0f, std::round(kUnderlineHeight * wanted));
            const Picture& white = Pages::White();
            // The next glyph starts at this `next`, rounded the same way, so underlines side by
            // side meet without a gap.
            AddQuad(white.texture, {{std::round(right * pixels), top - height}, {std::round(next * pixels), top}},
                    white.uv, tint);
        }
        right = next;
    }
}

void TextMesh::AddQuad(const Texture* texture, const Rect& area, const Rect& uv, Color color)
{
    // The search starts at the current layer: in a part of an earlier one the quad would be
    // painted too early to cover what came before.
    auto part = std::ranges::find(parts.begin() + static_cast<ptrdiff_t>(layer), parts.end(), texture, &Part::texture);
    if (part == parts.end())
        part = parts.insert(part, Part{texture, {}, {}});
    const int first = static_cast<int>(part->vertices.size());
    const Vec2 min = area.min * toObject, max = area.max * toObject;
    part->vertices.insert(part->vertices.end(), {{min, uv.min, color},
                                                 {{max.x, min.y}, {uv.max.x, uv.min.y}, color},
                                                 {max, uv.max, color},
                                                 {{min.x, max.y}, {uv.min.x, uv.max.y}, color}});
    // Indices count within the part: for its second quad `first` is 4, which gives 4 5 6 and 4 6
    // 7.
    for (int corner : {0, 1, 2, 0, 2, 3})
        part->indices.push_back(first + corner);
}

void TextMesh::Draw(Painter& painter, const Transform& place) const
{
    for (const Part& part : parts)
        painter.Triangles(part.texture, Blend::Normal, part.vertices, part.indices, place);
}
