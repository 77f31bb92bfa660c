/*
 * Keeps the enabled cameras in one list and converts points between screen and world. The list
 * holds plain pointers, which OnEnabled adds and OnDisabled takes out.
 */
#include "engine/drawing/camera.h"

#include "engine/device/screen.h"

namespace {
std::vector<Camera*> shownCameras;
}

void Camera::Describe(TypeBuilder<Camera>& type)
{
    FIELDS(type, size, viewport, layers, order, background);
}

void Camera::OnEnabled()
{
    shownCameras.push_back(this);
}

void Camera::OnDisabled()
{
    std::erase(shownCameras, this);
}

const std::vector<Camera*>& Camera::Shown()
{
    // Sorted at each call, since `order` is a public field that can change at any time; equal ones
    // stay as they were.
    std::ranges::stable_sort(shownCameras, {}, &Camera::order);
    return shownCameras;
}

Camera* Camera::Main()
{
    return Shown().empty() ? nullptr : Shown().front();
}

// The height is fixed and the width follows the screen's shape: size 5 on 1080 × 1920 units gives
// a half of 2.8125 × 5.
Rect Camera::View() const
{
    const Vec2 shown = Screen::Size() * viewport.Size();
    const Vec2 half{shown.y > 0 ? size * shown.x / shown.y : size, size};
    return {object->Position() - half, object->Position() + half};
}

Vec2 Camera::ScreenToWorld(Vec2 point) const
{
    const Rect view = View(), area{viewport.min * Screen::Size(), viewport.max * Screen::Size()};
    const Vec2 part{(point.x - area.min.x) / area.Size().x, (point.y - area.min.y) / area.Size().y};
    return view.min + part * view.Size();
}

Vec2 Camera::WorldToScreen(Vec2 point) const
{
    const Rect view = View(), area{viewport.min * Screen::Size(), viewport.max * Screen::Size()};
    const Vec2 part{(point.x - view.min.x) / view.Size().x, (point.y - view.min.y) / view.Size().y};
    return area.min + part * area.Size();
}
