/*
 * Looks up a sprite in the map atlas: with growth 2 and number 7 it tries Wall_2_7, then Wall_1_7,
 * which also serves when there is no Land.
 */
#include "field/ground/land.h"

#include "core/assets/atlas_loader.h"

#include <fmt/format.h>

const AtStart land{[] { Types::Add<Land>(); }};

SpriteRef Land::GetObstacle(int number)
{
    const auto find = [number](std::string_view growth) {
        return AtlasLoader::GetSprite(AtlasType::Map, fmt::format("Wall_{}_{}", growth, number));
    };
    const SpriteRef own = instance ? find(instance->growth) : SpriteRef();
    return own ? own : find("1");
}
