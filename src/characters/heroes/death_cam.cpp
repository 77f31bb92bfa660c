/*
 * Takes over the camera and turns drags of the pad into a direction; its length doesn't matter, so
 * the speed is the same however far the pad is pulled.
 */
#include "characters/heroes/death_cam.h"

#include "battle/maps/map.h"
#include "battle/maps/map_manager.h"
#include "core/events/event_manager.h"
#include "engine/physics/body.h"
#include "field/camera/main_camera.h"

const AtStart deathCam{[] { Types::Add<DeathCam>(); }};

void DeathCam::OnCreated()
{
    rg = object->Get<Body>();
    MainCamera::SetTarget(object);
    EventManager::Add_Event(UEventType::PadDrag, this, &DeathCam::PadDrag);
    EventManager::Add_Event(UEventType::PadEndDrag, this, &DeathCam::PadEndDrag);
}

void DeathCam::OnPhysicsStep()
{
    constexpr float kSpeed = 10;
    const Vec2 from = object->Position(), to = from + vDir * kSpeed * Time::Delta();
    const Map* map = MapManager::GetMap();
    // Move takes a way, not a place, so the point kept within the map is made relative again.
    rg->Move((map ? map->NearestInMap(to) : to) - from);
}
