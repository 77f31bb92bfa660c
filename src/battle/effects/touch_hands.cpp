/*
 * Two pointing hands that share only the way they are lifted over the UI. The one for battles is a
 * pooled effect, reached through its scene instance; the one for the lobby is an ordinary
 * component that moves itself to its target each frame until Hide or until the target is gone.
 */
#include "battle/effects/touch_hands.h"

#include "engine/animation/animator.h"
#include "engine/device/screen.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/rect_transform.h"

namespace {

void Lift(Object& hand, bool above)
{
    constexpr int kLifted = 1000;
    if (above)
        SetOrder(hand, kLifted);
    else
        ClearOrder(hand);
}

} // namespace

// ---- Ef_TouchHand_InGame

void Ef_TouchHand_InGame::OnCreated()
{
    EffectBase::OnCreated();
    instance.Set(this);
}

void Ef_TouchHand_InGame::Show(Ef_Type newType, Object* parent)
{
    EffectBase::Show(newType, parent);
    // A pooled hand may still be lifted from its last use.
    SetOverrideSorting(false);
}

void Ef_TouchHand_InGame::PlayAnimation(const std::string& animationName)
{
    object->Get<Animator>()->Play(animationName);
}

void Ef_TouchHand_InGame::SetOverrideSorting(bool above)
{
    Lift(*object, above);
}

void Ef_TouchHand_InGame::Delete()
{
    if (instance)
        instance->Hide();
}

// ---- Ef_TouchHand_Lobby

void Ef_TouchHand_Lobby::Show(Object* target, bool besideIt)
{
    tr = target;
    // Beside the target, it hangs on the target's parent and doesn't inherit the target's own
    // scale.
    object->SetParent(besideIt ? target->Parent() : target);
    object->SetLocalPosition({0, -360});
    SetOverrideSorting(false);
    object->SetActive(true);
}

void Ef_TouchHand_Lobby::OnFrame()
{
    // The target may be destroyed while the hand points at it.
    if (!tr)
        return Hide();
    const auto* rect = tr->Get<RectTransform>();
    // For UI the centre of the bounds is taken, since the position depends on the pivot.
    object->SetPosition(rect ? rect->WorldBounds().Center() : tr->Position());
    // It keeps its size whatever it hangs on, and points up from below at things in the lower half.
    const Vec2 own = object->LocalScale(), shown = object->Scale();
    // A parent scaled to 0 would mean a division by zero; the hand then keeps its scale.
    if (shown.x > 0 && shown.y > 0) {
        const bool isLow = object->Position().y < Screen::Size().y / 2;
        // own / shown undoes the parents' scale: below a parent scaled by 2, an own 1 is shown as
        // 2, so it becomes 0.5 and is shown as 1.
        object->SetLocalScale({std::abs(own.x) / shown.x, std::abs(own.y) / shown.y * (isLow ? -1.0f : 1.0f)});
    }
}

void Ef_TouchHand_Lobby::HideOnAnyButtonClick()
{
    // Lasts until the next Hide, which removes it, so it has to be asked for again after that.
    EventManager::Add_Event(UEventType::ButtonClicked, this, &Ef_TouchHand_Lobby::OnButtonClicked);
}

void Ef_TouchHand_Lobby::Hide()
{
    object->SetActive(false);
    EventManager::Remove_Event(UEventType::ButtonClicked, this, &Ef_TouchHand_Lobby::OnButtonClicked);
}

void Ef_TouchHand_Lobby::SetOverrideSorting(bool above)
{
    Lift(*object, above);
}
