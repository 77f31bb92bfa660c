/*
 * Runs the friend popup with its three pages: friends with the detail of one, requests, and the
 * search for new friends. None of them changes the list itself. A button starts one of the tasks
 * below, which sends its request through FriendHome::Mutate; that loads the list anew, and the
 * load raises Changed, on which the pages and the popup redraw from FriendHome::Get. Hidden lists
 * skip the redraw and catch up when they are enabled. Only the finder has data of its own, the
 * candidates of its last search.
 */
#include "lobby/friends/popup_friend.h"

#include "core/account/account.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_common.h"
#include "core/popups/toast_manager.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/show_rows.h"
#include "engine/templates/type_builder.h"
#include "engine/text/markup.h"
#include "engine/text/strings.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

using Shared::FriendCandidate;
using Shared::FriendInfo;
using Shared::FriendRelation;
using Shared::FriendRule;

const AtStart popupFriend{
    [] { Types::Add<Popup_Friend, UiFriendDetail, UiFriendFinder, UiFriendList, UiFriendRequests>(); }};

namespace {

constexpr Color kSent{0.692f, 0.63f, 0.59f}, kReceived{0.868f, 0.868f, 0.868f};

// Spares a request that would be refused, and tells the player so itself, so callers just stop on
// true. Before a list is loaded it returns false, and the service has to decide.
bool IsListFull()
{
    const bool isFull = FriendHome::Get() && FriendHome::Get()->Friends.size() >= FriendRule::MaxFriends;
    if (isFull)
        FriendHome::TellError(Shared::OVErrors::FriendListFull);
    return isFull;
}

// ---- What the buttons do. Each runs to its end, also when the player closes the popup meanwhile.

Task<> SendGift(std::string userId, std::string nickname)
{
    // The id and nickname are taken by value, as the task outlives the row that started it. Mutate
    // has already told of a refusal, so only success is told here.
    const auto sent = co_await FriendHome::Mutate(API::SendFriendGift(userId));
    // The nickname is the other player's own text. Unescaped, markup in it would be carried out in
    // the toast.
    if (sent)
        Toast("Str_Friend_GiftSentToast", EscapeMarkup(nickname), sent->Dia);
}

Task<> SendAllGifts()
{
    // Three endings: after a refusal nothing more is said, a success with an empty list means
    // nobody could be given anything, and otherwise the number of friends is told.
    const auto sent = co_await FriendHome::Mutate(API::SendAllFriendGifts());
    if (sent && sent->Friends.empty())
        Toast("Str_Friend_NoGiftsToSend");
    else if (sent)
        Toast("Str_Friend_SendAllDone", sent->Friends.size());
}

Task<> Claim(Task<FriendReply<Shared::FriendClaimResult>> request)
{
    // One gift and all gifts differ only in the request, which the caller has made and hands over.
    const auto claimed = co_await FriendHome::Mutate(std::move(request));
    if (!claimed)
        co_return;
    std::vector<Reward> rewards;
    ReadValue(claimed->Rewards, rewards);
    ShopHelper::ShowRewardPopup(std::move(rewards));
}

Task<> DoAndTell(Task<FriendReply<Shared::FriendActionResult>> request, const char* done)
{
    const auto result = co_await FriendHome::Mutate(std::move(request));
    // If the service accepted the request at once, that is told in place of the caller's text.
    if (result)
        Toast(result->AutoAccepted ? "Str_Friend_RequestSentAuto" : done);
}

void Accept(const std::string& userId)
{
    // Tested when the button is pressed, not when the row is filled, since the list may have
    // filled up in between.
    if (!IsListFull())
        DoAndTell(API::AcceptFriendRequest(userId), "Str_Friend_RequestAccepted");
}

} // namespace

// ---- One friend

void UiFriendDetail::Describe(TypeBuilder<UiFriendDetail>& type)
{
    FIELDS(type, tNickname, tLastLogin, tSince, tSent, tReceived, btGift, btClaim, history, oNoGifts);
    OPERATIONS(type, OnClickDetailGift, OnClickDetailClaim, OnClickDetailDelete);
}

void UiFriendDetail::Show(const FriendInfo& info)
{
    const DateTime now = ServerClock::Now();
    // The id and name are copied because the buttons act later, when the list that `info` belongs
    // to may have been replaced.
    userId = info.UserId;
    nickname = info.Nickname;
    tNickname->text = nickname;
    tLastLogin->text = UiFriendRow::FormatLastLogin(info.LastLoginTime);
    tSince->text = DateTime(info.CreatedTicks).ToText("yyyy.MM.dd");
    tSent->text = Format("{0:N0}", info.TotalDiaSent);
    tReceived->text = Format("{0:N0}", info.TotalDiaReceived);

    // The button also heeds the daily limit, while its caption looks at this friend alone. Once
    // the limit is reached, a friend who got nothing today still reads as one to send to, but the
    // button is off.
    btGift->interactable = FriendHome::CanSendGift(info);
    btGift->object->GetBelow<Label>()->text =
        Lan::Get(info.CanSendGift(now) ? "Str_Friend_SendGift" : "Str_Friend_GiftSent");
    btClaim->interactable = info.HasPendingGift(now);
    btClaim->object->GetBelow<Label>()->text = info.HasPendingGift(now)
                                                   ? Format(Lan::Get("Str_Friend_ClaimFormat"), info.PendingDia)
                                                   : Lan::Get("Str_Friend_Claim");

    ShowRows(history, info.History, [](UiSimple& row, const Shared::FriendGiftRecord& gift) {
        const bool isReceived = gift.Direction == Shared::FriendGiftDirection::Received;
        row.SetText(DateTime(gift.Ticks).ToText("yyyy.MM.dd") + "   " +
                    Lan::Get(isReceived ? "Str_Friend_HistoryReceived" : "Str_Friend_HistorySent"));
        row.SetText2(Format("+{0:N0}", gift.Dia));
        row.text->color = row.text2->color = isReceived ? kReceived : kSent;
    });
    oNoGifts->SetActive(info.History.empty());
}

void UiFriendDetail::OnClickDetailGift()
{
    SendGift(userId, nickname);
}

void UiFriendDetail::OnClickDetailClaim()
{
    Claim(API::ClaimFriendGift(userId));
}

void UiFriendDetail::OnClickDetailDelete()
{
    // The id is copied into the answer, so that the friend who was asked about is the one deleted,
    // even if the detail shows another by then.
    Popup_Common::Ask(Format(Lan::Get("Str_Friend_DeleteConfirm"), EscapeMarkup(nickname)),
                      [userId = userId] { DoAndTell(API::DeleteFriend(userId), "Str_Friend_Deleted"); });
}

// ---- All friends

void UiFriendList::Describe(TypeBuilder<UiFriendList>& type)
{
    FIELDS(type, rows, oList, oNoFriends, claimDia, detail, tCount, tGiftToday, tGiftRule, btClaimAll, btSendAll, day);
    OPERATIONS(type, OnClickClaimAll, OnClickSendAll, OnClick_Back);
}

void UiFriendList::OnCreated()
{
    tGiftRule->text = Format(Lan::Get("Str_Friend_GiftRule"), FriendRule::GiftDiaMin, FriendRule::GiftDiaMax);
    // The event also comes while this page is hidden. Refresh then returns at once, and OnEnabled
    // makes up for it.
    FriendHome::Changed.Add(this, [this] { Refresh(); });
}

void UiFriendList::OnEnabled()
{
    // Each visit to the tab begins with the list, not with the friend looked at last time.
    selected.clear();
    Refresh();
}

void UiFriendList::Refresh()
{
    const Shared::FriendHomeResult* home = FriendHome::Get();
    if (!home || !object->ActiveInHierarchy())
        return;
    // A selected friend who is no longer in the list gives null. So after a deletion the reload
    // leads back from the detail to the list without further code.
    const FriendInfo* open = FriendHome::FindFriend(selected);
    oList->SetActive(!open);
    detail->object->SetActive(open);
    if (open)
        detail->Show(*open);

    const DateTime now = ServerClock::Now();
    // The sum of all gifts that can be claimed: friends with 5 and 7 waiting make 12, which the
    // button for claiming all shows. At 0 that button is off and has no number.
    int64_t waiting = 0;
    ShowRows(rows, home->Friends, [&](UiFriendRow& row, const FriendInfo& info) {
        // The claim choice stays empty without a waiting gift. The gift choice has a caption in
        // every case, but gets an action only when sending is possible.
        UiFriendRow::Choice claim,
            gift{Lan::Get(info.CanSendGift(now) ? "Str_Friend_SendShort" : "Str_Friend_GiftSent")};
        if (info.HasPendingGift(now)) {
            waiting += info.PendingDia;
            claim.caption = Format(Lan::Get("Str_Friend_ClaimFormat"), info.PendingDia);
            // Ids and names are captured by value here and below, because `info` lies in a list
            // that the next load replaces while the row still stands.
            claim.action = [userId = info.UserId] { Claim(API::ClaimFriendGift(userId)); };
        }
        if (FriendHome::CanSendGift(info))
            gift.action = [userId = info.UserId, nickname = info.Nickname] { SendGift(userId, nickname); };
        row.Set(info.Nickname, info.LastLoginTime, claim, gift);
        row.SetSelect([this, userId = info.UserId] { OnSelectFriend(userId); });
    });
    oNoFriends->SetActive(home->Friends.empty());
    tCount->text = Format(Lan::Get("Str_Friend_CountFormat"), home->Friends.size(), FriendRule::MaxFriends);

    btSendAll->interactable = std::ranges::any_of(home->Friends, FriendHome::CanSendGift);
    btClaimAll->interactable = waiting > 0;
    btClaimAll->object->GetBelow<Label>()->text =
        Lan::Get("Str_Friend_ClaimAll") + (waiting > 0 ? Format("  {0:N0}", waiting) : "");
    claimDia->SetActive(waiting > 0);

    RefreshGiftTodayText();
    // Each refresh measures the time again. The extra second lets the reload fall after the change
    // of day; asked a moment too early, the service would still answer for the old one.
    const TimeSpan left = FriendRule::TimeUntilDayReset(now);
    const auto reload = [] { FriendHome::Load(); };
    day->SetTimer(
        left + TimeSpan{TimeSpan::kSecond}, [this](TimeSpan) { RefreshGiftTodayText(); }, reload, reload);
}

void UiFriendList::RefreshGiftTodayText()
{
    // Rounded up, so that 0:00:00 doesn't show while part of a second is left. 3725 seconds give
    // 01:02:05: 3725 / 3600 is 1, 3725 / 60 % 60 is 2, and 3725 % 60 is 5.
    const auto seconds =
        static_cast<int64_t>(std::ceil(FriendRule::TimeUntilDayReset(ServerClock::Now()).TotalSeconds()));
    const std::string left = Format("{0:D2}:{1:D2}:{2:D2}", seconds / 3600, seconds / 60 % 60, seconds % 60);
    tGiftToday->text = Format(Lan::Get("Str_Friend_GiftTodayFormat"), FriendHome::Get()->GiftSentToday,
                              FriendRule::DailyGiftSendLimit) +
                       " · " + Format(Lan::Get("Str_Friend_ResetIn"), left);
}

void UiFriendList::OnSelectFriend(const std::string& userId)
{
    // Choosing a friend only redraws from the list at hand and asks the service for nothing.
    selected = userId;
    Refresh();
}

bool UiFriendList::CloseDetail()
{
    // Read before the detail is closed. The back key needs to know whether its press was used up
    // here; a detail on a hidden tab doesn't count.
    const bool wasOpen = detail->object->ActiveInHierarchy();
    OnSelectFriend("");
    return wasOpen;
}

void UiFriendList::OnClickClaimAll()
{
    Claim(API::ClaimAllFriendGifts());
}

void UiFriendList::OnClickSendAll()
{
    SendAllGifts();
}

// ---- Requests

void UiFriendRequests::Describe(TypeBuilder<UiFriendRequests>& type)
{
    FIELDS(type, rows, oNoRequests, receives);
    OPERATIONS(type, OnRequestSettingsChanged);
}

void UiFriendRequests::OnCreated()
{
    FriendHome::Changed.Add(this, [this] { Refresh(); });
}

void UiFriendRequests::Refresh()
{
    const Shared::FriendHomeResult* home = FriendHome::Get();
    if (!home || !object->ActiveInHierarchy())
        return;
    // The service stores a refusal while the switch shows consent, hence the negation. It is set
    // silently, as a redraw is no choice of the player's and must not be sent as one.
    receives->SetSilently(!home->RejectFriendRequests);
    // A copy in which the received requests come first and the player's own follow, so that one
    // set of rows can show both.
    std::vector<FriendCandidate> requests = home->IncomingRequests;
    std::ranges::copy(home->OutgoingRequests, std::back_inserter(requests));
    ShowRows(rows, requests, [](UiFriendRow& row, const FriendCandidate& request) {
        // Only a reference here, but the lambdas below capture it by value and so each get a
        // string of their own.
        const std::string& userId = request.UserId;
        const bool isIncoming = request.Relation == FriendRelation::RequestReceived;
        // A received request fills both choices, accept and reject. One's own has only the second,
        // to cancel it, and leaves the first empty.
        UiFriendRow::Choice accept, end;
        if (isIncoming) {
            accept = {Lan::Get("Str_Friend_Accept"), [userId] { Accept(userId); }};
            end = {Lan::Get("Str_Friend_Reject"),
                   [userId] { DoAndTell(API::RejectFriendRequest(userId), "Str_Friend_RequestRejected"); }};
        } else
            end = {Lan::Get("Str_Cancel"),
                   [userId] { DoAndTell(API::CancelFriendRequest(userId), "Str_Friend_RequestCanceled"); }};
        row.Set(request.Nickname, request.LastLoginTime, accept, end);
        row.SetNote(Lan::Get(isIncoming ? "Str_Friend_RequestIncoming" : "Str_Friend_RequestOutgoing"));
    });
    oNoRequests->SetActive(requests.empty());
}

void UiFriendRequests::OnRequestSettingsChanged()
{
    // The switch has already moved when this runs. Turned from on to off, it gives rejects = true
    // and is put back to on. Mutate's reload then brings the new setting through Refresh; after a
    // refusal the switch simply stays as it was.
    const bool rejects = !receives->IsOn();
    receives->SetSilently(rejects); // the old setting, until the service has taken the new one
    FriendHome::Mutate(API::SetFriendSettings(rejects));
}

// ---- Finding friends

void UiFriendFinder::Describe(TypeBuilder<UiFriendFinder>& type)
{
    FIELDS(type, input, tTitle, tStatus, rows);
    OPERATIONS(type, OnClickSearch, OnClickRefresh);
}

void UiFriendFinder::OnCreated()
{
    // The enter key does the same as the search button.
    input->Submitted.Add(this, [this](const std::string&) { OnClickSearch(); });
    FriendHome::Changed.Add(this, [this] { Refresh(); });
}

void UiFriendFinder::Begin()
{
    // Makes a search that is still running out of date, so its answer can't appear in the newly
    // opened popup. The flag makes the next OnEnabled fetch suggestions, once.
    ++finds;
    isNew = true;
}

void UiFriendFinder::OnEnabled()
{
    // The exchange comes first, so the flag is used up in any case. A failed search for a name
    // isn't repeated, as its text still stands in the input. Otherwise the last candidates are
    // shown again with their present relations.
    if (std::exchange(isNew, false) || (hasFailed && input->Text().empty())) // the suggestions didn't come
        OnClickRefresh();
    else
        Refresh();
}

bool UiFriendFinder::StopTyping()
{
    // Read before the input is deactivated, so that the back key knows whether it has ended the
    // typing.
    const bool wasTyping = input->IsFocused();
    input->Deactivate();
    return wasTyping;
}

void UiFriendFinder::OnClickRefresh()
{
    // An empty input is also the sign by which OnEnabled and Find tell suggestions from a search
    // by name.
    input->SetSilently("");
    Run(Find(API::GetFriendRecommendations(), "Str_Friend_FindTitle", "Str_Friend_NoCandidates"), Alive);
}

void UiFriendFinder::OnClickSearch()
{
    // Spaces at the ends don't count, so a name of nothing but spaces is treated as missing. The
    // player's own name is refused here without a request.
    const std::string name(Trim(input->Text()));
    if (name.empty())
        Toast("Str_InputNickName");
    else if (Orvane::Account && name == Orvane::Account->Nickname)
        Toast("Str_Friend_SearchSelf");
    else
        Run(Find(API::SearchFriend(name), "Str_Friend_SearchResultTitle", "Str_Friend_SearchEmpty"), Alive);
}

Task<> UiFriendFinder::Find(Task<FriendReply<API::FriendCandidates>> request, const char* title, const char* ifNone)
{
    // Each search takes a number. If search 4 is waiting when search 5 begins, the answer to 4
    // finds `finds` at 5 and leaves without touching the newer list.
    const int find = ++finds;
    // Emptied before the wait, because the status text, now the one for loading, is visible only
    // while there are no candidates.
    candidates.clear();
    hasFailed = false;
    tTitle->text = Lan::Get(title);
    tStatus->text = Lan::Get("Title_Data");
    Refresh();
    const FriendReply<API::FriendCandidates> reply = co_await request;
    if (find != finds)
        co_return;
    hasFailed = !reply.result;
    if (reply.result)
        candidates = *reply.result;
    else if (!input->Text().empty()) // for suggestions, the text in their place is enough
        FriendHome::TellError(reply.error, "Str_Friend_LoadFailed");
    // Set after a success too, though it is seen only if the list came back empty.
    tStatus->text = Lan::Get(reply.result ? ifNone : "Str_Friend_LoadFailed");
    Refresh();
}

void UiFriendFinder::Refresh()
{
    // This also runs after each Changed, so the button of somebody just asked turns into the
    // caption for a sent request without a new search.
    ShowRows(rows, candidates, [this](UiFriendRow& row, const FriendCandidate& player) {
        row.Set(player.Nickname, player.LastLoginTime, ChoiceFor(player), {});
    });
    tStatus->object->SetActive(candidates.empty());
}

UiFriendRow::Choice UiFriendFinder::ChoiceFor(const FriendCandidate& player)
{
    const std::string& userId = player.UserId;
    // Friends and those already asked get a caption without an action. Somebody who has asked the
    // player himself is accepted rather than asked in return.
    switch (FriendHome::RelationTo(userId)) {
    case FriendRelation::Friend:
        return {Lan::Get("Str_Friend_AlreadyFriend")};
    case FriendRelation::RequestSent:
        return {Lan::Get("Str_Friend_Requested")};
    case FriendRelation::RequestReceived:
        return {Lan::Get("Str_Friend_Accept"), [userId] { Accept(userId); }};
    case FriendRelation::None:
        break;
    }
    return {Lan::Get("Str_Friend_Request"), [userId] {
                // The limit is tested at the press, by which time the list may have grown since
                // the row was made.
                if (!IsListFull())
                    DoAndTell(API::SendFriendRequest(userId), "Str_Friend_RequestSent");
            }};
}

// ---- The popup

void Popup_Friend::Describe(TypeBuilder<Popup_Friend>& type)
{
    FIELDS(type, tabs, pages, tStatus, requestsTabs, friends, find);
}

void Popup_Friend::OnCreated()
{
    FriendHome::Changed.Add(this, [this] { Refresh(); });
    // Each choice of a tab loads the list; the pages needn't ask for it themselves, they wait for
    // Changed.
    tabs->Selected.Add(this, [](int) { FriendHome::Load(); }); // what the others have done meanwhile
}

void Popup_Friend::OnShown()
{
    tStatus->text = Lan::Get("Title_Data");
    find->Begin();
    // A list from an earlier visit is shown at once while the new one is on its way. Without one
    // the pages stay hidden and the loading text stands in their place.
    pages->SetActive(FriendHome::Get());
    tabs->Select(0);
}

void Popup_Friend::Refresh()
{
    // This runs on Changed, which is raised when a load has ended. If there is still no list then,
    // the load has failed, and the text says so.
    const Shared::FriendHomeResult* home = FriendHome::Get();
    pages->SetActive(home);
    tStatus->text = Lan::Get("Str_Friend_LoadFailed"); // seen only while the pages are hidden
    // Only received requests are counted, as the player's own need nothing from him. Three of them
    // put a 3 into the caption, none gives the plain one.
    const size_t requests = home ? home->IncomingRequests.size() : 0;
    for (const Ref<Label>& caption : requestsTabs)
        caption->text = requests > 0 ? Format(Lan::Get("Str_Friend_TabRequestsFormat"), requests)
                                     : Lan::Get("Str_Friend_TabRequests");
}

void Popup_Friend::CloseByBackKey()
{
    // One press does one thing: it ends the typing, else closes the friend's detail, else closes
    // the popup. The && stops at the first that was open, so the detail stays while typing ends.
    if (!find->StopTyping() && !friends->CloseDetail())
        UIPopUp::CloseByBackKey();
}
