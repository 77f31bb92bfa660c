// What a frame costs before the graphics device gets it.
#include "engine/drawing/drawing.h"

#include "engine/animation/animator.h"
#include "engine/device/screen.h"
#include "engine/drawing/camera.h"
#include "engine/drawing/sort_group.h"
#include "engine/drawing/sprite.h"
#include "engine/engine.h"
#include "engine/templates/template.h"
#include "engine/time/loop.h"

#include <benchmark/benchmark.h>

namespace {

// 5,000 sprites whose pictures come from different atlases, one after the other.
void Draw(benchmark::State& state)
{
    NewObject("camera").Add<Camera>().size = 20;
    constexpr const char* kNames[] = {"Circle", "Ring", "Glow", "Slime"};
    for (int i = 0; i < 5000; ++i) {
        Object& object = NewObject("sprite");
        // A grid of 20 by 36 places, x from -10 to 9 and y from -18 to 17. After 720 sprites it
        // starts again, so 5,000 lie up to seven deep: number 725 is at (-5, -18), on top of
        // number 5.
        object.SetPosition({static_cast<float>(i % 20) - 10, static_cast<float>(i / 20 % 36) - 18});
        object.Add<Sprite>().sprite = Sprites::Find(kNames[i % 4]);
    }
    Painter painter;
    for (auto _ : state)
        Drawing::Paint(painter, Screen::Pixels());
    // The batches of the last frame painted, read once the timing is over.
    state.counters["calls"] = static_cast<double>(painter.Batches().size());
    Loop::Reset();
}
BENCHMARK(Draw)->Unit(benchmark::kMicrosecond);

void Animators(benchmark::State& state)
{
    RegisterEngineTypes();
    // Tracks find their objects by path below the animator: look, and the arm inside it. The clip
    // loops, so there is something to animate however many steps are measured.
    Templates::Define("BenchmarkFighter", R"xml(<Object>
      <SortGroup/>
      <Animator><Clip name="Idle" seconds="0.6" loop="true">
        <Track of="look" scale="1; 1.05,0.95" position="0,0; 0,0.05"/>
        <Track of="look/arm" rotation="0; 20; -20"/>
      </Clip></Animator>
      <Object name="look"><Sprite sprite="Slime"/><Object name="arm"><Sprite sprite="Circle"/></Object></Object>
    </Object>)xml");
    // With two tracks each, a step moves 500 of them.
    for (int i = 0; i < 250; ++i)
        Instantiate("BenchmarkFighter");
    for (auto _ : state)
        Loop::Step();
    Loop::Reset();
}
BENCHMARK(Animators)->Unit(benchmark::kMicrosecond);

} // namespace
