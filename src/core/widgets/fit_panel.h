// Gives the panel of a PopupFrame the height that its rows need: they stand below the title, and some may be hidden.
#pragma once

#include "engine/widgets/layout.h"

inline void FitPanel(RectTransform& panel, const RectTransform& rows)
{
    constexpr float kTitle = 150, kBelow = 56;
    LayoutNow(*rows.object);
    panel.SetHeight(kTitle + rows.Size().y + kBelow);
}
