// RectTransform: the rectangle of a UI object inside that of its parent. Templates write it as rect="…" on the object:
//
//   center 860x520             860 wide and 520 high, in the middle of the parent
//   top 760x260 0,-60          at the middle of the top edge, moved by (0, -60); y points up
//   topleft 80x80 24,-24       center top bottom left right topleft topright bottomleft bottomright
//   left 50%x100%              parts of the parent's size, also with a rest in units: 50%-20x100%
//   stretch                    covers the parent; "stretch 20" leaves 20 free at each side,
//                              "stretch 20,20,90,0" at the left, right, top and bottom
//   top-stretch x120 24        a strip along an edge (top, bottom, left, right, or center): 120 high, 24 free at its
//   ends … pivot:0.5,0.5            the point it scales and turns about, which is its position; moves nothing
//
// The order of the parts after the name is free. What is left out: a size is 100x100, an offset 0,0, the pivot is the
// point of the rectangle that sits on the anchor (top: the middle of its top edge).
//
// The object's own position counts: code and tweens may move the object like any other. When the parent's rectangle
// changes, the object follows its anchors from where it is.
#pragma once

#include "engine/templates/type.h"

#include <array>
#include <optional>

// A corner, the middle of an edge or the center, by the names above.
struct Anchor
{
    Vec2 part{0.5f, 0.5f}; // of a rectangle, from its lower left corner
};
template <>
struct ValueText<Anchor>
{
    static bool Read(std::string_view text, Anchor& value);
};

struct RectPlace
{
    Vec2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}; // parts of the parent's rectangle
    Vec2 size{100, 100};                               // beyond the area between the anchors
    Vec2 pivot{0.5f, 0.5f};                            // part of the own rectangle

    // What the object's position was last worked out for; at first, an anchor point that puts it where data says.
    Vec2 anchor;
    Vec2 position;
    uint64_t parent = 0;
};

template <>
struct ValueText<RectPlace>
{
    static bool Read(std::string_view text, RectPlace& value);
};

class RectTransform final : public Component
{
public:
    static void Describe(TypeBuilder<RectTransform>& type);

    Vec2 Size() const;
    Rect Local() const;                  // in the object's own axes: its position is the origin
    std::array<Vec2, 4> Corners() const; // in the world: bottom left, top left, top right, bottom right
    Rect WorldBounds() const;            // the upright rectangle around the corners
    void SetWidth(float width) { SetSize({width, Size().y}); } // the anchors stay
    void SetHeight(float height) { SetSize({Size().x, height}); }
    void SetSize(Vec2 size);

    // The place of the pivot, from its anchor point in the parent.
    Vec2 AnchoredPosition() const;
    void SetAnchoredPosition(Vec2 position);

    // For layouts made by code: places it anew as a template would, "top-stretch x120 24".
    void Set(std::string_view rect);

    // Its lower left corner from that of the area between the anchors, and the same for the upper right corners.
    Rect Offsets() const;
    void SetOffsets(const Rect& offsets);

    const RectPlace& Anchors() const { return place; }
    void SetAnchors(Vec2 min, Vec2 max); // size and position stay
    void SetPivot(Vec2 pivot);           // the object's position stays

    // Pointer positions are positions in the UI's world. Empty when the object is scaled to nothing.
    std::optional<Vec2> LocalPoint(Vec2 screenPoint) const;

    void OnCreated() override { Follow(); }
    void OnEnabled() override { Follow(); }
    void OnParentChanged() override { Follow(); }

    // Moves the object along when its parent's rectangle has changed or is another one. The layout does this for all;
    // needed only after a change of an inactive object's parent, before its place is read.
    void Follow();

private:
    Vec2 AnchorPoint() const; // of the pivot, in the parent's own axes
    void MoveChildren();

    RectPlace place;
};

// The rectangle of an object; of one without a RectTransform, nothing around its position.
Rect LocalRect(const Object& object);

// Whether an object is measured in UI units: it has a rectangle, and so have all above it up to a canvas. Figures that
// are shown inside the UI keep the units of the world.
bool IsInUi(const Object& object);
