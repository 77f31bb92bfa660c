#include "hud/popup_in_game_option.h"

#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "core/account/account.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_common.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/popups/toast_manager.h"
#include "core/sound/sound_manager.h"
#include "engine/device/screen.h"
#include "engine/input/first_look.h"
#include "engine/time/loop.h"
#include "hud/ui_in_game_dps_setting.h"
#include "hud/ui_room_manager.h"
#include "modes/kelmir/kelmir_complexity.h"
#include "rules/maps/map_helper.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

#include <algorithm>

namespace {

constexpr float kHeight = 1400, kMapHeight = 340;

// In the arena the player prepares for each fight, and may go home meanwhile: there is no battle then to give up.
bool IsPreparing()
{
    return GameManager::mode().isDuel && MapManager::IsPlacing();
}

// The question names what is lost by leaving before the end.
std::string GetLeaveQuestion()
{
    const ModeRules& mode = GameManager::mode();
    const bool isUnpaid = mode.pay == ModeRules::Pay::TimeOver;
    const auto found = std::ranges::count(GameManager::Indata().listRewards, RewardType::Item, &Reward::t);
    if (mode.isGearLost && found > 0)
        return Format(Lan::Get("Str_LeaveRunConfirm"), found);
    const int tickets = MapHelper::GetData(GameManager::outData().mapId).Ticket;
    if (tickets > 0 && !isUnpaid && !IsPreparing())
        return Format(Lan::Get("Str_LeavePaidConfirm"), tickets);
    return Lan::Get(IsPreparing() ? "Str_ToLobbyConfirm"
                    : isUnpaid    ? "Str_LeaveUnpaidConfirm"
                                  : "Str_LeaveBattleConfirm");
}

Ref<GameManager> askedIn; // the battle whose question is open

void AskToLeave(std::function<void()> leave)
{
    const ModeRules& mode = GameManager::mode();
    const bool isVisit = mode.isForGuild || MapHelper::GetData(GameManager::outData().mapId).Day > 0; // of a few a day
    const std::string forPartner = mode.isForTwo ? Lan::Get("Str_EndsForPartner") + "\n" : "";
    const std::string visit = isVisit ? Lan::Get("Str_LeaveVisit") + "\n" : "";
    askedIn = static_cast<GameManager*>(GameManager::instance);
    PopUpManager::ShowPopUp<Popup_Common>()
        ->SetText(forPartner + visit + GetLeaveQuestion())
        ->SetCallBack_Common(std::move(leave))
        ->AddCallBack([] { askedIn = {}; });
}

// Whether something is lost when the game ends now. Without an account nothing is kept, as in a recording.
bool IsAtStake()
{
    const Map* map = MapManager::GetMap();
    const bool isOver = GameManager::Indata().state == GameState::GameEnd || (map && map->IsDecided());
    return Orvane::Account && !isOver && !IsPreparing();
}

// The second X closes whatever became of the question: it may be waiting behind another one.
bool AsksBeforeClosing()
{
    if (!GameManager::instance || !IsAtStake())
        return false;
    if (askedIn == GameManager::instance)
        return FirstLook::IsLookOnly(*PopUpManager::GetPopup(PopUpState::Popup_Common)->object);
    AskToLeave(Loop::Quit);
    FirstLook::LookOnly(*PopUpManager::GetPopup(PopUpState::Popup_Common)->object); // he may click the X twice
    return true;
}

} // namespace

const AtStart popupInGameOption{[] {
    Types::Add<Popup_InGameOption>();
    Screen::asksBeforeClosing = AsksBeforeClosing;
}};

void Popup_InGameOption::Describe(TypeBuilder<Popup_InGameOption>& type)
{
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
    panel->SetHeight(kHeight + (isRun ? kMapHeight : 0));
    uiRoomManager->ShowRun();
    tExit->text = Lan::Get(IsPreparing() ? "Str_ToLobby" : "Str_LeaveBattle");
    UpdateUi();
}

void Popup_InGameOption::UpdateUi()
{
    const UserOption& option = LocalSaving::GetOption();
    const bool hasPack = GameManager::outData()._autoPack;
    _bgm->SetSilently(option.bgm);
    _sfx->SetSilently(option.sfx);
    _dmgFont->Set(option.dmgTxt);
    _optimization->Set(!option.low);
    oHeroAuto->SetActive(!option.heroSelf);
    oHeroAutoKelmir->SetActive(option.autoKelmir && hasPack);
    oAutoBuff->SetActive(option.autoBuff && hasPack);
    oAutoMerge->SetActive(option.autoMerge && hasPack);
    oLockAutoPackage->SetActive(!hasPack);
    uiRoomManager->UpdateUi();
}

void Popup_InGameOption::Changed(OptionType option, bool value)
{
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
    Sound_Manager::OptionChanged();
}

void Popup_InGameOption::OnSfxChanged()
{
    LocalSaving::GetOption().SetSfx(_sfx->Value());
    EventManager::Invoke_Event(UEventType::OptionChanged, OptionType::Sfx, _sfx->Value());
}

void Popup_InGameOption::OnClick_Exit()
{
    AskToLeave([] { GameManager::GameEnd(EndResult::UserExit); });
}
