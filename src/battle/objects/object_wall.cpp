/*
 * Gives a wall one of twelve looks, by chance when it is created or worked out from its place and
 * room, and snaps it to its grid.
 */
#include "battle/objects/object_wall.h"

#include "engine/random/random.h"
#include "field/ground/land.h"

const AtStart objectWall{[] { Types::Add<Object_Wall>(); }};

namespace {

constexpr int kLooks = 12;

} // namespace

void Object_Wall::Describe(TypeBuilder<Object_Wall>& type)
{
    FIELDS(type, wallType, spriteRenderer);
}

void Object_Wall::OnCreated()
{
    spriteRenderer->sprite = Land::GetObstacle(Random::Int(1, kLooks + 1));
}

void Object_Wall::LookAsIn(int room)
{
    const Vec2 place = object->Position() * 2;
    // At (1.5, -2) in room 3 this is 93 - 68 + 21 = 46, and 1 + 46 % 12 gives look 11.
    const int number = Round(place.x) * 31 + Round(place.y) * 17 + room * 7;
    spriteRenderer->sprite = Land::GetObstacle(1 + std::abs(number) % kLooks);
}

void Object_Wall::Position()
{
    const float grid = wallType == WallType::Wall_1x1 ? 0.5f : 1;
    const Vec2 place = object->Position() / grid;
    object->SetPosition(Vec2{std::nearbyint(place.x), std::nearbyint(place.y)} * grid);
}
