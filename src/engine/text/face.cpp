/*
 * Measures a font file with HarfBuzz and draws single glyphs from it with FreeType. The
 * constructor builds the shaper, which Find and the line heights rely on; Draw opens the same file
 * and index with FreeType, so a glyph number means the same to both. In Draw an outline is hinted,
 * slanted, shifted, stroked and rendered, in that order, and ends as white pixels with a margin.
 */
#include "engine/text/face.h"

#include "engine/device/log.h"
#include "engine/owned.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include <hb-ot.h>

#include <array>
#include <cmath>

namespace {

FT_Library Library()
{
    // Opened at the first call and shared by the faces and strokers made here.
    static const FT_Library library = [] {
        FT_Library opened = nullptr;
        FT_Init_FreeType(&opened);
        return opened;
    }();
    return library;
}

constexpr FT_Fixed kSlant = 0x3800; // of italics, about 12 degrees
constexpr int kMargin = 1;          // keeps filtering inside the letter's own pixels

} // namespace

void Face::Free::operator()(hb_font_t* font) const
{
    hb_font_destroy(font);
}

void Face::Free::operator()(FT_Face face) const
{
    FT_Done_Face(face);
}

Face::Face(const std::string& newFile, int newIndex) : file(newFile), index(newIndex)
{
    hb_blob_t* blob = hb_blob_create_from_file(file.c_str()); // mapped, not read
    hb_face_t* face = hb_face_create(blob, index);
    shaper.reset(hb_font_create(face));
    if (hb_face_get_glyph_count(face) == 0)
        Log::Error("No font in {}", file);
    // The font holds a reference to the face and the face one to the blob, so these calls only
    // give up the local ones.
    hb_face_destroy(face);
    hb_blob_destroy(blob);

    hb_font_set_scale(shaper.get(), static_cast<int>(kUnits), static_cast<int>(kUnits));
    hb_font_extents_t extents;
    if (hb_font_get_h_extents(shaper.get(), &extents)) {
        ascent = static_cast<float>(extents.ascender) / kUnits;
        // HarfBuzz counts the descender as negative below the baseline; turned round, it becomes a
        // distance.
        descent = static_cast<float>(-extents.descender) / kUnits;
    }
}

Face::~Face() = default;

uint32_t Face::Find(char32_t character) const
{
    hb_codepoint_t glyph = 0;
    hb_font_get_nominal_glyph(shaper.get(), character, &glyph);
    return glyph;
}

GlyphShape Face::Draw(uint32_t glyph, float pixelSize, float shift, bool italic, float rim) const
{
    if (!outlines) {
        FT_Face opened = nullptr;
        if (FT_New_Face(Library(), file.c_str(), index, &opened))
            return {};
        outlines.reset(opened);
    }
    // FreeType takes 64ths of a point, and at 72 dpi a point is a pixel: 24.5 pixels become 1568.
    FT_Set_Char_Size(outlines.get(), 0, std::lround(pixelSize * 64), 72, 72);
    // The light hinter sharpens along the height only: horizontal strokes get crisp, widths stay true.
    if (FT_Load_Glyph(outlines.get(), glyph, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP))
        return {};
    FT_Outline& outline = outlines->glyph->outline;
    if (italic) {
        // Moves each point right by 0x3800 / 0x10000 = 0.21875 of its height: 16 pixels up gives
        // 3.5.
        const FT_Matrix slant{0x10000, kSlant, 0, 0x10000};
        FT_Outline_Transform(&outline, &slant);
    }
    FT_Outline_Translate(&outline, std::lround(shift * 64), 0);

    FT_Glyph letter = nullptr;
    if (FT_Get_Glyph(outlines->glyph, &letter))
        return {};
    FT_Stroker stroker = nullptr;
    if (rim > 0 && !FT_Stroker_New(Library(), &stroker)) {
        FT_Stroker_Set(stroker, std::lround(rim * 64), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
        FT_Glyph_StrokeBorder(&letter, stroker, false, true);
        FT_Stroker_Done(stroker);
    }
    const bool isDrawn = !FT_Glyph_To_Bitmap(&letter, FT_RENDER_MODE_NORMAL, nullptr, true);
    // Taken over only now, because stroking and rendering each replace `letter` and free the one
    // before. If rendering fails, this still frees the outline.
    const Owned<FT_GlyphRec_, FT_Done_Glyph> owner(letter);
    if (!isDrawn)
        return {};

    const auto* drawn = reinterpret_cast<FT_BitmapGlyph>(letter);
    const FT_Bitmap& bitmap = drawn->bitmap;
    if (bitmap.width == 0 || bitmap.rows == 0)
        return {};
    // A 10 by 12 bitmap with left 2 and top 12 becomes 12 by 14 with its corner at (1, 13).
    GlyphShape shape{Pixels(static_cast<int>(bitmap.width) + 2 * kMargin, static_cast<int>(bitmap.rows) + 2 * kMargin),
                     Vec2{static_cast<float>(drawn->left - kMargin), static_cast<float>(drawn->top + kMargin)}};
    // Clear pixels are white too, so that filtering does not darken the letter's edge.
    std::ranges::fill(shape.pixels.data, 0x00FFFFFFu);
    for (int y = 0; y < static_cast<int>(bitmap.rows); ++y)
        for (int x = 0; x < static_cast<int>(bitmap.width); ++x)
            shape.pixels.At(x + kMargin, y + kMargin) |= uint32_t(bitmap.buffer[y * bitmap.pitch + x]) << 24;
    return shape;
}
