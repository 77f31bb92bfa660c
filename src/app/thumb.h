// Who leads the hero in a battle that nobody plays. The tables are tuned between these: a stage is too easy when it is
// won without any thumb, and its first ones are too hard when a clumsy one loses them.
#pragma once

#include "engine/objects/component.h"
#include "engine/templates/value.h"

enum class Thumb
{
    Clever, // the hero goes for enemies and loot by himself
    Clumsy,
    None // he stands where he began
};
template <>
inline constexpr auto
    kEnumNames<Thumb> = EnumNames<Thumb>({{"clever", Thumb::Clever}, {"clumsy", Thumb::Clumsy}, {"none", Thumb::None}});

// Lets him play, and steps out of the way of what only a thumb can dodge: the orbs that fly at him in some red rooms.
class CleverThumb final : public Component
{
public:
    void OnFrame() override;

private:
    bool isMoving = false;
};

// Holds the stick for a while in any direction, then rests as long, and never minds what is there.
class ClumsyThumb final : public Component
{
public:
    void OnFrame() override;

private:
    float left = 0; // seconds of this move or rest
    bool isMoving = false;
};
