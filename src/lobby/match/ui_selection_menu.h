// The two offers of a phase, and one of their cards. A tap locks both cards; the choice is made when the card has shown
// that it was chosen.
#pragma once

#include "engine/animation/animator.h"
#include "engine/text/label.h"
#include "engine/widgets/image.h"
#include "hud/unit_preview.h"
#include "rules/match/match_records.h"

#include <functional>
#include <optional>

class UiPvPSelect final : public Component
{
public:
    static void Describe(TypeBuilder<UiPvPSelect>& type);

    void SetUi(UnitType unit);
    void SetUi(ItemType item);
    void SetUi(std::function<void()> clicked, std::function<void()> ended);
    void SetSelect(bool selected); // a selected card takes no more taps

    void OnClick_Element();
    void AnimationEnd() { onAnimationEnd(); }

private:
    void Open(bool showsUnit, const std::string& explanation);

    Ref<Label> tExplain;
    Ref<Image> icon;
    Ref<UnitPreview> unitPreview;
    Ref<Animator> animator;
    std::function<void()> onClicked, onAnimationEnd;
    bool isSelected = false;
};

class UiSelectionMenu final : public Component
{
public:
    using Picked = std::function<void(PickPhase, int idx)>;

    static void Describe(TypeBuilder<UiSelectionMenu>& type);

    void SetUi(PickPhase newPhase, Picked callBack);
    std::optional<int> Selected() const { return selected; } // tapped in this phase

    void OnCreated() override;

private:
    void OnSelected(int idx);

    std::vector<Ref<UiPvPSelect>> l_pvpSelects;
    Ref<Object> oWaiting; // shown in place of the cards when nothing is left to choose
    PickPhase phase{};
    Picked onClicked;
    std::optional<int> selected;
};
