#include "engine/text/text_layout.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

constexpr float kTolerance = 0.01f; // a text asked for its width fits into just that width
constexpr float kUnlimited = std::numeric_limits<float>::infinity();

float WidthOf(const ShapedText& text, int glyph, float letterSize)
{
    const ShapedGlyph& g = text.glyphs[glyph];
    return g.advance * SizeOf(text.marked.spans[g.span], letterSize);
}

// Where the line that starts at `first` ends.
int FindLineEnd(const ShapedText& text, int first, float letterSize, float width, bool& splitsWord)
{
    const int count = static_cast<int>(text.glyphs.size());
    int allowed = first, forced = first;
    float right = 0;
    for (int i = first; i < count; ++i) {
        const ShapedGlyph& g = text.glyphs[i];
        if (g.endsLine)
            return i + 1;
        if (i > first && g.breakBefore == LineBreak::Allowed)
            allowed = i;
        if (g.breakBefore != LineBreak::Never)
            forced = i;
        right += WidthOf(text, i, letterSize);
        if (right <= width + kTolerance || g.isBlank)
            continue;
        if (allowed > first)
            return allowed;
        if (forced > first) {
            splitsWord = true;
            return forced;
        }
    }
    return count;
}

bool Fits(const TextLayout& layout, Vec2 room)
{
    return !layout.splitsWords && layout.size.x <= room.x + kTolerance && layout.size.y <= room.y + kTolerance;
}

} // namespace

float SizeOf(const TextSpan& span, float letterSize)
{
    return span.absoluteSize ? span.size : span.size * letterSize;
}

TextLayout LayOut(const ShapedText& text, float letterSize, float width)
{
    TextLayout layout{.letterSize = letterSize, .lines = {}, .size = {}};
    const auto& glyphs = text.glyphs;
    const int count = static_cast<int>(glyphs.size());
    for (int first = 0; first < count || (count > 0 && glyphs.back().endsLine);) {
        const int end = FindLineEnd(text, first, letterSize, width, layout.splitsWords);
        TextLine line{.first = first, .end = end};
        float right = 0, largest = 0;
        for (int i = first; i < end; ++i) {
            right += WidthOf(text, i, letterSize);
            if (!glyphs[i].isBlank && !glyphs[i].endsLine)
                line.width = right;
            largest = std::max(largest, SizeOf(text.marked.spans[glyphs[i].span], letterSize));
        }
        if (first == end)
            largest = letterSize;
        line.top = layout.size.y;
        line.baseline = line.top + text.ascent * largest;
        line.bottom = line.baseline + text.descent * largest;
        layout.size = {std::max(layout.size.x, line.width), line.bottom};
        layout.lines.push_back(line);
        if (first == count)
            break; // the empty line after a line feed at the end
        first = end;
    }
    return layout;
}

TextLayout LayOutToFit(const ShapedText& text, float smallest, float largest, Vec2 room, bool wrap)
{
    const float width = wrap ? room.x : kUnlimited;
    TextLayout best = LayOut(text, largest, width);
    if (Fits(best, room))
        return best;
    best = LayOut(text, smallest, width);
    int low = 0, high = static_cast<int>(std::ceil((largest - smallest) * 2)); // half units above the smallest
    while (high - low > 1) {
        const int middle = (low + high) / 2;
        TextLayout layout = LayOut(text, smallest + static_cast<float>(middle) / 2, width);
        if (Fits(layout, room)) {
            best = std::move(layout);
            low = middle;
        } else
            high = middle;
    }
    return best;
}

void CutToFit(TextLayout& layout, const ShapedText& text, Vec2 room, float ellipsis)
{
    auto& lines = layout.lines;
    while (lines.size() > 1 && lines.back().bottom > room.y + kTolerance) {
        lines.pop_back();
        lines.back().isCut = true;
    }
    layout.size = {};
    for (TextLine& line : lines) {
        line.isCut |= line.width > room.x + kTolerance;
        if (line.isCut) {
            const int end = line.end;
            line.end = line.first;
            line.width = 0;
            float right = 0;
            for (int i = line.first; i < end && !text.glyphs[i].endsLine; ++i) {
                const bool followsBlank = i > line.first && text.glyphs[i - 1].isBlank;
                if (text.glyphs[i].breakBefore != LineBreak::Never && !followsBlank) {
                    if (right + ellipsis > room.x + kTolerance)
                        break;
                    line.end = i;
                    line.width = right;
                }
                right += WidthOf(text, i, layout.letterSize);
            }
            if (right + ellipsis <= room.x + kTolerance) { // all letters of the line stay
                line.end = end;
                line.width = right;
            }
            line.width += ellipsis;
        }
        layout.size = {std::max(layout.size.x, line.width), line.bottom};
    }
}
