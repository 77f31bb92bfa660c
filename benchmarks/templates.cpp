/*
 * Times two things: building a popup from its template, and starting the game as a process of its
 * own. The first defines the template, then instantiates it again and again and keeps the removal
 * out of the time. The second shares nothing with it, as it runs the game binary through the shell
 * and waits for its exit code.
 */
#include "engine/engine.h"
#include "engine/objects/world.h"
#include "engine/templates/template.h"

#include <benchmark/benchmark.h>

#include <cstdlib>

namespace {

// A popup as the game has them: a panel, texts, and rows that each show pictures, a text and a button. 60 nodes.
std::string PopupSource()
{
    std::string xml = R"(<Object rect="center 860x1400"><Image sprite="Square" color="navy"/>
        <Object name="title" rect="top 700x80 0,-30"><Label text="Title" size="48"/></Object>
        <Object name="close" rect="topright 90x90"><Image sprite="Circle"/><Button/></Object>
        <Object name="rows" rect="center 800x1100">)";
    // The root, title, close and rows are 4 nodes, and 14 rows of 4 nodes add 56, which makes the
    // 60.
    for (int row = 0; row < 14; ++row)
        xml += R"(<Object name="row" rect="top 800x76"><Image sprite="Square"/><Button/>
                    <Object name="icon" rect="left 64x64 8,0"><Image sprite="Circle"/></Object>
                    <Object name="text" rect="center 500x60"><Label text="Some words" size="30"/></Object>
                    <Object name="mark" rect="right 40x40 -8,0"><Image sprite="Ring"/></Object>
                  </Object>)";
    return xml + "</Object></Object>";
}

void InstantiatePopup(benchmark::State& state)
{
    RegisterEngineTypes();
    Templates::Define("BenchmarkPopup", PopupSource());
    for (auto _ : state) {
        const Ref<Object> popup = Instantiate("BenchmarkPopup");
        benchmark::DoNotOptimize(popup);
        // Each popup is removed before the next one is built, or they would pile up in the world
        // during the run.
        state.PauseTiming();
        Destroy(popup);
        World::FreeDestroyed();
        state.ResumeTiming();
    }
    World::Clear();
}
BENCHMARK(InstantiatePopup)->Name("Instantiate")->Unit(benchmark::kMicrosecond);

// From the start of the process to the first frame, drawn.
void Boot(benchmark::State& state)
{
    const std::string command = GAME_BINARY " --headless --seconds 0 --screenshot /tmp/boot.png --data /tmp/boot";
    for (auto _ : state)
        if (std::system(command.c_str()) != 0)
            state.SkipWithError("the game does not start");
}
// The work is done in a child process, whose processor time is not counted here, so real time is
// measured.
BENCHMARK(Boot)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);

} // namespace
