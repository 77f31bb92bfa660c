#include "engine/assets/asset_root.h"
#include "engine/device/log.h"
#include "engine/sound/sound.h"
#include "engine/time/loop.h"

#include <gtest/gtest.h>

#include <chrono>
#include <fstream>
#include <thread>

namespace fs = std::filesystem;

namespace {

// A second or so of a quiet hum, as a WAV file.
void WriteSound(const fs::path& file, float seconds)
{
    const auto samples = static_cast<uint32_t>(8000 * seconds);
    std::ofstream out(file, std::ios::binary);
    const auto put = [&out](auto value) { out.write(reinterpret_cast<const char*>(&value), sizeof value); };
    out << "RIFF", put(36 + samples), out << "WAVEfmt ", put(16u), put(uint16_t{1}), put(uint16_t{1});
    put(8000u), put(8000u), put(uint16_t{1}), put(uint16_t{8}), out << "data", put(samples);
    for (uint32_t i = 0; i < samples; ++i)
        out.put(static_cast<char>(128 + i % 20));
}

template <class Condition>
bool Soon(const Condition& condition)
{
    for (int i = 0; i < 300 && !condition(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    return condition();
}

TEST(SoundTest, AnswersWithoutADevice)
{
    const fs::path before = AssetRoot();
    const fs::path folder = fs::temp_directory_path() / ("sound-test-" + std::to_string(getpid()));
    fs::create_directories(folder / "sounds/ui");
    WriteSound(folder / "sounds/ui/Okay.wav", 0.1f);
    WriteSound(folder / "sounds/Battle.wav", 0.1f);
    WriteSound(folder / "sounds/Long.wav", 0.6f);
    SetAssetRoot(folder);
    int lines = 0;
    Log::SetHook([&lines](Log::Kind kind, const std::string&) { lines += kind == Log::Kind::Warning; });

    EXPECT_TRUE(Sound::Exists("ui/Okay"));
    EXPECT_FALSE(Sound::Exists("ui"));
    Music::Play("Battle");
    for (int i = 0; i < 50; ++i)
        Effects::Play("ui/Okay", 0.5f);
    EXPECT_TRUE(Effects::IsPlaying());
    EXPECT_TRUE(Soon([] { return !Effects::IsPlaying(); }));
    Effects::Play("Long");
    Loop::SetPaused(true);
    Loop::Step();
    std::this_thread::sleep_for(std::chrono::milliseconds(700));
    EXPECT_TRUE(Effects::IsPlaying()); // no further than before
    Loop::SetPaused(false);
    Loop::Step();
    EXPECT_TRUE(Soon([] { return !Effects::IsPlaying(); }));
    EXPECT_TRUE(Music::IsPlaying()); // in its next round
    EXPECT_EQ(Music::Current(), "Battle");

    static int round = 0; // each name is missed once a process
    const std::string missing = "Missing" + std::to_string(++round);
    Effects::Play(missing);
    Effects::Play(missing);
    EXPECT_FALSE(Effects::IsPlaying());
    EXPECT_EQ(lines, 1);
    Effects::Play("ui/Okay");
    Effects::StopAll();
    Music::Play(missing); // another track, if a silent one
    EXPECT_TRUE(Music::IsPlaying());
    Loop::Step(0.5f);
    EXPECT_FALSE(Music::IsPlaying());
    EXPECT_FALSE(Effects::IsPlaying());

    const std::string blow = "Blow" + std::to_string(round);
    WriteSound(folder / "sounds" / (blow + ".wav"), 0.1f);
    std::ofstream(folder / "sounds" / (blow + "_2.wav")) << "no sound, so that its turn is noticed";
    for (const bool isHeard : {true, false, true}) {
        Effects::StopAll();
        Effects::Play(blow);
        EXPECT_EQ(Effects::IsPlaying(), isHeard);
    }

    Log::SetHook(nullptr);
    SetAssetRoot(before);
    fs::remove_all(folder);
}

} // namespace
