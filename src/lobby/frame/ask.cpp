#include "lobby/frame/ask.h"

#include "core/popups/popup_manager.h"
#include "core/shop/shop_helper.h"

Task<bool> Ask::ForRewards(Task<ApiCallBack> action)
{
    const ApiCallBack done = co_await Waiting(action);
    if (!API::HasFailed(done) && !done.listRewards.empty())
        ShopHelper::ShowRewardPopup(done.listRewards);
    co_return done.success;
}
