// Which pages and features are open: they open with the number of battles played, some with a cleared stage.
#pragma once

#include "core/tutorials/tuto_type.h"
#include "lobby/frame/page_type.h"
#include "rules/maps/map_types.h"
#include "rules/text/date_time.h"

namespace Unlocks {

int GetNeedPlay(PageType page); // more battles until it opens; 0 or less when it is open
int GetNeedPlay(TutoType feature);
inline bool IsOpen(PageType page)
{
    return GetNeedPlay(page) < 1;
}
inline bool IsOpen(TutoType feature)
{
    return GetNeedPlay(feature) < 1;
}
bool IsOpenNow(TutoType feature);    // whether the last battle has opened it
bool IsStageClear(TutoType feature); // the stage that opens it; for features that a stage opens
bool IsStageClear(MapType mode);     // likewise
bool IsApologyOpen(DateTime now);    // the event whose apples fall in battles

} // namespace Unlocks
