#include "app/asking_providers.h"
#include "app/asking_store.h"
#include "app/battles.h"
#include "app/check_assets.h"
#include "app/lobby_view.h"
#include "app/match.h"
#include "app/options.h"
#include "core/core.h"
#include "core/local/global.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_state.h"
#include "engine/device/application.h"
#include "engine/device/log.h"
#include "engine/device/screen.h"
#include "engine/engine.h"
#include "engine/http/http.h"
#include "engine/input/input.h"
#include "engine/input/input_log.h"
#include "engine/input/window_input.h"
#include "engine/json/json.h"
#include "engine/objects/world.h"
#include "engine/random/random.h"
#include "engine/storage/preferences.h"
#include "engine/storage/user_folder.h"
#include "engine/time/loop.h"
#include "engine/time/timer.h"
#include "lobby/start/team_logo.h"
#include "rules/shared/replies.h"
#include "rules/text/lan.h"
#include "session/backend/orvane_config.h"
#include "session/local_service.h"

#include <unistd.h>

#include <csignal>
#include <iostream>
#include <random>

namespace {

constexpr int kWindowWidth = 540, kWindowHeight = 960; // at first; the player's own size is remembered
constexpr int kFirstStage = 11;
constexpr const char *kWidthKey = "WindowWidth", *kHeightKey = "WindowHeight", *kMaximizedKey = "WindowMaximized";

bool OpenWindow()
{
    constexpr int kLeast = 120;
    const int height = std::max(Preferences::GetInt(kHeightKey, kWindowHeight), kLeast);
    const int width = std::max(Preferences::GetInt(kWidthKey, height * kWindowWidth / kWindowHeight), kLeast);
    using Screen::Opening;
    return Screen::Open(width, height, true,
                        !Preferences::Has(kHeightKey)             ? Opening::New
                        : Preferences::GetInt(kMaximizedKey) != 0 ? Opening::Maximized
                                                                  : Opening::AsLeft);
}

void RememberWindow()
{
    const Vec2 size = Screen::RestoredSize();
    Preferences::Set(kMaximizedKey, Screen::IsMaximized());
    Preferences::Set(kWidthKey, Round(size.x));
    Preferences::Set(kHeightKey, Round(size.y));
}

std::unique_ptr<LocalService> ConnectToService(const Options& options)
{
    if (!options.service.empty()) {
        OrvaneConfig::Instance().ServerDomainLocal = options.service;
        return nullptr;
    }
    const bool waits = options.GetRun() != Options::Run::Game; // there the title waits, and shows it
    auto own = std::make_unique<LocalService>(UserFolder(), waits);
    own->Serve();
    return own;
}

uint32_t GetSeed(const Options& options)
{
    return options.seed.value_or(std::random_device()());
}

// What the player asked for, or what a recording is about. Seeds the random source.
BattleSetting Prepare(const Options& options)
{
    if (!options.replay.empty()) {
        BattleSetting recorded;
        const std::optional<std::string> game = InputLog::Open(options.replay);
        if (!game || SimpleJson::Read(*game, recorded) != JsonRead::Done)
            throw std::runtime_error(options.replay + " is no recording");
        return recorded;
    }
    BattleSetting setting{.map = options.map > 0 ? options.map : kFirstStage,
                          .seed = GetSeed(options),
                          .withoutPlayer = options.headless,
                          .thumb = options.thumb,
                          .option = LocalSaving::GetOption(),
                          .hero = options.hero,
                          .skin = options.skin,
                          .fighterLevel = options.fighterLevel,
                          .level = options.level,
                          .event = options.event};
    setting.option.lan = options.language.value_or(setting.option.lan);
    Random::Seed(setting.seed);
    if (!options.record.empty() && !InputLog::Start(options.record, setting.seed, SimpleJson::Write(setting)))
        throw std::runtime_error("cannot write " + options.record);
    return setting;
}

bool IsPicture(const Options& options)
{
    return options.GetRun() == Options::Run::Look || options.popup != PopUpState::None;
}

// Runs that nobody plays leave the player's records alone. A recording begins without any, so that its replay begins
// alike: things that are shown only once would otherwise come at another time.
bool BeginsAnew(const Options& options)
{
    return options.headless || IsPicture(options) || !options.replay.empty() || !options.record.empty();
}

void Begin(const Options& options, const BattleSetting& setting)
{
    switch (options.GetRun()) {
    case Options::Run::Game:
        Scene::Load(TeamLogo::kScene);
        break;
    case Options::Run::Look:
        if (options.picking)
            ViewPicking(*options.picking);
        else
            ViewLobby(options.page, options.popup);
        break;
    case Options::Run::Studio:
        Scene::Load("Recording");
        break;
    case Options::Run::Match:
        StartMatch(options.match, options.map, options.thumb);
        break;
    case Options::Run::Battles:
        StartBattles(setting);
        if (options.popup != PopUpState::None)
            OpenPopup(options.popup);
    }
    if (options.headless && IsPicture(options))
        Loop::Quit();
    if (options.seconds)
        After(&World::PersistentRoot(), *options.seconds, Clock::Real, Loop::Quit);
}

// Gives the results of a run that nobody watched.
void Report(const Options& options)
{
    if (options.GetRun() == Options::Run::Match)
        PrintMatch();
    else if (options.headless && options.GetRun() == Options::Run::Battles)
        PrintBattle();
    if (options.screenshot.empty())
        return;
    const Vec2 size = Screen::Size(); // a pixel for each unit is sharp enough to judge
    if (options.headless && Screen::Open(Round(size.x), Round(size.y), false))
        Loop::Step(0); // nothing was drawn so far
    if (!Screen::SavePicture(options.screenshot))
        throw std::runtime_error("cannot write " + options.screenshot);
}

// On another service the player is another one, with a folder of his own inside the usual one. Earlier versions kept
// the records of all services together, so they are copied there at first; but once the game's own service has run,
// they may prove who the player is there, which is no other's business.
void EnterFolderOf(std::string service)
{
    namespace fs = std::filesystem;
    service.resize(service.find_last_not_of('/') + 1);
    const fs::path usual = UserFolder(), own = usual / "services" / Http::PercentEncode(service);
    if (!fs::exists(own) && !fs::exists(usual / "service.db")) {
        const fs::path fresh = own.string() + ".new";
        fs::create_directories(fresh);
        for (const char* file : {"device", "preferences.db", "preferences.db-wal"})
            if (fs::exists(usual / file))
                fs::copy_file(usual / file, fresh / file, fs::copy_options::overwrite_existing);
        fs::rename(fresh, own);
    }
    SetUserFolder(own);
}

// For records that nobody needs afterwards, however the run ends.
struct ScratchFolder
{
    const std::filesystem::path path = std::filesystem::temp_directory_path() / fmt::format("game-{}", getpid());

    ~ScratchFolder()
    {
        std::error_code ignored;
        std::filesystem::remove_all(path, ignored);
    }
};

void Play(const Options& options)
{
    const ScratchFolder scratch; // declared first, to go after the service's last write
    if (!options.dataFolder.empty())
        SetUserFolder(options.dataFolder);
    else if (BeginsAnew(options))
        SetUserFolder(scratch.path);
    constexpr double kEnding = 3; // seconds that a game may need whose window was just closed
    if (!TakeUserFolder(kEnding))
        throw std::runtime_error("the game is open already (another player needs --data FOLDER)");
    if (!options.service.empty())
        EnterFolderOf(options.service);
    std::unique_ptr<LocalService> service; // declared first, to end after the last record is written
    BattleSetting setting;
    if (options.GetRun() == Options::Run::Battles)
        setting = Prepare(options);
    else {
        Random::Seed(GetSeed(options));
        if (options.language) { // stored, since a change of the account reads the options anew
            LocalSaving::GetOption().lan = *options.language;
            LocalSaving::GetOption().Save();
        }
        Sdk::store = std::make_unique<AskingStore>();
        Sdk::providers = std::make_unique<AskingProviders>();
    }

    if (!options.headless && !OpenWindow())
        throw std::runtime_error("there is no display to draw on (--headless plays without)");
    ReadWindowInput();
    if (options.GetRun() != Options::Run::Battles)
        service = ConnectToService(options);
    Begin(options, setting);
    const bool isTimed = !options.headless || options.GetRun() == Options::Run::Match; // a match has a second player
    if (options.replay.empty())
        Loop::Run(isTimed ? Loop::Pace::RealTime : Loop::Pace::Fastest);
    else
        InputLog::Play();
    if (!options.headless)
        RememberWindow();
    if (service && !service->Fault().empty()) {
        Loop::Reset(); // for the notice
        throw std::runtime_error(service->Fault());
    }

    Report(options);
    Loop::Reset();
    Preferences::Close();
    Screen::Close();
}

// Why the game can't begin, for a player who sees no terminal.
void TellPlayer(const std::string& fault)
{
    const bool hasWindow = Screen::RestoredSize() != Vec2();
    if (!hasWindow && !OpenWindow())
        return;
    std::string reason = Lan::Get("Str_ServiceInitFailed") + "\n\n" + Popup_Common::SmallPrint(fault);
    if (!IsUserFolderOurs())
        reason = Lan::Get("Str_AlreadyOpen");
    else if (IsDiskFull())
        reason = Lan::Get("Str_NoRoom");
    else if (fault.ends_with(Shared::kNewerRecords))
        reason = Lan::Get("ForceUpdate");
    ReadWindowInput();
    Global::Init();
    Popup_Common* notice = Popup_Common::Tell(reason);
    notice->AddCallBack(Loop::Quit);
    EveryFrame(notice, [notice] { // without a scene nobody else hears the keys
        if (Keys::WentDown(Key::Escape) || Keys::WentDown(Key::Enter))
            notice->OnClick_Yes();
    });
    Loop::Run();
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
    setenv("SDL_NO_SIGNAL_HANDLERS", "1", 1); // or SDL would take the signals, which end the game here
    const auto quit = [](int) { Loop::Quit(); };
    for (const int signal : {SIGINT, SIGTERM})
        std::signal(signal, quit);
    if (std::signal(SIGHUP, quit) == SIG_IGN) // by nohup, to outlive the terminal
        std::signal(SIGHUP, SIG_IGN);
    try {
        RegisterEngineTypes();
        StartCore();
        Application::isTest = options->developer || options->GetRun() == Options::Run::Look;
        Log::showsInfo = options->verbose;
        if (options->checkAssets)
            return CheckAssets();
        Play(*options);
    } catch (const std::exception& failure) {
        std::cerr << "game: " << failure.what() << "\n";
        if (options->GetRun() == Options::Run::Game && Scene::Current().empty())
            TellPlayer(failure.what());
        return 1;
    }
    return 0;
}
