// The sound table: every sound that the game names, with its file and its own volume.
#pragma once

#include "engine/json/record.h"

#include <string>
#include <string_view>

struct SoundInfo
{
    std::string name;
    std::string path; // below assets/sounds, without extension
    float volume = 1;
    RECORD(name, path, volume);
};

namespace SoundData {

const SoundInfo* Find(std::string_view name); // an unknown name is logged once

} // namespace SoundData
