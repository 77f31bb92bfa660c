/*
 * Leads the hero to barrels, one at a time. Each frame Update drops a target that is gone, checks
 * that automatic play may lead him, chooses a barrel and then either walks him there through
 * Approach or lets him stand in Wait. The way is written into the hero's own path, which he
 * follows himself, and he reports through OnBlocked when a step fails. Barrels that failed are
 * kept in `ignored`, with the life they had, since an object can become another barrel later.
 */
#include "characters/heroes/auto_barrel.h"

#include "battle/objects/map_obj_manager.h"
#include "characters/heroes/hero.h"
#include "engine/lists.h"
#include "engine/physics/collider.h"
#include "field/records/team.h"

namespace {

constexpr float kSearchInterval = 0.25f;
constexpr float kRetargetRatio = 0.6f; // another barrel must be nearer than this part of the way to the chosen one
constexpr float kProgress = 0.25f;     // units that count as progress …
constexpr float kStuckSeconds = 2;     // … within this time
constexpr int kApproachAttempts = 3;
constexpr int kPlacesPerAttempt = 4; // each attempt begins with other places around the barrel
constexpr float kRetriggerSeconds = 1, kWaitTimeout = 4;

constexpr float kSkipSeconds = 3, kSkipSecondsMax = 30; // doubles with each skip
constexpr float kUnreachableSeconds = 3;
constexpr float kPostBreakHold = 1; // time to look at what fell out

constexpr float kGotoGrace = 8, kGotoRange = 10;
constexpr float kGotoProgressGrace = 4; // at least so long for the next barrel after one was broken on the way

constexpr float kAnywhere = std::numeric_limits<float>::max();

} // namespace

bool AutoBarrel::IsAllowed() const
{
    if (hero.isHeroSelfMove || hero._isMovingByPad || hero.team != kPlayer || hero.IsDead())
        return false;
    if (!isGoing)
        return hero.GetState() != BattleEntity::State::Move_Force;
    // On the way to a door time is limited, but a barrel he already stands at may still be
    // finished.
    return Time::SceneTime() < gotoDeadline || IsInRange(barrel);
}

bool AutoBarrel::IsInRange(const OakBarrel* asked) const
{
    return asked && asked->IsInInteractionRange(hero.circleCollider2D);
}

bool AutoBarrel::IsCandidate(const OakBarrel& asked)
{
    if (!asked.CanAutoInteract() || (isGoing && Distance(asked.GetPos(), hero.GetPos()) > kGotoRange))
        return false;
    const auto found = ignored.find(asked.Id());
    if (found == ignored.end())
        return true;
    // An entry whose pause is over stays, so that the next skip of the same barrel counts on from
    // its strikes.
    if (found->second.life == asked.life)
        return Time::SceneTime() >= found->second.until;
    // The object holds another barrel now, which starts without strikes.
    ignored.erase(found);
    return true;
}

bool AutoBarrel::Update()
{
    ForgetLost();
    if (!IsAllowed()) {
        ClearTarget();
        return false;
    }
    ChooseTarget();
    if (!barrel)
        return false;
    if (!IsInRange(barrel))
        return Approach();
    Wait();
    // Wait may just have given the barrel up, in which case he is free again.
    return barrel;
}

void AutoBarrel::ForgetLost()
{
    if (!barrel || (barrel->life == life && barrel->CanAutoInteract()))
        return;
    // The life is compared first: a changed one means that the object was used again, and its
    // state says nothing about the chosen barrel.
    if (barrel->life == life && barrel->IsBroken()) {
        holdUntil = Time::SceneTime() + kPostBreakHold;
        // Only ever extended: with a deadline at 108, a barrel broken at 102 leaves it there, and
        // one broken at 106 moves it to 110.
        gotoDeadline = std::max(gotoDeadline, Time::SceneTime() + kGotoProgressGrace);
    }
    ClearTarget();
    Rest();
}

void AutoBarrel::Rest()
{
    // Other states are left alone, so that a strike or a forced move isn't cut short.
    if (hero.GetState() == BattleEntity::State::Move)
        hero.SetState(BattleEntity::State::Idle);
}

// ---- The choice

void AutoBarrel::ChooseTarget()
{
    // A barrel within reach is taken at once, without waiting for the search timer or the hold. No
    // path is needed.
    if (OakBarrel* near = FindInRange(); near && near != barrel)
        SetTarget(*near, {});
    searchTimer -= Time::Delta();
    if (searchTimer > 0)
        return;
    // The timer isn't set during the hold, so the search begins as soon as the hold ends.
    if (!barrel) {
        if (Time::SceneTime() < holdUntil)
            return;
        searchTimer = kSearchInterval;
        TakeNearest(kAnywhere);
    } else if (!IsInRange(barrel)) {
        searchTimer = kSearchInterval;
        // With the chosen barrel 5 away, another must be nearer than 3. Without this margin he
        // could turn back and forth between two that are about equally far.
        TakeNearest(kRetargetRatio * Distance(barrel->GetPos(), hero.GetPos()));
    }
}

OakBarrel* AutoBarrel::FindInRange()
{
    OakBarrel* nearest = nullptr;
    float limit = kAnywhere;
    MapObjManager::Visit(MapObjType::OakBarrel, [&](MapObj& laid) {
        auto& asked = static_cast<OakBarrel&>(laid);
        const float distance = Distance(asked.GetPos(), hero.GetPos());
        if (distance < limit && IsInRange(&asked) && IsCandidate(asked)) {
            nearest = &asked;
            limit = distance;
        }
    });
    return nearest;
}

void AutoBarrel::TakeNearest(float maxDistance)
{
    OakBarrel* nearest = nullptr;
    NavPath way, tried;
    const Vec2 origin = hero.GetNavMeshOrigin();
    for (MapObj* laid : MapObjManager::GetMapObjs(MapObjType::OakBarrel)) {
        auto* asked = static_cast<OakBarrel*>(laid);
        const float distance = Distance(asked->GetPos(), hero.GetPos());
        // Distance is compared before a path is sought, and each barrel found lowers the limit, so
        // the costly search is made only for those that could still win.
        if (distance >= maxDistance || !IsCandidate(*asked))
            continue;
        tried.Clear();
        if (!IsInRange(asked) && !asked->TryGetAutoApproachPath(origin, tried)) {
            // The strikes are carried over but not raised: having no path from here now isn't a
            // failed attempt.
            ignored[asked->Id()] = {asked->life, Time::SceneTime() + kUnreachableSeconds, StrikesOf(*asked)};
            continue;
        }
        nearest = asked;
        maxDistance = distance;
        std::swap(way, tried);
    }
    if (nearest && nearest != barrel)
        SetTarget(*nearest, way);
}

void AutoBarrel::SetTarget(OakBarrel& chosen, const NavPath& way)
{
    barrel = chosen;
    life = chosen.life;
    hero.target = {};
    hero.ResetPath();
    // Set after ResetPath, which would drop it again. It is empty for a barrel in reach.
    hero.path = way;
    // Progress is measured from here, or the distance to the last barrel's places would count.
    pathStart = progressPosition = hero.GetPos();
    stuckTimer = waitTimer = 0;
    attempt = 0;
    blocked = retriggered = false;
}

void AutoBarrel::ClearTarget()
{
    // Update calls this each frame while he isn't allowed to break barrels. Without a barrel the
    // path belongs to something else and must stay.
    if (barrel)
        hero.ResetPath();
    barrel = nullptr;
    searchTimer = stuckTimer = waitTimer = 0;
    attempt = 0;
    blocked = retriggered = false;
}

void AutoBarrel::Reset()
{
    ClearTarget();
    ignored.clear();
    holdUntil = gotoDeadline = 0;
}

void AutoBarrel::StartGoto()
{
    isGoing = true;
    gotoDeadline = Time::SceneTime() + kGotoGrace;
}

// ---- On the way and there

bool AutoBarrel::Approach()
{
    waitTimer = 0;
    retriggered = false;
    if (IsStuck()) {
        hero.ResetPath();
        // The first two failures try places from 4 and then from 8 on; the third gives the barrel
        // up.
        if (++attempt >= kApproachAttempts) {
            Skip();
            return false;
        }
    }
    if (hero.path.corners.empty()) {
        if (!barrel->TryGetAutoApproachPath(hero.GetNavMeshOrigin(), attempt * kPlacesPerAttempt, hero.path)) {
            Skip();
            return false;
        }
        hero.cornerIndex = 0;
        pathStart = hero.GetPos();
    }
    // The path leads around walls already, and the collider could catch on their corners. Repeated
    // each frame, because Idle and Atk switch it on again.
    hero.wallCollider->SetEnabled(false);
    hero.SetState(BattleEntity::State::Move);
    return true;
}

bool AutoBarrel::IsStuck()
{
    if (Distance(hero.GetPos(), progressPosition) >= kProgress) {
        progressPosition = hero.GetPos();
        stuckTimer = 0;
    } else
        stuckTimer += Time::Delta();
    // The exchange stands first so that the flag is used up on every call. A blocked start counts
    // as stuck at once, without the two seconds.
    if (!std::exchange(blocked, false) && stuckTimer < kStuckSeconds)
        return false;
    stuckTimer = 0;
    return true;
}

void AutoBarrel::OnBlocked()
{
    constexpr float kSamePlace = 0.01f;
    // Only a hero who could walk but never left the start of his path is blocked. One who stops
    // later is left to the stuck timer.
    if (barrel && hero.GetMoveSpeed() > 0 && Distance(hero.GetPos(), pathStart) <= kSamePlace)
        blocked = true;
}

void AutoBarrel::Wait()
{
    hero.ResetPath();
    stuckTimer = 0;
    attempt = 0;
    if (hero.GetState() != BattleEntity::State::Atk)
        hero.SetState(BattleEntity::State::Idle);
    waitTimer += Time::Delta();
    if (waitTimer >= kWaitTimeout)
        Skip();
    else if (waitTimer >= kRetriggerSeconds && !retriggered && !barrel->IsHeroIn()) {
        retriggered = true;
        barrel->RetriggerHero();
    }
}

int AutoBarrel::StrikesOf(const OakBarrel& asked) const
{
    const auto* found = FindValue(ignored, asked.Id());
    return found && found->life == asked.life ? found->strikes : 0;
}

void AutoBarrel::Skip()
{
    const int strikes = StrikesOf(*barrel) + 1;
    // The pauses are 3, 6, 12 and 24 seconds, then 30 from the fifth strike on.
    const float pause = std::min(kSkipSeconds * std::exp2(static_cast<float>(strikes - 1)), kSkipSecondsMax);
    ignored[barrel->Id()] = {barrel->life, Time::SceneTime() + pause, strikes};
    // Last, as the lines above still need the barrel.
    ClearTarget();
    Rest();
}
