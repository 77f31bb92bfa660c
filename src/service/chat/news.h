// Word for a player who is there that something has come for him from another one, so that he sees it come.
#pragma once

#include "service/service.h"

namespace News {

// Once all that the call did is on the disk. The channel is one of those that carry no lines, chat_records.h.
void Tell(Call& call, const std::string& userId, const char* channel);

} // namespace News
