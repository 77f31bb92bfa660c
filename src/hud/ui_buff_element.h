// UiBuffElement: one offer of the buff choice.
#pragma once

#include "engine/animation/animator.h"
#include "engine/text/label.h"
#include "engine/widgets/image.h"
#include "field/records/buff_types.h"
#include "hud/unit_preview.h"

#include <functional>

class UiBuffElement final : public Component
{
public:
    static void Describe(TypeBuilder<UiBuffElement>& type);

    struct Handlers
    {
        std::function<void(UiBuffElement&)> onClicked, onSend, onReroll;
        std::function<void()> onEnd; // the animation of the chosen row is over
    };
    void Bind(Handlers newHandlers) { handlers = std::move(newHandlers); }

    void SetUi(Buff_Select buff);  // shows an offer
    void ShowButtons();            // those that this battle allows
    void SetSelect(bool selected); // plays the animation of a chosen or refused offer
    const Buff_Select& GetBuff() const { return buff; }

    void OnClick_Element() { handlers.onClicked(*this); }
    void OnClick_Send() { handlers.onSend(*this); }
    void OnClick_Reroll();
    void AnimationEnd() { handlers.onEnd(); }

private:
    void ShowText();
    void ShowPicture(UnitType shown);
    void ShowGrade(UnitType shown);
    void ShowCount();
    void ShowBadges();

    Buff_Select buff;
    Handlers handlers;

    Ref<Animator> animator;
    Ref<Label> tExplain, tHint, tCount, tCurse, tSummonMon, tSendBuff, tRecommend;
    Ref<Image> card, icon, iSummonMon, unitGrade;
    Ref<UnitPreview> unitPreview;
    Ref<Object> oCount, oNew, oReroll, oSend;
    std::vector<Ref<Object>> oRecommend; // recommended, attack of all, skull, bomb, hero's mark, summoned monster
};
