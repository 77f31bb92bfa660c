/*
 * Measures triggers, solid bodies, path finding and the building of the navigation mesh, all on a
 * square map. Places supplies a fixed series of numbers, from which Crowd sets out fighters and
 * Map sets out obstacles. Each benchmark builds its scene before the timed loop and resets the
 * game loop afterwards, so that nothing is left for the next. The crowds are moved first and then
 * stepped; the navigation benchmarks call their functions directly, without a step.
 */
#include "engine/physics/physics.h"

#include "engine/navigation/nav_surface.h"
#include "engine/navigation/navigation.h"
#include "engine/time/loop.h"

#include <benchmark/benchmark.h>

namespace {

constexpr float kSide = 40; // of the map

// The same places on every run; the game's random source has no business here.
class Places
{
public:
    float Next(float least, float most)
    {
        // Unsigned overflow wraps and is part of the series. The upper 24 bits, divided by 2 to
        // the 24th, give a factor from 0 to just below 1, and a float holds them exactly.
        state = state * 1664525 + 1013904223;
        return least + (most - least) * static_cast<float>(state >> 8) / 16777216;
    }
    Vec2 Next() { return {Next(1, kSide - 1), Next(1, kSide - 1)}; }

private:
    uint32_t state = 1;
};

// Fighters with a small circle and a range that holds ten others; all of them move in every step.
struct Crowd
{
    std::vector<Object*> fighters;
    std::vector<Vec2> ways;

    Crowd(int count, bool solid)
    {
        Places places;
        // The circle whose area holds ten fighters on average: about 2.26 for 1,000 of them and
        // 4.51 for 250.
        const float range = kSide * std::sqrt(10 / (3.14159f * static_cast<float>(count)));
        for (int i = 0; i < count; ++i) {
            Object& fighter = NewObject("fighter");
            fighter.SetLayer(Layers::Find("Unit"));
            fighter.SetPosition(places.Next());
            auto& circle = fighter.Add<Collider>();
            circle.SetRadius(0.3f);
            circle.SetTrigger(!solid);
            // SolidCrowd steers through the body; Triggers sets positions itself and needs none.
            if (solid)
                fighter.Add<Body>();
            Object& reach = NewObject("range", &fighter);
            reach.SetLayer(Layers::Find("Etc"));
            auto& rangeCircle = reach.Add<Collider>();
            // Less the radius of a fighter, so that the circles touch when two centres are exactly
            // range apart.
            rangeCircle.SetRadius(range - 0.3f);
            rangeCircle.SetTrigger(true);
            // Ranges are on this layer themselves, so they meet fighters but not one another.
            rangeCircle.SetExcludes({Layers::Mask("Etc")});
            fighters.push_back(&fighter);
            ways.push_back(Vec2::FromAngle(places.Next(0, 360)) * 2);
        }
    }

    // Turned round at the edge of the map.
    Vec2 NextWay(size_t i)
    {
        const Vec2 at = fighters[i]->Position();
        // Sets the sign instead of flipping it: at x = 0.5 the way points right, at 39.5 left. A
        // fighter still beyond the edge in the next step thus keeps heading inwards.
        if (at.x < 1 || at.x > kSide - 1)
            ways[i].x = std::copysign(ways[i].x, kSide / 2 - at.x);
        if (at.y < 1 || at.y > kSide - 1)
            ways[i].y = std::copysign(ways[i].y, kSide / 2 - at.y);
        return ways[i];
    }
};

void Triggers(benchmark::State& state)
{
    Crowd crowd(1000, false);
    for (auto _ : state) {
        // Ways are per second, and this is the share of one frame at 60 a second.
        for (size_t i = 0; i < crowd.fighters.size(); ++i)
            crowd.fighters[i]->SetPosition(crowd.fighters[i]->Position() + crowd.NextWay(i) / 60);
        Loop::Step();
    }
    Loop::Reset();
}
BENCHMARK(Triggers)->Unit(benchmark::kMicrosecond);

void SolidCrowd(benchmark::State& state)
{
    Crowd crowd(250, true);
    for (auto _ : state) {
        for (size_t i = 0; i < crowd.fighters.size(); ++i)
            crowd.fighters[i]->Get<Body>()->SetVelocity(crowd.NextWay(i));
        Loop::Step();
    }
    Loop::Reset();
}
BENCHMARK(SolidCrowd)->Unit(benchmark::kMicrosecond);

// Returns the surface unbuilt, because NavMesh times the building; Paths has to call Build before
// it searches.
NavSurface& Map(Places& places)
{
    auto& map = NewObject("map").Add<NavSurface>();
    map.areas = {{{0, 0}, {kSide, kSide}}};
    map.obstacles = {Layers::Mask("Tile_Wall")};
    for (int i = 0; i < 30; ++i) {
        Object& obstacle = NewObject("obstacle", map.object);
        obstacle.SetLayer(Layers::Find("Tile_Wall"));
        obstacle.SetPosition(places.Next());
        obstacle.Add<Collider>().SetSize({places.Next(1, 5), places.Next(1, 5)});
    }
    return map;
}

void Paths(benchmark::State& state)
{
    Places places;
    Map(places).Build();
    // Drawn beforehand, so that the timed part is the search alone. One iteration is all 500
    // paths.
    std::vector<std::pair<Vec2, Vec2>> ways(500);
    for (auto& [from, to] : ways) {
        from = places.Next();
        to = places.Next();
    }
    NavPath path;
    for (auto _ : state)
        for (const auto& [from, to] : ways)
            benchmark::DoNotOptimize(Navigation::FindPath(from, to, path));
    Loop::Reset();
}
BENCHMARK(Paths)->Unit(benchmark::kMillisecond);

void NavMesh(benchmark::State& state)
{
    Places places;
    NavSurface& map = Map(places);
    for (auto _ : state) {
        map.Build();
        benchmark::DoNotOptimize(Navigation::Nearest({1, 1}, 1));
    }
    Loop::Reset();
}
BENCHMARK(NavMesh)->Unit(benchmark::kMillisecond);

} // namespace
