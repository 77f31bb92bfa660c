// Canvas: the root of a piece of the UI. It covers the window and its lower left corner is the world's origin, so that
// world positions of UI objects are pointer positions.
//
// What is below is drawn, and hit, in tree order. Canvases follow each other by their order number:
//     scene 0, popups 500, lifted things 1000, busy overlay 1500, toasts 2000
#pragma once

#include "engine/drawing/drawable.h"
#include "engine/templates/type.h"
#include "engine/widgets/hit_area.h"

class Canvas final : public Component
{
public:
    int order = 0;

    static void Describe(TypeBuilder<Canvas>& type) { FIELDS(type, order); }

    void Fit(); // to the window; a canvas inside another one keeps its rectangle

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
};

// Lifts any UI object out of its parent's order, with all below it, over whatever clips it there.
void SetOrder(Object& object, int order);
void ClearOrder(Object& object);

// Everything below is about what is active now.
struct UiElement
{
    Object* object;
    Drawable* drawable; // or none
    HitArea* hitArea;   // or none, also where a group lets the pointer through
    Color tint;
    std::optional<Rect> clip;
};
const std::vector<UiElement>& UiElements(); // from back to front; good until the next call

// What cuts a list's rows off, if anything does; nothing when something in the list is lifted out of it. Rows that lie
// far outside are neither laid out nor drawn; far, since parts of a row may stick out of it.
std::optional<Rect> WindowOn(const Object& list);
bool IsOutside(const Object& row, const Rect& window);

// Objects whose hit areas lie under a pointer position, top first.
std::vector<Object*> UiUnder(Vec2 position);

// The stages of a frame: fits the canvases and settles the layout; draws.
void LayoutUi();
void PaintUi(Painter& painter);
