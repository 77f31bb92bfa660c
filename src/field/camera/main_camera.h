// MainCamera: shows the battle and follows the hero. It moves its own object; the camera is a child of that, so that it
// can shake meanwhile.
#pragma once

#include "engine/drawing/camera.h"
#include "engine/time/tween.h"

// Fits the game's area into whatever screen there is: all of it is visible, the longer side shows more.
class CameraSetting final : public Component
{
public:
    static void Describe(TypeBuilder<CameraSetting>& type);

    void Init() { InitCamera(gameWidth, gameHeight, unitSize); }
    void InitCamera(float width, float height, float unit);
    float GetSize() const { return unitSize; }
    void SetSize(float size) { InitCamera(gameWidth, gameHeight, size); }

    void OnCreated() override { Init(); }
    void OnLateFrame() override { Init(); } // the window may have changed

private:
    float gameWidth = 720, gameHeight = 1280; // in pixels
    float unitSize = 100;                     // pixels of one unit: the zoom
    Ref<Camera> mainCamera;
};

class MainCamera final : public Component
{
public:
    static inline SceneInstance<MainCamera> instance;
    static constexpr std::array<float, 2> arrZoom{50.25f, 54.2f}; // battles use the first one

    static void Describe(TypeBuilder<MainCamera>& type);

    // Without a battle these do nothing, or give the origin.
    static void SetTarget(Object* target); // jumps to the target, then follows it
    static void SetZoom(float size, bool isTween);
    static void Shake(float duration, float strength, int vibrato, float randomness);
    static Vec2 GetPos();
    static Vec2 ScreenToWorld(Vec2 point); // `point` on the screen, as pointer positions give it
    static Vec2 WorldToScreen(Vec2 point);

    void OnCreated() override;
    void OnLateFrame() override;

private:
    void UnitDrag(bool begins) { _stopFollowing = begins; }
    void Follow();

    Ref<Camera> cam;
    Ref<CameraSetting> cameraSetting;
    Vec2 vOffset; // from the target to the camera
    Ref<Object> trTarget;
    bool _stopFollowing = false; // while the player drags a unit
    Tween zoom;
};
