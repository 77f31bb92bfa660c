// Popup_Friend: the player's friends with their daily gifts, the requests, and whom to ask. What is on its pages comes
// from FriendHome.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/tab_group.h"
#include "core/widgets/ui_time_flow.h"
#include "engine/widgets/text_input.h"
#include "lobby/friends/friend_home.h"
#include "lobby/friends/ui_friend_row.h"

// One friend, with what was given to and fro.
class UiFriendDetail final : public Component
{
public:
    static void Describe(TypeBuilder<UiFriendDetail>& type);

    void Show(const Shared::FriendInfo& info);

    void OnClickDetailGift();
    void OnClickDetailClaim();
    void OnClickDetailDelete(); // asks first

private:
    std::string userId, nickname;
    Ref<Label> tNickname, tLastLogin, tSince, tSent, tReceived;
    Ref<UiButton> btGift, btClaim;
    std::vector<Ref<UiSimple>> history;
    Ref<Object> oNoGifts;
};

class UiFriendList final : public Component
{
public:
    static void Describe(TypeBuilder<UiFriendList>& type);

    bool CloseDetail(); // false when none was open

    void OnCreated() override;
    void OnEnabled() override;

    void OnClickClaimAll();
    void OnClickSendAll();
    void OnClick_Back() { CloseDetail(); }

private:
    void Refresh();
    void OnSelectFriend(const std::string& userId);
    void RefreshGiftTodayText();

    std::string selected; // whose detail is open
    std::vector<Ref<UiFriendRow>> rows;
    Ref<Object> oList, oNoFriends, claimDia;
    Ref<UiFriendDetail> detail;
    Ref<Label> tCount, tGiftToday, tGiftRule;
    Ref<UiButton> btClaimAll, btSendAll;
    Ref<UiTimeFlow> day; // until gifts can be sent again
};

class UiFriendRequests final : public Component
{
public:
    static void Describe(TypeBuilder<UiFriendRequests>& type);

    void OnCreated() override;
    void OnEnabled() override { Refresh(); }

    void OnRequestSettingsChanged();

private:
    void Refresh();

    std::vector<Ref<UiFriendRow>> rows;
    Ref<Object> oNoRequests;
    Ref<Toggle> receives;
};

// Suggests players, and finds them by name.
class UiFriendFinder final : public Component
{
public:
    static void Describe(TypeBuilder<UiFriendFinder>& type);

    void Begin();      // shows new suggestions when it is next opened
    bool StopTyping(); // false when the player wasn't typing

    void OnCreated() override;
    void OnEnabled() override;

    void OnClickSearch();
    void OnClickRefresh();

private:
    Task<> Find(Task<FriendReply<API::FriendCandidates>> request, const char* title, const char* ifNone);
    void Refresh();
    UiFriendRow::Choice ChoiceFor(const Shared::FriendCandidate& player);

    API::FriendCandidates candidates;
    int finds = 0;          // of several only the last counts
    bool hasFailed = false; // what he asked for last
    bool isNew = true;
    Ref<TextInput> input;
    Ref<Label> tTitle, tStatus;
    std::vector<Ref<UiFriendRow>> rows;
};

class Popup_Friend final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_Friend>& type);

    void OnCreated() override;
    void OnShown() override;
    void CloseByBackKey() override; // goes back one step

private:
    void Refresh();

    Ref<TabGroup> tabs;
    Ref<Object> pages;
    Ref<Label> tStatus;
    std::vector<Ref<Label>> requestsTabs; // the tab's caption, for both its faces
    Ref<UiFriendList> friends;
    Ref<UiFriendFinder> find;
};
