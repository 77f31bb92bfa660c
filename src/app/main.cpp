#include "app/battles.h"
#include "app/check_assets.h"
#include "app/options.h"
#include "battle/battle.h"
#include "core/core.h"
#include "core/local/local_saving.h"
#include "engine/device/log.h"
#include "engine/device/screen.h"
#include "engine/engine.h"
#include "engine/input/input_log.h"
#include "engine/input/window_input.h"
#include "engine/objects/world.h"
#include "engine/random/random.h"
#include "engine/storage/preferences.h"
#include "engine/storage/user_folder.h"
#include "engine/time/loop.h"
#include "engine/time/timer.h"

#include <unistd.h>

#include <iostream>

namespace {

constexpr int kWindowWidth = 540, kWindowHeight = 960;
constexpr int kPictureWidth = 1080, kPictureHeight = 1920; // without a window, sharp enough to judge

void Play(const Options& options)
{
    if (!options.dataFolder.empty())
        SetUserFolder(options.dataFolder);
    const std::filesystem::path scratch = std::filesystem::temp_directory_path() / fmt::format("game-{}", getpid());
    const bool isPopup = options.popup != PopUpState::None;
    if ((options.headless || isPopup) &&
        options.dataFolder.empty()) // runs that nobody plays leave the player's records alone
        SetUserFolder(scratch);
    const uint32_t seed = options.seed.value_or(static_cast<uint32_t>(Time::UtcMilliseconds()));
    Random::Seed(seed);
    if (!options.record.empty() && !InputLog::Start(options.record, seed))
        throw std::runtime_error("cannot write " + options.record);

    if (!options.headless && !Screen::Open(kWindowWidth, kWindowHeight, true))
        throw std::runtime_error("there is no display to draw on (--headless plays without)");
    ReadWindowInput();
    if (options.language)
        LocalSaving::GetOption().lan = *options.language; // not saved: the player's own choice stays
    StartBattles(options.map, seed, options.headless);
    if (isPopup) {
        OpenPopup(options.popup);
        if (options.headless)
            Loop::Quit();
    }
    if (options.seconds)
        After(&World::PersistentRoot(), static_cast<float>(*options.seconds), Clock::Real, Loop::Quit);
    if (options.replay.empty())
        Loop::Run(options.headless ? Loop::Pace::Fastest : Loop::Pace::RealTime);
    else if (!InputLog::Play(options.replay))
        throw std::runtime_error(options.replay + " is no recording");

    if (options.headless)
        PrintBattle();
    if (options.headless && !options.screenshot.empty() && Screen::Open(kPictureWidth, kPictureHeight, false))
        Loop::Step(0); // nothing was drawn so far
    if (!options.screenshot.empty() && !Screen::SavePicture(options.screenshot))
        throw std::runtime_error("cannot write " + options.screenshot);
    Loop::Reset();
    Preferences::Close();
    Screen::Close();
    std::filesystem::remove_all(scratch);
}

} // namespace

int main(int count, char** arguments)
{
    int exitCode = 0;
    const std::optional<Options> options = Options::Read(count, arguments, exitCode);
    if (!options)
        return exitCode;
    if (options->headless)
        setenv("SDL_AUDIODRIVER", "dummy", 1);
    try {
        RegisterEngineTypes();
        StartCore();
        RegisterBattleTypes();
        if (options->checkAssets)
            return CheckAssets();
        Play(*options);
    } catch (const std::exception& failure) {
        std::cerr << "game: " << failure.what() << "\n";
        return 1;
    }
    return 0;
}
