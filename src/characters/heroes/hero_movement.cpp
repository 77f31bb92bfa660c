// How the hero walks: under the pad, along paths to enemies, barrels and doors.
#include "battle/maps/map_manager.h"
#include "battle/roster/unit_manager.h"
#include "characters/heroes/hero.h"
#include "core/events/event_manager.h"
#include "core/sound/sound_manager.h"
#include "engine/animation/animator.h"
#include "engine/lists.h"
#include "engine/physics/physics.h"
#include "field/records/team.h"

namespace {

constexpr float kFootStepInterval = 0.3f;
constexpr float kAutoMoveWallSkin = 0.02f; // kept from a wall
constexpr float kNoMove = 0.001f;          // a step of this length leads nowhere

// The pad knows 20 directions. The last one and the first lie a little further apart than the others.
constexpr int kDirections = 20;
constexpr float kTurn = 360 / 20.1f;

Vec2 NearestPadDirection(Vec2 pad)
{
    static const auto kAll = [] {
        std::array<Vec2, kDirections> directions;
        for (int i = 0; i < kDirections; ++i)
            directions[i] = Vec2::FromAngle(kTurn * static_cast<float>(i));
        return directions;
    }();
    return *std::ranges::max_element(kAll, {}, [pad](Vec2 direction) { return Dot(direction, pad); });
}

// A circle that slides along walls instead of going through them.
struct Slider
{
    LayerMask walls;
    float radius;
    const Object& self;

    std::optional<Physics::Hit> FindWall(Vec2 from, Vec2 delta) const
    {
        constexpr float kOpposing = -0.01f; // walls that it moves away from, or along, don't count
        const float length = delta.Length();
        if (length <= 0)
            return {};
        std::array<Physics::Hit, 8> hits;
        const int count = Physics::CastCircle(hits, from, radius, delta / length, length + kAutoMoveWallSkin, walls);
        for (const Physics::Hit& hit : std::span(hits).first(static_cast<size_t>(count)))
            if (!hit.collider->object->IsBelow(self) && Dot(delta / length, hit.normal) < kOpposing)
                return hit;
        return {};
    }

    static Vec2 UpTo(const Physics::Hit& wall, Vec2 delta)
    {
        return delta.Normalized() * std::max(wall.distance - kAutoMoveWallSkin, 0.0f);
    }

    // Moves up to a wall, along it, and past the next one: between walls side by side it touches a corner of each.
    Vec2 Slide(Vec2 from, Vec2 delta) const
    {
        constexpr int kWalls = 3; // between more there is no way
        Vec2 done, before;
        for (int i = 0; i < kWalls && delta.Length() > kNoMove; ++i) {
            const auto wall = FindWall(from + done, delta);
            if (!wall)
                return done + delta;
            const Vec2 first = UpTo(*wall, delta);
            done += first;
            delta -= first;
            delta -= wall->normal * Dot(wall->normal, delta);
            if (Dot(delta, before) < 0) // back into the one that it has just slid along
                break;
            before = wall->normal;
        }
        return done;
    }
};

} // namespace

// ---- The pad

bool Hero::IsPadNotMoveAble() const
{
    return IsDead() || team != kPlayer;
}

void Hero::PadBeginDrag()
{
    if (IsPadNotMoveAble())
        return;
    autoBarrel.ClearTarget();
    ResetPath();
    wallCollider->SetEnabled(true);
    _isMovingByPad = true;
    _footStep.Stop();
    _footStep = Every(this, {.period = kFootStepInterval, .first = 0}, [] { Sound_Manager::Play_Sound("FootSteps"); });
}

void Hero::PadDrag(Vec2 way)
{
    if (IsPadNotMoveAble())
        return;
    if (!_isMovingByPad) // the pad was held while the hero came back
        PadBeginDrag();
    vDir = NearestPadDirection(way);
    UpdateMove();
    SetState(State::Move);
    Look(vDir);
    trDirection->LookAlong(vDir);
}

void Hero::PadEndDrag()
{
    if (IsPadNotMoveAble())
        return;
    _isMovingByPad = false;
    vDir = {};
    StateChanged(State::None); // he may count as idle already, and still run on the spot
    SetState(State::Idle);
    _footStep.Stop();
}

// ---- Going for enemies

bool Hero::IsAuto() const
{
    const bool isSteered = _isMovingByPad || (isHeroSelfMove && team == kPlayer);
    return !isSteered && !_isBarrelIn && path.corners.empty();
}

bool Hero::GoOnErrand()
{
    constexpr float kThere = 0.5f;
    const Map* map = MapManager::GetMap();
    const std::optional<Vec2> place =
        map && !_isMovingByPad && !IsDead() ? map->GetErrand(GetPos(), isHeroSelfMove) : std::nullopt;
    if (!place)
        return false;
    if (Distance(GetPos(), *place) <= kThere) {
        if (FindNearest()) // he fights meanwhile
            return false;
        if (GetState() == State::Move)
            SetState(State::Idle);
        return true;
    }
    if (path.corners.empty() || Distance(path.corners.back(), *place) > kThere)
        CalculatePath(*place);
    return !path.corners.empty();
}

void Hero::FindEnemy()
{
    BattleEntity* found = FindNearest();
    target = found;
    if (!found) {
        ResetPath();
        SetState(State::Idle);
    } else if (!Contains(rangeUnits, found, &FighterRef::Get))
        CalculatePath(GroundOf(*found));
}

// A stun or the end of a fight may stop him on his way. Then he stands there, and walks on later.
void Hero::UpdateMove()
{
    const bool isShown = animator->Current() == GetMoveAnimation();
    if (isShown == IsLock())
        PlayAnimation(isShown ? "Idle" : "Move");
}

// ---- Paths

Vec2 Hero::GetNavMeshOrigin() const
{
    constexpr float kThickestWall = 3; // he may have stopped within one
    return Navigation::Nearest(GetPos(), kThickestWall).value_or(GetPos());
}

void Hero::CalculatePath(Vec2 point)
{
    WalkTo(point, State::Move);
}

void Hero::WalkTo(Vec2 point, State walking)
{
    if (!Navigation::FindPath(GetNavMeshOrigin(), point, path))
        return;
    cornerIndex = 0;
    wallCollider->SetEnabled(false);
    SetState(walking);
    UpdateMove();
}

void Hero::OnPhysicsStep()
{
    if (IsLock())
        return;
    if (path.corners.empty()) {
        rg->Move(vDir * GetMoveSpeed() * Time::Delta());
        return;
    }
    constexpr float kArrived = 0.1f;
    const float speed = GetMoveSpeed();
    const Vec2 way = FollowPath(speed);
    if (cornerIndex + 1 == path.corners.size() && Distance(GetPos(), path.corners.back()) <= kArrived) {
        ResetPath();
        return;
    }
    const Vec2 delta = GetAutoMoveDeltaWithoutWallPierce(way.Normalized() * (speed * Time::Delta()));
    rg->Move(delta);
    if (delta.Length() <= kNoMove) {
        autoBarrel.OnBlocked();
        ResetPath();
    }
}

Vec2 Hero::GetAutoMoveDeltaWithoutWallPierce(Vec2 delta) const
{
    const Slider slider{wallCollider->Meets(), wallCollider->WorldRadius(), *object};
    return slider.radius > 0 ? slider.Slide(wallCollider->WorldCenter(), delta) : delta;
}

void Hero::Teleport(Vec2 position)
{
    Walker::Teleport(position);
    ResetPath();
}

// ---- To a door

void Hero::Auto_Goto_Open(Vec2 point)
{
    constexpr float kPathInterval = 0.5f;
    constexpr float kTriggerInterval = 3, kTriggerPause = 0.05f;
    EndAutoGoto();
    autoBarrel.StartGoto();
    if (!autoBarrel.IsBusy())
        ResetPath();
    // A door in which he already stands notices him once his collider was off; the delay lets him take the prizes.
    _autoColliderToggle = Every(this, kTriggerInterval, [this] {
        if (autoBarrel.IsBusy())
            return;
        circleCollider2D->SetEnabled(false);
        After(this, kTriggerPause, [this] { circleCollider2D->SetEnabled(true); });
    });
    _autoGoto = Every(this, kPathInterval, [this, point] {
        if (IsActive() && !autoBarrel.IsBusy() && !_isMovingByPad)
            WalkTo(point, State::Move_Force);
    });
    autoGotoFrame = Time::FrameNumber();
    EventManager::Add_Event(UEventType::KelmirRoomChanged, this, &Hero::KelmirRoomChanged);
}

void Hero::EndAutoGoto()
{
    autoBarrel.EndGoto();
    _autoGoto.Stop();
    _autoColliderToggle.Stop();
    EventManager::Remove_Event(UEventType::KelmirRoomChanged, this, &Hero::KelmirRoomChanged);
}

void Hero::KelmirRoomChanged()
{
    if (Time::FrameNumber() == autoGotoFrame) // this is still about the room that he leaves
        return;
    StayHere();
}

void Hero::StayHere()
{
    EndAutoGoto();
    ResetPath();
    StateChanged(State::None);
    SetState(State::Idle);
}
