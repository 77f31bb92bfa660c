// SortGroup: all that is drawn below its object sorts as one, at the object's own height on the screen, so that two
// fighters never mix. Inside, layer and order count, then the tree.
#pragma once

#include "engine/drawing/drawable.h"

class SortGroup final : public Component
{
public:
    SortingLayer sortingLayer;
    int order = 0;

    static void Describe(TypeBuilder<SortGroup>& type) { FIELDS(type, sortingLayer, order); }
};
