// Layout: groups give their children places and sizes, FitContent sizes an object by what is in it. Widths come first,
// from the top down, then heights, so that a wrapped text knows its width when it is asked for its height. Inactive
// children take no room.
//
// The UI is laid out anew each frame before drawing, so nobody has to report a change. It is cheap because rows that
// are scrolled out of view only get their places; what is in them waits until they come into view.
#pragma once

#include "engine/templates/type.h"
#include "engine/widgets/rect_transform.h"

#include <array>

enum class Axis
{
    X,
    Y
};
constexpr float& Along(Vec2& v, Axis axis)
{
    return axis == Axis::X ? v.x : v.y;
}
constexpr float Along(const Vec2& v, Axis axis)
{
    return axis == Axis::X ? v.x : v.y;
}

enum class Axes : uint8_t
{
    None = 0,
    X = 1,
    Y = 2,
    Both = 3
};
template <>
inline constexpr auto
    kEnumNames<Axes> = EnumNames<Axes>({{"none", Axes::None}, {"x", Axes::X}, {"y", Axes::Y}, {"both", Axes::Both}});
constexpr bool Has(Axes axes, Axis axis)
{
    return static_cast<int>(axes) & (axis == Axis::X ? 1 : 2);
}

// Settles all sizes and places below an object at once, whether its parents are active or not.
void LayoutNow(Object& root);
// The same without the insides of rows that are out of view.
void LayoutShown(Object& root);

// ---- What sizes are asked for

// On one axis.
struct SizeRequest
{
    float minimum = 0;
    float preferred = 0;
    float flexible = 0; // its share of the room that is left over
};

// A component that knows how large it would like to be: a label, an image, a group.
class RequestsSize
{
public:
    virtual SizeRequest RequestSize(Axis axis) const = 0;

protected:
    ~RequestsSize() = default;
};

// Says for an object what its group should know, in place of what its components ask for; -1 leaves it to them.
class LayoutElement final : public Component
{
public:
    Vec2 minimum{-1, -1}, preferred{-1, -1}, flexible{-1, -1};

    static void Describe(TypeBuilder<LayoutElement>& type);
};

// Of all components together.
SizeRequest RequestedSize(const Object& object, Axis axis);

// Gives the object the size that its components prefer.
class FitContent final : public Component
{
public:
    Axes axes = Axes::Y;

    static void Describe(TypeBuilder<FitContent>& type) { FIELDS(type, axes); }
};

// ---- Groups

class LayoutGroup : public Component, public RequestsSize
{
public:
    Insets padding;
    Anchor align{{0, 1}}; // where the children stand when there is room left

    static void Describe(TypeBuilder<LayoutGroup>& type);

    virtual void Arrange(Axis axis) = 0;                    // sizes and places the children
    virtual bool AsksChildren(Axis) const { return false; } // how large they would like to be

protected:
    std::vector<RectTransform*> Children() const;
    float Padding(Axis axis) const;
    // Puts a child's edge so far from the left or top edge of the group.
    void Put(RectTransform& child, Axis axis, float fromStart) const;
};

LayoutGroup* GroupOf(const Object& object); // the enabled one, or none

// Children in a line.
class LineGroup : public LayoutGroup
{
public:
    float spacing = 0;
    Axes control = Axes::None; // sets the children's sizes by their requests; else they keep their own
    // Shares out the room that is left along the line: to the children's sizes where it controls them, else between
    // them. Across the line, controlled children fill the group.
    Axes stretch = Axes::None;

    static void Describe(TypeBuilder<LineGroup>& type);

    SizeRequest RequestSize(Axis axis) const override;
    void Arrange(Axis axis) override;
    bool AsksChildren(Axis axis) const override { return Has(control, axis); }

private:
    virtual Axis Line() const = 0;
    // The children with what they ask for. A group first answers what is around it and then places its children: what
    // controlled ones said is kept from the one to the other, since texts take long to answer.
    struct Asked
    {
        std::vector<RectTransform*> children;
        std::vector<SizeRequest> requests;
        uint64_t pass = 0; // of the layout
    };

    const Asked& Ask(Axis axis) const;
    const Asked& AskOnce(Axis axis) const; // keeps the answers of the present pass
    SizeRequest ChildRequest(const RectTransform& child, Axis axis) const;
    SizeRequest Total(const std::vector<SizeRequest>& requests, Axis axis) const;
    float GapAfter(const SizeRequest& request) const;
    void ArrangeLine();
    void ArrangeAcross();

    mutable std::array<Asked, 2> asked; // by axis
};

class VerticalGroup final : public LineGroup
{
private:
    Axis Line() const override { return Axis::Y; }
};

class HorizontalGroup final : public LineGroup
{
private:
    Axis Line() const override { return Axis::X; }
};

// Children in cells of one size, line by line from the top left.
class GridGroup final : public LayoutGroup
{
public:
    Vec2 cell{100, 100};
    Vec2 spacing;
    int columns = 0; // 0: as many as fit into the width

    static void Describe(TypeBuilder<GridGroup>& type);

    SizeRequest RequestSize(Axis axis) const override;
    void Arrange(Axis axis) override;

private:
    int Columns() const;
};
