// A chat window opens with 500 rows in one frame, and then stands.
#include "engine/objects/world.h"
#include "engine/text/label.h"
#include "engine/widgets/rect_transform.h"

#include <benchmark/benchmark.h>
#include <fmt/format.h>

namespace {

constexpr int kRows = 500;

// The labels are pointers into rows below `root`, which belong to the world. They hold until the
// destructor clears it, so two chats must not live at the same time.
class Chat
{
public:
    Chat()
    {
        root.drawnByOverlay = true;
        root.Add<RectTransform>();
        for (int i = 0; i < kRows; ++i) {
            Object& row = NewObject("Row", &root);
            row.Add<RectTransform>().SetSize({900, 80});
            // Rows start again at the top after 90: row 89 is at 1780 and row 90 at 0, so all
            // positions lie within the canvas height of 1920.
            row.SetPosition({540, 20.0f * static_cast<float>(i % 90)});
            labels.push_back(&row.Add<Label>());
            labels.back()->size = 28;
        }
    }
    ~Chat() { World::Clear(); }

    void Write(int first)
    {
        for (int i = 0; i < kRows; ++i)
            labels[i]->text =
                fmt::format("<color=#DABE73>용사{}</color> : 오늘 길드 던전 같이 가실 분 계신가요? Room {} "
                            "<size=70%><color=#888888>12:34</color></size>",
                            first + i, first + i);
    }
    void Show()
    {
        painter.Begin({1080, 1920});
        for (Label* label : labels) {
            // The height is asked for before drawing, as a layout would do, so that both costs are
            // in the time.
            benchmark::DoNotOptimize(label->RequestSize(Axis::Y));
            label->Draw(painter);
        }
    }

private:
    Object& root = NewObject("Canvas");
    std::vector<Label*> labels;
    Painter painter;
};

void ChatRows_New(benchmark::State& state)
{
    Chat chat;
    int first = 0;
    for (auto _ : state) {
        // The numbers go on from 500 to 1000 and so forth, so no round repeats a text of an
        // earlier one.
        chat.Write(first += kRows);
        chat.Show();
    }
}
BENCHMARK(ChatRows_New)->Unit(benchmark::kMillisecond);

void ChatRows_Unchanged(benchmark::State& state)
{
    Chat chat;
    chat.Write(0);
    // The first showing of the new texts stays out of the timing.
    chat.Show();
    for (auto _ : state)
        chat.Show();
}
BENCHMARK(ChatRows_Unchanged)->Unit(benchmark::kMillisecond);

} // namespace
