// Tells a connected player that another one has sent him something, so that he sees it at once.
#pragma once

#include "service/service.h"

namespace News {

// Sent once all that the call did is on the disk. `channel` is one of those that carry no lines (chat_records.h).
void Tell(Call& call, const std::string& userId, const char* channel);

} // namespace News
