// Music and effects by the names of the sound table, at the volumes that the player chose.
#pragma once

#include "engine/objects/component.h"

#include <string_view>

enum class Sound_Type
{
    Bgm,
    Sfx
};

class Sound_Manager
{
public:
    static void Play_BGM(std::string_view bgmName); // goes on when that track is playing already
    // Once; the same effect only every 0.05 s, so that many hits in a frame don't add up.
    static void Play_Sound(std::string_view sfxName, float volume = 1);
    static void Stop_Sound(Sound_Type type);
    static bool Is_Playing(); // an effect

    static void OptionChanged(); // the player moved the volume of the music
};

// For buttons that play it as their action.
class SoundBtn : public Component
{
public:
    static void Describe(TypeBuilder<SoundBtn>& type);

    void OnClick_Yes() { Sound_Manager::Play_Sound("Okay"); }
    void OnClick_No() { Sound_Manager::Play_Sound("No"); }
};
