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
    Types::Add<RectTransform>("RectTransform");
    Types::Add<Canvas>("Canvas");
    Types::Add<Group>("Group");
    Types::Add<ClipArea>("Clip");

    Types::Add<LayoutElement>("LayoutElement");
    Types::Add<FitContent>("FitContent");
    Types::Add<VerticalGroup>("VerticalGroup");
    Types::Add<HorizontalGroup>("HorizontalGroup");
    Types::Add<GridGroup>("GridGroup");

    Types::Add<Image>("Image");
    Types::Add<Button>("Button");
    Types::Add<Toggle>("Toggle");
    Types::Add<Slider>("Slider");
    Types::Add<DropDown>("DropDown");
    Types::Add<TextInput>("TextInput");
    Types::Add<ScrollView>("ScrollView");
    Types::Add<PagedScrollView>("PagedScrollView");

    static std::once_flag once;
    std::call_once(once, [] {
        Loop::Add(Loop::Stage::Input, Input::Process);
        Loop::Add(Loop::Stage::Layout, LayoutUi);
        Drawing::AddOverlay(0, PaintUi);
    });
}
