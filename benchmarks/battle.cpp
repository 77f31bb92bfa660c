
#include "battle/fighters/battle_entity.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/assets/asset_manager.h"
#include "core/core.h"
#include "core/scenes/scene_manager.h"
#include "engine/assets/asset_root.h"
#include "engine/device/screen.h"
#include "engine/engine.h"
#include "engine/navigation/nav_surface.h"
#include "engine/random/random.h"
#include "engine/storage/user_folder.h"
#include "engine/time/loop.h"
#include "field/effects/effect_manager.h"
#include "field/records/statistics_manager.h"
#include "rules/maps/map_helper.h"

#include <benchmark/benchmark.h>

#include <filesystem>

static void Prepare()
{
    setenv("SDL_AUDIODRIVER", "dummy", 0);
    SetAssetRoot(GAME_ASSETS);
    SetUserFolder(std::filesystem::temp_directory_path() / "game-benchmark");
    RegisterEngineTypes();
    StartCore();
}

// Two sides of 125 plain fighters on an open field, from their arrival on. `battle` is how many seconds of it pass in
// one of ours.
static void Battle(benchmark::State& state)
{
    constexpr int kEach = 125, kRow = 12, kSeconds = 30;
    Prepare();
    for (auto _ : state) {
        state.PauseTiming();
        Random::Seed(7);
        GameManager::SetOutData({});
        Object& field = NewObject("field");
        auto& ground = field.Add<NavSurface>();
        ground.areas = {{{-30, -30}, {30, 30}}};
        ground.Build();
        field.Add<StatisticsManager>();
        field.Add<StatManager>();
        field.Add<EffectManager>();
        field.Add<UnitManager>();
        MapManager::Begin();
        for (int i = 0; i < kEach; ++i)
            for (const Team team : {Team::A, Team::B}) {
                const Vec2 place{4 + static_cast<float>(i / kRow), 1.1f * static_cast<float>(i % kRow - kRow / 2)};
                const auto type = static_cast<UnitType>(201 + i % 7);
                UnitManager::Create({.t = type, .m = team, .p = team == Team::A ? -place : place}, {.id = i + 1});
            }
        state.ResumeTiming();
        for (int frame = 0; frame < kSeconds * 60; ++frame)
            Loop::Step();
        state.PauseTiming();
        Loop::Reset();
        state.ResumeTiming();
    }
    state.counters["battle"] = benchmark::Counter(kSeconds, benchmark::Counter::kIsIterationInvariantRate);
}
BENCHMARK(Battle)->Unit(benchmark::kMillisecond);

// The last wave of stage 20 with its scene and HUD: a field held at so many monsters, against a full deck whose hero
// cannot fall.
static constexpr int kFullField = 80;

static void Fill(int monsters)
{
    constexpr int kMap = 30;
    constexpr const char* kKeys[] = {"A", "B", "C", "D", "E", "F"};
    UnitManager::GetHero()->SetFullHp(1e9f);
    UnitManager::GetHero()->SetHp(1e9f);
    for (int i = static_cast<int>(UnitManager::GetUnits(Team::B).size()); i < monsters; ++i) {
        const UnitType type = MapHelper::GetData(kMap).GetMonFromKey(kKeys[static_cast<size_t>(i) % std::size(kKeys)]);
        UnitManager::Create({.t = type, .m = Team::B, .p = MapManager::GetMap()->GetSummonPosition()},
                            UnitManager::GetExtraData(type, 1, 1, true));
    }
}

static void BeginLastWave()
{
    constexpr int kMap = 30, kCards = 10;
    AssetManager::Get().noBuff = true; // an offer would stop the battle
    Random::Seed(7);
    GameManager::SetOutData({});
    GameManager::outData().mapId = kMap;
    SceneManager::ChangeScene_Sync(eSceneType::InGame);
    for (int frame = 0; frame < 30; ++frame)
        Loop::Step();
    WaveManager::instance->GoToWave(WaveManager::finalWave);
    for (int i = 0; i < kCards; ++i)
        UnitManager::AddMyUnitCard(static_cast<UnitType>(201 + i));
    for (int frame = 0; frame < 90; ++frame) // the boss comes …
        Loop::Step();
    WaveManager::Hold(); // … and nobody else: the field is filled by hand
}

// False when it ended early.
static bool EndLastWave()
{
    const bool hasEnded = GameManager::Indata().state == GameState::GameEnd;
    Loop::Reset();
    AssetManager::Get().noBuff = false;
    return !hasEnded;
}

static void BattleLastWave(benchmark::State& state)
{
    constexpr int kSeconds = 30;
    Prepare();
    for (auto _ : state) {
        state.PauseTiming();
        BeginLastWave();
        state.ResumeTiming();
        for (int second = 0; second < kSeconds; ++second) {
            Fill(kFullField);
            for (int frame = 0; frame < 60; ++frame)
                Loop::Step();
        }
        state.PauseTiming();
        if (!EndLastWave()) {
            state.SkipWithError("the battle ended early");
            break;
        }
        state.ResumeTiming();
    }
    state.counters["battle"] = benchmark::Counter(kSeconds, benchmark::Counter::kIsIterationInvariantRate);
}
BENCHMARK(BattleLastWave)->Unit(benchmark::kMillisecond);

// A frame of it with its picture, in a window of the usual size. Without a graphics chip the processor draws it: a
// game that is to run at 60 frames a second has 16 ms.
static void BattlePicture(benchmark::State& state)
{
    Prepare();
    BeginLastWave();
    if (!Screen::Open(540, 960, false))
        state.SkipWithError("nothing to draw on");
    auto step = [&state, frame = 0]() mutable {
        if (frame++ % 60 == 0)
            Fill(static_cast<int>(state.range()));
        Loop::Step();
    };
    for (int frame = 0; frame < 120; ++frame) // until all have come and every picture is there
        step();
    for (auto _ : state)
        step();
    Screen::Close();
    if (!EndLastWave())
        state.SkipWithError("the battle ended early");
}
BENCHMARK(BattlePicture)
    ->Arg(10)
    ->Arg(50)
    ->Arg(kFullField)
    ->Iterations(600)
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMillisecond);
