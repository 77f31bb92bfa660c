// Inviting others to the game. New players enter the name of the one who invited them as a code, and each of them
// brings him closer to the next gift.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/shop/ui_reward_element.h"
#include "core/widgets/ui_time_flow.h"
#include "engine/call.h"
#include "engine/time/task.h"
#include "engine/time/tween.h"
#include "engine/widgets/text_input.h"

// Where the player enters who invited him.
class Popup_FriendCode final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_FriendCode>& type);

    void OnShown() override;
    void OnClick_Confirm();

private:
    Task<> Confirm(std::string nickname);
    void Warn(std::string_view key);

    Ref<TextInput> inputField;
    Ref<Label> tWarning;
    Tween fading;
};

// One of several gifts, each for a count that was reached (templates/lobby/LadderRow.xml).
class UiInviteFriendRewardElement final : public Component
{
public:
    int idx = 0; // among the gifts

    using Clicked = std::function<void(UiInviteFriendRewardElement&)>;

    static void Describe(TypeBuilder<UiInviteFriendRewardElement>& type);

    void SetUi(int newIdx, const Reward& reward, Clicked newOnClicked);
    void SetUi(bool isAbleToGet, bool isAlreadyGet, int64_t count, int64_t needed);
    void OnClick_GetReward() { Call(onClicked, *this); }

private:
    Ref<Label> tIdx;
    Ref<Object> oBtnGet;
    Ref<UiRewardElement> uiRewardElement;
    Clicked onClicked;
};

class Popup_InviteFriend final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_InviteFriend>& type);

    void OnShown() override;
    void OnClick_InviteFriend();
    void OnClick_InputCode();
    void OnClick_CopyNickName();

private:
    void UpdateUi();
    void OnClick_GetReward(const UiInviteFriendRewardElement& row);
    Task<> Claim(int idx, std::vector<Reward> rewards);

    Ref<Label> tFriendCnt, tNickName;
    std::vector<Ref<UiInviteFriendRewardElement>> listElements;
    Ref<Object> oLock; // over the entry of codes, until the next week
    Ref<UiTimeFlow> timeFlow;
};
