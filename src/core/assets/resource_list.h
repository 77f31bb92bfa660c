// Colours that widgets share.
#pragma once

#include "engine/math/color.h"

#include <vector>

// Four lists of colours, read from the settings by the first call of Instance and shared
// read-only.
struct ResourceList
{
    std::vector<Color> colorsOff;
    std::vector<Color> colorsOn;
    std::vector<Color> colorsBg;
    std::vector<Color> colorsGrade;

    static const ResourceList& Instance();
};
