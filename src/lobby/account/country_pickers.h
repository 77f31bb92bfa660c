// Two popups to pick one of the languages that the caller offers: by the flag of its country, or by its name. They stay
// open after a choice; the caller closes them.
#pragma once

#include "core/popups/ui_popup.h"
#include "core/widgets/fit_panel.h"
#include "core/widgets/ui_parts.h"
#include "engine/widgets/rect_transform.h"
#include "rules/text/system_language.h"

#include <span>

class LanguagePicker : public UIPopUp
{
public:
    static void Describe(TypeBuilder<LanguagePicker>& type);

    void SetUi(std::span<const SystemLanguage> languages, std::function<void(SystemLanguage)> onClicked);

    void OnCreated() override { listElements = {uiElement}; }

private:
    virtual void Fill(UiSimple& cell, SystemLanguage language) const = 0;
    virtual void OnFilled() {}

    Ref<UiSimple> uiElement;
    std::vector<Ref<UiSimple>> listElements;
};

class Popup_Country final : public LanguagePicker
{
public:
    void ShowExample() override;

private:
    void Fill(UiSimple& cell, SystemLanguage language) const override;
};

class Popup_CountryText final : public LanguagePicker
{
public:
    static void Describe(TypeBuilder<Popup_CountryText>& type);

    void ShowExample() override;

private:
    void Fill(UiSimple& cell, SystemLanguage language) const override;
    void OnFilled() override { FitPanel(*panel, *rows); }

    Ref<RectTransform> panel, rows;
};
