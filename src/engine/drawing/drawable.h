// Drawable: what components that can be seen have in common. In the world the cameras sort and draw them; below the
// UI's canvas the UI draws them in its own order.
#pragma once

#include "engine/templates/value.h"

class Painter;

// Layers of drawing order, named from back to front in assets/settings/SortingLayers.xml.
struct SortingLayer
{
    int index = 0;

    static SortingLayer Find(std::string_view name); // the first one when there is none of that name
    constexpr auto operator<=>(const SortingLayer&) const = default;
};
template <>
struct ValueText<SortingLayer>
{
    static bool Read(std::string_view text, SortingLayer& value);
};

class Drawable
{
public:
    // In the world: by layer, then order, then lower on the screen in front, then tree order. Without meaning in the
    // UI.
    SortingLayer sortingLayer;
    int order = 0; // 0 to 32767

    virtual void Draw(Painter& painter) = 0;

    // For Describe of the classes that are drawn.
    template <class Builder>
    static void DescribeSorting(Builder& type)
    {
        type.Field("sortingLayer", &Drawable::sortingLayer).Field("order", &Drawable::order);
    }

protected:
    ~Drawable() = default;
};
