#include "engine/widgets/layout.h"

#include "engine/widgets/rect_transform.h"

void LayoutNow(Object& root)
{
    if (auto* rect = root.Get<RectTransform>())
        rect->Follow();
    for (Object* child : root.Children())
        LayoutNow(*child);
}
