// Popup_Buff: the player takes one of several offers. BuffManager opens it for the first choice; it stays open while
// further ones wait. The battle stands still meanwhile, so all of it runs on real time.
#pragma once

#include "core/popups/ui_popup.h"
#include "engine/time/timer.h"
#include "engine/widgets/group.h"
#include "hud/ui_buff_element.h"

class UiMultiPlayer2Unit;

class Popup_Buff final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_Buff>& type);

    // `rands` are the offers; if there are none, the popup draws its own.
    Popup_Buff& AddBuff(const std::string& reason, const std::vector<Buff_Select>& rands, bool isWave);
    void SelectRand(); // as if the player had pressed one

    void OnClick_Merge_Preview();
    void OnPointerDown_Eye(); // hides the offers while the eye is held; a tap hides them until the next one
    void OnPointerUp_Eye();
    void OnPointerUp_Field(); // shows the offers again

    void OnShown() override;
    void OnHidden() override { autoPick.Stop(); }
    void OnFrame() override;
    void OnPaused(bool paused) override;
    void ShowExample() override;

private:
    bool wasSeeThrough = false; // before the eye was pressed
    float eyeHeld = 0;          // seconds
    void ShowOffers(bool show);
    void ShowChoice(); // that BuffManager has opened
    void UpdateUi();
    void ReRoll();
    void ReRoll(UiBuffElement& row);
    void SetBuff(const std::vector<Buff_Select>& buffs);
    void BindRow(UiBuffElement& row);

    bool Choose(); // false when this choice has been taken already
    void OnSelectBuff(UiBuffElement& row);
    void OnSendBuff(UiBuffElement& row);
    void OnEnd();

    bool isWave = false;
    bool isTaken = false;
    float timer = 0; // seconds left in a match for two, then chance chooses
    Timer unblock, autoPick;

    std::vector<Ref<UiBuffElement>> listElements;
    std::vector<Ref<Label>> listPers; // chance of each grade, from Normal on
    Ref<Label> tReason, tTimer;
    Ref<Object> oBlock, oWaveBuff, oPers, oMixBtn;
    Ref<Group> canvasGroup;
    Ref<UiMultiPlayer2Unit> uiMultiPlayer2Unit; // of a match for two
};
