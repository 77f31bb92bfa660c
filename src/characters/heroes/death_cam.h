// DeathCam: on maps where the camera follows the hero, the player moves it with the pad while the hero is dead.
#pragma once

class Body;

class DeathCam final : public Component
{
public:
    void OnCreated() override;
    void OnPhysicsStep() override;

private:
    void PadDrag(Vec2 way) { vDir = way.Normalized(); }
    void PadEndDrag() { vDir = {}; }

    Ref<Body> rg;
    Vec2 vDir;
};
