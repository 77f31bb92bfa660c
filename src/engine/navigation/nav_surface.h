// NavSurface: the ground that fighters walk on, as rectangles without the solid colliders of some layers that stand on
// or below its object. The walkers' radius keeps their middle clear of edges and walls.
//
//     <NavSurface areas="-10,-10,20,20; 10,-2,5,4" obstacles="Tile_Wall; Tower" walkerRadius="0.4"/>
//
// Build makes the mesh from how things stand at this moment; later changes come from NavObstacles or another Build.
// The surface built last is the current one, while it is active.
#pragma once

#include "engine/objects/component.h"
#include "engine/objects/layers.h"
#include "engine/templates/type.h"

class NavSurface final : public Component
{
public:
    static void Describe(TypeBuilder<NavSurface>& type);

    std::vector<Rect> areas; // in the object's own units
    LayerMask obstacles;
    float walkerRadius = 0.4f;

    void Build();
};
