/*
 * Fills cells with pictures, explains signs by a toast, switches between two objects, fits grid
 * cells to a width and turns a pointer's position into the amount of a gauge. The widgets share no
 * state. The grid and the gauge measure their own object and do nothing without the component they
 * change.
 */
#include "core/widgets/ui_parts.h"

#include "core/popups/toast_manager.h"
#include "engine/device/log.h"
#include "engine/time/timer.h"
#include "engine/widgets/parts.h"

const AtStart uiParts{[] { Types::Add<FillAmountController, GridLayoutAlign, OnOff, UiExplained, UiSimple>(); }};

// ---- UiSimple

void UiSimple::Describe(TypeBuilder<UiSimple>& type)
{
    OPTIONAL_FIELDS(type, text, text2, image, image2, image3, oEtc, oEtc2, oEtc3);
    OPERATIONS(type, OnClickUi);
}

void UiSimple::SetNativeSize()
{
    if (image)
        image->SetNativeSize();
}

void UiSimple::ShowImage(bool show)
{
    if (image)
        image->SetEnabled(show);
}

// ---- UiExplained

void UiExplained::Describe(TypeBuilder<UiExplained>& type)
{
    FIELDS(type, key);
    OPERATIONS(type, OnClick_Explain);
}

void UiExplained::OnClick_Explain()
{
    Toast(key);
}

// ---- OnOff

void OnOff::Describe(TypeBuilder<OnOff>& type)
{
    FIELDS(type, oOn, oOff);
}

void OnOff::Set(bool on)
{
    // The visibility of oOn is the state itself: IsOn reads it back, and no flag is kept beside
    // it.
    Show(oOn, on);
    Show(oOff, !on);
}

// ---- GridLayoutAlign

void GridLayoutAlign::Describe(TypeBuilder<GridLayoutAlign>& type)
{
    FIELDS(type, itemWidth);
}

void GridLayoutAlign::OnEnabled()
{
    // The layout has given the grid its width by then.
    NextFrame(this, 1, [this] {
        auto* grid = object->Get<GridGroup>();
        if (!grid || itemWidth <= 0)
            return;
        const float padding = grid->padding.left + grid->padding.right;
        const float width = LocalRect(*object).Size().x - padding;
        // Rounded down, so that the cells grow rather than shrink: a width of 500 and an itemWidth
        // of 120 give 4 cells of 125. If not even one fits, a single cell takes the whole width.
        const int count = static_cast<int>(width / itemWidth);
        Log::Info("width: {}, padding: {}, count: {}", width, padding, count);
        grid->cell.x = width / static_cast<float>(std::max(count, 1));
    });
}

// ---- FillAmountController

void FillAmountController::Fill(const PointerEvent& event)
{
    const auto* rect = object->Get<RectTransform>();
    const std::optional<Vec2> point = rect ? rect->LocalPoint(event.position) : std::nullopt;
    auto* image = object->Get<Image>();
    if (!point || !image || rect->Size().x <= 0)
        return;
    // Measured from the left edge, wherever the origin lies: with an edge at -100 and a width of
    // 200, a point at 50 gives 0.75. A finger drawn past either end stays at 0 or 1.
    image->amount = std::clamp((point->x - rect->Local().min.x) / rect->Size().x, 0.0f, 1.0f);
    OnFillAmountChanged.Raise(image->amount);
}
