// FigureView: shows fighters and other things of the world inside the UI. One unit of theirs takes `scale` units of the
// layout; they sort among themselves as in the world, and physics leaves them alone.
#pragma once

#include "engine/drawing/drawable.h"

class FigureView final : public Component, public Drawable
{
public:
    float scale = 100;

    static void Describe(TypeBuilder<FigureView>& type) { FIELDS(type, scale); }

    Ref<Object> Add(std::string_view templateName, bool active = true); // beside those that are there
    // Puts a new figure in, in place of those that are there. Inactive, so that the caller can take parts away first,
    // when `active` is false. Empty when there is no such template.
    Ref<Object> Show(std::string_view templateName, bool active = true);

    void Draw(Painter& painter) override;
    bool DrawsBelow() const override { return true; }
    void OnCreated() override; // figures may also stand in the layout

private:
    static void Quiet(const Object& figure);
};
