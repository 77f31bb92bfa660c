// Drawable: what components that can be seen have in common. In the world the cameras sort and draw them; below the
// UI's canvas the UI draws them in its own order.
#pragma once

#include "engine/templates/type.h"

class Painter;

// Layers of drawing order, named from back to front in assets/settings/SortingLayers.xml.
struct SortingLayer
{
    int index = 0; // from the layer "Default"; those behind it are below 0

    static SortingLayer Find(std::string_view name); // "Default" when there is none of that name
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

    // Whether Draw also paints all that is below the object; then nobody else does.
    virtual bool DrawsBelow() const { return false; }

    // For Describe of the classes that are drawn.
    template <class Builder>
    static void DescribeSorting(Builder& type)
    {
        FIELDS(type, sortingLayer, order);
    }

protected:
    ~Drawable() = default;
};

// Calls `visit(drawable)` for what is to be seen of one object, without those below it.
template <class Visit>
void VisitDrawables(const Object& object, const Visit& visit)
{
    for (Component* component : object.Components())
        if (component->Type().asDrawable && component->ActiveAndEnabled())
            visit(*component->Type().asDrawable(*component));
}
