// The options that the player has outside of battles.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/ui_parts.h"
#include "engine/widgets/control.h"
#include "rules/text/system_language.h"

// The controls hold no state of their own: UpdateUi fills them from the save, and each handler
// writes its change back there. The handlers are bound by name in Describe, so a new one must be
// listed there as well.
class Popup_LobbyOption : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_LobbyOption>& type);

    void OnShown() override { UpdateUi(); }
    void OnPaused(bool paused) override; // the device's settings may have changed meanwhile

    void OnClick_Chat();
    void OnClick_Vibe();
    void OnClick_Push();
    void OnBgmChanged();
    void OnSfxChanged();
    void OnClick_Language();
    void OnClick_Discord();
    void OnClick_Privacy();
    void OnClick_Terms();

private:
    void UpdateUi();
    static void AskForLanguage(SystemLanguage language);

    // Push shows a permission of the device, while the other two show saved options.
    Ref<OnOff> _chat, _vibe, _push;
    Ref<Slider> _bgm, _sfx;
    Ref<Label> tLanguage;
    // Each is hidden while its link is empty.
    Ref<Object> btCommunity, btPrivacy, btTerms;
    Ref<RectTransform> panel, rows;
};
