/*
 * OnLateFrame reads the pointer and passes it on: Press picks the fighter and keeps it in iDrag,
 * Hold tells resting from dragging, and Release chooses the closing gesture. Closing gestures go
 * through End, which forgets the fighter, so one press gets at most one of them.
 */
#include "hud/drag_manager.h"

#include "battle/maps/map_manager.h"
#include "battle/roster/i_drag.h"
#include "characters/heroes/hero.h"
#include "core/events/event_manager.h"
#include "core/popups/popup_manager.h"
#include "engine/input/input.h"
#include "engine/physics/physics.h"
#include "engine/time/time.h"
#include "engine/widgets/canvas.h"
#include "field/camera/main_camera.h"
#include "hud/move_pad.h"

#include <algorithm>

const AtStart dragManager{[] { Types::Add<DragManager>(); }};

namespace {

constexpr float kStill = 20; // units of the screen
constexpr float kTapSeconds = 0.15f;

// The stick (MovePad) covers the whole field; everything else that takes presses lies above it.
bool IsOnField(Vec2 screen)
{
    const std::vector<Object*> ui = UiUnder(screen);
    // Nothing under the finger counts as field, and so does the stick when it is in front; any
    // other widget in front keeps the press from the fighters.
    return ui.empty() || ui.front()->GetAbove<MovePad>();
}

} // namespace

void DragManager::OnCreated()
{
    EventManager::Add_Event(UEventType::ShowPopup, this, &DragManager::ShowPopup);
}

void DragManager::ShowPopup()
{
    // A popup closes the press as a plain pointer-up, so it can't turn into a tap later.
    // isDragging may stay set until the next Release or Press clears it.
    End(&IDrag::OnPointerUp);
}

IDrag* DragManager::GetPressed() const
{
    return dynamic_cast<IDrag*>(iDrag.Get());
}

IDrag* DragManager::RayCast(Vec2 point)
{
    static const LayerMask kDragging{Layers::Mask("Dragging")};
    const std::vector<Collider*> touched = Physics::At(point, kDragging);
    const auto nearest = std::ranges::min_element(touched, {}, [point](const Collider* collider) {
        // In a fight only the hero answers a tap, so he goes before those who crowd around him.
        const bool isLast = MapManager::battle() && !collider->object->GetAbove<Hero>();
        // Pairs compare by the flag first, and false sorts before true. In battle a hero 2 away
        // beats a unit 0.5 away; otherwise the flag is false for all and distance decides.
        return std::pair(isLast, Distance(collider->object->Position(), point));
    });
    return nearest == touched.end() ? nullptr : (*nearest)->object->GetAbove<IDrag>();
}

void DragManager::OnLateFrame()
{
    if (PopUpManager::IsAnyPopupShowing())
        return;
    // Added before Press sets it back to 0, so the frame of the press itself doesn't count.
    held += Time::RealDelta();
    const Vec2 screen = Pointer::Position();
    // Press and release are tested separately, so a touch that begins and ends within one frame
    // still gives both.
    if (Pointer::Pressed())
        Press(Pointer::PressPosition());
    if (Pointer::Released())
        Release(screen);
    else if (Pointer::Held() && GetPressed())
        Hold(screen);
}

void DragManager::Press(Vec2 screen)
{
    vStart = screen;
    held = 0;
    isDragging = false;
    IDrag* pressed = IsOnField(screen) ? RayCast(MainCamera::ScreenToWorld(screen)) : nullptr;
    iDrag = dynamic_cast<Component*>(pressed);
    if (pressed)
        pressed->OnPointerDown();
}

void DragManager::Release(Vec2 screen)
{
    // A move of 12 units within 0.1 seconds is a tap; the same move in 0.3 seconds is only a
    // pointer-up.
    const bool isTap = Distance(screen, vStart) < kStill && held < kTapSeconds;
    if (std::exchange(isDragging, false))
        End(&IDrag::OnEndDrag);
    else
        End(isTap ? &IDrag::OnClick : &IDrag::OnPointerUp);
}

void DragManager::Hold(Vec2 screen)
{
    // The caller has checked that a fighter is pressed.
    IDrag& pressed = *GetPressed();
    if (isDragging) {
        const Vec2 point = MainCamera::ScreenToWorld(screen);
        // Leaving the fighter, or having another one come first under the finger, ends the
        // gesture; the rest of the touch then does nothing.
        if (RayCast(point) != &pressed)
            End(&IDrag::OnPointerExit);
        else if (pressed.IsDragAble())
            pressed.OnDrag(point);
    } else if (Distance(screen, vStart) <= kStill) {
        pressed.OnNowButtonDown();
    } else {
        // Set even for a fighter that can't be dragged, so that a finger which returns to its
        // start isn't taken for a tap.
        isDragging = true;
        if (pressed.IsDragAble())
            pressed.OnBeginDrag();
    }
}

void DragManager::End(void (IDrag::*gesture)())
{
    IDrag* pressed = GetPressed();
    iDrag = {}; // first, so that a popup opened by the gesture doesn't end it again
    if (pressed)
        (pressed->*gesture)();
}
