/*
 * Looks names up in the sound table and hands the path found, with a volume, to the engine's music
 * or effects; unknown names are ignored. The last music chosen is remembered, so that its own
 * volume can be combined with the player's again when the option changes.
 */
#include "core/sound/sound_manager.h"

#include "core/assets/asset_manager.h"
#include "core/local/local_saving.h"
#include "core/sound/sound_data.h"
#include "engine/sound/sound.h"
#include "engine/time/time.h"

#include <cmath>
#include <map>

const AtStart soundManager{[] { Types::Add<SoundBtn>(); }};

namespace {

constexpr double kDelayBetweenPlays = 0.05;

const SoundInfo* track = nullptr;
std::map<std::string, double, std::less<>> lastPlayTimes;

} // namespace

void Sound_Manager::Play_BGM(std::string_view bgmName)
{
    const SoundInfo* sound = SoundData::Find(bgmName);
    if (!sound || AssetManager::Get().recording || (sound == track && Music::IsPlaying()))
        return;
    // Set before OptionChanged, which takes the volume of the new music from it.
    track = sound;
    OptionChanged();
    Music::Play(sound->path);
}

void Sound_Manager::Play_Sound(std::string_view sfxName, float volume)
{
    const float chosen = LocalSaving::GetOption().sfx;
    if (chosen <= 0 || sfxName.empty())
        return;
    const SoundInfo* sound = SoundData::Find(sfxName);
    if (!sound)
        return;
    const double now = Time::RealNow();
    const auto [last, isFirst] = lastPlayTimes.try_emplace(sound->name, now);
    // A dropped call leaves the stored time as it is: after a start at 10.00, one at 10.03 is
    // dropped and one at 10.06 sounds.
    if (!isFirst && std::abs(now - last->second) < kDelayBetweenPlays) // tests start the clock anew
        return;
    last->second = now;
    Effects::Play(sound->path, sound->volume * chosen * volume);
}

void Sound_Manager::Stop_Sound(Sound_Type type)
{
    type == Sound_Type::Bgm ? Music::Stop() : Effects::StopAll();
}

bool Sound_Manager::Is_Playing()
{
    return Effects::IsPlaying();
}

void Sound_Manager::OptionChanged()
{
    if (track)
        Music::SetVolume(track->volume * LocalSaving::GetOption().bgm);
}

void SoundBtn::Describe(TypeBuilder<SoundBtn>& type)
{
    OPERATIONS(type, OnClick_Yes, OnClick_No);
}
