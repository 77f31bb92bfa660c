/*
 * Numbers of the synergies and of their levels; charts are looked up by the synergy's number, so
 * reordering the names would change their meaning.
 */
#pragma once

#include <cstdint>

enum class SynergyType : int32_t // rows of the synergy chart
{
    Valor = 1,
    Will,
    Vitality,
    OctopusArms,
    AbundantOakBarrel,
    Medic,
    GiantFootprint,
    Blessing,
    DarkEnergy,
    CoveringFire,
    Vampire,
    VitalityWater,
    Reinforcements,
    AssaultShield,
    // 15 to 17 are skipped, so Bird ends at 23.
    Robotics = 18,
    MultiRace,
    MultiShot,
    Mystery,
    AngelFeather,
    Bird
};

enum class SynergyLevel : int32_t
{
    None,
    _1,
    _2
};
