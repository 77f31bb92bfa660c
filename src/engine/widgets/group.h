// What a sub-tree of the UI has in common.
#pragma once

#include "engine/drawing/tinted.h"
#include "engine/templates/type.h"

// A component whose colour multiplies all that is drawn on its object and below.
class TintsBelow
{
public:
    virtual Color TintBelow() const = 0;

protected:
    ~TintsBelow() = default;
};

class RectTransform;
struct Rect;

class Group final : public Component, public TintsBelow, public Tinted
{
public:
    float alpha = 1;          // an invisible group still takes presses
    bool interactable = true; // buttons and other controls answer
    bool hits = true;         // false: the pointer reaches what lies behind

    static void Describe(TypeBuilder<Group>& type);

    Color TintBelow() const override { return GetColor(); }
    // Alpha alone, for fades.
    Color GetColor() const override { return {1, 1, 1, alpha}; }
    void SetColor(Color color) override { alpha = color.a; }
};

// False when a group above, or on the object itself, switches its controls off.
bool Interactable(const Object& object);

// Cuts off what is below the object and lies outside its rectangle, for the eye and the pointer.
class ClipArea final : public Component
{
public:
    float inset = 0; // what is below the object keeps so far from its edges: off the rim that the object draws itself

    static void Describe(TypeBuilder<ClipArea>& type);

    Rect Window(const RectTransform& rect) const; // in the world
};
