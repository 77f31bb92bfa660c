/*
 * Drives two popups: one shows the gifts for invited players and shares the game's link, the other
 * sends the name of the player's inviter to the server. A press on a gift goes from its row to
 * OnClick_GetReward, through the choice of rewards, to Claim and the server. UpdateUi redraws
 * count, gifts and weekly lock from CostData. It runs when the popup is shown and after a
 * successful claim, and is also handed as a callback to the countdown and the code popup.
 */
#include "lobby/friends/popup_invite_friend.h"

#include "core/account/account.h"
#include "core/platform/links.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/sdk/sharing_sdk.h"
#include "core/shop/popup_select_reward.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/show_rows.h"
#include "engine/device/clipboard.h"
#include "engine/device/log.h"
#include "engine/templates/type_builder.h"
#include "engine/text/strings.h"
#include "lobby/frame/ask.h"
#include "rules/main_ui_helper.h"
#include "rules/quests/acts.h"
#include "rules/quests/event_gifts.h"
#include "rules/save/server_data.h"
#include "rules/text/lan.h"
#include "session/api/event_actions.h"
#include "session/friends/friend_calls.h"

const AtStart popupInviteFriend{
    [] { Types::Add<Popup_FriendCode, Popup_InviteFriend, UiInviteFriendRewardElement>(); }};

namespace {

// Uses nothing of the popup, so it can still finish after the popup is gone.
Task<> Share()
{
    co_await EndOfFrame();
    const ShareResult result = co_await Sdk::sharing->Share(Lan::Get("Str_DownloadLink"),
                                                            Lan::Get("Str_PlayWithFriend"), Links::Get().shareLink);
    Log::Info("Share result: {}, selected app: {}", result.name, result.target);
    if (result.name == "Copied") // the device can't share it otherwise
        Toast("Str_CopyExplain");
}

} // namespace

// ---- Entering a code

void Popup_FriendCode::Describe(TypeBuilder<Popup_FriendCode>& type)
{
    FIELDS(type, inputField, tWarning);
    OPERATIONS(type, OnClick_Confirm);
}

// A fade still running from an earlier showing would go on changing the alpha, so it is stopped
// before the warning is hidden.
void Popup_FriendCode::OnShown()
{
    fading.Kill();
    tWarning->color.a = 0;
}

// An empty name and the player's own are turned down without a request. " Bob " is trimmed to
// "Bob", and equals the nickname "BOB" because both are compared in lower case; the name is sent
// as it was typed.
void Popup_FriendCode::OnClick_Confirm()
{
    const std::string nickname(Trim(inputField->Text()));
    if (nickname.empty())
        Toast("Str_InputNickName");
    else if (ToLower(nickname) == ToLower(Orvane::Nickname()))
        Toast("Warning_InviteMyself");
    else
        Run(Confirm(nickname), Alive);
}

// The name is taken by value because the coroutine outlives the caller's string. Known refusals
// leave the popup open with a warning. For other failures the retry goes through OnClick_Confirm,
// which reads the field again, so a name changed meanwhile is the one sent.
Task<> Popup_FriendCode::Confirm(std::string nickname)
{
    const ApiCallBack done = co_await Waiting(API::InviteCode(nickname));
    if (done.success) {
        HideUI();
        Toast("Str_Completed");
        ShopHelper::ShowRewardPopup(std::move(done.listRewards));
    } else if (done.errorName == Shared::OVErrors::FriendUserNotFound)
        Warn("Warning_NoNickName");
    else if (done.errorName == Shared::OVErrors::FriendInvitedBefore)
        Warn("Warning_InvitedBefore");
    else if (done.errorName == Shared::OVErrors::FriendInvitedThisWeek)
        Warn("Friend_Already_Invite");
    else if (done.errorName == Shared::OVErrors::StageNeeded)
        Warn("Warning_InviteNeedsStage");
    else if (done.errorName == Shared::OVErrors::FriendGiftDailyLimit) // the one who invited has got enough gifts today
        Warn("Warning_InviteTomorrow");
    else
        Ask::Again(done, IfAlive(this, [this] { OnClick_Confirm(); }));
}

void Popup_FriendCode::Warn(std::string_view key)
{
    constexpr float kSeconds = 2;
    tWarning->text = Lan::Get(key);
    tWarning->color.a = 1;
    // The alpha lost grows with the fourth power of time: after one of the two seconds it is
    // 0.5^4, about 6%.
    fading = Tween::Fade(tWarning.Get(), 0, kSeconds).Ease(Ease::InQuart).RealTime(); // slowly at first, to be read
}

// ---- The gifts

void UiInviteFriendRewardElement::Describe(TypeBuilder<UiInviteFriendRewardElement>& type)
{
    FIELDS(type, tIdx, oBtnGet, uiRewardElement);
    OPERATIONS(type, OnClick_GetReward);
}

// Sets what the row stands for; the other SetUi sets how far the player has come.
// OnClick_GetReward later finds the gift by this index.
void UiInviteFriendRewardElement::SetUi(int newIdx, const Reward& reward, Clicked newOnClicked)
{
    idx = newIdx;
    uiRewardElement->SetReward(reward);
    onClicked = std::move(newOnClicked);
}

// The count is capped at what is needed: 3 of 5 shows "3 / 5", 7 of 5 shows "5 / 5". A gift
// already taken shows a caption instead.
void UiInviteFriendRewardElement::SetUi(bool isAbleToGet, bool isAlreadyGet, int64_t count, int64_t needed)
{
    oBtnGet->SetActive(isAbleToGet);
    uiRewardElement->ShowCheck(isAlreadyGet);
    tIdx->text = isAlreadyGet ? Lan::Get("Str_Completed") : Format("{0} / {1}", std::min(count, needed), needed);
}

void Popup_InviteFriend::Describe(TypeBuilder<Popup_InviteFriend>& type)
{
    FIELDS(type, tFriendCnt, tNickName, listElements, oLock, timeFlow);
    OPERATIONS(type, OnClick_InviteFriend, OnClick_InputCode, OnClick_CopyNickName);
}

void Popup_InviteFriend::OnShown()
{
    tNickName->text = Orvane::Nickname();
    UpdateUi();
}

void Popup_InviteFriend::UpdateUi()
{
    CostData& goods = CostData::info();
    const int64_t count = goods.GetReward(RewardType::InviteFriend);
    tFriendCnt->text = Format(Lan::Get("Friend_Invite_Count"), count);
    // The lambda's own idx numbers the gifts as the rows are filled, so it relies on their being
    // visited in the order of EventGifts::invitations.
    ShowRows(listElements, EventGifts::invitations,
             [&, idx = 0](UiInviteFriendRewardElement& row, const EventGift& gift) mutable {
                 // Has to read idx before the SetUi below raises it, or the row would show the
                 // claim of the next gift.
                 const bool isClaimed = goods.GetEtc(EventGifts::ClaimCounter(EtcType::Friend_Reward_1, idx)) > 0;
                 row.SetUi(idx++, gift.reward,
                           [this](UiInviteFriendRewardElement& taken) { OnClick_GetReward(taken); });
                 row.SetUi(count >= gift.need && !isClaimed, isClaimed, count, gift.need);
             });
    // Taken once, so that the lock and the time left are judged by the same moment.
    const DateTime now = ServerClock::Now();
    const bool isLocked = goods.GetTimerCount(TimerType::InviteFriend, now) > 0;
    oLock->SetActive(isLocked);
    if (isLocked)
        timeFlow->ShowLeft(MainUiHelper::GetNextWeek(now) - now, [this] { UpdateUi(); });
}

// Neither call is awaited: the mission is reported at the press, whatever comes of the sharing.
void Popup_InviteFriend::OnClick_InviteFriend()
{
    Share();
    const std::map<MissionType, int> invited{{Act::ShareInvitation, 1}};
    API::AchieveMission(invited);
}

void Popup_InviteFriend::OnClick_InputCode()
{
    // The lock's visibility serves as the state itself, as last set by UpdateUi.
    if (oLock->ActiveSelf())
        Toast("Friend_Already_Invite");
    else if (UIPopUp* code = PopUpManager::ShowPopUp(PopUpState::Popup_FriendCode))
        code->AddCallBack(IfAlive(this, [this] { UpdateUi(); }));
}

void Popup_InviteFriend::OnClick_CopyNickName()
{
    Clipboard::Set(tNickName->text);
    Toast("Str_CopyExplain");
}

void Popup_InviteFriend::OnClick_GetReward(const UiInviteFriendRewardElement& row)
{
    // Copies the index rather than keeping the row, since the answer may come after this call has
    // returned.
    const auto claim = IfAlive(
        this, [this, idx = row.idx](std::vector<Reward> rewards) { Run(Claim(idx, std::move(rewards)), Alive); });
    Popup_SelectReward::ResolveSelectRewards({EventGifts::invitations.at(static_cast<size_t>(row.idx)).reward}, claim);
}

// Redraws only on success; otherwise the row keeps its button and the gift can be claimed again.
Task<> Popup_InviteFriend::Claim(int idx, std::vector<Reward> rewards)
{
    const bool isDone = co_await Ask::ForRewards(API::GetInviteReward(idx, std::move(rewards)));
    if (isDone)
        UpdateUi();
}
