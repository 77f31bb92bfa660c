#pragma once

#include "engine/math/vec2.h"
#include "field/records/team.h"
#include "rules/units/unit_types.h"

#include <vector>

// A card: one summoned kind of unit with the members it fields. Held by shared_ptr; events carry the pointer.
struct FieldUnitData
{
    UnitType t{};
    std::vector<int> l_id{}; // ids of its members, alive or not
    Team m = Team::A;
    Vec2 p{};                  // where they were placed last
    std::vector<float> l_hp{}; // ratios for the next spawn
    bool onStage = false;      // on the grid of the placement modes, not waiting in the tray
    bool exceed = false;       // waits for room: too many of its kind are on the field
    float reviveTimer = 0;
    float REVIVETIMER = 0; // the full time, for the gauge

    float GetRatio() const { return reviveTimer <= 0 ? 1 : reviveTimer / REVIVETIMER; }
};
