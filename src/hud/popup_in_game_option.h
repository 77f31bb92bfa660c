// Popup_InGameOption: the options that matter during a battle, and the way out of it. Each change is saved and
// announced at once; the battle stands still meanwhile.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/ui_parts.h"
#include "engine/widgets/control.h"

enum class OptionType;
class RectTransform;
class UiInGameDpsSetting;
class UiRoomManager;

class Popup_InGameOption final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_InGameOption>& type);

    void OnClick_DmgFont();
    void OnClick_Optimization();
    void OnClick_AutoKelmir();
    void OnClick_AutoBuff();
    void OnClick_AutoMerge();
    void OnClick_HeroAuto();
    void OnClick_Lock(); // tells what unlocks the option
    void OnBgmChanged();
    void OnSfxChanged();
    void OnClick_Exit();

    void OnShown() override;

private:
    void UpdateUi();
    void Changed(OptionType option, bool value);

    Ref<Slider> _bgm, _sfx;
    Ref<OnOff> _dmgFont, _optimization;
    Ref<Object> oHeroAuto, oHeroAutoKelmir, oAutoBuff, oAutoMerge; // marks of what is on
    Ref<Object> oLockAutoPackage;
    Ref<UiInGameDpsSetting> uiInGameDpsSetting;
    Ref<UiRoomManager> uiRoomManager; // only in runs; the panel is higher then
    Ref<RectTransform> panel;
    Ref<Label> tExit;
};
