// Ask::ForRewards: the usual way of a button that has the service do something. It waits behind the overlay, then shows
// what the player has got, or that it failed.
//
//     const bool isDone = co_await Ask::ForRewards(API::BuyTicket(shopID));
#pragma once

#include "session/api/api.h"

#include <functional>
#include <source_location>

namespace Ask {

Task<bool> ForRewards(Task<ApiCallBack> action);

// After a failure. A refusal only tells its reason, since the service would refuse again. After a broken connection the
// player is asked whether to try again. If the action was done and only its answer lost, it isn't repeated: the game
// shows by itself what it has brought.
Task<> Again(ApiCallBack failed, std::function<void()> tryAgain,
             std::source_location caller = std::source_location::current());

} // namespace Ask
