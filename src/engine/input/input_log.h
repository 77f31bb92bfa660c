// Recordings: everything that makes a game run as it did, as text. The seed of the random source, then for each frame
// its length and what the player did in it:
//
//     seed 7
//     frame 0.016666668
//     down 0 0 540 200
//
// A recording starts with the process and plays from the same start.
#pragma once

#include "engine/input/input.h"

#include <cstdint>
#include <filesystem>
#include <vector>

namespace InputLog {

bool Start(const std::filesystem::path& file, uint32_t seed); // seeds the random source
void Stop();

// Runs the frames of a recording; the player's own input is ignored meanwhile. False, with a line in the log, when the
// file cannot be read; a last frame that was cut off by a crash is no fault.
bool Play(const std::filesystem::path& file);
bool Playing();

// For the input stage.
void Write(const std::vector<InputEvent>& events);

} // namespace InputLog
