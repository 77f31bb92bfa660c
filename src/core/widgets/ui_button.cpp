/*
 * Gives buttons their actions, sounds and long presses. A press starts a timer for the hold time;
 * when that is over, OnHeld puts a ticking one in its place, which runs the long-press actions.
 * Both use the same `hold`, so release, leaving and disabling end whichever phase is running.
 */
#include "core/widgets/ui_button.h"

#include "core/events/event_manager.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/sound/sound_manager.h"

const AtStart uiButton{[] { Types::Add<UiButton, UiHoldArea, UiLongButton, UiLongPressButton>(); }};

// ---- UiButton

void UiButton::Describe(TypeBuilder<UiButton>& type)
{
    type.Base<Button>().Field("sound", &UiButton::_soundUI).Field("type", &UiButton::btnType);
    OPERATIONS(type, ShowPopUp);
}

void UiButton::Click()
{
    EventManager::Invoke_Event(UEventType::ButtonClicked, this);
    RunActions();
    Play_Sound(_soundUI);
}

void UiButton::ShowPopUp(PopUpState popup)
{
    PopUpManager::ShowPopUp(popup);
}

void UiButton::Play_Sound(Sound_UI sound)
{
    if (sound == Sound_UI::Click)
        Sound_Manager::Play_Sound("Okay");
    else if (sound == Sound_UI::Close)
        Sound_Manager::Play_Sound("No");
}

// ---- UiHoldArea

void UiHoldArea::Describe(TypeBuilder<UiHoldArea>& type)
{
    FIELDS(type, onDown, onUp);
}

// ---- Long presses

void UiLongButton::Describe(TypeBuilder<UiLongButton>& type)
{
    type.Base<UiButton>().Field("holdTime", &UiLongButton::requiredHoldTime);
    FIELDS(type, onLongPress);
}

void UiLongButton::SetLongPress(std::function<void()> action)
{
    // Empties the template's list, so that only the new action is left. With an empty action, too,
    // OnPointerDown starts no timer.
    onLongPress = {};
    longPress = std::move(action);
}

void UiLongButton::OnPointerDown(const PointerEvent& event)
{
    UiButton::OnPointerDown(event);
    if (event.button == 0 && Answers() && (longPress || !onLongPress.Empty()))
        hold = After(this, requiredHoldTime, [this] { OnHeld(); });
}

void UiLongButton::OnHeld()
{
    // Sounds once, when the hold time is over, and not with each tick.
    Play_Sound(_soundUI);
    // The ticks of UiLongButton end after one; UiLongPressButton sets no count and goes on. With
    // the default times its actions run about 2.1, 2.2 and 2.3 s after the press, and so on.
    hold = Every(this, LongPressTicks(), [this] {
        const auto added = longPress; // the template's actions may replace it
        onLongPress.Run(*object);
        if (added)
            added();
    });
}

void UiLongButton::OnPointerUp(const PointerEvent& event)
{
    UiButton::OnPointerUp(event);
    hold.Stop();
}

void UiLongButton::OnPointerExit(const PointerEvent& event)
{
    UiButton::OnPointerExit(event);
    hold.Stop();
}

void UiLongButton::OnDisabled()
{
    // Ends the hold of a button that is hidden under the finger, without waiting for a release.
    UiButton::OnDisabled();
    hold.Stop();
}

void UiLongPressButton::Describe(TypeBuilder<UiLongPressButton>& type)
{
    type.Base<UiLongButton>();
    FIELDS(type, interval);
}
