// A page with a list of 500 rows, of which a dozen are in view, while nothing changes.
#include "engine/device/screen.h"
#include "engine/drawing/drawing.h"
#include "engine/engine.h"
#include "engine/templates/template.h"
#include "engine/text/label.h"
#include "engine/time/loop.h"
#include "engine/widgets/canvas.h"

#include <benchmark/benchmark.h>
#include <fmt/format.h>

namespace {

constexpr int kRows = 500;

// `row` is a whole template, and `group` holds the attributes that go into the VerticalGroup at
// the one {} of the page. The library may call a benchmark several times to find its number of
// rounds, so templates and page are set up anew on each call.
void StillRows(benchmark::State& state, const std::string& row, const std::string& group)
{
    RegisterEngineTypes();
    Templates::Define("BenchmarkRow", row);
    Templates::Define("BenchmarkPage", fmt::format(R"(<Object><Canvas/>
      <Object name="list" rect="stretch 40"><ScrollView/><Clip/><Image color="#00000000"/>
        <Object name="content" rect="top-stretch x0"><VerticalGroup spacing="8" {}/><FitContent/></Object>
      </Object></Object>)",
                                                   group));
    Object& content = *Instantiate("BenchmarkPage")->Find("list/content");
    // A row template needs a Label below its root, which gets the number of the row as its text.
    for (int i = 0; i < kRows; ++i)
        Instantiate("BenchmarkRow", &content)->GetBelow<Label>()->text = fmt::format("Row {}", i);
    Painter painter;
    const auto show = [&] {
        // Layout comes before painting, so that the painter finds the rows where they belong.
        LayoutUi();
        Drawing::Paint(painter, Screen::Pixels());
    };
    // One showing before the timing does the first layout and drawing of the new page, so that the
    // loop measures a page at rest.
    show();
    for (auto _ : state)
        show();
    Loop::Reset();
}

void StillRows_Cells(benchmark::State& state)
{
    // The rect gives each row a height of 120. With a spacing of 8, 500 rows take 500 * 120 + 499
    // * 8 = 63,992.
    StillRows(state, R"(<Object rect="top 1000x120"><Image sprite="Square"/><Button/>
      <Object name="icon" rect="left 100x100 10,0"><Image sprite="Circle"/></Object>
      <Object name="name" rect="left 400x60 130,0"><Label size="30"/></Object>
      <Object name="count" rect="right 200x60 -20,0"><Label text="1,234" size="30"/></Object>
      <Object name="badge" rect="topright 30x30"><Image sprite="Circle"/></Object></Object>)",
              R"(control="x" stretch="x")");
}
BENCHMARK(StillRows_Cells)->Unit(benchmark::kMicrosecond);

// As high as the text in them.
void StillRows_Texts(benchmark::State& state)
{
    StillRows(state,
              R"(<Object rect="top"><Image sprite="Square"/><VerticalGroup padding="16" control="both" stretch="x"/>
      <Object name="name" rect="top"><Label size="30"/></Object>
      <Object name="text" rect="top"><Label size="28" text="오늘 길드 던전 같이 가실 분 계신가요? Somebody should bring a bow this time, I have no arrows left at all."/></Object>
      </Object>)",
              R"(control="both" stretch="x")");
}
BENCHMARK(StillRows_Texts)->Unit(benchmark::kMicrosecond);

} // namespace
