// What a sub-tree of the UI has in common.
#pragma once

#include "engine/drawing/tinted.h"
#include "engine/templates/type.h"

class Group final : public Component, public Tinted
{
public:
    float alpha = 1;          // an invisible group still takes presses
    bool interactable = true; // buttons and other controls answer
    bool hits = true;         // false: the pointer reaches what lies behind

    static void Describe(TypeBuilder<Group>& type);

    // Alpha alone, for fades.
    Color GetColor() const override { return {1, 1, 1, alpha}; }
    void SetColor(Color color) override { alpha = color.a; }
};

// False when a group above, or on the object itself, switches its controls off.
bool Interactable(const Object& object);

// Cuts off what is below the object and lies outside its rectangle, for the eye and the pointer.
class Clip final : public Component
{
};
