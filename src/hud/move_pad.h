// MovePad: the stick with which the player steers the hero: by touch anywhere on its area, or with the keys W, A, S, D.
// It only announces the direction (PadBeginDrag, PadDrag, PadEndDrag) and moves nothing of the battle itself.
#pragma once

#include "engine/input/pointer_events.h"
#include "engine/time/tween.h"
#include "engine/widgets/group.h"

enum class PopUpState : int32_t;

enum class PadType : uint8_t // what its base does
{
    Floating, // jumps to where the touch begins
    Mobility, // and follows a finger that leaves it
    Fixed
};
template <>
inline constexpr auto kEnumNames<PadType> =
    EnumNames<PadType>({{"floating", PadType::Floating}, {"mobility", PadType::Mobility}, {"fixed", PadType::Fixed}});

class MovePad final : public Component, public DragHandler
{
public:
    static void Describe(TypeBuilder<MovePad>& type);

    static inline SceneInstance<MovePad> instance;

    static void EnableCollider(bool enable); // a drag ends when the area is hidden
    static void SetAlpha(float alpha);
    static bool IsDragging() { return instance && instance->isDragging; }
    static bool IsToLearn(); // whether the player has yet to learn steering: other hints wait for that
    static Vec2 KeysWay();   // the direction of the held keys, also while the battle stands still

    void OnBeginDrag(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnEndDrag(const PointerEvent&) override { EndDrag(); }

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnDisabled() override { Release(); }

private:
    void PhaseChanged();
    void ShowPopup(PopUpState popup);
    void HeroDead() { EndDrag(); }

    void Steer(Vec2 way);
    void EndDrag();
    void EndKeys();
    void Release();
    bool IsHintNeeded() const;
    Vec2 Follow(Vec2 pointer); // moves base and knob; gives the way from the base to the finger

    bool isDragging = false;
    Vec2 finger;           // its offset from the base when it last steered
    bool isMoving = false; // by keys
    bool hasSteered = false;

    PadType padType{};
    Vec2 vInit;
    float _radius = 0;
    Ref<Object> oCollider; // the area that takes touches
    Ref<Object> trImage;   // the base, with the knob and a mark on its rim below it
    Ref<Object> ball, trRadius;
    Ref<Group> canvasGroup;
    Ref<Object> hint; // how to steer, until the player has done it once
};
