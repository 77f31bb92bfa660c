// Label: a text in the rectangle of its object, in the UI or in the world.
//
// Change any field at any time; the text is laid out anew when it is next drawn or measured, and costs nothing while
// nothing changes. In the UI a letter of size s is s units high, in the world s / 10. Without a rectangle the text
// stands around the object's position and only breaks at line feeds.
//
// Rich texts take the tags of markup.h. What players have written goes to a label with `rich` off, or through
// EscapeMarkup. Backslashes are plain characters everywhere.
#pragma once

#include "engine/drawing/drawable.h"
#include "engine/drawing/tinted.h"
#include "engine/math/rect.h"
#include "engine/templates/type.h"
#include "engine/text/text_mesh.h"
#include "engine/widgets/hit_area.h"
#include "engine/widgets/layout.h"

#include <limits>
#include <optional>

enum class TextAlign : uint8_t
{
    TopLeft,
    Top,
    TopRight,
    Left, // and in the middle of the height
    Center,
    Right,
    BottomLeft,
    Bottom,
    BottomRight
};
template <>
inline constexpr auto kEnumNames<TextAlign> = EnumNames<TextAlign>({{"topleft", TextAlign::TopLeft},
                                                                    {"top", TextAlign::Top},
                                                                    {"topright", TextAlign::TopRight},
                                                                    {"left", TextAlign::Left},
                                                                    {"center", TextAlign::Center},
                                                                    {"right", TextAlign::Right},
                                                                    {"bottomleft", TextAlign::BottomLeft},
                                                                    {"bottom", TextAlign::Bottom},
                                                                    {"bottomright", TextAlign::BottomRight}});

enum class Overflow : uint8_t
{
    Show, // runs out of the rectangle
    Cut   // ends with "…"
};
template <>
inline constexpr auto kEnumNames<Overflow> = EnumNames<Overflow>({{"show", Overflow::Show}, {"cut", Overflow::Cut}});

struct TextStyle
{
    const Font* font = nullptr; // none: the default one
    float size = 36;
    float minSize = 0; // above 0, letters shrink from `size` down to this until the text fits into the rectangle
    bool bold = false;
    bool rich = true;
    bool wrap = true; // breaks lines at the width of the rectangle
    TextAlign align = TextAlign::Left;
    Overflow overflow = Overflow::Show;
    Insets margins;

    bool operator==(const TextStyle&) const = default;
};

class Label final : public Component,
                    public Drawable,
                    public Tinted,
                    public RequestsSize,
                    public HitArea,
                    public TextStyle
{
public:
    std::string text;
    Color color;
    float rim = 0; // round the letters, as a part of their size: for texts on pictures
    Color rimColor{0.1f, 0.08f, 0.16f, 1};
    bool hits = false; // takes presses, as a label with links does

    static void Describe(TypeBuilder<Label>& type);

    // Of the current text in lines no wider than that, without margins and before any shrinking.
    Vec2 PreferredSize(float width = std::numeric_limits<float>::infinity()) const;
    float LetterSize() const; // `size`, or what it shrank to

    // The id of the link at a point of the world, "" for none.
    std::string LinkAt(Vec2 worldPoint) const;

    // For text inputs, whose labels have one line and no tags: where the caret stands before a byte of `text`, in the
    // object's own axes, and the byte whose caret is nearest to a point of the world. It never stands inside of what is
    // seen as one letter, as a flag is, which has several characters.
    float CaretX(size_t byte) const;
    size_t ByteAt(Vec2 worldPoint) const;
    bool HasCaretAt(size_t byte) const;

    void Draw(Painter& painter) override;
    SizeRequest RequestSize(Axis axis) const override;
    bool Hits(Vec2 worldPoint) const override;
    Color GetColor() const override { return color; }
    void SetColor(Color newColor) override { color = newColor; }
    void OnParentChanged() override { lines.reset(); }

private:
    // What the text was shaped for; whatever of it changes makes everything anew.
    struct Source
    {
        uint32_t fonts = 0; // Fonts::Version()
        std::string text;
        TextStyle style;
    };
    struct Lines
    {
        TextLayout layout;
        Rect area;      // the object's rectangle
        Rect room;      // what the margins leave of it, in units of the letters' size
        float unit = 1; // the object's units for one of those
        float ellipsisWidth = 0;
    };
    struct Place // of a letter
    {
        Rect area; // in the object's units, as high as its line
        size_t byte;
        int link;
    };

    const Font& UsedFont() const { return font ? *font : *Fonts::Default(); }
    const ShapedText& Shaped() const;
    const Lines& LaidOut() const;
    Vec2 StartOf(const TextLine& line) const;
    std::vector<Place> Places() const;
    void AddLines(Color letters, float rimWidth); // to the mesh

    mutable Source source;
    mutable std::shared_ptr<const ShapedText> shaped, ellipsis;
    mutable std::optional<Lines> lines;
    mutable std::optional<Vec2> naturalSize, wrappedSize;
    mutable float wrappedWidth = 0;

    mutable std::optional<TextMesh> mesh;
    float meshPixels = 0; // screen pixels for one unit of the letters' size
    Color meshColor;
    Vec2 shownX, shownY; // how the object was scaled and turned when it was last drawn
};

// Nearly every class of a screen has one.
extern template void TypeDetail::DescribeComponent<Label>(TypeInfo&);
