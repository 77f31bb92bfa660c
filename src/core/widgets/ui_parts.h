// Small widgets that many screens are made of.
#pragma once

#include "engine/call.h"
#include "engine/input/pointer_events.h"
#include "engine/text/label.h"
#include "engine/time/event.h"
#include "engine/widgets/parts.h"

#include <functional>

// A cell with up to two texts, three pictures and three extra objects; a layout has those it needs.
class UiSimple : public Component
{
public:
    Ref<Label> text, text2;
    Ref<Image> image, image2, image3;
    Ref<Object> oEtc, oEtc2, oEtc3;
    int64_t etc = 0; // for the cell's owner

    static void Describe(TypeBuilder<UiSimple>& type);

    void SetText(std::string newText) { ::SetText(text, std::move(newText)); }
    void SetText2(std::string newText) { ::SetText(text2, std::move(newText)); }
    void SetSprite(SpriteRef sprite) { ::SetSprite(image, sprite); }
    void SetSprite2(SpriteRef sprite) { ::SetSprite(image2, sprite); }
    void SetNativeSize(); // `image` gets the size of its sprite
    void ShowEtc(bool show) { Show(oEtc, show); }
    void ShowEtc2(bool show) { Show(oEtc2, show); }
    void ShowEtc3(bool show) { Show(oEtc3, show); }
    void ShowImage(bool show);

    void AddCallBack(std::function<void()> action) { onClicked = std::move(action); } // in place of the last one
    void OnClickUi() { Call(onClicked); }

private:
    std::function<void()> onClicked;
};

// A sign that tells what it means when it is tapped.
class UiExplained final : public Component
{
public:
    static void Describe(TypeBuilder<UiExplained>& type);

    void OnClick_Explain();

private:
    std::string key; // of the text
};

// Shows one of two objects.
class OnOff : public Component
{
public:
    int etc = 0; // for the owner

    static void Describe(TypeBuilder<OnOff>& type);

    void Set(bool on);
    bool IsOn() const { return oOn && oOn->ActiveSelf(); }

private:
    Ref<Object> oOn, oOff;
};

// Widens the cells of its grid until as many as fit side by side fill the width.
class GridLayoutAlign : public Component
{
public:
    float itemWidth = 0; // at least

    static void Describe(TypeBuilder<GridLayoutAlign>& type);

    void OnEnabled() override;
};

// A gauge that is set by pressing it or drawing over it.
class FillAmountController : public Component, public PressHandler, public DragHandler
{
public:
    Event<float> OnFillAmountChanged;

    void OnPointerDown(const PointerEvent& event) override { Fill(event); }
    void OnDrag(const PointerEvent& event) override { Fill(event); }

private:
    void Fill(const PointerEvent& event);
};
