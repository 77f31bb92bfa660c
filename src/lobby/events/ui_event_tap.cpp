#include "lobby/events/ui_event_tap.h"

#include "core/platform/server_clock.h"
#include "core/popups/popup_manager.h"
#include "core/popups/toast_manager.h"
#include "engine/templates/type_builder.h"
#include "lobby/frame/unlocks.h"
#include "rules/quests/quest_helper.h"
#include "rules/text/lan.h"

namespace {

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
    default:
        return QuestHelper::IsNewHeroEventOpen(now);
    }
}

bool IsShown(PopUpState event)
{
    return PopUpManager::CanShow(event) && IsRunning(event) &&
           (event != PopUpState::Popup_NewHero || Unlocks::IsOpen(TutoType::NewHero));
}

void Open(PopUpState event) // it may have ended since the menu was opened
{
    if (IsRunning(event))
        PopUpManager::ShowPopUp(event);
    else
        ToastManager::SetText(Lan::Get("Str_EventEnd"));
}

} // namespace

void UiEventTap::Describe(TypeBuilder<UiEventTap>& type)
{
    OPTIONAL_FIELDS(type, board, bingo, eventShop, newHero);
    OPERATIONS(type, Show, Hide, OnClick_Board, OnClick_MiniGame, OnClick_Bingo, OnClick_EventShop, OnClick_NewHero);
}

bool UiEventTap::IsAny()
{
    return IsShown(PopUpState::Popup_Board) || IsShown(PopUpState::Popup_Bingo) ||
           IsShown(PopUpState::Popup_EventShop) || IsShown(PopUpState::Popup_NewHero);
}

void UiEventTap::Show()
{
    object->SetActive(true);
    const std::pair<Ref<Object>, PopUpState> buttons[] = {{board, PopUpState::Popup_Board},
                                                          {bingo, PopUpState::Popup_Bingo},
                                                          {eventShop, PopUpState::Popup_EventShop},
                                                          {newHero, PopUpState::Popup_NewHero}};
    for (const auto& [button, event] : buttons)
        if (button)
            button->SetActive(IsShown(event));
}

void UiEventTap::Hide()
{
    object->SetActive(false);
}

void UiEventTap::OnClick_Board()
{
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
    PopUpManager::ShowPopUp(PopUpState::Popup_EventShop);
}

void UiEventTap::OnClick_NewHero()
{
    Open(PopUpState::Popup_NewHero);
}
