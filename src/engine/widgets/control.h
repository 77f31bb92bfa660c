// Controls: what the player presses. While pressed or switched off, a control tints all that is drawn below its object.
#pragma once

#include "engine/input/pointer_events.h"
#include "engine/templates/actions.h"
#include "engine/time/event.h"
#include "engine/widgets/group.h"
#include "engine/widgets/image.h"

class Control : public Component, public TintsBelow, public PressHandler
{
public:
    bool interactable = true;
    Color pressedColor{0.78f, 0.78f, 0.78f};
    Color disabledColor{0.6f, 0.6f, 0.6f, 0.7f};

    static void Describe(TypeBuilder<Control>& type);

    bool Answers() const { return interactable && Interactable(*object); } // groups above may say no

    Color TintBelow() const override;
    void OnPointerDown(const PointerEvent& event) override { isPressed = event.button == 0; }
    void OnPointerUp(const PointerEvent&) override { isPressed = false; }
    void OnPointerExit(const PointerEvent&) override { isPressed = false; }
    void OnDisabled() override { isPressed = false; }

private:
    bool isPressed = false;
};

// A click on it runs its actions: those of the template, then those added by code.
class Button : public Control, public ClickHandler
{
public:
    static void Describe(TypeBuilder<Button>& type);

    void AddAction(std::function<void()> action) { clicked.Add(std::move(action)); }
    void SetAction(std::function<void()> action); // in place of all others

    // What a click does; derived buttons do more. May be called from code, whatever lies over the button.
    virtual void Click() { RunActions(); }
    void OnPointerClick(const PointerEvent& event) override;

protected:
    void RunActions(); // works on when the button is hidden or destroyed meanwhile

private:
    Actions onClick;
    Event<> clicked;
};

// Two states. `mark` is the part that is shown while it is on.
class Toggle final : public Control, public ClickHandler
{
public:
    Event<bool> Changed;

    static void Describe(TypeBuilder<Toggle>& type);

    bool IsOn() const { return on; }
    void Set(bool newOn);
    void SetSilently(bool newOn);

    void OnCreated() override { SetSilently(on); }
    void OnPointerClick(const PointerEvent& event) override;

private:
    bool on = false;
    Ref<Object> mark;
    Actions onChange;
};

// A value from 0 to 1, picked by pressing and dragging anywhere on its rectangle. `bar` is an image that is filled up
// to the value, `knob` an object that stands there; it never leaves the rectangle, so that all of it can be pressed.
class Slider final : public Control, public DragHandler
{
public:
    Event<float> Changed;

    static void Describe(TypeBuilder<Slider>& type);

    float Value() const { return value; }
    void Set(float newValue); // raises Changed when it is another one
    void SetSilently(float newValue);

    void OnCreated() override { SetSilently(value); }
    void OnPointerDown(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    bool WantsDrag(Vec2 direction) const override { return std::abs(direction.x) >= std::abs(direction.y); }

private:
    void Pick(const PointerEvent& event);
    float KnobWidth() const { return knob ? knob->Size().x : 0; }

    float value = 0;
    Ref<Image> bar;
    Ref<RectTransform> knob;
    Actions onChange;
};
