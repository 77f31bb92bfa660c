/*
 * Checks that sound effects and music follow the table of sounds and the volume option. Effects
 * are tried one call at a time through Sounds, which tells whether that call was heard, and music
 * is compared by the path of the current track. The steps build on each other, so their order
 * matters.
 */
#include "core/player_files.h"
#include "core/sound/sound_data.h"
#include "core/sound/sound_manager.h"
#include "engine/assets/asset_root.h"
#include "engine/device/log.h"
#include "engine/sound/sound.h"
#include "engine/time/loop.h"
#include "paths.h"

#include <gtest/gtest.h>

namespace {

// Whether the call let an effect sound.
template <class Call>
bool Sounds(const Call& call)
{
    // Silence first, so that only this call can make the answer true.
    Effects::StopAll();
    call();
    return Sound_Manager::Is_Playing();
}

TEST(SoundManager, PlaysByTheTableAndTheOptions)
{
    SetAssetRoot(GAME_ASSETS);
    const PlayerFiles files;
    static int round = 0;
    const std::string nobody = "Nobody" + std::to_string(++round); // a missing sound is logged once a process
    int errors = 0;
    Log::SetHook([&](Log::Kind, const std::string& line) { errors += line.find(nobody) != std::string::npos; });

    Loop::Step(10.0f * static_cast<float>(round)); // away from what other tests played
    const auto okay = [] { Sound_Manager::Play_Sound("Okay"); };
    LocalSaving::GetOption().SetSfx(0);
    EXPECT_FALSE(Sounds(okay));
    LocalSaving::GetOption().SetSfx(1);
    EXPECT_TRUE(Sounds(okay)); // what was muted doesn't count as played
    // A repeat in the same moment is dropped, but another sound isn't.
    EXPECT_FALSE(Sounds(okay));
    EXPECT_TRUE(Sounds([] { Sound_Manager::Play_Sound("No"); }));
    const Time::Request stop = Time::Stop();
    Loop::Step(0.06f);
    // The pause between repeats is over after 0.06 s, although game time is stopped.
    EXPECT_TRUE(Sounds(okay));
    EXPECT_FALSE(Sounds([&] {
        Sound_Manager::Play_Sound(nobody);
        Sound_Manager::Play_Sound(nobody);
        Sound_Manager::Play_Sound("");
    }));
    EXPECT_EQ(errors, 1);

    Sound_Manager::Play_BGM("Title");
    EXPECT_EQ(Music::Current(), SoundData::Find("Title")->path);
    // An unknown name leaves the current music playing.
    Sound_Manager::Play_BGM(nobody);
    EXPECT_TRUE(Music::IsPlaying());
    Sound_Manager::Play_BGM("Lobby");
    EXPECT_EQ(Music::Current(), SoundData::Find("Lobby")->path);
    Sound_Manager::Stop_Sound(Sound_Type::Bgm);
    EXPECT_FALSE(Music::IsPlaying());
    Sound_Manager::Play_BGM("Lobby");
    EXPECT_TRUE(Music::IsPlaying());

    Sound_Manager::Stop_Sound(Sound_Type::Bgm);
    // The hook refers to local variables and must go before they do.
    Log::SetHook(nullptr);
    Loop::Reset();
}

} // namespace
