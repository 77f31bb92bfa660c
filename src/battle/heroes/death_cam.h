// DeathCam: while the hero is dead the pad moves the camera. It goes back to what it showed before when this is gone.
#pragma once

class Body;

class DeathCam final : public Component
{
public:
    void OnCreated() override;
    void OnPhysicsStep() override;
    void OnDisabled() override;
    void OnRemoved() override;

private:
    void PadDrag(Vec2 way) { vDir = way.Normalized(); }
    void PadEndDrag() { vDir = {}; }

    Ref<Body> rg;
    Vec2 vDir;
    Ref<Object> formerTarget;
    Vec2 formerPlace;
};
