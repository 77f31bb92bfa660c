// Ask::ForRewards: the usual way of a button that has the service do something. It waits behind the overlay, then shows
// what the player has got, or that it failed.
//
//     const bool isDone = co_await Ask::ForRewards(API::BuyTicket(shopID));
#pragma once

#include "session/api/api.h"

namespace Ask {

Task<bool> ForRewards(Task<ApiCallBack> action);

} // namespace Ask
