#include "session/api/shop_actions.h"

#include "core/events/event_manager.h"
#include "session/account/sign_in.h"

namespace {

Task<ApiCallBack> OpenBox(const char* action, ShopID shop, RewardType cost, bool isAd, int count, TimerType timer)
{
    return API::TryRunOrvaneGameAction(action, JsonObject{{"shopId", static_cast<int>(shop)},
                                                          {"costType", static_cast<int>(cost)},
                                                          {"isAd", isAd},
                                                          {"count", count},
                                                          {"timerType", static_cast<int>(timer)}});
}

} // namespace

Task<ApiCallBack> API::OpenBox_HeroUnit(ShopID shop, RewardType cost, bool isAd, int count)
{
    return OpenBox("openboxherounit", shop, cost, isAd, count, TimerType::HeroUnitBox_AD);
}

Task<ApiCallBack> API::OpenBox_Item(ShopID shop, RewardType cost, bool isAd, int count)
{
    return OpenBox("openboxitem", shop, cost, isAd, count, TimerType::ItemBox_AD);
}

Task<ApiCallBack> API::DoTimer(TimerType timer)
{
    if (timer != TimerType::GuildDailyCheck && timer != TimerType::GuildLeaveCooldown)
        co_return ApiCallBack();
    const JsonObject body{{"timerType", static_cast<int>(timer)}};
    co_return co_await TryRunOrvaneGameAction("dotimer", body);
}

Task<ApiCallBack> API::ChangeNickname(std::string nickName)
{
    RunToEnd();
    const bool isTaken = co_await SignIn::ChangeNickname(std::move(nickName));
    if (!isTaken)
        co_return ApiCallBack();
    EventManager::Invoke_Event(UEventType::EtcChanged);
    co_return co_await TryRunOrvaneGameAction("changenicknamegame");
}
