// Gives the panel of a PopupFrame the height that its rows need: they stand below the title, and some may be hidden.
// A list that scrolls fills its panel, which grows with it up to `most`.
#pragma once

#include "engine/widgets/layout.h"

#include <algorithm>
#include <limits>

inline void FitPanel(RectTransform& panel, const RectTransform& rows,
                     float most = std::numeric_limits<float>::infinity())
{
    constexpr float kTitle = 150, kBelow = 56;
    LayoutNow(*rows.object);
    panel.SetHeight(std::min(kTitle + rows.Size().y + kBelow, most));
}
