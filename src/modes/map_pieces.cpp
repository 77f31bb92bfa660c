/*
 * Registers the map components and dims a sprite to half opacity while the hero's collider
 * overlaps it.
 */
#include "modes/map_pieces.h"

#include "battle/objects/object_wall.h"

const AtStart mapPieces{[] { Types::Add<AlphaWithHero, Gate, Map_Phase, Map_Wave>(); }};

namespace {

constexpr float kSeeThrough = 0.5f;

} // namespace

void AlphaWithHero::OnTriggerEnter(Collider&, Collider& other)
{
    if (other.object->tag == "Hero")
        spr->color = {1, 1, 1, kSeeThrough};
}

void AlphaWithHero::OnTriggerExit(Collider&, Collider& other)
{
    // Sets the default colour, not the one from before he entered, so a tint from elsewhere is
    // lost.
    if (other.object->tag == "Hero")
        spr->color = {};
}

void Map_Wave::Setting_NavObstacle()
{
    for (Object_Wall* wall : object->AllBelow<Object_Wall>())
        wall->Position();
}
