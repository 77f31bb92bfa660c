/*
 * Turns touch drags and the keys into the same three events: PadBeginDrag, PadDrag with a
 * direction, and PadEndDrag. Touch handlers only move the stick and remember the way in finger;
 * OnFrame sends it, once a frame, and reads the keys when no drag is on. isDragging and isMoving
 * record which source has begun, so that an end is sent only after a begin. Losing the battle
 * phase or disabling the area releases both.
 */
#include "hud/move_pad.h"

#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "core/events/event_manager.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "engine/device/screen.h"
#include "engine/input/input.h"
#include "engine/storage/preferences.h"
#include "engine/time/time.h"
#include "field/effects/touch_hands.h"

#include <algorithm>

const AtStart movePad{[] { Types::Add<MovePad>(); }};

namespace {

constexpr float kDeadZone = 10; // around the base
constexpr float kAlphaAtFirst = 0.1f, kAlphaInUse = 0.2f;
constexpr const char* kHasSteered = "HasSteered"; // stored once the player has steered

constexpr std::pair<Key, Vec2> kKeys[] = {{Key::A, {-1, 0}}, {Key::D, {1, 0}}, {Key::W, {0, 1}}, {Key::S, {0, -1}}};

} // namespace

void MovePad::Describe(TypeBuilder<MovePad>& type)
{
    FIELDS(type, padType, oCollider, trImage, ball, trRadius, canvasGroup, hint);
}

void MovePad::EnableCollider(bool enable)
{
    if (!instance)
        return;
    // Must come before the area goes off: OnFrame returns early from then on, and keys still held
    // would never send their PadEndDrag.
    if (!enable)
        instance->Release();
    instance->oCollider->SetActive(enable);
}

void MovePad::SetAlpha(float alpha)
{
    if (instance)
        instance->canvasGroup->alpha = alpha;
}

void MovePad::OnCreated()
{
    instance.Set(this);
    oCollider->SetActive(true);
    SetAlpha(kAlphaAtFirst);
    EventManager::Add_Event(UEventType::ShowPopup, this, &MovePad::ShowPopup);
    MapManager::PhaseChanged.Add(this, [this] { PhaseChanged(); });
    EventManager::Add_Event(UEventType::HeroDead, this, &MovePad::HeroDead);
}

void MovePad::OnFirstFrame()
{
    vInit = trImage->LocalPosition();
    // Follow compares this with distances between pointer and base, so it is measured between
    // positions, not taken from a local size.
    _radius = (trRadius->Position() - trImage->Position()).Length();
    hasSteered = Preferences::Has(kHasSteered);
}

bool MovePad::IsToLearn()
{
    return instance && !instance->hasSteered && LocalSaving::GetOption().heroSelf;
}

// Not while an offer is open, nor in the first tutorial, which explains steering itself, nor beside a pointing hand.
bool MovePad::IsHintNeeded() const
{
    return IsToLearn() && oCollider->ActiveSelf() && !PopUpManager::IsPopupShowing(PopUpState::Popup_Buff) &&
           GameManager::tutoType() != TutoType::Tuto_1 && !Ef_TouchHand_InGame::IsShown();
}

void MovePad::Steer(Vec2 way)
{
    EventManager::Invoke_Event(UEventType::PadDrag, way);
    // Only the first steering ever gets past this line and is stored; later calls just send the
    // event.
    if (std::exchange(hasSteered, true))
        return;
    Preferences::Set(kHasSteered, 1);
    Preferences::FlushSoon();
}

// ---- By touch

void MovePad::OnBeginDrag(const PointerEvent& event)
{
    if (!oCollider->ActiveInHierarchy()) // widgets above the area pass their drags on, also while it is off
        return;
    isDragging = true;
    // Stays zero until the finger leaves the dead zone, and OnFrame sends no PadDrag before that.
    finger = {};
    if (padType != PadType::Fixed)
        trImage->SetPosition(event.pressPosition); // not where the drag was noticed: a short push counts, too
    ball->SetLocalPosition({});
    SetAlpha(kAlphaInUse);
    EventManager::Invoke_Event(UEventType::PadBeginDrag);
}

void MovePad::OnDrag(const PointerEvent& event)
{
    if (!isDragging)
        return;
    // Inside the dead zone the former way is kept, so a finger that passes close to the base
    // doesn't stop the hero or make him jitter.
    if (const Vec2 way = Follow(event.position); way.Length() > kDeadZone)
        finger = way;
}

// Places the ball and returns the way from the base to it. Within the radius the ball simply lies
// under the finger; beyond it the type of pad decides whether the ball stops at the rim or the
// base comes along.
Vec2 MovePad::Follow(Vec2 pointer)
{
    const Vec2 base = trImage->Position();
    const Vec2 way = pointer - base, direction = way.Normalized();
    const float beyond = way.Length() - _radius;
    if (beyond <= 0) {
        ball->SetPosition(pointer);
        return way;
    }
    if (padType != PadType::Mobility) {
        // With a radius of 100 and the finger 150 to the right, the ball stops at 100 and the way
        // is (100, 0).
        ball->SetPosition(base + direction * _radius);
        return direction * _radius;
    }
    const Vec2 moved = base + direction * beyond;
    // Here the base moves by the 50 that are beyond, which puts the finger on the rim again.
    // Sideways the whole circle is kept on the screen: at a width of 1000 the base stays between
    // 100 and 900. The screen must be at least two radii wide for the clamp to hold.
    trImage->SetPosition({std::clamp(moved.x, _radius, Screen::Size().x - _radius), moved.y});
    ball->SetPosition(pointer);
    return way;
}

void MovePad::EndDrag()
{
    // Callers needn't know whether a drag is on; without one, no PadEndDrag goes out.
    if (!isDragging)
        return;
    isDragging = false;
    ball->SetLocalPosition({});
    trImage->SetLocalPosition(vInit);
    SetAlpha(0);
    EventManager::Invoke_Event(UEventType::PadEndDrag);
}

// ---- By keys

Vec2 MovePad::KeysWay()
{
    Vec2 direction;
    for (const auto& [key, way] : kKeys)
        if (Keys::Held(key))
            direction += way;
    // A and W together give (-1, 1), which OnFrame shortens to length 1 so that diagonals aren't
    // faster. A and D cancel out and count as no key.
    return direction;
}

void MovePad::OnFrame()
{
    hint->SetActive(IsHintNeeded());
    // A pause leaves isMoving as it is; keys let go meanwhile are noticed, and ended, in the first
    // frame after it.
    if (Time::Scale() == 0 || !oCollider->ActiveInHierarchy())
        return;
    if (isDragging) {
        if (finger != Vec2{})
            Steer(finger); // also while the finger rests: the hero may have stopped to strike
        return;
    }
    const Vec2 direction = KeysWay();
    if (direction == Vec2{}) {
        EndKeys();
        return;
    }
    // The begin is sent once, ahead of the first PadDrag of a run.
    if (!isMoving) {
        isMoving = true;
        EventManager::Invoke_Event(UEventType::PadBeginDrag);
    }
    Steer(direction.Normalized());
}

void MovePad::EndKeys()
{
    if (!isMoving)
        return;
    isMoving = false;
    EventManager::Invoke_Event(UEventType::PadEndDrag);
}

// ---- What takes the stick out of the player's hand

void MovePad::Release()
{
    EndDrag();
    EndKeys();
}

// The hero can be steered only while the battle runs.
void MovePad::PhaseChanged()
{
    // A phase change that leaves the state as it was must not reset the alpha of a stick in use.
    if (oCollider->ActiveSelf() == MapManager::battle())
        return;
    EnableCollider(MapManager::battle());
    SetAlpha(MapManager::battle() ? kAlphaAtFirst : 0);
}

void MovePad::ShowPopup(PopUpState popup)
{
    // Only a touch drag is ended here; keys are read anew by OnFrame once time runs.
    if (popup == PopUpState::Popup_Buff || popup == PopUpState::Popup_Buff2)
        EndDrag();
}
