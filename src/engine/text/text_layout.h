// Lines of a shaped text. All measures are in the units of the letters' size; y goes down from the top of the text.
#pragma once

#include "engine/text/shaping.h"

struct TextLine
{
    int first = 0, end = 0; // in ShapedText::glyphs
    float width = 0;        // without the blanks at its end
    float top = 0, baseline = 0, bottom = 0;
    bool isCut = false; // an ellipsis follows
};

struct TextLayout
{
    float letterSize = 0;
    std::vector<TextLine> lines;
    Vec2 size;
    bool splitsWords = false; // some word was wider than a line
};

float SizeOf(const TextSpan& span, float letterSize);

// Lines no wider than `width`, as far as single letters allow. A letter or two at the end don't stand alone.
TextLayout LayOut(const ShapedText& text, float letterSize, float width);

// With the largest letters between the bounds, in steps of half a unit, that let the whole text fit into the room.
TextLayout LayOutToFit(const ShapedText& text, float smallest, float largest, Vec2 room, bool wrap);

// Leaves out what the room doesn't hold, to make place for an ellipsis of that width.
void CutToFit(TextLayout& layout, const ShapedText& text, Vec2 room, float ellipsis);
