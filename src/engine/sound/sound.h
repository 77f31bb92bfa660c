// Music and sound effects. Sounds are named by their file below assets/sounds, without extension; they are loaded when
// first played and kept. A missing one is logged once and is silent. Without a sound device all goes on unheard.
// Neither knows the time scale; both are silent while the loop is paused. Volumes go from 0 to 1.
#pragma once

#include <string>
#include <string_view>

namespace Sound {

bool Exists(std::string_view name);

} // namespace Sound

// One track, over and over.
namespace Music {

void Play(const std::string& name); // from its beginning; the one before fades away first
void Stop();
void SetVolume(float volume); // heard at once
bool IsPlaying();             // or about to
const std::string& Current(); // the track last played; empty when there was none

} // namespace Music

// Any number at a time; beyond 32 the oldest gives way. One that is heard all the time has more takes, "Name_2" and on:
// they take turns.
namespace Effects {

void Play(const std::string& name, float volume = 1);
void StopAll();
bool IsPlaying();

} // namespace Effects
