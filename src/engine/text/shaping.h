// Shaping: turns a text into letters with faces, widths and places where lines may break. The result holds for every
// size of the letters and every width of the lines, so it is made once per text and kept.
#pragma once

#include "engine/text/font.h"
#include "engine/text/markup.h"

#include <memory>

// Whether a line may end before a letter.
enum class LineBreak : uint8_t
{
    Never,      // inside a character
    LastResort, // only when a word is longer than a line
    InWord,     // of katakana, as Japanese writes foreign ones
    InPhrase,   // of Japanese
    Allowed
};

struct ShapedGlyph
{
    const Face* face = nullptr;
    uint32_t glyph = 0;
    uint32_t start = 0; // first byte of its characters
    uint32_t span = 0;
    float advance = 0; // for letters of size 1, as is the offset
    Vec2 offset{};
    LineBreak breakBefore = LineBreak::LastResort;
    bool isBlank = false; // takes no room at the end of a line
    bool endsLine = false;
};

struct ShapedText
{
    MarkedText marked;
    std::vector<ShapedGlyph> glyphs;
    float ascent = 0, descent = 0; // of every line, whatever faces it takes: lines keep their height in all languages
};

struct TextSource
{
    const Font* font;
    bool bold;
    bool rich; // reads the tags of markup.h
    std::string_view text;
};

std::shared_ptr<const ShapedText> ShapeText(const TextSource& source);
