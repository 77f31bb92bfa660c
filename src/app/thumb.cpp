/*
 * Stands in for the player's thumb by sending the events of the pad. CleverThumb asks WayOutOf in
 * each frame and drags only while an orb is coming; ClumsyThumb switches between drags in a random
 * direction and rests, each of random length.
 */
#include "app/thumb.h"

#include "battle/fighters/battle_entity.h"
#include "battle/projectiles/flying_shots.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "core/events/event_manager.h"
#include "engine/random/random.h"
#include "engine/time/time.h"

namespace {

// The way aside for a hero whom an orb would hit within a second. Zero: he can stay where he is.
Vec2 WayOutOf(const BattleEntity& hero)
{
    constexpr ProjectTileType kOrb = ProjectTileType::Ef_Atk_Token_RedRoom_5;
    constexpr float kNear = 4, kWidth = 1.2f;
    if (ProjectTileManager::GetProjectTileCount(kOrb) == 0)
        return {};
    for (const auto* orb : ProjectTileManager::instance->object->AllBelow<ProjectTile_Shoot>(true)) {
        // Splits the gap into a part along the orb's course and one across it. Course (1, 0) and
        // gap (3, 0.5) give 3 ahead and 0.5 aside, a hit, so he goes to (0, 1), the side he is on
        // already.
        const Vec2 course = Vec2::FromAngle(orb->object->Rotation()), gap = hero.GetPos() - orb->GetPos();
        const float ahead = Dot(course, gap), aside = Cross(course, gap);
        if (orb->GetProjectTileType() == kOrb && ahead > 0 && ahead < kNear && std::abs(aside) < kWidth)
            return Vec2{-course.y, course.x} * (aside < 0 ? -1.f : 1.f);
    }
    return {};
}

} // namespace

void CleverThumb::OnFrame()
{
    const BattleEntity* hero = UnitManager::GetHero();
    const Vec2 way = hero && !hero->IsDead() ? WayOutOf(*hero) : Vec2();
    // The last state is kept so that begin and end are sent once each.
    const bool wasMoving = std::exchange(isMoving, way != Vec2());
    if (isMoving != wasMoving)
        EventManager::Invoke_Event(isMoving ? UEventType::PadBeginDrag : UEventType::PadEndDrag);
    if (isMoving)
        EventManager::Invoke_Event(UEventType::PadDrag, way);
}

void ClumsyThumb::OnFrame()
{
    constexpr float kShortest = 0.4f, kLongest = 1.6f;
    left -= Time::Delta();
    // While time stands still, nothing switches.
    if (left > 0 || Time::Scale() == 0)
        return;
    left = Random::Float(kShortest, kLongest);
    isMoving = !isMoving;
    if (isMoving)
        EventManager::Invoke_Event(UEventType::PadDrag, Vec2::FromAngle(Random::Float(0, 360)));
    else
        EventManager::Invoke_Event(UEventType::PadEndDrag);
}
