/*
 * Shows rewards as cards that the coroutine Reveal turns up one by one, and holds back those that
 * come meanwhile. SetUi starts it; a tap ends it early through ShowAll, and the next tap hides the
 * popup. A filled listRewards marks the popup as taken: SetUi then only adds to waiting, and
 * HideUI opens the waiting ones afterwards. Callbacks belong to the rewards that came last,
 * whether these are on show or still waiting.
 */
#include "core/shop/popup_acquired_item.h"

#include "core/shop/shop_helper.h"
#include "core/sound/sound_manager.h"
#include "core/widgets/show_rows.h"
#include "engine/animation/animator.h"
#include "engine/input/first_look.h"
#include "engine/widgets/parts.h"
#include "engine/widgets/scroll_view.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_types.h"
#include "rules/kelmir/kelmir_types.h"
#include "rules/units/unit_helper.h"

const AtStart popupAcquiredItem{[] { Types::Add<Popup_AcquiredItem>(); }};

namespace {

// Seconds between two cards, and more before a precious one. Long lists go faster: all their steps take kSteps at most,
// all pauses kPauses. Without pauses the cards are there before the popup closes by itself.
constexpr float kStep = 0.14f, kSteps = 0.9f;
constexpr float kPause = 0.35f, kPauses = 2;
constexpr float kCounting = 0.5f;
constexpr float kMaxHeight = 1010; // of the list; more scrolls

// Items and Kelmir rewards carry their grade in e; for units and heroes it is looked up by id.
bool IsPrecious(const Reward& reward)
{
    switch (reward.t) {
    case RewardType::Item:
        return reward.e >= static_cast<int>(ItemGrade::Unique);
    case RewardType::Kelmir:
        return reward.e >= static_cast<int>(KelmirGrade::Unique);
    case RewardType::Unit:
        return UnitHelper::GetUnitInGrade(static_cast<UnitType>(reward.id)) >= UnitGrade::Legend;
    case RewardType::Hero:
        return HeroHelper::GetHeroGrade(static_cast<UnitType>(reward.id)) >= HeroGrade::Legend;
    case RewardType::Skin:
        return true;
    default:
        return false;
    }
}

void PlayCard(UiRewardElement& card, const char* state)
{
    if (auto* animator = card.object->Get<Animator>())
        animator->Play(state);
}

} // namespace

void Popup_AcquiredItem::Describe(TypeBuilder<Popup_AcquiredItem>& type)
{
    FIELDS(type, _uiRewardElement, list, hint);
    OPERATIONS(type, OnClick_Skip);
}

void Popup_AcquiredItem::SetUi(std::vector<Reward> newRewards, bool autoClose)
{
    if (!listRewards.empty()) {
        // An empty list that comes while others are shown is dropped and closes nothing.
        if (!newRewards.empty())
            waiting.push_back({std::move(newRewards), autoClose});
        return;
    }
    listRewards = std::move(newRewards);
    if (listRewards.empty()) {
        HideUI();
        return;
    }
    Sound_Manager::Play_Sound("Popup_AcquiredItem");
    reveal = Run(Reveal(autoClose));
    // Keeps its own copy, as listRewards is cleared on hiding. The three checks are nested so that
    // the hero offers wait for the unit offers to be closed, and the tutorial for both.
    AddCallBack([rewards = listRewards] {
        ShopHelper::CheckUnitGet(rewards, [rewards] {
            ShopHelper::CheckHeroGet(rewards, [rewards] { ShopHelper::CheckHeroTuto(rewards); });
        });
    });
    if (autoClose)
        autoCloseTimer = After(this, AutoCloseSeconds, Clock::Real, [this] { HideUI(); });
}

UIPopUp* Popup_AcquiredItem::AddCallBack(std::function<void()> action)
{
    // An action for waiting rewards is stored with the last of them and handed on by HideUI. A
    // popup that isn't active has nothing to wait for, as after SetUi with an empty list, so the
    // action runs at once.
    if (!waiting.empty())
        waiting.back().actions.push_back(std::move(action));
    else if (IsActive())
        UIPopUp::AddCallBack(std::move(action));
    else
        action();
    return this;
}

void Popup_AcquiredItem::ShowUI()
{
    // Showing it again while it has rewards changes nothing, so a running reveal isn't disturbed.
    if (listRewards.empty())
        UIPopUp::ShowUI();
}

void Popup_AcquiredItem::HideUI()
{
    // Taken out before hiding, because OnHidden gives up whatever still waits and would move its
    // actions to this popup. Where ShowRewardPopup comes back to this popup, the first entry fills
    // it and the others queue up again, each followed at once by its own actions.
    const std::vector<Next> following = std::exchange(waiting, {});
    UIPopUp::HideUI();
    for (const Next& next : following) {
        UIPopUp* popup = ShopHelper::ShowRewardPopup(next.rewards, next.autoClose);
        for (const auto& action : next.actions)
            popup->AddCallBack(action);
    }
}

void Popup_AcquiredItem::OnHidden()
{
    StopAutoClose();
    // Marks the popup as free, so that the next SetUi shows its rewards instead of queueing them.
    listRewards.clear();
    for (const Next& next : std::exchange(waiting, {})) // the scene ends: nobody may wait for them
        for (const auto& action : next.actions)
            UIPopUp::AddCallBack(action);
}

// ---- The reveal. It runs in real time: in a battle the game's time may stand still.

Task<> Popup_AcquiredItem::Reveal(bool autoClose)
{
    hint->SetActive(false);
    ShowRows(listRewardElements, listRewards,
             [this](UiRewardElement& card, const Reward& reward) { Prepare(card, reward); });
    FitList();
    const auto count = static_cast<float>(listRewards.size());
    const auto precious = static_cast<float>(std::ranges::count_if(listRewards, IsPrecious));
    // Up to 6 cards keep the full 0.14 s; 10 cards get 0.9 / 10 = 0.09 s each.
    const float step = std::min(kStep, kSteps / count);
    // Up to 5 precious cards get the full 0.35 s, while 8 get 2 / 8 = 0.25 s. A single card has no
    // others to stand out from and turns without a pause.
    const float pause = autoClose || count == 1 ? 0 : std::min(kPause, kPauses / std::max(precious, 1.0f));
    FirstLook::LetTapOn(*object);
    // A precious first card stays face down during its pause, so that time is added to the time
    // for reading.
    FirstLook::LookOnly(*object, FirstLook::kToRead + (IsPrecious(listRewards.front()) ? pause : 0));
    // The due times add up from the start and not from each awakening, so delays don't pile up. 30
    // cards have a step of 0.03 s; in a frame of 0.1 s about three of them turn together.
    double due = Time::RealNow(); // a step may be shorter than a frame
    for (size_t i = 0; i < listRewards.size(); ++i) {
        // Scrolls before the wait, so that a precious card is already in view during its pause.
        Follow(i);
        due += IsPrecious(listRewards[i]) ? pause : 0;
        if (const double left = due - Time::RealNow(); left > 0)
            co_await Delay(static_cast<float>(left), Clock::Real);
        TurnUp(i);
        due += step;
    }
    hint->SetActive(!autoClose);
}

// Face down.
void Popup_AcquiredItem::Prepare(UiRewardElement& card, const Reward& reward)
{
    // Cards are used again: a count still running from earlier rewards would write over the new
    // text.
    Tween::KillAll(card.object);
    card.SetReward(reward);
    card.SetText(UiRewardElement::GetCountText(reward)); // in place of "owned", which a new skin is by now
    card.object->FindBelow("tName")->Get<Label>()->text = reward.GetName();
    card.ShowNew(false);
    card.ShowEf(false);
    card.SetCallBack([this](UiRewardElement& tapped) {
        // While FirstLook takes taps for the whole popup, a tap on a card skips like one beside
        // it; later it opens the card's details.
        if (FirstLook::TapsOn())
            return OnClick_Skip();
        StopAutoClose(); // while the player reads about it, the popup must not close
        hint->SetActive(true);
        tapped.OnClick_Info();
    });
    PlayCard(card, "Back");
}

void Popup_AcquiredItem::FitList()
{
    Object& content = *_uiRewardElement->object->Parent();
    LayoutNow(*list->object);
    // Content of 600 gets a list of 600; content of 1400 gets 1010, and the other 390 scroll.
    list->SetHeight(std::min(RequestedSize(content, Axis::Y).preferred, kMaxHeight));
    // 1 is the top; Follow goes down from there towards 0.
    list->object->Get<ScrollView>()->SetVertical(1);
}

// Keeps the card in view.
void Popup_AcquiredItem::Follow(size_t number)
{
    constexpr float kMargin = 72; // its name
    auto& view = *list->object->Get<ScrollView>();
    const Rect shown = list->WorldBounds();
    const Rect card = listRewardElements[number]->object->Get<RectTransform>()->WorldBounds();
    // How far the card's lower edge is under the list's, turned from world units into the list's
    // own, plus room for the name.
    const float below = (shown.min.y - card.min.y) / shown.Size().y * list->Size().y + kMargin;
    // The scroll position is a share of the hidden height: with 100 below the edge, below is 172,
    // and of 860 hidden that moves it by 0.2. A card that ends above the lower edge moves nothing,
    // so the list only ever scrolls down.
    if (const float hidden = view.Overflow().y; hidden > 0 && below > kMargin)
        view.SetVertical(std::max(view.Vertical() - below / hidden, 0.0f));
}

void Popup_AcquiredItem::TurnUp(size_t number)
{
    UiRewardElement& card = *listRewardElements[number];
    const Reward& reward = listRewards[number];
    const bool isPrecious = IsPrecious(reward);
    card.ShowEf(isPrecious);
    card.ShowNew(ShopHelper::IsNew(reward));
    PlayCard(card, isPrecious ? "TurnPrecious" : "Turn");
    Sound_Manager::Play_Sound(isPrecious ? "UnitUpgrade_Legend" : "Unit_Put");
    // Smaller counts stand there from the start, set by Prepare. The tween copies the reward, so
    // it doesn't depend on listRewards, which may be cleared before it ends.
    if (reward.c >= 10)
        Tween::Value(&card, 0.0f, 1, kCounting, [&card, reward](float part) {
            Reward shown = reward;
            // At half the time 12500 shows as 6250. Reckoned in double, as a float can't hold
            // large counts exactly.
            shown.c = static_cast<int64_t>(static_cast<double>(reward.c) * static_cast<double>(part));
            card.SetText(UiRewardElement::GetCountText(shown));
        }).RealTime();
}

void Popup_AcquiredItem::ShowAll()
{
    FirstLook::Begin(*object);
    // Stopped before the cards are touched, or the reveal would later turn them a second time. The
    // empty task makes OnClick_Skip close the popup next time.
    reveal.Stop();
    reveal = {};
    for (size_t i = 0; i < listRewards.size(); ++i) {
        UiRewardElement& card = *listRewardElements[i];
        // Brings a running count to its end, so that the full number stands there; cards not yet
        // turned have it from Prepare.
        Tween::CompleteAll(card.object);
        card.ShowEf(IsPrecious(listRewards[i]));
        card.ShowNew(ShopHelper::IsNew(listRewards[i]));
        PlayCard(card, "Face");
    }
    hint->SetActive(true);
}

void Popup_AcquiredItem::OnClick_Skip()
{
    if (!reveal.IsDone())
        ShowAll();
    else
        HideUI();
}

void Popup_AcquiredItem::ShowExample()
{
    const auto get = [](const char* text) { return Reward::GetReward(text); };
    SetUi({get("1/12500"), get("2/300"), get("40/1/106"), get("20/1/141/3"), get("20/1/121/7"), get("30/5/201"),
           get("50/1/108/4/0/1"), get("16/2/1"), get("42/1/2"), get("3/40")},
          false);
    // The reveal has only just begun, so this shows all cards face up and doesn't close the popup.
    OnClick_Skip();
}
