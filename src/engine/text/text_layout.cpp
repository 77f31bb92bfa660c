/*
 * Breaks shaped text into lines and places them one below the other. LayOut goes from line feed to
 * line feed: BreakWell chooses the breaks, then each line gets its height from its largest
 * letters. LayOutToFit repeats LayOut in search of the largest letter size that fits a room.
 * CutToFit shortens a finished layout in place and needs the same ShapedText, since lines hold
 * only indices into its glyphs.
 */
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

struct Paragraph
{
    std::vector<TextLine> lines;          // with their letters and widths
    LineBreak worst = LineBreak::Allowed; // at which one of them ends
};

// Where the line that starts at `first` ends: at the last one of its best places.
int FindLineEnd(const ShapedText& text, int first, float letterSize, float width, Paragraph& paragraph)
{
    const int count = static_cast<int>(text.glyphs.size());
    int end = first;
    LineBreak best = LineBreak::Never;
    float right = 0;
    for (int i = first; i < count; ++i) {
        const ShapedGlyph& g = text.glyphs[i];
        if (g.endsLine)
            return i + 1;
        // A later place wins over an earlier one of the same or a lower rank, so a break after a
        // blank is not given up for one inside a word.
        if (i > first && g.breakBefore != LineBreak::Never && g.breakBefore >= best) {
            end = i;
            best = g.breakBefore;
        }
        right += WidthOf(text, i, letterSize);
        // Blanks may hang over the edge. As long as no place to break is found the line goes on,
        // so it holds at least one letter however narrow the width is.
        if (right <= width + kTolerance || g.isBlank || end == first)
            continue;
        // Only breaks forced by the width count; line feeds and the end of the text leave `worst`
        // alone.
        paragraph.worst = std::min(paragraph.worst, best);
        return end;
    }
    return count;
}

Paragraph BreakLines(const ShapedText& text, int first, float letterSize, float width)
{
    Paragraph paragraph;
    const int count = static_cast<int>(text.glyphs.size());
    // Runs at least once, so a start behind the last glyph gives one empty line, which LayOut
    // needs after a final line feed.
    do {
        TextLine line{.first = first, .end = FindLineEnd(text, first, letterSize, width, paragraph)};
        float right = 0;
        for (int i = first; i < line.end; ++i) {
            right += WidthOf(text, i, letterSize);
            // Blanks count only once a letter follows them, so those at the end add nothing to the
            // width.
            if (!text.glyphs[i].isBlank && !text.glyphs[i].endsLine)
                line.width = right;
        }
        first = line.end;
        paragraph.lines.push_back(line);
    } while (first < count && !text.glyphs[first - 1].endsLine);
    return paragraph;
}

// A letter or two at its end, below a long line.
bool HasLostLetters(const Paragraph& paragraph, float letterSize)
{
    constexpr float kFew = 2.5f; // times as wide as a letter is high
    constexpr float kLong = 3;   // times as wide as the few
    const std::vector<TextLine>& lines = paragraph.lines;
    const float last = lines.back().width;
    return lines.size() > 1 && last < kFew * letterSize && last * kLong <= lines[lines.size() - 2].width;
}

Paragraph BreakWell(const ShapedText& text, int first, float letterSize, float width)
{
    constexpr int kTries = 6;
    Paragraph paragraph = BreakLines(text, first, letterSize, width);
    if (!HasLostLetters(paragraph, letterSize))
        return paragraph;
    for (int i = 1; i <= kTries; ++i) { // narrower lines leave more for the last one
        Paragraph other = BreakLines(text, first, letterSize, width - static_cast<float>(i) * letterSize);
        // Breaks may get worse down to InPhrase, but not to InWord or below, unless the first
        // attempt was as bad already.
        const bool splitsWord = other.worst < std::min(paragraph.worst, LineBreak::InPhrase);
        if (other.lines.size() > paragraph.lines.size() || splitsWord)
            break;
        if (!HasLostLetters(other, letterSize))
            return other;
    }
    return paragraph;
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
    // A text that ends with a line feed goes round once more with `first` equal to `count`. An
    // empty text gives no lines at all.
    for (int first = 0; first < count || (count > 0 && glyphs.back().endsLine);) {
        const Paragraph paragraph = BreakWell(text, first, letterSize, width);
        layout.splitsWords |= paragraph.worst == LineBreak::LastResort;
        for (TextLine line : paragraph.lines) {
            float largest = line.first == line.end ? letterSize : 0;
            for (int i = line.first; i < line.end; ++i)
                largest = std::max(largest, SizeOf(text.marked.spans[glyphs[i].span], letterSize));
            line.top = layout.size.y;
            line.baseline = line.top + text.ascent * largest;
            line.bottom = line.baseline + text.descent * largest;
            layout.size = {std::max(layout.size.x, line.width), line.bottom};
            layout.lines.push_back(line);
        }
        if (first == count)
            break; // the empty line after a line feed at the end
        first = paragraph.lines.back().end;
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
    // `low` is the smallest size, which is taken untested, or a larger one that fits; `high`
    // counts as too large, since the largest has just failed. From 10 to 13, `high` is 6 and the
    // first try is 3, which is size 11.5. If nothing fits, the layout at the smallest size is
    // returned and may exceed the room.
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
    // One line stays, however low the room is. The last one kept is marked, so it gets its
    // ellipsis even if it is narrow enough.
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
                    // With letters and ellipsis each 10 wide and a room of 35, two letters stay:
                    // 20 + 10 fits, 30 + 10 does not.
                    if (right + ellipsis > room.x + kTolerance)
                        break;
                    line.end = i;
                    line.width = right;
                }
                right += WidthOf(text, i, layout.letterSize);
            }
            // True only if the loop went through the whole line, because its early exit leaves a
            // sum that is too wide.
            if (right + ellipsis <= room.x + kTolerance) { // all letters of the line stay
                line.end = end;
                line.width = right;
            }
            line.width += ellipsis;
        }
        layout.size = {std::max(layout.size.x, line.width), line.bottom};
    }
}
