// Two small popups that any page may fill.
#pragma once

#include "core/popups/ui_popup.h"
#include "engine/math/color.h"
#include "engine/text/label.h"

// Asks up to which grade something is to be done with all that the player has:
//
//     popup->SetUi(Lan::Get("Str_DiscardConfirm"), 5,
//                  [popup](int grade) { popup->SetUi(NameOf(grade), ColorOf(grade)); },
//                  [](int grade) { SellAll(grade); });
//
// It stays open until its caller or the player closes it.
class Popup_StorageChuck : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_StorageChuck>& type);

    // Grades run from 0 to `max`. Without a first grade it begins with the one chosen last.
    void SetUi(std::string explain, int newMax, std::function<void(int grade)> newOnUi,
               std::function<void(int grade)> newOnConfirmed, int initialGrade = -1);
    void SetUi(std::string text, Color color); // of the chosen grade, for the caller's onUI
    void SetDiscard();                         // shows the grade anew

    void ShowExample() override;

    void OnClick_Prev();
    void OnClick_Next();
    void OnClick_Confirm();

private:
    Ref<Label> tExplain, tDiscardGrade;
    std::function<void(int)> onUI, onConfirmed;
    int _grade = 2;
    int max = 0;
};

class Popup_Simple : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_Simple>& type);

    Popup_Simple* SetText(std::string title);

private:
    Ref<Label> text;
};
