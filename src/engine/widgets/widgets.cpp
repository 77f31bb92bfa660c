#include "engine/widgets/widgets.h"

#include "engine/widgets/rect_transform.h"

void RegisterWidgets()
{
    Types::Add<RectTransform>("RectTransform");
}
