/*
 * Wraps requests to the service: ForRewards waits for one and shows what came of it, and Again
 * deals with a failed one.
 */
#include "lobby/frame/ask.h"

#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/shop/shop_helper.h"
#include "session/cloud/cloud_manager.h"

Task<bool> Ask::ForRewards(Task<ApiCallBack> action)
{
    const ApiCallBack done = co_await Waiting(action);
    // TellFailure returns true when there was a failure to tell, so rewards are shown only after a
    // success.
    if (!API::TellFailure(done) && !done.listRewards.empty())
        ShopHelper::ShowRewardPopup(done.listRewards);
    co_return done.success;
}

Task<> Ask::Again(ApiCallBack failed, std::function<void()> tryAgain, std::source_location caller)
{
    if (failed.isRefused) {
        API::TellFailure(failed);
        co_return;
    }
    const auto isDone = std::make_shared<bool>(false);
    // Listens before the question is put, since the answer may arrive while the popup is open.
    // Answers are matched by path alone.
    Subscription late = CloudManager::AnsweredLate.Add(
        [isDone, own = failed.path](const std::string& path, const auto&...) { *isDone |= path == own; });
    const bool isWanted = co_await ShopHelper::NetworkError({}, {}, {}, {}, caller)->Answer();
    if (isWanted)
        co_await Waiting(CloudManager::Turn()); // brings an answer that was lost
    late.Stop();
    if (isWanted && !*isDone)
        tryAgain();
}
