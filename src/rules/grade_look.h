// How a grade of heroes, units, parts or items looks.
#pragma once

#include "engine/math/color.h"
#include "rules/sprite_name.h"

#include <algorithm>

struct GradeLook
{
    const char* name;  // key of its text
    const char* color; // in which the name is written
    const char* icon;

    std::string GetName() const;
    std::string GetNameWithColor() const; // in brackets
    Color GetColor() const;
    SpriteName GetIcon() const { return {AtlasType::OutGameUI, icon}; }
};

// The last row of a table is for all numbers that are no grade.
template <class Grade, size_t rows>
constexpr const GradeLook& LookOf(const GradeLook (&table)[rows], Grade grade)
{
    return table[std::min(static_cast<size_t>(grade), rows - 1)];
}
