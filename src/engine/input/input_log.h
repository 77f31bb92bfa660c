// Recordings: everything that makes a game run as it did, as text. The seed of the random source and what the program
// says about the game, then for each frame its length, its time on the real clock, by which quick taps are judged, and
// what the player did in it. Where they are new, the window's size, which decides what of the field lies under a
// finger, and whether the game is in the background:
//
//     seed 7
//     game {"map":11}
//     frame 0.016666668 2.5183
//     window 540,960
//     down 0 0 540 200
//     frame 0.016666668 2.535
//     paused 1
//
// A recording starts with the process and plays from the same start.
#pragma once

#include "engine/input/input.h"

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace InputLog {

// Seeds the random source. `game` is one line. False when the file cannot be written.
bool Start(const std::filesystem::path& file, uint32_t seed, const std::string& game);
void Stop();

// Takes a recording to be played, seeds the random source as it was, and gives its `game`; none when the file is no
// recording.
std::optional<std::string> Open(const std::filesystem::path& file);
// Runs its frames until the last one or Loop::Quit; the player's own input is ignored meanwhile. A last frame that was
// cut off by a crash is no fault.
void Play();
bool Playing();

// For the input stage.
void Write(const std::vector<InputEvent>& events);

} // namespace InputLog
