/*
 * Lets the player step through grades and confirm one, while callbacks supply the texts and the
 * deed. Each step changes _grade and calls SetDiscard, which runs onUI; the caller answers with
 * the short SetUi, which only fills the label and so starts no further round. The second popup
 * just shows a text.
 */
#include "lobby/frame/popup_storage_chuck.h"

#include "engine/text/legible.h"
#include "rules/text/lan.h"

#include <algorithm>

const AtStart popupStorageChuck{[] { Types::Add<Popup_Simple, Popup_StorageChuck>(); }};

// ---- Popup_StorageChuck

void Popup_StorageChuck::Describe(TypeBuilder<Popup_StorageChuck>& type)
{
    FIELDS(type, tExplain, tDiscardGrade);
    OPERATIONS(type, OnClick_Prev, OnClick_Next, OnClick_Confirm);
}

void Popup_StorageChuck::SetUi(std::string explain, int newMax, std::function<void(int grade)> newOnUi,
                               std::function<void(int grade)> newOnConfirmed, int initialGrade)
{
    tExplain->text = std::move(explain);
    max = newMax;
    onUI = std::move(newOnUi);
    onConfirmed = std::move(newOnConfirmed);
    // A grade kept from an earlier use may be too high for this one: 2 with a maximum of 1 becomes
    // 1.
    _grade = std::clamp(initialGrade < 0 ? _grade : initialGrade, 0, max);
    SetDiscard();
}

void Popup_StorageChuck::SetUi(std::string text, Color color)
{
    tDiscardGrade->text = std::move(text);
    tDiscardGrade->color = OnDark(color);
}

void Popup_StorageChuck::SetDiscard()
{
    if (onUI)
        onUI(_grade);
}

void Popup_StorageChuck::OnClick_Prev()
{
    // Wraps round: with a maximum of 3, a step back from 0 leads to 3.
    _grade = _grade > 0 ? _grade - 1 : max;
    SetDiscard();
}

void Popup_StorageChuck::OnClick_Next()
{
    _grade = _grade < max ? _grade + 1 : 0;
    SetDiscard();
}

void Popup_StorageChuck::OnClick_Confirm()
{
    // Runs a copy, because a SetUi inside the callback replaces onConfirmed and would destroy the
    // function while it runs.
    if (const auto confirmed = onConfirmed) // which may fill this popup anew
        confirmed(_grade);
}

void Popup_StorageChuck::ShowExample()
{
    const auto show = [this](int grade) {
        constexpr std::string_view kGrades[] = {"Str_Normal", "Str_Common", "Str_Rare", "Str_Epic"};
        SetUi(Lan::Get(kGrades[grade]), Color(1, 0.82f, 0.34f));
    };
    SetUi(Lan::Get("Str_DiscardConfirm"), 3, show, {});
}

// ---- Popup_Simple

void Popup_Simple::Describe(TypeBuilder<Popup_Simple>& type)
{
    FIELDS(type, text);
}

Popup_Simple* Popup_Simple::SetText(std::string title)
{
    text->text = std::move(title);
    return this;
}
