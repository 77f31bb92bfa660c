// MainCamera: follows the hero and shows the battle. It stands on an object that follows; the camera is a child of it,
// which shakes.
#pragma once

#include "core/events/event_manager.h"
#include "engine/time/tween.h"

class Camera;

// Fits the game's area to the screen: all of it is visible, the longer side shows more.
class CameraSetting final : public Component
{
public:
    static void Describe(TypeBuilder<CameraSetting>& type);

    void Init() { InitCamera(gameWidth, gameHeight, unitSize); }
    void InitCamera(float width, float height, float unit);
    float GetSize() const { return unitSize; }
    void SetSize(float size) { InitCamera(gameWidth, gameHeight, size); }

    void OnCreated() override { Init(); }

private:
    float gameWidth = 1080, gameHeight = 1920; // in pixels
    float unitSize = 100;                      // pixels of one unit: the zoom
    Ref<Camera> mainCamera;
};

class MainCamera final : public Component
{
public:
    static inline SceneInstance<MainCamera> instance;
    static constexpr std::array<float, 2> arrZoom{50.25f, 54.2f}; // the first one is a battle's

    static void Describe(TypeBuilder<MainCamera>& type);

    // All of these do nothing, or give the origin, in scenes without battle.
    static void SetTarget(Object* target); // from now on, and at once
    static void SetZoom(float size, bool isTween);
    static void Shake(float duration, float strength, int vibrato, float randomness);
    static Vec2 GetPos();
    static Vec2 ScreenToWorld(Vec2 point); // of the screen in UI units, as pointer positions
    static Vec2 WorldToScreen(Vec2 point);

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnLateFrame() override;

private:
    void UnitDrag(const EventArgs& args);
    void Follow();

    Ref<Camera> cam;
    Ref<CameraSetting> cameraSetting;
    Vec2 vOffset; // added to the target's position
    Ref<Object> trTarget;
    bool _stopFollowing = false; // the player drags a unit
    Tween zoom;
};
