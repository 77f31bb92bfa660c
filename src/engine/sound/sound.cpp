#include "engine/sound/sound.h"

#include "engine/assets/asset_root.h"
#include "engine/device/application.h"
#include "engine/device/log.h"
#include "engine/objects/world.h"
#include "engine/time/loop.h"
#include "engine/time/timer.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <cmath>
#include <cstdlib>
#include <unordered_map>
#include <vector>

namespace fs = std::filesystem;

namespace {

constexpr int kVoices = 32;

// Opened with the first sound. SDL's dummy device takes the place of a missing one: then everything answers alike.
bool OpenDevice()
{
    static const bool isOpen = [] {
        SDL_SetHint(SDL_HINT_APP_NAME, Application::kTitle.c_str()); // for the desktop's own volume control
        const auto open = [] { return Mix_OpenAudio(44100, MIX_DEFAULT_FORMAT, 2, 1024) == 0; };
        if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0 || !open()) {
            Log::Info("There is no sound: {}", SDL_GetError());
            SDL_AudioQuit();
            if (SDL_AudioInit("dummy") != 0 || !open())
                return false;
        }
        Mix_AllocateChannels(kVoices);
        std::atexit([] {
            Mix_CloseAudio();
            SDL_AudioQuit();
        });
        return true;
    }();
    return isOpen;
}

fs::path FindFile(std::string_view name)
{
    for (const char* extension : {".ogg", ".wav"})
        if (fs::path file = AssetRoot() / "sounds" / (std::string(name) + extension); fs::is_regular_file(file))
            return file;
    return {};
}

// Loaded with the given function of the mixer, or none; remembered either way.
template <class Clip>
Clip* Load(const std::string& name, Clip* (*load)(const char* file))
{
    static auto& clips = *new std::unordered_map<std::string, Clip*>; // the mixer may still read them at exit
    const auto [place, isNew] = clips.try_emplace(name);
    if (isNew && OpenDevice()) {
        if (const fs::path file = FindFile(name); file.empty())
            Log::Warning("There is no sound \"{}\"", name);
        else if (place->second = load(file.c_str()); !place->second)
            Log::Warning("The sound {} cannot be played: {}", file.string(), Mix_GetError());
    }
    return place->second;
}

int MixerVolume(float volume)
{
    return static_cast<int>(std::lround(std::clamp(volume, 0.0f, 1.0f) * MIX_MAX_VOLUME));
}

std::string currentTrack;
float musicVolume = 1;
Timer nextTrack; // starts it when the one before has faded away

void StartTrack()
{
    Mix_HaltMusic(); // the mixer would wait for a fade that is still on, as when frames run faster than time
    if (Mix_Music* const track = Load<Mix_Music>(currentTrack, &Mix_LoadMUS)) {
        Mix_VolumeMusic(MixerVolume(musicVolume));
        Mix_PlayMusic(track, -1);
        if (Loop::IsPaused())
            Mix_PauseMusic();
    }
}

// In the background both stand still, and go on from there. What a match would begin meanwhile isn't heard.
void FollowLoop()
{
    static bool isPaused = false;
    if (isPaused == Loop::IsPaused() || !OpenDevice())
        return;
    isPaused = !isPaused;
    if (isPaused) {
        Mix_Pause(-1);
        Mix_PauseMusic();
    } else {
        Mix_Resume(-1);
        Mix_ResumeMusic();
    }
}

const bool addedToLoop = Loop::Add(Loop::Stage::Window, FollowLoop);

} // namespace

bool Sound::Exists(std::string_view name)
{
    return !FindFile(name).empty();
}

// ---- Music

void Music::Play(const std::string& name)
{
    constexpr float kFade = 0.4f;
    currentTrack = name;
    if (nextTrack.Running())
        return;
    if (!IsPlaying()) {
        StartTrack();
        return;
    }
    Mix_FadeOutMusic(static_cast<int>(kFade * 1000));
    nextTrack = After(&World::PersistentRoot(), kFade, Clock::Real, StartTrack);
}

void Music::Stop()
{
    nextTrack.Stop();
    if (OpenDevice())
        Mix_HaltMusic();
}

void Music::SetVolume(float volume)
{
    musicVolume = volume;
    if (OpenDevice())
        Mix_VolumeMusic(MixerVolume(volume));
}

bool Music::IsPlaying()
{
    return OpenDevice() && (nextTrack.Running() || Mix_PlayingMusic());
}

const std::string& Music::Current()
{
    return currentTrack;
}

// ---- Effects

namespace {

// The file whose turn it is. Battles are the same for each seed, so no chance is asked here.
const std::string& NextTake(const std::string& name)
{
    struct Takes
    {
        std::vector<std::string> files;
        size_t plays = 0;
    };
    static std::unordered_map<std::string, Takes> effects;
    Takes& takes = effects[name];
    if (takes.files.empty())
        for (std::string file = name; takes.files.empty() || Sound::Exists(file);
             file = name + "_" + std::to_string(takes.files.size() + 1))
            takes.files.push_back(file);
    return takes.files[takes.plays++ % takes.files.size()];
}

} // namespace

void Effects::Play(const std::string& name, float volume)
{
    Mix_Chunk* const clip = Load<Mix_Chunk>(NextTake(name), [](const char* file) { return Mix_LoadWAV(file); });
    if (!clip || Loop::IsPaused())
        return;
    // Many at a time add up beyond what the device can play, so each gets quieter the more there are.
    const float crowd = 1 / std::sqrt(1 + static_cast<float>(Mix_Playing(-1)) / 4);
    const int free = Mix_GroupAvailable(-1);
    const int voice = free >= 0 ? free : Mix_GroupOldest(-1);
    Mix_HaltChannel(voice);
    Mix_Volume(voice, MixerVolume(volume * crowd));
    Mix_PlayChannel(voice, clip, 0);
}

void Effects::StopAll()
{
    if (OpenDevice())
        Mix_HaltChannel(-1);
}

bool Effects::IsPlaying()
{
    return OpenDevice() && Mix_Playing(-1) > 0;
}
