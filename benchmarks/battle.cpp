#include "battle/battle.h"

#include "battle/effects/effect_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/session/game_manager.h"
#include "battle/session/statistics_manager.h"
#include "battle/stats/stat_manager.h"
#include "engine/assets/asset_root.h"
#include "engine/engine.h"
#include "engine/navigation/nav_surface.h"
#include "engine/random/random.h"
#include "engine/time/loop.h"

#include <benchmark/benchmark.h>

// Two sides of 125 plain fighters on an open field, from their arrival on. `battle` is how many seconds of it pass in
// one of ours.
static void Battle(benchmark::State& state)
{
    constexpr int kEach = 125, kRow = 12, kSeconds = 30;
    setenv("SDL_AUDIODRIVER", "dummy", 0);
    SetAssetRoot(GAME_ASSETS);
    RegisterEngineTypes();
    RegisterBattleTypes();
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
        MapManager::battle = true;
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
