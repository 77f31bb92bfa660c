// Face: the letters of one font file in one weight. HarfBuzz reads it as soon as a character is looked for, FreeType
// only when a letter is drawn, so a font may list many faces and pay for those that texts need.
#pragma once

#include "engine/drawing/texture.h"
#include "engine/math/vec2.h"

#include <memory>
#include <string>

struct hb_font_t;

struct GlyphShape // a letter's pixels; `corner` is their top left one, from the letter's origin, y up
{
    Pixels pixels;
    Vec2 corner;
};

class Face
{
public:
    Face(const std::string& file, int index);
    ~Face();

    uint32_t Find(char32_t character) const; // the glyph, 0 when the face lacks it
    hb_font_t* Shaper() const { return shaper.get(); }
    static constexpr float kUnits = 1 << 16; // the shaper's units for the size of the letters

    float Ascent() const { return ascent; } // of a line of size 1, above and below its baseline
    float Descent() const { return descent; }

    // White pixels with the letter's coverage as alpha and a clear margin. `shift` moves it right by a part of a pixel,
    // `rim` makes it grow by so many pixels on all sides, for what is drawn behind it.
    GlyphShape Draw(uint32_t glyph, float pixelSize, float shift, bool italic, float rim = 0) const;

private:
    struct Free
    {
        void operator()(hb_font_t* font) const;
        void operator()(struct FT_FaceRec_* face) const;
    };

    std::unique_ptr<hb_font_t, Free> shaper;
    mutable std::unique_ptr<FT_FaceRec_, Free> outlines; // opened when it first draws
    std::string file;
    int index;
    float ascent = 1, descent = 0;
};
