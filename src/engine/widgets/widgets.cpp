/*
 * Registers the interface's component types and hooks it into the main loop: input in the Input
 * stage, layout in the Layout stage and painting as a drawing overlay.
 */
#include "engine/widgets/widgets.h"

#include "engine/drawing/drawing.h"
#include "engine/input/input.h"
#include "engine/time/loop.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/drop_down.h"
#include "engine/widgets/image.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/text_input.h"

#include <mutex>

void RegisterWidgets()
{
    Types::Add<RectTransform, Canvas, Group>();
    Types::Add<ClipArea>("Clip");

    Types::Add<LayoutElement, FitContent, VerticalGroup, HorizontalGroup, GridGroup>();

    Types::Add<Image, Button, Toggle, Slider, DropDown, TextInput, ScrollView, PagedScrollView>();

    // The hooks are added once per process; a second call would otherwise handle input, lay out
    // and paint twice.
    static std::once_flag once;
    std::call_once(once, [] {
        Loop::Add(Loop::Stage::Input, Input::Process);
        Loop::Add(Loop::Stage::Layout, LayoutUi);
        Drawing::AddOverlay(0, PaintUi);
    });
}
