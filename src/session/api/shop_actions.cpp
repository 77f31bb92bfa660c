/*
 * Sends box openings, timers and nickname changes as game actions. The two box calls differ only
 * in action and ad timer and share one body. A nickname is sent first and shown afterwards through
 * ShowNickname, which a refresh uses as well, so account, profile, chat and screen change
 * together.
 */
#include "session/api/shop_actions.h"

#include "core/account/account.h"
#include "core/events/event_manager.h"
#include "rules/text/as_seen.h"
#include "session/account/sign_in.h"
#include "session/chat/chat_manager.h"
#include "session/cloud/profile_sync.h"

namespace {

Task<ApiCallBack> OpenBox(const char* action, ShopID shop, RewardType cost, bool isAd, int count, TimerType timer)
{
    return API::TryRunOrvaneGameAction(
        action,
        JsonObject{{"shopId", shop}, {"costType", cost}, {"isAd", isAd}, {"count", count}, {"timerType", timer}});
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

// Only these two guild timers are sent. Any other gives an empty result at once, without a
// request.
Task<ApiCallBack> API::DoTimer(TimerType timer)
{
    if (timer != TimerType::GuildDailyCheck && timer != TimerType::GuildLeaveCooldown)
        co_return ApiCallBack();
    const JsonObject body{{"timerType", timer}};
    co_return co_await TryRunOrvaneGameAction("dotimer", body);
}

namespace {

// Needs a signed-in account, which both callers make sure of after their waits.
void ShowNickname(const std::string& nickname)
{
    Orvane::Account->Nickname = nickname;
    ProfileSync::Queue();
    if (ChatManager::exists())
        ChatManager::instance().UpdateNickname(nickname);
    EventManager::Invoke_Event(UEventType::EtcChanged);
}

} // namespace

Task<ApiCallBack> API::ChangeNickname(std::string nickName)
{
    RunToEnd();
    // Converted before sending, so that the name shown after a success is the one that was sent.
    nickName = AsSeen(nickName);
    const JsonObject body{{"nickname", nickName}};
    const ApiCallBack done = co_await TryRunOrvaneGameAction("changenicknamegame", body);
    if (done.success && Orvane::Account)
        ShowNickname(nickName);
    else
        co_await RefreshNickname();
    co_return done;
}

Task<> API::RefreshNickname()
{
    // Both are read before the wait. Nothing is shown if the player has changed meanwhile or the
    // name is still the same, which spares a needless event.
    const std::string user = Orvane::UserId(), before = Orvane::Nickname();
    const bool isKnown = co_await SignIn::GetUserInfo();
    if (isKnown && user == Orvane::UserId() && before != Orvane::Nickname())
        ShowNickname(Orvane::Nickname());
}
