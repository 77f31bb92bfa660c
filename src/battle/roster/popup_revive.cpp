/*
 * Shows the choice between an ad and defeat, and hands control to one of two callbacks. OnShown
 * sets up the popup and, for some loadouts, starts a task that presses the revive button after a
 * second. Both ways out close the popup before they call back.
 */
#include "battle/roster/popup_revive.h"

#include "battle/game/game_manager.h"
#include "core/local/local_saving.h"
#include "engine/call.h"
#include "engine/input/first_look.h"
#include "rules/text/format.h"

const AtStart popupRevive{[] { Types::Add<Popup_Revive>(); }};

// The tasks end when the popup closes: no ad revives a hero whose battle has been given up.

void Popup_Revive::Describe(TypeBuilder<Popup_Revive>& type)
{
    FIELDS(type, tReviveLeft, btClose);
    OPERATIONS(type, OnClick_Revive, OnClick_Close);
}

void Popup_Revive::SetCallBack_Revive(std::function<void()> newRevive, std::function<void()> newClose)
{
    revive = std::move(newRevive);
    close = std::move(newClose);
}

void Popup_Revive::OnShown()
{
    watching = {};
    FirstLook::LookOnly(*object);
    FirstLook::LookOnly(*btClose, FirstLook::kToLetGo);
    tReviveLeft->text = Format("{0}/3", GameManager::outData()._reviveLeft);
    const OutGameData& loadout = GameManager::outData();
    if (loadout._noAds && loadout._autoPack && LocalSaving::GetOption().autoKelmir)
        Run(ReviveByItself());
}

Task<> Popup_Revive::ReviveByItself()
{
    co_await Delay(1, Clock::Real);
    OnClick_Revive();
}

void Popup_Revive::OnClick_Revive()
{
    // A further press while an ad is running does nothing.
    if (watching.IsDone())
        watching = Run(Revive());
}

Task<> Popup_Revive::Revive()
{
    const bool isEarned = co_await GameManager::ShowRewardedAds(AdType::Revive);
    // Without the reward the popup stays open, and either button can still be pressed.
    if (!isEarned)
        co_return;
    ++GameManager::Indata()._ads;
    // Copied first, so that the call after HideUI doesn't depend on the member.
    const auto action = revive;
    HideUI();
    Call(action);
}

void Popup_Revive::OnClick_Close()
{
    const auto action = close;
    HideUI();
    Call(action);
}
