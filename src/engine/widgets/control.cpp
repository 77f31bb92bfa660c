/*
 * Turns pointer events into clicks, switches and slider values. Toggle and Slider both store the
 * new state and update their parts through SetSilently, then run the template's actions, then
 * raise Changed, so listeners already find the new state.
 */
#include "engine/widgets/control.h"

#include "engine/widgets/image.h"

void Control::Describe(TypeBuilder<Control>& type)
{
    FIELDS(type, interactable, pressedColor, disabledColor);
}

Color Control::TintBelow() const
{
    // Switched off wins over pressed, also when a group above is the reason.
    if (!Answers())
        return disabledColor;
    return isPressed ? pressedColor : Color{};
}

// ---- Button

void Button::Describe(TypeBuilder<Button>& type)
{
    type.Base<Control>();
    FIELDS(type, onClick);
}

void Button::SetAction(std::function<void()> action)
{
    onClick = {};
    clicked = {};
    AddAction(std::move(action));
}

void Button::OnPointerClick(const PointerEvent& event)
{
    // Click itself does not ask Answers, so a call from code works on a switched-off button too.
    if (event.button == 0 && Answers())
        Click();
}

void Button::RunActions()
{
    Event<> added = clicked; // the template's actions may replace them, for the next click
    onClick.Run(*object);
    // Only the local copy is used from here on, since the actions may have destroyed the button.
    added.Raise();
}

// ---- Toggle

void Toggle::Describe(TypeBuilder<Toggle>& type)
{
    type.Base<Control>();
    FIELDS(type, on, onChange);
    OPTIONAL_FIELDS(type, mark);
}

void Toggle::SetSilently(bool newOn)
{
    on = newOn;
    if (mark)
        mark->SetActive(on);
}

void Toggle::Set(bool newOn)
{
    if (on == newOn)
        return;
    SetSilently(newOn);
    onChange.Run(*object);
    Changed.Raise(newOn);
}

void Toggle::OnPointerClick(const PointerEvent& event)
{
    if (event.button == 0 && Answers())
        Set(!on);
}

// ---- Slider

void Slider::Describe(TypeBuilder<Slider>& type)
{
    type.Base<Control>();
    FIELDS(type, value, onChange);
    OPTIONAL_FIELDS(type, bar, knob);
}

void Slider::SetSilently(float newValue)
{
    value = std::clamp(newValue, 0.0f, 1.0f);
    if (bar)
        bar->amount = value;
    if (knob) {
        knob->SetAnchors({value, 0.5f}, {value, 0.5f});
        // Keeps the knob inside: with a width of 200, a knob of 20 and pivot 0.5, its centre goes
        // from 10 at value 0 to 190 at value 1.
        knob->SetAnchoredPosition({KnobWidth() * (knob->Anchors().pivot.x - value), 0});
    }
}

void Slider::Set(float newValue)
{
    const float before = value;
    SetSilently(newValue);
    // Compared after clamping, so Set(1.5) on a full slider tells nobody.
    if (value == before)
        return;
    onChange.Run(*object);
    Changed.Raise(value);
}

void Slider::Pick(const PointerEvent& event)
{
    const Rect area = LocalRect(*object);
    const float way = area.Size().x - KnobWidth();
    // The inverse of the knob's placing: in the same 200, a press at 100 gives (100 - 10) / 180 =
    // 0.5. Presses past the ends are clamped by Set.
    if (event.button == 0 && Answers() && way > 0)
        Set((object->World().Inverse(event.position).x - area.min.x - KnobWidth() / 2) / way);
}

void Slider::OnPointerDown(const PointerEvent& event)
{
    // Without the base call the slider would not show its pressed tint.
    Control::OnPointerDown(event);
    Pick(event);
}

void Slider::OnDrag(const PointerEvent& event)
{
    Pick(event);
}
