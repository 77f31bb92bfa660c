/*
 * Plays a clip of a box opening in a given light and keeps the caller's action until it is over.
 * Both ShowEf and ShowGift go through Play, which stores the action in finished.
 * AnimationCallBack, reached by the clip's end, a tap or the back key, hides the popup and runs
 * it.
 */
#include "core/shop/popup_ef_box_open.h"

#include "core/sound/sound_manager.h"
#include "engine/input/first_look.h"

const AtStart popupEfBoxOpen{[] { Types::Add<Popup_Ef_BoxOpen>(); }};

void Popup_Ef_BoxOpen::Describe(TypeBuilder<Popup_Ef_BoxOpen>& type)
{
    FIELDS(type, animator, shine);
    OPERATIONS(type, AnimationCallBack);
}

void Popup_Ef_BoxOpen::OnShown()
{
    Sound_Manager::Play_Sound("Popup_Ef_BoxOpen");
    FirstLook::LetTapOn(*object); // to skip it
}

Popup_Ef_BoxOpen* Popup_Ef_BoxOpen::ShowEf(ShopID shopID, std::function<void()> action)
{
    constexpr Color kGold{1, 0.91f, 0.63f, 1};
    Play(shopID == ShopID::Box_Item ? "Ef_BoxOpen_Box" : "Ef_BoxOpen_Scroll", kGold, std::move(action));
    return this;
}

void Popup_Ef_BoxOpen::ShowGift(Color light, std::function<void()> action)
{
    Play("Ef_BoxOpen_Gift", light, std::move(action));
}

void Popup_Ef_BoxOpen::Play(const char* clip, Color light, std::function<void()> action)
{
    finished = std::move(action);
    shine->color = light;
    animator->Play(clip);
}

void Popup_Ef_BoxOpen::AnimationCallBack()
{
    HideUI();
    // Emptied before the call: the action may start the next clip, as ShowExample does, and
    // clearing afterwards would wipe out its new action.
    if (const auto action = std::exchange(finished, {}))
        action();
}

void Popup_Ef_BoxOpen::ShowExample()
{
    ShowEf(ShopID::Box_Item, [this] { // again and again
        ShowUI();
        ShowExample();
    });
}
