// The hands with which tutorials point at something.
#pragma once

#include "engine/text/label.h"
#include "field/effects/effect_base.h"

class RectTransform;

class Ef_TouchHand_InGame final : public EffectBase
{
public:
    static inline SceneInstance<Ef_TouchHand_InGame> instance;

    static void Describe(TypeBuilder<Ef_TouchHand_InGame>& type);

    void PlayAnimation(const std::string& animationName);
    void SetOverrideSorting(bool above); // the rest of the battle's UI
    void PointAt(Object& target);        // from the side where the screen has room
    // Shows how to drag the first card to a place of the field, which is asked for each time; false without a hand.
    static bool ShowDragging(std::function<Vec2()> place);
    static bool IsShown() { return instance && instance->object->ActiveInHierarchy(); }
    static void Delete();

    void Show(Ef_Type newType, Object* parent) override;
    void OnCreated() override;

private:
    void TakeCard();
    void MoveCard(float seconds);

    std::function<Vec2()> goal;
};

// Follows a thing of the lobby, with a frame around it and a word about it. It is no child of what it points at: groups
// there would make room for it, and popups would take it along into the next scene. So it has to hide by itself while a
// finger could not reach its target.
class Ef_TouchHand_Lobby final : public Component
{
public:
    static void Describe(TypeBuilder<Ef_TouchHand_Lobby>& type);

    void Show(const Object& target, const std::string& say = {});
    void HideOnAnyButtonClick() { HideOnClick(false); } // once he has seen it
    void HideOnClick(bool ofTarget = true);
    void Hide();
    const Object* Target() const { return tr.Get(); }
    bool IsPointing() const { return picture->ActiveInHierarchy(); }

    void OnLateFrame() override;

private:
    void OnButtonClicked(Component* button);
    void PlaceNote(const Rect& target, bool isLow);

    Ref<const Object> tr;
    bool waitsForTarget = false; // hides only when the target itself is clicked
    float seen = 0;              // seconds since it appeared or he tapped on
    Ref<Object> picture;
    Ref<Object> hand;
    Ref<RectTransform> spot, note; // the frame around the target; the box of the text
    Ref<Label> text;
};
