// The popups of the battle's tutorials. The battle stands still while one is open.
#pragma once

#include "core/popups/ui_popup.h"

// The story, page by page.
class Popup_ComicTuto final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_ComicTuto>& type);

    void OnShown() override;

    void OnClick_Next();

private:
    std::vector<Ref<Object>> l_comics; // in reading order
};

enum class InGameTutoType
{
    MovePad,
    UnitBatch
};

// Shows how to use the controls below it, which can be used meanwhile.
class Popup_Tuto final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_Tuto>& type);

    Popup_Tuto* SetState(InGameTutoType type);

    void OnEnabled() override;
    void OnFrame() override;

private:
    void PadBeginDrag();

    InGameTutoType _tutoType{};
    Ref<Object> trTutoMove; // goes round in a figure of eight
    Ref<Object> oMovePad, oUnitBatch;
    float speed = 1;  // radians a second
    float size = 100; // of the figure
    float timeCounter = 0;
};

// Somebody talks; each talk has pages.
class Popup_Talk_Tuto final : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_Talk_Tuto>& type);

    Popup_Talk_Tuto* SetTalk(int newIdx);

    void OnShown() override;

    void OnClick_Next();

private:
    void ShowPage();

    std::vector<Ref<Object>> l_talks;
    int idx = 0, current = 0;
};
