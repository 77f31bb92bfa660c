#include "engine/widgets/widgets.h"

#include "engine/widgets/group.h"
#include "engine/widgets/layout.h"

void RegisterWidgets()
{
    Types::Add<RectTransform>("RectTransform");
    Types::Add<Group>("Group");
    Types::Add<Clip>("Clip");
    Types::Add<LayoutElement>("LayoutElement");
    Types::Add<FitContent>("FitContent");
    Types::Add<VerticalGroup>("VerticalGroup");
    Types::Add<HorizontalGroup>("HorizontalGroup");
    Types::Add<GridGroup>("GridGroup");
}
