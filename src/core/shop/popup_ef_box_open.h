// Popup_Ef_BoxOpen: a box bursts open over everything, then `finished` shows what was in it.
#pragma once

#include "core/popups/ui_popup.h"
#include "engine/animation/animator.h"
#include "engine/widgets/image.h"
#include "rules/shop/shop_id.h"

class Popup_Ef_BoxOpen : public UIPopUp
{
public:
    static void Describe(TypeBuilder<Popup_Ef_BoxOpen>& type);

    Popup_Ef_BoxOpen* ShowEf(ShopID shopID, std::function<void()> action); // of one of the two draw boxes
    void ShowGift(Color light, std::function<void()> action);

    void OnShown() override;
    void ShowExample() override;

    void CloseByBackKey() override { AnimationCallBack(); }

    void AnimationCallBack(); // at the end of each clip, or with a tap before it

private:
    void Play(const char* clip, Color light, std::function<void()> action);

    Ref<Animator> animator;
    Ref<Image> shine;
    std::function<void()> finished;
};
