// The remote configuration as the service itself heeds it.
#pragma once

#include "rules/text/date_time.h"

namespace ServiceConfig {

void Load();                                         // also sets what the rules need of it
bool HasEnded(std::string_view event, DateTime now); // "EvPassEnd" and the like; without a date it never ends
bool IsBlockedShop(int shopId);                      // a product that is not sold at present

} // namespace ServiceConfig
