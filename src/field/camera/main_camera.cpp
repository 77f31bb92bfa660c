/*
 * Turns a zoom in pixels per unit into the camera's size and keeps MainCamera's object on its
 * target. The static calls reach the scene's camera through `instance`, which OnCreated sets.
 * CameraSetting works the size out again in each late frame from its stored fields, so changing
 * the zoom means changing `unitSize`, not the camera.
 */
#include "field/camera/main_camera.h"

#include "core/assets/asset_manager.h"
#include "core/events/event_manager.h"
#include "engine/device/screen.h"

// ---- CameraSetting

void CameraSetting::Describe(TypeBuilder<CameraSetting>& type)
{
    FIELDS(type, gameWidth, gameHeight, unitSize, mainCamera);
}

void CameraSetting::InitCamera(float width, float height, float unit)
{
    gameWidth = width;
    gameHeight = height;
    unitSize = unit;
    const Vec2 screen = Screen::Size();
    const float aspect = screen.x / screen.y;
    // With 720 x 1280 at 100 pixels a unit, a 1920 x 1080 screen is wide enough, so the height
    // stays 1280 and the size is 6.4. A 1000 x 2000 screen is too narrow: 720 / 0.5 shows 1440
    // pixels of height, and the size is 7.2.
    const float shownHeight = width / height <= aspect ? height : width / aspect;
    mainCamera->size = shownHeight / unit / 2;
}

// ---- MainCamera

void MainCamera::Describe(TypeBuilder<MainCamera>& type)
{
    FIELDS(type, cam, cameraSetting, vOffset);
}

void MainCamera::OnCreated()
{
    instance.Set(this);
    if (!AssetManager::Get().recording) // a recording has a zoom of its own
        SetZoom(arrZoom[0], false);
    EventManager::Add_Event(UEventType::UnitDrag, this, &MainCamera::UnitDrag);
}

void MainCamera::OnLateFrame()
{
    if (!_stopFollowing)
        Follow();
}

void MainCamera::Follow()
{
    if (trTarget)
        object->SetPosition(trTarget->Position() + vOffset);
}

void MainCamera::SetTarget(Object* target)
{
    if (!instance)
        return;
    instance->trTarget = target;
    instance->Follow();
}

void MainCamera::SetZoom(float size, bool isTween)
{
    MainCamera* camera = instance;
    if (!camera)
        return;
    CameraSetting& setting = *camera->cameraSetting;
    // A tween still running would go on overwriting the new zoom, also one that is set at once.
    camera->zoom.Kill();
    if (isTween)
        camera->zoom =
            Tween::Value(camera, setting.GetSize(), size, 1, [&setting](float now) { setting.SetSize(now); });
    else
        setting.SetSize(size);
}

void MainCamera::Shake(float duration, float strength, int vibrato, float randomness)
{
    if (instance && instance->cam)
        Tween::ShakePosition(instance->cam->object, duration, strength, vibrato, randomness);
}

Vec2 MainCamera::GetPos()
{
    return instance ? instance->object->Position() : Vec2{};
}

Vec2 MainCamera::ScreenToWorld(Vec2 point)
{
    return instance && instance->cam ? instance->cam->ScreenToWorld(point) : Vec2{};
}

Vec2 MainCamera::WorldToScreen(Vec2 point)
{
    return instance && instance->cam ? instance->cam->WorldToScreen(point) : Vec2{};
}

const AtStart camera{[] { Types::Add<CameraSetting, MainCamera>(); }};
