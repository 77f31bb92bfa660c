/*
 * Shows the battle's options and writes the player's changes back to the stored UserOption. A
 * toggle handler changes the option first, and most then go through Changed, which sends
 * OptionChanged and redraws from the stored values, so the marks follow the data and not the
 * press. The two volume sliders skip the redraw, as they already show their new value. Leaving the
 * battle is handed to GameManager, which gets the ending as a callback.
 */
#include "hud/popup_in_game_option.h"

#include "battle/game/game_manager.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/popups/toast_manager.h"
#include "core/sound/sound_manager.h"
#include "hud/ui_in_game_dps_setting.h"
#include "hud/ui_room_manager.h"
#include "modes/kelmir/kelmir_complexity.h"
#include "rules/text/lan.h"

namespace {

constexpr float kHeight = 1400, kMapHeight = 340;

const AtStart popupInGameOption{[] { Types::Add<Popup_InGameOption>(); }};

} // namespace

void Popup_InGameOption::Describe(TypeBuilder<Popup_InGameOption>& type)
{
    // Registered by hand because their names here lack the underscore of the members.
    type.Field("bgm", &Popup_InGameOption::_bgm)
        .Field("sfx", &Popup_InGameOption::_sfx)
        .Field("dmgFont", &Popup_InGameOption::_dmgFont)
        .Field("optimization", &Popup_InGameOption::_optimization);
    FIELDS(type, oHeroAuto, oHeroAutoKelmir, oAutoBuff, oAutoMerge, oLockAutoPackage, uiInGameDpsSetting, uiRoomManager,
           panel, tExit);
    OPERATIONS(type, OnClick_DmgFont, OnClick_Optimization, OnClick_AutoKelmir, OnClick_AutoBuff, OnClick_AutoMerge,
               OnClick_HeroAuto, OnClick_Lock, OnBgmChanged, OnSfxChanged, OnClick_Exit);
}

void Popup_InGameOption::OnShown()
{
    uiInGameDpsSetting->SetUi();
    const bool isRun = Kelmir_Complexity::instance;
    uiRoomManager->object->SetActive(isRun);
    // 1400 normally, 1740 in a run, to make room for the map.
    panel->SetHeight(kHeight + (isRun ? kMapHeight : 0));
    uiRoomManager->ShowRun();
    tExit->text = Lan::Get(GameManager::IsPreparing() ? "Str_ToLobby" : "Str_LeaveBattle");
    UpdateUi();
}

void Popup_InGameOption::UpdateUi()
{
    const UserOption& option = LocalSaving::GetOption();
    const bool hasPack = GameManager::outData()._autoPack;
    // Set silently, since showing a stored volume isn't a change made by the player.
    _bgm->SetSilently(option.bgm);
    _sfx->SetSilently(option.sfx);
    _dmgFont->Set(option.dmgTxt);
    // Reversed: the switch is on while low is false. The hero's mark below is turned round in the
    // same way.
    _optimization->Set(!option.low);
    oHeroAuto->SetActive(!option.heroSelf);
    // The stored wish may be on without the pack; the mark then stays off and the lock shows
    // instead.
    oHeroAutoKelmir->SetActive(option.autoKelmir && hasPack);
    oAutoBuff->SetActive(option.autoBuff && hasPack);
    oAutoMerge->SetActive(option.autoMerge && hasPack);
    oLockAutoPackage->SetActive(!hasPack);
    uiRoomManager->UpdateUi();
}

void Popup_InGameOption::Changed(OptionType option, bool value)
{
    // Callers must have changed the option before this, so that listeners and UpdateUi find the
    // new value.
    EventManager::Invoke_Event(UEventType::OptionChanged, option, value);
    UpdateUi();
}

void Popup_InGameOption::OnClick_DmgFont()
{
    LocalSaving::GetOption().ChangeDmgTxt();
    UpdateUi();
}

void Popup_InGameOption::OnClick_Optimization()
{
    Changed(OptionType::LowPerformance, LocalSaving::GetOption().ChangeLow());
}

void Popup_InGameOption::OnClick_AutoKelmir()
{
    UserOption& option = LocalSaving::GetOption();
    option.SetAutoKelmir(!option.autoKelmir);
    // The reference reads what was just set: from false, the event carries true.
    Changed(OptionType::AutoKelmir, option.autoKelmir);
}

void Popup_InGameOption::OnClick_AutoBuff()
{
    UserOption& option = LocalSaving::GetOption();
    option.SetAutoBuff(!option.autoBuff);
    Changed(OptionType::AutoBuff, option.autoBuff);
}

void Popup_InGameOption::OnClick_AutoMerge()
{
    UserOption& option = LocalSaving::GetOption();
    option.SetAutoMerge(!option.autoMerge);
    Changed(OptionType::AutoMerge, option.autoMerge);
}

void Popup_InGameOption::OnClick_HeroAuto()
{
    UserOption& option = LocalSaving::GetOption();
    option.SetHeroSelf(!option.heroSelf);
    // Announces heroSelf, the opposite of the mark: pressing while the mark is on sends true and
    // turns it off.
    Changed(OptionType::HeroSelf, option.heroSelf);
}

void Popup_InGameOption::OnClick_Lock()
{
    Toast("Warning_AutoPack");
}

void Popup_InGameOption::OnBgmChanged()
{
    LocalSaving::GetOption().SetBgm(_bgm->Value());
    EventManager::Invoke_Event(UEventType::OptionChanged, OptionType::BGM, _bgm->Value());
    // Comes after SetBgm, so the stored volume is already the new one.
    Sound_Manager::OptionChanged();
}

void Popup_InGameOption::OnSfxChanged()
{
    LocalSaving::GetOption().SetSfx(_sfx->Value());
    EventManager::Invoke_Event(UEventType::OptionChanged, OptionType::Sfx, _sfx->Value());
}

void Popup_InGameOption::OnClick_Exit()
{
    // The callback captures nothing, so it doesn't depend on this popup still being there when it
    // runs.
    GameManager::instance->AskToLeave([] { GameManager::GameEnd(EndResult::UserExit); });
}
