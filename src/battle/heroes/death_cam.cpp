/*
 * Lends the camera to this object for as long as it exists. Creation keeps the camera's former
 * target and place, the pad events set a direction, and each physics step moves the body along it.
 * Disabling gives the camera back, while removal drops the listeners.
 */
#include "battle/heroes/death_cam.h"

#include "battle/camera/main_camera.h"
#include "engine/physics/body.h"

void DeathCam::OnCreated()
{
    rg = object->Get<Body>();
    formerTarget = MainCamera::GetTarget();
    formerPlace = MainCamera::GetPos();
    MainCamera::SetTarget(object);
    EventManager::Add_Event(UEventType::PadDrag, this, &DeathCam::PadDrag);
    EventManager::Add_Event(UEventType::PadEndDrag, this, &DeathCam::PadEndDrag);
}

void DeathCam::OnPhysicsStep()
{
    constexpr float kSpeed = 10;
    rg->Move(vDir * kSpeed * Time::Delta());
}

void DeathCam::OnDisabled()
{
    // When something else has taken the camera meanwhile, giving it back would tear it away from
    // there.
    if (MainCamera::GetTarget() != object)
        return;
    MainCamera::SetTarget(formerTarget);
    if (!formerTarget)
        MainCamera::instance->object->SetPosition(formerPlace);
}

void DeathCam::OnRemoved()
{
    EventManager::Remove_Event(UEventType::PadDrag, this, &DeathCam::PadDrag);
    EventManager::Remove_Event(UEventType::PadEndDrag, this, &DeathCam::PadEndDrag);
}
