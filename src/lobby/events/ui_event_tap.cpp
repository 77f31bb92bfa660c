/*
 * Decides by the server's clock which events run, and shows a button for each in the menu. One
 * list of events serves both IsAny, which tells whether the menu has anything to show, and Show,
 * which sets the buttons. A click goes through Open, which tests the event once more and brings up
 * its popup or a toast.
 */
#include "lobby/events/ui_event_tap.h"

#include "core/assets/atlas_loader.h"
#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/unlocks.h"
#include "rules/heroes/hero_helper.h"
#include "rules/quests/quest_helper.h"

#include <algorithm>

namespace {

const AtStart eventTap{[] { Types::Add<UiEventTap>(); }};

bool IsRunning(PopUpState event)
{
    const DateTime now = ServerClock::Now();
    switch (event) {
    case PopUpState::Popup_Board:
        return !QuestHelper::IsEventEnd(MonthlyEventType::Board, now);
    case PopUpState::Popup_Bingo:
        return !QuestHelper::IsEventEnd(MonthlyEventType::Bingo, now);
    case PopUpState::Popup_EventShop:
        return !QuestHelper::IsEventShopEnd(now);
    case PopUpState::Popup_EventShop2:
        return QuestHelper::GetEnd(QuestHelper::End::Shop2) >= now;
    default:
        // Meant for Popup_NewHero, the one entry of kEvents without a case of its own. A new event
        // needs its case above, or it would get the hero event's answer.
        return QuestHelper::IsNewHeroEventOpen(now);
    }
}

bool IsShown(PopUpState event)
{
    // The new hero event must be unlocked as well before it gets a button; Open tests only the
    // dates.
    return IsRunning(event) && (event != PopUpState::Popup_NewHero || Unlocks::IsOpen(TutoType::NewHero));
}

// Show pairs these with its buttons by index. An event added here needs its button at the same
// place there, and a button without an event would read past this array.
constexpr PopUpState kEvents[] = {PopUpState::Popup_Board, PopUpState::Popup_Bingo, PopUpState::Popup_EventShop,
                                  PopUpState::Popup_EventShop2, PopUpState::Popup_NewHero};

void Open(PopUpState event) // it may have ended since the menu was opened
{
    if (IsRunning(event))
        PopUpManager::ShowPopUp(event);
    else
        Toast("Str_EventEnd");
}

} // namespace

void UiEventTap::Describe(TypeBuilder<UiEventTap>& type)
{
    FIELDS(type, board, bingo, eventShop, eventShop2, newHero, newHeroFace);
    OPERATIONS(type, Show, Hide, OnClick_Board, OnClick_MiniGame, OnClick_Bingo, OnClick_EventShop, OnClick_EventShop2,
               OnClick_NewHero);
}

bool UiEventTap::IsAny()
{
    return std::ranges::any_of(kEvents, IsShown);
}

void UiEventTap::Show()
{
    object->SetActive(true);
    const Ref<Object> buttons[] = {board, bingo, eventShop, eventShop2, newHero}; // in the order of kEvents
    for (size_t i = 0; i < std::size(buttons); ++i)
        buttons[i]->SetActive(IsShown(kEvents[i]));
    newHeroFace->sprite = AtlasLoader::GetSprite(HeroHelper::GetHeroIcon(HeroHelper::NEW_HERO, 0));
}

void UiEventTap::Hide()
{
    object->SetActive(false);
}

void UiEventTap::OnClick_Board()
{
    // The menu closes first, even if the event turns out to be over and only a toast follows.
    Hide();
    Open(PopUpState::Popup_Board);
}

void UiEventTap::OnClick_Bingo()
{
    Hide();
    Open(PopUpState::Popup_Bingo);
}

void UiEventTap::OnClick_EventShop()
{
    Hide();
    Open(PopUpState::Popup_EventShop);
}

void UiEventTap::OnClick_EventShop2()
{
    Hide();
    Open(PopUpState::Popup_EventShop2);
}

void UiEventTap::OnClick_NewHero()
{
    Open(PopUpState::Popup_NewHero);
}
