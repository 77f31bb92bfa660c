// Popup_Post: the mailbox. Mail of four sources in one list: what the player bought first, then in the order in which
// the services answer. What comes later stands after what he sees. Each is claimed by its own button.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/shop/ui_reward_element.h"
#include "engine/time/task.h"
#include "lobby/mail/mail_post.h"

struct ApiCallBack;

class UiPostElement final : public Component
{
public:
    static void Describe(TypeBuilder<UiPostElement>& type);

    const std::string& StandsFor() const { return indate; }
    void SetUi(const MailPost& post, std::function<void(const std::string& inDate)> newOnClickGet);
    void OnClick_Get() { onClickGet(indate); }

private:
    std::vector<Ref<UiRewardElement>> listElements;
    Ref<Label> content;
    std::string indate;
    std::function<void(const std::string&)> onClickGet;
};

class Popup_Post final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_Post>& type);

    // Both only switch the badge on; an empty mailbox clears it.
    static Task<> CheckTicker(); // when the lobby or a day begins
    static Task<> LookForMail();

    void OnCreated() override;
    void OnShown() override;
    void OnEnabled() override;
    void ShowExample() override;

private:
    Task<> Open();
    Task<> UpdateUi();
    void OnPurchase(const ApiCallBack& answer); // of an offer above the mailbox, which may bring mail
    Task<> AddOrvaneMails(int load);
    Task<> AddBackndPosts(PostType type, int load);
    void Show();

    void ReceivePostItem(const std::string& inDate);
    Task<> Claim(MailPost post, std::vector<Reward> rewards);
    Task<> ReceiveAndClaimDirect(MailPost post, std::vector<Reward> rewards);
    Task<> ShowGifts(const MailPost& post, std::vector<Reward> granted);
    void Drop(const std::string& inDate);

    std::vector<Ref<UiPostElement>> listElements;
    Ref<Object> oEmpty;
    std::vector<MailPost> listPosts;
    // Claimed since the sources were asked, which may still list them.
    std::vector<std::string> taken;
    std::vector<MailPost> coming; // takes its place when all sources have answered
    int loads = 0;                // number of the latest one: answers to earlier ones are ignored
    bool hasMore = false;         // more mail than the backend lists at once
    bool hasAll = false;          // every source has answered
};
