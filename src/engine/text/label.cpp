/*
 * Turns a text into pictures in stages, each kept until what it rests on changes. Shaped()
 * compares the text, the style and the fonts' version; LaidOut() fits the glyphs into the object's
 * rectangle; Draw() builds a mesh for one pixel size and colour. New shaping drops the lines, and
 * new lines drop the mesh, so a stage must be reached through the one before it. StartOf and
 * AddLines read the kept members directly and need LaidOut() to have run. Links and carets are
 * found from the rectangles that Places() computes.
 */
#include "engine/text/label.h"

#include "engine/lists.h"
#include "engine/text/direction.h"
#include "engine/widgets/rect_transform.h"

// The header declares this instantiation extern, so it has to exist here once.
template void TypeDetail::DescribeComponent<Label>(TypeInfo&);

namespace {

constexpr float kUnlimited = std::numeric_limits<float>::infinity();
constexpr float kWorldUnit = 0.1f; // in the world, of one unit of the letters' size

// 0 for the left or lower edge, ½ for the middle, 1 for the right or upper one.
Vec2 PartOf(TextAlign align)
{
    // Relies on the order of TextAlign, three to a row from the top: Top is 1 and gives (½, 1),
    // BottomRight is 8 and gives (1, 0).
    const int index = static_cast<int>(align);
    return {static_cast<float>(index % 3) / 2, 1 - static_cast<float>(index / 3) / 2};
}

} // namespace

void Label::Describe(TypeBuilder<Label>& type)
{
    FIELDS(type, text, font, size, minSize, color, rim, rimColor, bold, rich, wrap, align, overflow, margins, hits);
    DescribeSorting(type);
}

const ShapedText& Label::Shaped() const
{
    // `*this` is compared as a TextStyle only, so a new colour does not shape the text again.
    // `shaped` is still null before the first shaping, but the version differs then.
    if (source.fonts == Fonts::Version() && source.text == text && source.style == *this)
        return *shaped;
    source = {Fonts::Version(), text, *this};
    shaped = ShapeText({&UsedFont(), bold, rich, text});
    lines.reset();
    naturalSize.reset();
    wrappedSize.reset();
    return *shaped;
}

const Label::Lines& Label::LaidOut() const
{
    const ShapedText& letters = Shaped();
    const Rect area = LocalRect(*object);
    // The unit is not compared; OnParentChanged drops the lines, as a new parent can change it.
    if (lines && lines->area == area)
        return *lines;

    const float unit = IsInUi(*object) ? 1 : kWorldUnit;
    // The room is kept in letter units: in the world, 5 units of width make a room of 50.
    const Vec2 min = area.min + Vec2{margins.left, margins.bottom}, max = area.max - Vec2{margins.right, margins.top};
    mesh.reset();
    lines = Lines{.layout = {}, .area = area, .room = {min / unit, max / unit}, .unit = unit};
    TextLayout& layout = lines->layout;
    const Vec2 room = lines->room.Size();
    // Without a width there is nothing to fit into, so shrinking, wrapping and cutting are
    // skipped.
    if (area.Size().x <= 0) {
        layout = LayOut(letters, size, kUnlimited);
        return *lines;
    }
    if (minSize > 0 && minSize < size)
        layout = LayOutToFit(letters, minSize, size, room, wrap);
    else
        layout = LayOut(letters, size, wrap ? room.x : kUnlimited);
    if (overflow == Overflow::Cut && (layout.size.x > room.x || layout.size.y > room.y)) {
        ellipsis = ShapeText({&UsedFont(), bold, false, "…"});
        // Measured at the size the letters have after any shrinking, so this must follow the
        // layout.
        lines->ellipsisWidth = LayOut(*ellipsis, layout.letterSize, kUnlimited).size.x;
        CutToFit(layout, letters, room, lines->ellipsisWidth);
    }
    return *lines;
}

// With a room 100 high, a text 40 high and the middle alignment, the top lies 30 + 40 = 70 above
// the room's lower edge, and a baseline 30 below it at 40. In a cut line that begins at the right,
// the ellipsis stands on the left, so the letters move over by its width.
Vec2 Label::StartOf(const TextLine& line) const
{
    const Vec2 part = PartOf(align), room = lines->room.Size();
    const float top = lines->room.min.y + (room.y - lines->layout.size.y) * part.y + lines->layout.size.y;
    const float before = line.isCut && BeginsAtRight(shaped->marked.text) ? lines->ellipsisWidth : 0;
    return {lines->room.min.x + (room.x - line.width) * part.x + before, top - line.baseline};
}

// Shaped() comes first because it clears both sizes when the text has changed. They are kept apart
// so that asking for the natural width and then for the wrapped height does not make each push out
// the other.
Vec2 Label::PreferredSize(float width) const
{
    const ShapedText& letters = Shaped();
    if (width == kUnlimited) {
        if (!naturalSize)
            naturalSize = LayOut(letters, size, kUnlimited).size;
        return *naturalSize;
    }
    if (!wrappedSize || wrappedWidth != width)
        wrappedSize = LayOut(letters, size, width).size;
    wrappedWidth = width;
    return *wrappedSize;
}

float Label::LetterSize() const
{
    return LaidOut().layout.letterSize;
}

SizeRequest Label::RequestSize(Axis axis) const
{
    if (axis == Axis::X)
        return {.preferred = PreferredSize().x + margins.left + margins.right};
    // The height depends on the width the rectangle has now, so the width must be settled before
    // the height is asked for.
    const float width = LocalRect(*object).Size().x - margins.left - margins.right;
    return {.preferred = PreferredSize(wrap && width > 0 ? width : kUnlimited).y + margins.top + margins.bottom};
}

bool Label::Hits(Vec2 worldPoint) const
{
    return hits && LocalRect(*object).Contains(object->World().Inverse(worldPoint));
}

void Label::AddLines(Color letters, float rimWidth)
{
    const float letterSize = lines->layout.letterSize;
    for (const TextLine& line : lines->layout.lines) {
        const Vec2 start = StartOf(line);
        mesh->Add(*shaped, line.first, line.end, letterSize, start, letters, rimWidth);
        if (!line.isCut)
            continue;
        // A cut line's width includes the ellipsis: at 100 wide with an ellipsis of 12, it starts
        // at 88. When the text begins at the right, `start` was already moved by that width, and
        // taking it off leads back to the line's left end.
        const float before = BeginsAtRight(shaped->marked.text) ? 0 : line.width;
        mesh->Add(*ellipsis, 0, static_cast<int>(ellipsis->glyphs.size()), letterSize,
                  start + Vec2{before - lines->ellipsisWidth, 0}, letters, rimWidth);
    }
}

void Label::Draw(Painter& painter)
{
    const Lines& shown = LaidOut();
    if (shaped->glyphs.empty() || color.a <= 0)
        return;

    // Letters are drawn for their exact size on the screen, unless that size is changing: a popup that grows would need
    // new ones each frame. Those it has, or those for its full size, are then stretched.
    Transform place = object->World();
    const Transform toPixels = painter.ToPixels() * place;
    // The origin is left out, so a label that only moves counts as steady and keeps its mesh.
    const bool isSteady = toPixels.x == shownX && toPixels.y == shownY;
    shownX = toPixels.x;
    shownY = toPixels.y;
    const float exact = toPixels.y.Length() * shown.unit;
    float pixels = meshPixels;
    if (isSteady)
        pixels = exact;
    else if (pixels < 0.7f * exact || !mesh)
        pixels = std::max(exact, painter.PixelsPerUnit() * shown.unit);
    if (pixels <= 0)
        return;

    // Alpha stays out of the mesh and is pushed when drawing, so a fade does not rebuild it.
    const Color base = color.WithAlpha(1);
    if (!mesh || meshPixels != pixels || meshColor != base) {
        meshPixels = pixels;
        meshColor = base;
        mesh.emplace(pixels, shown.unit);
        // The rim goes in first, so that it lies behind the letters of every line.
        if (rim > 0) {
            AddLines(rimColor, rim);
            mesh->BeginLayer();
        }
        AddLines(base, 0);
    }
    // Rounding is left out while the size changes, where it would make the text jerk, and for
    // turned objects, whose pixels do not line up with the screen's.
    if (isSteady && toPixels.x.y == 0 && toPixels.y.x == 0) // pixel on pixel
        place.origin = painter.ToPixels().Inverse({std::round(toPixels.origin.x), std::round(toPixels.origin.y)});
    painter.PushColor({1, 1, 1, color.a});
    mesh->Draw(painter, place);
    painter.PopColor();
}

std::vector<Label::Place> Label::Places() const
{
    std::vector<Place> places;
    const Lines& shown = LaidOut();
    for (const TextLine& line : shown.layout.lines) {
        Vec2 at = StartOf(line);
        const float bottom = at.y + line.baseline - line.bottom, top = at.y + line.baseline - line.top;
        const size_t before = places.size(); // they are kept as they are read
        places.resize(before + static_cast<size_t>(line.end - line.first));
        // Walks the glyphs as they stand, to add up their advances, but stores each at its reading
        // position. Three Hebrew letters stand as 2, 1, 0: letter 2 is measured first and goes to
        // the third slot.
        for (const int i : FromLeftToRight(*shaped, line.first, line.end)) {
            const ShapedGlyph& glyph = shaped->glyphs[i];
            const TextSpan& span = shaped->marked.spans[glyph.span];
            const float next = at.x + glyph.advance * SizeOf(span, shown.layout.letterSize);
            places[before + static_cast<size_t>(i - line.first)] = {
                {Vec2{at.x, bottom} * shown.unit, Vec2{next, top} * shown.unit}, glyph.start, span.link};
            at.x = next;
        }
    }
    return places;
}

std::string Label::LinkAt(Vec2 worldPoint) const
{
    // Texts without links return before any layout is needed.
    if (Shaped().marked.links.empty())
        return {};
    const Vec2 point = object->World().Inverse(worldPoint);
    for (const Place& place : Places())
        if (place.link >= 0 && place.area.Contains(point))
            return shaped->marked.links[place.link];
    return {};
}

float Label::CaretX(size_t byte) const
{
    const std::vector<Place> places = Places();
    if (places.empty())
        return StartOf({}).x * lines->unit;
    // A byte inside a letter goes on to the next letter's start; past the last start, the caret
    // goes behind the last letter.
    const auto* next = FindIf(places, [byte](const Place& place) { return place.byte >= byte; });
    const bool isAtEnd = !next;
    const Place& place = isAtEnd ? places.back() : *next;
    const std::vector<uint8_t> directions = DirectionsOf(shaped->marked.text);
    const bool runsLeft = !directions.empty() && directions[place.byte] % 2 == 1;
    // Before a letter the caret is at the edge where reading enters it, left for one that runs
    // right and right for one that runs left. At the end it is at the opposite edge of the last
    // letter.
    return runsLeft == isAtEnd ? place.area.min.x : place.area.max.x;
}

// Compares only x, starting from the caret at the end of the text; a letter must be strictly
// nearer to replace it.
size_t Label::ByteAt(Vec2 worldPoint) const
{
    const float x = object->World().Inverse(worldPoint).x;
    size_t nearest = text.size();
    float distance = std::abs(x - CaretX(nearest));
    const std::vector<uint8_t> directions = DirectionsOf(shaped->marked.text);
    size_t before = text.size();
    for (const Place& place : Places()) {
        // Glyphs that share a start byte count once, by the first of them, which is also the one
        // CaretX finds.
        if (std::exchange(before, place.byte) == place.byte) // one more picture of the same letter
            continue;
        const bool runsLeft = !directions.empty() && directions[place.byte] % 2 == 1;
        const float other = std::abs(x - (runsLeft ? place.area.max.x : place.area.min.x));
        if (other < distance) {
            nearest = place.byte;
            distance = other;
        }
    }
    return nearest;
}

// The end always has a caret, even in an empty text. A flag of two four-byte characters shaped as
// one letter has carets at 0 and 8, not at 4.
bool Label::HasCaretAt(size_t byte) const
{
    return byte == text.size() || FindIf(Shaped().glyphs, [byte](const ShapedGlyph& g) { return g.start == byte; });
}
