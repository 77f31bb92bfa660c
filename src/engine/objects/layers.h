// Layers of objects, 0 to 31: which colliders meet and which camera draws. Their names stand in
// assets/settings/Layers.xml:
//     <Layer name="Unit" meets="Unit; Hero; Tile_Wall"/>
// Layers meet both ways when either names the other.
#pragma once

#include "engine/templates/value.h"

#include <cstdint>

// A set of layers, one bit each; "Unit; Hero" in a template.
struct LayerMask
{
    uint32_t bits = 0;

    constexpr bool Has(int layer) const { return bits >> layer & 1; }
};
template <>
struct ValueText<LayerMask>
{
    static bool Read(std::string_view text, LayerMask& value);
};

namespace Layers {

int Find(std::string_view name);       // -1 when there is none
std::string_view Name(int layer);      // "" when it has none
uint32_t Mask(std::string_view names); // of "one; two"; unknown ones are left out
uint32_t Meeting(int layer);           // the mask of the layers whose colliders meet it

} // namespace Layers
