/*
 * Shows the mail of all sources as one list and claims it one by one. UpdateUi gathers into
 * coming, from the save at once and from the services as they answer, and puts the result into
 * listPosts only at the end; each load has a number, by which late answers to an older one are
 * told and dropped. A tap goes through ReceivePostItem, where choices are settled, to Claim, which
 * picks the way by the mail's source. Success drops the row and shows the gifts. The badge is also
 * kept up without an open popup, by CheckTicker and LookForMail.
 */
#include "lobby/mail/popup_post.h"

#include "core/badges/ui_ticker.h"
#include "core/events/event_manager.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/shop/popup_select_reward.h"
#include "core/shop/shop_helper.h"
#include "core/widgets/show_rows.h"
#include "engine/device/log.h"
#include "engine/input/first_look.h"
#include "engine/lists.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/lobby.h"
#include "rules/save/server_data.h"
#include "session/api/posts.h"
#include "session/cloud/cloud_manager.h"
#include "session/ov/ov.h"

const AtStart popupPost{[] {
    Types::Add<Popup_Post, UiPostElement>();
    Lobby::AddEntryStep(Lobby::Entry::Mail, []() -> Task<> {
        Popup_Post::CheckTicker(); // goes on in the background
        // The news itself doesn't switch the badge on: LookForMail asks first whether there is
        // mail to show. Static, so that a second entry doesn't listen twice.
        static const Subscription letters = OV::OnChatMessage.Add([](const ChatMessage& word) {
            if (word.Channel == ChatRules::kMailNews)
                Popup_Post::LookForMail();
        });
        co_return;
    });
    Lobby::DayBegan.Add([] { Popup_Post::CheckTicker(); });
    // Purchases lie in the save, so this check needs no request.
    Lobby::CheckTickers.Add([](DateTime) {
        if (!ServerData::Current().PostData.privatePosts.empty())
            UiTicker::SetTicker(TickerType::Post, true);
    });
}};

namespace {

constexpr size_t kMostPosts = 10; // of each kind

// A mail that can't be read, as its product or prize is in no table any more, hides no other.
void TryRead(const std::function<void()>& source)
try {
    source();
} catch (const std::exception& fault) {
    // The fault ends here, so the loop that called goes on with the next mail.
    Log::Error("[Popup_Post] unreadable mail: {}", fault.what());
    ShopHelper::NetworkError();
}

} // namespace

// ---- One mail

void UiPostElement::Describe(TypeBuilder<UiPostElement>& type)
{
    FIELDS(type, listElements, content);
    OPERATIONS(type, OnClick_Get);
}

void UiPostElement::SetUi(const MailPost& post, std::function<void(const std::string&)> newOnClickGet)
{
    content->text = post.content;
    indate = post.inDate;
    onClickGet = std::move(newOnClickGet);
    ShowRows(listElements, post.rewards, &UiRewardElement::SetReward);
}

// ---- The list

void Popup_Post::Describe(TypeBuilder<Popup_Post>& type)
{
    FIELDS(type, listElements, oEmpty);
}

void Popup_Post::OnCreated()
{
    FirstLook::LetTapOn(*object); // to claim one mail after another
    // A closed popup needs no refresh, as opening it loads everything anew.
    const auto refresh = [this] {
        if (IsActive())
            Run(UpdateUi(), Alive);
    };
    OV::OnChatMessage.Add(this, [refresh](const ChatMessage& word) {
        if (word.Channel == ChatRules::kMailNews)
            refresh();
    });
    Lobby::DayBegan.Add(this, refresh);
    // The popup comes as a parameter because a coroutine keeps its parameters but not the captures
    // of its lambda, which may be gone when it goes on.
    const auto reload = [](Popup_Post& self) -> Task<> {
        co_await CloudManager::Turn(); // the claim of another mail may have brought this answer: it ends first
        co_await self.UpdateUi();
    };
    CloudManager::AnsweredLate.Add(this, [this, reload](const auto&...) {
        if (IsActive())
            Run(reload(*this), Alive);
    });
}

void Popup_Post::OnShown()
{
    // Rows of the last visit go away first, so that none can be tapped before the new list is
    // there. The note about an empty mailbox waits for the answers too.
    listPosts.clear();
    ShowRows(listElements, listPosts, [](UiPostElement&, const MailPost&) {});
    oEmpty->SetActive(false);
    Run(Open(), Alive);
}

void Popup_Post::OnEnabled()
{
    EventManager::Listen(UEventType::InAppCallBack, this, &Popup_Post::OnPurchase);
}

void Popup_Post::OnPurchase(const ApiCallBack& answer)
{
    if (answer.success)
        Run(UpdateUi(), Alive);
}

Task<> Popup_Post::Open()
{
    // Claims left open by an earlier visit are finished before the list is asked for, and what
    // they brought is shown first.
    const std::vector<std::vector<Reward>> brought = co_await Waiting(API::DrainPendingBackndPostClaims());
    std::vector<Reward> all; // the popup shows one list
    for (const std::vector<Reward>& rewards : brought)
        std::ranges::copy(rewards, std::back_inserter(all));
    if (!all.empty())
        ShopHelper::ShowRewardPopup(Reward::Combine(all));
    co_await UpdateUi();
}

Task<> Popup_Post::UpdateUi()
{
    const NetworkWait wait;
    // From here on every load still under way is outdated and leaves the lists alone.
    const int load = ++loads;
    hasMore = false;
    // Stays true unless a source fails and clears it; hasMore works the other way round and is set
    // by a full page.
    hasAll = true;
    coming.clear();
    taken.clear();
    for (const PrivatePost& post : ServerData::Current().PostData.privatePosts)
        TryRead([this, &post] { coming.push_back(MailPost::Read(post)); });
    // All four are asked at once and only then awaited, so the slowest sets the waiting time and
    // coming fills in the order of the answers.
    const Task<> sources[] = {AddOrvaneMails(load), AddBackndPosts(PostType::Admin, load),
                              AddBackndPosts(PostType::Rank, load), AddBackndPosts(PostType::User, load)};
    for (const Task<>& source : sources)
        co_await source;
    // A newer load has emptied coming and fills it now, so this one must not touch it.
    if (load != loads)
        co_return;
    std::erase_if(coming, [this](const MailPost& post) { return Contains(taken, post.inDate); });
    // Keeps the rows where the player saw them. Unknown mail gets the position behind the last
    // one, and the stable sort leaves it in order of arrival: with A and B on show, the answers C,
    // B, A have positions 2, 1, 0 and become A, B, C. Needs the old listPosts, so it comes before
    // the exchange.
    std::ranges::stable_sort(coming, {}, [this](const MailPost& post) {
        return std::ranges::find(listPosts, post.inDate, &MailPost::inDate) - listPosts.begin();
    });
    listPosts = std::exchange(coming, {});
    Show();
}

Task<> Popup_Post::AddOrvaneMails(int load)
{
    const Ref<Popup_Post> self(this);
    const auto mails = co_await API::GetOrvaneMails();
    // The popup may be gone after the wait, so self is tested before the member loads is read.
    if (!self || load != loads)
        co_return;
    if (!mails) {
        hasAll = false;
        co_return;
    }
    for (const Shared::Mail& mail : *mails)
        if (std::optional<MailPost> post = MailPost::Read(mail))
            coming.push_back(std::move(*post));
}

Task<> Popup_Post::AddBackndPosts(PostType type, int load)
{
    const Ref<Popup_Post> self(this);
    const std::optional<JsonList> posts = co_await API::TryListBackndPosts(type, static_cast<int>(kMostPosts));
    if (!self || load != loads)
        co_return;
    if (!posts) {
        hasAll = false;
        ShopHelper::NetworkError();
        co_return;
    }
    // A full page of 10 may hide more; exactly 10 posts count as well, which costs one more load
    // at most.
    hasMore |= posts->size() == kMostPosts;
    for (const JsonValue& post : *posts)
        TryRead([this, type, &post] { coming.push_back(MailPost::Read(type, post)); });
}

void Popup_Post::Show()
{
    ShowRows(listElements, listPosts, [this](UiPostElement& row, const MailPost& post) {
        row.SetUi(post, [this](const std::string& inDate) { ReceivePostItem(inDate); });
    });
    // After a failed source an empty list proves nothing, so neither the note appears nor is the
    // badge switched off.
    oEmpty->SetActive(listPosts.empty() && hasAll);
    if (hasAll || !listPosts.empty())
        UiTicker::SetTicker(TickerType::Post, !listPosts.empty());
}

void Popup_Post::Drop(const std::string& inDate)
{
    std::erase_if(listPosts, [&inDate](const MailPost& post) { return post.inDate == inDate; });
    // A load under way may have been answered before this claim; it strikes these ids from its
    // result.
    taken.push_back(inDate);
    Show();
    // The backend lists only one page, so the next is fetched when this one is used up.
    if (listPosts.empty() && hasMore)
        Run(UpdateUi(), Alive);
}

// ---- Claims

void Popup_Post::ReceivePostItem(const std::string& inDate)
{
    // The mail may have left the list since its row was filled; such a tap does nothing.
    const auto* found = FindEntry(listPosts, inDate, &MailPost::inDate);
    if (!found)
        return;
    // Keeps a copy of the mail, as the list may be replaced while the player still chooses.
    const auto claim = IfAlive(
        this, [this, post = *found](std::vector<Reward> resolved) { Run(Claim(post, std::move(resolved)), Alive); });
    Popup_SelectReward::ResolveSelectRewards(found->rewards, claim);
}

Task<> Popup_Post::Claim(MailPost post, std::vector<Reward> rewards)
{
    // What is neither a purchase nor a mail of the game's service is a post of the backend, with
    // its own way of claiming.
    if (post.postType != PostType::InApp && post.orvaneMailId.empty()) {
        co_await ReceiveAndClaimDirect(std::move(post), std::move(rewards));
        co_return;
    }
    const auto isSelect = [](const Reward& reward) { return UiRewardElement::IsSelectReward(reward.t); };
    if (std::ranges::none_of(post.rewards, isSelect))
        rewards.clear(); // there is nothing to choose, and the service knows them
    ApiCallBack done;
    {
        // The wait ends with this block, before a failure or the gifts are shown.
        const NetworkWait wait;
        if (post.postType == PostType::InApp)
            done = co_await API::ReceivePrivatePost(post.inDate, rewards);
        else
            done = co_await API::ClaimOrvaneGameMail(post.orvaneMailId, rewards);
    }
    // After a failure that is no refusal the row stays, and the player can try again.
    if (API::TellFailure(done)) {
        if (done.isRefused) // it has expired, or another device has taken it
            co_await UpdateUi();
        co_return;
    }
    Drop(post.inDate);
    co_await ShowGifts(post, std::move(done.listRewards));
}

Task<> Popup_Post::ReceiveAndClaimDirect(MailPost post, std::vector<Reward> rewards)
{
    std::optional<ApiCallBack> done;
    {
        const NetworkWait wait;
        API::PendingBackndPostClaim claim{.id = {},
                                          .postType = post.postType,
                                          .inDate = post.inDate,
                                          .rankType = post.rankType,
                                          .rank = post.rank,
                                          .rewards = std::move(rewards)};
        done = co_await API::ReceiveAndClaimBackndPost(std::move(claim));
    }
    if (done) // what the backend has handed out and is not granted yet follows at the next opening
        Drop(post.inDate);
    // An empty done is told as a default ApiCallBack. That has to count as a failure, because the
    // next line reads done.
    if (!API::TellFailure(done.value_or(ApiCallBack())))
        co_await ShowGifts(post, std::move(done->listRewards));
}

// Diamonds that the player can't hold wait in another mail.
Task<> Popup_Post::ShowGifts(const MailPost& post, std::vector<Reward> granted)
{
    ShopHelper::ShowRewardPopup(std::move(granted));
    // Reloads only if the mail held Dia and the balance has reached its limit. The mail's own
    // rewards are searched, as granted was moved away above.
    if (!FindEntry(post.rewards, RewardType::Dia, &Reward::t) ||
        !CostData::info().IsCost(RewardType::Dia, CostData::MAX_DIA_TOTAL))
        co_return;
    co_await UpdateUi();
}

// ---- The badge

Task<> Popup_Post::CheckTicker()
{
    constexpr int kEvery = 5;
    static int postCheckCount = 0;
    static DateTime day; // a new day may bring mail, as with the rest of a month's pass
    static const Subscription anew = CloudManager::SessionCleared.Add([] { postCheckCount = 0; }); // badges restart
    const DateTime today = ServerClock::Now().Date();
    // Stores today at every call, also when the count alone would have been enough to go on.
    const bool isNewDay = std::exchange(day, today) != today;
    // Of the calls since the last reset the 1st, 6th and 11th ask the services, and so does the
    // first one of a day; the others end here.
    if (postCheckCount++ % kEvery != 0 && !isNewDay)
        co_return;
    co_await CloudManager::Turn(); // the service sends such mail at the day's login, which may be under way
    co_await LookForMail();
}

Task<> Popup_Post::LookForMail()
{
    const std::optional<std::vector<Shared::Mail>> mails = co_await API::GetOrvaneMails();
    // Only mail that the list could show counts, or the badge would lead to an empty mailbox.
    if (mails && std::ranges::any_of(*mails, [](const Shared::Mail& mail) { return MailPost::Read(mail).has_value(); }))
        UiTicker::SetTicker(TickerType::Post, true);
    const std::optional<bool> any = co_await API::TryHasBackndPost();
    // No answer counts as no mail here and leaves the badge as it is.
    if (any.value_or(false))
        UiTicker::SetTicker(TickerType::Post, true);
}

void Popup_Post::ShowExample()
{
    // Makes answers still under way outdated, so that they can't replace the example.
    ++loads;
    listPosts = {MailPost::Read(PrivatePost{.postType = PostType::InApp, .shopID = ShopID::Starter, .inDate = "a"})};
    // Title, inDate and items have to be there, as Read throws without them; the title gives place
    // 3.
    const JsonObject rank{{"title", "Map_PillBug (3)"},
                          {"inDate", "b"},
                          {"items", JsonList{JsonObject{{"item", JsonObject{{"ParserID", 1001}}}, {"itemCount", 1}}}}};
    listPosts.push_back(MailPost::Read(PostType::Rank, rank));
    Show();
}
