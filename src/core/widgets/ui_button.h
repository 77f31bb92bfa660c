// Buttons of the game: each click is announced on the bus, then the button's actions run, then it sounds; also when the
// first of these hides or destroys the button.
#pragma once

#include "engine/time/timer.h"
#include "engine/widgets/control.h"

enum class PopUpState : int32_t; // popup_state.h names them

enum class Sound_UI
{
    Click,
    Close,
    None
};
template <>
inline constexpr auto kEnumNames<Sound_UI> =
    EnumNames<Sound_UI>({{"click", Sound_UI::Click}, {"close", Sound_UI::Close}, {"none", Sound_UI::None}});

// What a click means to those who watch ButtonClicked.
enum class BtnType
{
    Normal,
    DoNotHidePopup,
    Mix
};
template <>
inline constexpr auto kEnumNames<BtnType> = EnumNames<BtnType>({{"normal", BtnType::Normal},
                                                                {"doNotHidePopup", BtnType::DoNotHidePopup},
                                                                {"mix", BtnType::Mix}});

class UiButton : public Button
{
public:
    BtnType btnType{};

    static void Describe(TypeBuilder<UiButton>& type);

    void SetEvent(std::function<void()> action) { SetAction(std::move(action)); } // in place of all others
    void Click() override;

    void ShowPopUp(PopUpState popup); // for templates: onClick="ShowPopUp(Popup_Quest)"

    static void Play_Sound(Sound_UI sound);

protected:
    Sound_UI _soundUI{};
};

// Acts while it is held.
class UiHoldArea final : public Component, public PressHandler
{
public:
    static void Describe(TypeBuilder<UiHoldArea>& type);

    void OnPointerDown(const PointerEvent&) override { onDown.Run(*object); }
    void OnPointerUp(const PointerEvent&) override { onUp.Run(*object); }
    void OnPointerExit(const PointerEvent&) override { onUp.Run(*object); }

private:
    Actions onDown, onUp;
};

// Held for `requiredHoldTime` of the game's time, and 0.1 s longer, it runs a second list of actions, once. The release
// is a click all the same.
class UiLongButton : public UiButton
{
public:
    static void Describe(TypeBuilder<UiLongButton>& type);

    void SetLongPress(std::function<void()> action); // in place of all others

    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent& event) override;
    void OnDisabled() override;

protected:
    virtual Ticks LongPressTicks() const { return {.period = 0.1f, .count = 1}; }

private:
    void OnHeld();

    float requiredHoldTime = 2;
    Actions onLongPress;
    std::function<void()> longPress;
    Timer hold;
};

// The same, again and again while it is held.
class UiLongPressButton : public UiLongButton
{
public:
    static void Describe(TypeBuilder<UiLongPressButton>& type);

protected:
    Ticks LongPressTicks() const override { return {.period = interval}; }

private:
    float interval = 0.1f;
};
