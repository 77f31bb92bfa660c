#include "field/effects/touch_hands.h"

#include "core/events/event_manager.h"
#include "core/tutorials/tr_tuto.h"
#include "core/widgets/ui_button.h"
#include "engine/animation/animator.h"
#include "engine/device/screen.h"
#include "engine/templates/type_builder.h"
#include "engine/time/timer.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/rect_transform.h"
#include "field/camera/main_camera.h"
#include "field/effects/effect_manager.h"

#include <algorithm>

const AtStart touchHands{[] { Types::Add<Ef_TouchHand_InGame, Ef_TouchHand_Lobby>(); }};

namespace {

bool IsLow(Vec2 place)
{
    return place.y < Screen::Size().y / 2;
}

// Things in the lower half are pointed at from above: below them the hand would leave the screen.
float Facing(bool isLow)
{
    return isLow ? 180.0f : 0.0f;
}

// Where the fingertip lies on a target without covering its text.
Vec2 Fingertip(const Rect& target)
{
    const Vec2 center = target.Center();
    const float beside = target.Size().y * 0.35f;
    return center + Vec2{0, IsLow(center) ? beside : -beside};
}

// Some targets are a part of their button, others hold it.
bool BelongTogether(const Object& target, const Object& other)
{
    return other.IsBelow(target) || target.IsBelow(other);
}

// Whether a finger at `place` would press the target, or a part of it.
bool IsReachable(const Object& target, Vec2 place)
{
    if (!target.ActiveInHierarchy())
        return false;
    const std::vector<Object*> hit = UiUnder(place);
    return !hit.empty() && BelongTogether(target, *hit.front());
}

} // namespace

bool CoversButton(const Rect& area)
{
    for (const float x : {area.min.x, area.Center().x, area.max.x})
        for (const float y : {area.min.y, area.Center().y, area.max.y}) {
            const std::vector<Object*> hit = UiUnder({x, y});
            if (!hit.empty() && hit.front()->GetAbove<UiButton>())
                return true;
        }
    return false;
}

// ---- Ef_TouchHand_InGame

void Ef_TouchHand_InGame::Describe(TypeBuilder<Ef_TouchHand_InGame>& type)
{
    type.Base<EffectBase>();
    OPERATIONS(type, TakeCard, MoveCard);
}

void Ef_TouchHand_InGame::OnCreated()
{
    EffectBase::OnCreated();
    instance.Set(this);
}

void Ef_TouchHand_InGame::Show(Ef_Type newType, Object* parent)
{
    EffectBase::Show(newType, parent);
    SetOverrideSorting(false);
}

void Ef_TouchHand_InGame::PlayAnimation(const std::string& animationName)
{
    object->Get<Animator>()->Play(animationName);
}

void Ef_TouchHand_InGame::SetOverrideSorting(bool above)
{
    constexpr int kLifted = 100; // below popups
    if (above)
        SetOrder(*object, kLifted);
    else
        ClearOrder(*object);
}

void Ef_TouchHand_InGame::PointAt(Object& target)
{
    object->SetParent(&target);
    object->SetLocalPosition({});
    const auto* rect = target.Get<RectTransform>();
    const Vec2 place = rect ? Fingertip(rect->WorldBounds()) : target.Position();
    object->SetPosition(place);
    object->SetLocalRotation(Facing(IsLow(place)));
}

bool Ef_TouchHand_InGame::ShowDragging(std::function<Vec2()> place)
{
    constexpr float kUntilMove = 0.5f;
    Object* card = TrTuto::TryGetTr(TutoType::InGame_Card);
    auto* shown = card ? EffectManager::Create<Ef_TouchHand_InGame>(Ef_Type::Ef_TouchHand_InGame, card) : nullptr;
    if (!shown)
        return false;
    shown->goal = std::move(place);
    shown->SetOverrideSorting(true);
    After(shown, kUntilMove, [shown, life = shown->life] {
        if (shown->life == life) // it may point at something else by then
            shown->PlayAnimation("Dragging");
    });
    return true;
}

void Ef_TouchHand_InGame::TakeCard()
{
    object->SetLocalPosition({});
}

void Ef_TouchHand_InGame::MoveCard(float seconds)
{
    motion = Tween::Move(object, MainCamera::WorldToScreen(goal()), seconds).Ease(Ease::InOutSine).RealTime();
}

void Ef_TouchHand_InGame::Delete()
{
    if (instance)
        instance->Hide();
}

// ---- Ef_TouchHand_Lobby

void Ef_TouchHand_Lobby::Describe(TypeBuilder<Ef_TouchHand_Lobby>& type)
{
    FIELDS(type, picture, hand, spot, note, text);
}

void Ef_TouchHand_Lobby::Show(const Object& target, const std::string& say)
{
    EventManager::Remove_Event(UEventType::ButtonClicked, this, &Ef_TouchHand_Lobby::OnButtonClicked);
    tr = &target;
    text->text = say;
    note->object->SetActive(!say.empty());
    picture->SetActive(false); // until the layout knows where the target is
    seen = 0;
    object->SetActive(true);
}

void Ef_TouchHand_Lobby::OnLateFrame()
{
    const auto* rect = tr ? tr->Get<RectTransform>() : nullptr;
    if (!rect)
        return Hide();
    const Rect target = rect->WorldBounds();
    const Vec2 center = target.Center();
    picture->SetActive(IsReachable(*tr, center));
    if (!picture->ActiveSelf())
        return;
    seen += Time::RealDelta();
    constexpr Vec2 kMargin{20, 20};
    spot->SetSize(target.Size() + kMargin);
    spot->object->SetPosition(center);
    hand->SetPosition(Fingertip(target));
    hand->SetLocalRotation(Facing(IsLow(center)));
    PlaceNote(target, IsLow(center));
}

// Puts the note beyond the hand or below the target, and inside the screen.
void Ef_TouchHand_Lobby::PlaceNote(const Rect& target, bool isLow)
{
    constexpr float kHand = 170, kEdge = 20;
    const Vec2 half = note->Size() * 0.5f;
    const Vec2 center = target.Center();
    const float left = half.x + kEdge, right = Screen::Size().x - half.x - kEdge;
    // A button at the foot of a popup acts on what stands above it, so the note goes below, to leave that readable.
    const Vec2 foot{std::clamp(center.x, left, right), target.min.y - kEdge - half.y};
    if (isLow && foot.y >= half.y && !CoversButton({foot - half, foot + half})) {
        note->object->SetPosition(foot);
        return;
    }
    const float tip = Fingertip(target).y;
    const float y = isLow ? std::max(target.max.y + kEdge, tip + kHand) + half.y
                          : std::min(target.min.y - kEdge, tip - kHand) - half.y;
    const Vec2 nearest{foot.x, y};
    // The note moves on a little if that keeps other buttons free; if not, it stays as near as it can.
    constexpr int kTries = 10;
    constexpr float kStep = 50;
    Vec2 place = nearest;
    for (int i = 0; i < kTries && CoversButton({place - half, place + half}); ++i)
        place.y += isLow ? kStep : -kStep;
    note->object->SetPosition(CoversButton({place - half, place + half}) ? nearest : place);
}

void Ef_TouchHand_Lobby::HideOnClick(bool ofTarget)
{
    waitsForTarget = ofTarget;
    EventManager::Add_Event(UEventType::ButtonClicked, this, &Ef_TouchHand_Lobby::OnButtonClicked);
}

void Ef_TouchHand_Lobby::OnButtonClicked(Component* button)
{
    constexpr float kNotices = 1; // seconds
    const bool isTarget = tr && BelongTogether(*tr, *button->object);
    if (isTarget || (!waitsForTarget && seen >= kNotices))
        Hide();
    else
        seen = 0; // he taps on, and looks when he pauses
}

void Ef_TouchHand_Lobby::Hide()
{
    tr = nullptr;
    object->SetActive(false);
    EventManager::Remove_Event(UEventType::ButtonClicked, this, &Ef_TouchHand_Lobby::OnButtonClicked);
}
