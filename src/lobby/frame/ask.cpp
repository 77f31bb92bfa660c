#include "lobby/frame/ask.h"

#include "core/popups/popup_manager.h"
#include "core/shop/shop_helper.h"

Task<bool> Ask::ForRewards(Task<ApiCallBack> action)
{
    ApiCallBack done;
    {
        const NetworkWait wait;
        done = co_await action;
    }
    if (!API::HasFailed(done) && !done.listRewards.empty())
        ShopHelper::ShowRewardPopup(done.listRewards);
    co_return done.success;
}
