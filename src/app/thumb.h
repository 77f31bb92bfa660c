// A thumb leads the hero in a battle that nobody plays. The tables are tuned by its kinds: a stage is too easy if it is
// won without any thumb, and the first stages are too hard if a clumsy one loses them.
#pragma once

#include "engine/objects/component.h"
#include "engine/templates/value.h"

enum class Thumb
{
    Clever, // the hero goes for enemies and loot by himself
    Clumsy,
    None // the hero stands where he began
};
template <>
inline constexpr auto
    kEnumNames<Thumb> = EnumNames<Thumb>({{"clever", Thumb::Clever}, {"clumsy", Thumb::Clumsy}, {"none", Thumb::None}});

// Lets the hero go by himself, and only steps out of the way of the orbs that fly at him in some red rooms.
class CleverThumb final : public Component
{
public:
    void OnFrame() override;

private:
    bool isMoving = false;
};

// Holds the stick for a while in a random direction, then rests as long, whatever stands in the way.
class ClumsyThumb final : public Component
{
public:
    void OnFrame() override;

private:
    float left = 0; // seconds of this move or rest
    bool isMoving = false;
};
