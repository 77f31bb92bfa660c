// Layout: groups give their children places and sizes. The whole UI is laid out once a frame before drawing.
#pragma once

#include "engine/objects/object.h"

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

// The size a thing asks its group for, on one axis.
struct SizeRequest
{
    float minimum = 0;
    float preferred = 0;
    float flexible = 0; // its share of the room that is left over
};

// A component that knows how large it would like to be: a label, an image, a group. The layout settles all widths
// before it asks for heights, so a wrapped text answers the height for the width its object has then.
class RequestsSize
{
public:
    virtual SizeRequest RequestSize(Axis axis) const = 0;

protected:
    ~RequestsSize() = default;
};

// Settles all sizes and places below an object at once, inactive parents or not.
void LayoutNow(Object& root);
