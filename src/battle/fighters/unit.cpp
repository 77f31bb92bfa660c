/*
 * Carries a unit from landing through walking, fighting and recall to its death. UpdateUnit
 * searches and attacks while the unit isn't locked; FindEnemy and RecallToHero lay a path, and
 * OnPhysicsStep turns it into velocity. SetState drops orders during Summoned and Move_Force, so
 * the code that ends these calls StateChanged with None before it asks for a new state. Death is
 * delayed: GetDamage starts a flash timer, and when UpdateFlash sees it run out, EndDamaged
 * revives the unit or gives it back to UnitManager.
 */
#include "battle/fighters/unit.h"

#include "battle/fighters/crowd_control.h"
#include "battle/fighters/fighter_info.h"
#include "battle/fighters/figure.h"
#include "battle/fighters/follow_hero.h"
#include "battle/fighters/unit_dragger.h"
#include "battle/fighters/unit_range.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/roster/unit_manager.h"
#include "core/local/local_saving.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "core/sound/sound_manager.h"
#include "core/widgets/ui_button.h"
#include "engine/animation/animator.h"
#include "engine/call.h"
#include "engine/device/application.h"
#include "engine/device/log.h"
#include "engine/lists.h"
#include "engine/physics/physics.h"
#include "field/camera/main_camera.h"
#include "field/effects/effect_manager.h"
#include "field/effects/hp_bar.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/units/unit_helper.h"

const AtStart units{[] { Types::Add<Unit>(); }};

namespace {

// Units that stand are heavier, so that they push aside those that walk.
constexpr float kWalkingMass = 1;
constexpr float kStandingMass = 100;

// A factor on the move speed while recalled: 2 becomes 10.
constexpr float kRecallHaste = 5;
constexpr float kRecallDistance = 1.5f; // from the hero; nearer units stay where they are
constexpr float kProgressLook = 0.5f;   // seconds between looks at how far it has come
constexpr float kNearHero = 2, kNearRecallPoint = 1;

// A hit darkens the unit at once, then its colour returns. Only after that a killed unit dies.
constexpr float kFlashDark = 0.04f, kFlashFades = 0.12f, kFlashEnds = 0.2f;
constexpr Color kFlashColor{0, 0, 0, 1};
constexpr float kBossFlash = 0.5f; // less: a boss is hit all the time and would stay a black shape

} // namespace

void Unit::Describe(TypeBuilder<Unit>& type)
{
    type.Base<Walker>();
    OPERATIONS(type, Animation_Attack, PlaySound_Attack, PlaySound_Etc_1, PlaySound_Etc_2, PlaySound_Etc_3);
}

// ---- Life

void Unit::SetUnit(UnitType newType, Team newTeam, const ExtraData& extra)
{
    attackCnt = 0;
    BattleEntity::SetUnit(newType, newTeam, extra);
    BreakOff();
    const UnitRow& row = UnitManager::GetData(unitType);
    distType = row.DistType;
    SetStats();
    SetHp(GetFullHp() * extraData.GetHpRatio());
    SetMaterial(LocalSaving::GetOption().low);
    hpBar->SetTeam(team);
    hpBar->ShowOnlyWhenHurt(!row.IsBoss);
    hpBar->SetShield(row.ShieldType == 1 || row.ShieldType == 2);
    Arrive();

    constexpr float kSafeAfterRevival = 1.5f;
    // A revived unit gets at least 1.5 seconds, or the team's stat if that is longer. Synergy_22
    // below also covers units that were not revived; the longer time counts, they don't add up.
    _inevitableTimer =
        extraData.revived ? std::max(kSafeAfterRevival, TeamStat(StatType::All_Unit_Revive_Invincible)) : 0;
    if (HasTeamStat(StatType::Synergy_22))
        _inevitableTimer = std::max(_inevitableTimer, TeamStat(StatType::Synergy_22));
    if (extraData.revived && HasTeamStat(StatType::Revival_Atk_Buff))
        AddCC(CC::Of(CrowdControl::Att, CrowdControl::AttUpByRevival, TeamStat(StatType::Revival_Atk_Buff),
                     TeamStat(StatType::Revival_Atk_Buff, 1)));
    // A flash left over from the life before must not run on into this one, as its end would call
    // EndDamaged.
    flashTime = -1;
    Tint({});
    // The member is emptied before the call, so the callback runs for this spawn only and may
    // itself set one for the next.
    Call(std::exchange(onSetUnit, {}));
}

void Unit::Arrive()
{
    EnableCollider(false); // until it is there
    Activate_UnitRange(false);
    // SetState would refuse Summoned if the unit were still dead, recalled or already Summoned;
    // None clears the way. Collider and range come back on in UpdateState, when the landing
    // animation has given way to the idle one.
    StateChanged(State::None);
    SetState(State::Summoned);
    directionChangeInterval = 0;
}

void Unit::Settle()
{
    BreakOff();
    SetStats(); // the side's stats may have changed while it waited
    Arrive();
}

void Unit::BreakOff()
{
    rangeUnits.clear();
    target = {};
    SetCoolTime(0);
}

void Unit::Dead()
{
    BreakOff();
    BattleEntity::Dead();
    rg->SetVelocity({});
    // Comes last: from here on the unit belongs to UnitManager again, so its fight and its
    // velocity have to be cleared before.
    UnitManager::Return(*this);
}

GetDamageInfo Unit::GetDamage(SetDamageInfo info)
{
    const GetDamageInfo result = BattleEntity::GetDamage(info);
    // Hits during a flash still take hit points but don't restart it. Otherwise a unit under
    // steady fire would never reach the end of its flash, and that is where it dies.
    if (IsActive() && flashTime < 0) {
        flashTime = 0;
        if (result.dmg > 0)
            spr->Strike(info.attacker, UnitManager::GetData(unitType).IsBoss ? kBossFlash : 1, result.isCri);
    }
    return result;
}

void Unit::UpdateFlash()
{
    if (flashTime < 0)
        return;
    flashTime += Time::Delta();
    if (flashTime >= kFlashEnds) {
        // Cleared before EndDamaged, which may give the unit away.
        flashTime = -1;
        ColorChanged();
        EndDamaged();
        return;
    }
    // Rises to full darkness in 0.04 seconds, holds it until 0.12 and fades until 0.2: at 0.02 and
    // again at 0.16 seconds the value is 0.5. For a boss that is halved to 0.25.
    const float darkness = flashTime < kFlashFades ? std::min(flashTime / kFlashDark, 1.0f)
                                                   : (kFlashEnds - flashTime) / (kFlashEnds - kFlashFades);
    const float darkest = UnitManager::GetData(unitType).IsBoss ? kBossFlash : 1;
    spr->SetColor(Lerp(color, kFlashColor, darkness * darkest));
}

void Unit::EndDamaged()
{
    // The chance of revival is drawn only for a unit without hit points. If it succeeds, the unit
    // goes on in the state it had, with its target and attack count.
    if (!IsDead() || CheckRevival())
        return;
    SetState(State::Dead);
    constexpr StatType kFarewell = StatType::Stat_204_OnDeath_TeamHealHpPct_3;
    if (HasTeamStat(kFarewell) && UnitHelper::IsInLine(unitType, UnitType::Unit_04))
        for (BattleEntity* ally : UnitManager::GetUnits(team))
            ally->HealRatio(TeamStat(kFarewell) / 100);
    Dead();
}

bool Unit::CheckRevival()
{
    if (!MainUiHelper::Is_Lotto(OwnStat(StatType::Revive)))
        return false;
    SetHp(GetFullHp());
    EffectManager::CreateAt(Ef_Type::Ef_Resurrection, GetPos());
    return true;
}

bool Unit::IsLock() const
{
    // Locks out thinking and walking along the path. The flash and a knockback go on regardless.
    return GetState() == State::Summoned || GetState() == State::Dead || BattleEntity::IsLock();
}

bool Unit::IsNotTargetAble() const
{
    // The collider is off from Arrive until the landing ends, so a unit can't be targeted while it
    // lands.
    return IsDead() || !circleCollider2D->Enabled() || (unitDragger && unitDragger->isDragging);
}

bool Unit::AddCC(const CC& cc)
{
    const bool filed = BattleEntity::AddCC(cc);
    // Going idle drops the path. A recalled unit refuses the order and keeps its path for when the
    // stun is over.
    if (filed && cc.type == CrowdControl::Stun)
        SetState(State::Idle);
    return filed;
}

bool Unit::RemoveCC(CrowdControl type, int source)
{
    const bool removed = BattleEntity::RemoveCC(type, source);
    if (removed && type == CrowdControl::Stun)
        SetState(rangeUnits.empty() ? State::Move : State::Atk);
    return removed;
}

// ---- States

void Unit::SetState(State newState)
{
    const State now = GetState();
    // These three states yield to Dead alone. An enemy that comes into range during a recall, for
    // one, asks for Atk in vain; ToIdle makes up for it afterwards.
    const bool isBusy = now == State::Summoned || now == State::Dead || now == State::Move_Force;
    if (newState == now || (isBusy && newState != State::Dead) || !IsActive())
        return;
    StateChanged(newState);
    switch (newState) {
    case State::Summoned: {
        PlayAnimation("Set");
        const UnitRow& row = UnitManager::GetData(unitType);
        if (row.Sort == UnitSort::Unit)
            ShowEf(row.InGrade < UnitGrade::Legend ? Ef_Type::Ef_Landing : Ef_Type::Ef_Landing_Legend);
        rg->SetMass(kStandingMass);
        break;
    }
    case State::Idle:
    case State::Atk:
        // Without this OnPhysicsStep would keep walking the old path while the unit stands and
        // attacks.
        if (IsNavAgentEnabled())
            ResetPath();
        PlayAnimation("Idle");
        if (newState == State::Idle)
            EnableCollider(true);
        rg->SetMass(kStandingMass);
        break;
    case State::Move:
        rg->SetMass(kWalkingMass);
        [[fallthrough]];
    // Entered directly, a recall leaves the mass as it was: a unit called back from standing stays
    // heavy and pushes its way through.
    case State::Move_Force:
        progressLook = kProgressLook;
        // Measures from here, so that CountStops doesn't compare with a place from an earlier
        // walk.
        progressFrom = GetPos();
        stops = 0;
        break;
    case State::Dead:
        EnableCollider(false);
        Activate_UnitRange(false);
        ResetPath();
        break;
    case State::None:
        break;
    }
}

void Unit::ToIdle()
{
    // Enemies already in range don't announce themselves again, so the list decides whether to
    // fight at once.
    SetState(rangeUnits.empty() ? State::Idle : State::Atk);
}

void Unit::Update()
{
    // Runs for locked units too, as a stunned one must still be able to die.
    UpdateFlash();
    if (!IsLock())
        UpdateUnit();
}

void Unit::UpdateUnit()
{
    GetBattleData().TimeFlow();
    switch (GetState()) {
    case State::Idle:
        FindMonster();
        break;
    case State::Move:
        FindMonster();
        UpdateMove();
        GetRoundOthers();
        break;
    case State::Move_Force:
        UpdateMove();
        break;
    case State::Atk:
        if (GetBattleData().coolTime <= 0)
            AttackEnemy();
        break;
    default:
        break;
    }
}

// SetState refuses to end these two states, so they end here, without it.
void Unit::UpdateState()
{
    if (GetState() == State::Move_Force) {
        if (Distance(GetPos(), UnitManager::GetHeroPosition(team)) < kNearHero ||
            Distance(GetPos(), vReCall) < kNearRecallPoint || IsRecallStuck())
            RecallToHeroEnd();
    } else if (GetState() == State::Summoned && IsAnimationPlaying(GetIdleAnimation())) {
        StateChanged(State::None);
        ToIdle();
        EnableCollider(true);
        Activate_UnitRange(true);
    }
}

// ---- Walking

void Unit::FindEnemy()
{
    BattleEntity* found = FindNearest();
    target = found;
    if (!found) {
        SetState(State::Idle);
        return;
    }
    // An enemy in range, or a kind that moves without paths, needs no path; the target is kept all
    // the same.
    if (found == this || !IsNavAgentEnabled() || Contains(rangeUnits, found, &FighterRef::Get))
        return;
    // A unit that holds its ground doesn't go after distant enemies. It fights those that come
    // into its range.
    if (IsStationary()) {
        target = {};
        SetState(State::Idle);
    } else if (CalcPath(GetPos(), GroundOf(*found)))
        SetState(State::Move);
    else if (!IsOnNavMesh(0.1f)) {
        Log::Warning("{} is NOT on NavMesh!", object->name);
        RecoverFromNavMeshMiss();
    }
}

bool Unit::IsStationary() const
{
    return GameManager::mode().placing == ModeRules::Placing::Anytime && GetSort() == UnitSort::Unit;
}

void Unit::RecoverFromNavMeshMiss()
{
    constexpr float kNear = 5;
    // Nothing walkable within 5 units: back to the origin of the map.
    if (!TryTeleportToNearestNavMesh(kNear))
        SetPos({});
}

bool Unit::CalcPath(Vec2 from, Vec2 to)
{
    const bool canLeaveObstacle = GetSort() == UnitSort::Boss; // for others a second search would fail like the first
    if (!Navigation::FindPath(from, to, path) && !(canLeaveObstacle && Navigation::FindPath(GroundOf(*this), to, path)))
        return false;
    // The old index could lie beyond the last corner of the new path.
    cornerIndex = 0;
    return true;
}

bool Unit::IsOnNavMesh(float maxDistance) const
{
    return !Navigation::HasGround() || Navigation::Nearest(GetPos(), maxDistance).has_value();
}

bool Unit::TryTeleportToNearestNavMesh(float maxDistance)
{
    const auto nearest = Navigation::Nearest(GetPos(), maxDistance);
    if (!nearest)
        return false;
    Teleport(*nearest);
    ResetPath();
    return true;
}

void Unit::OnPhysicsStep()
{
    Vec2 way;
    const float speed = GetMoveSpeed();
    // A knockback goes before the path and works on locked units too, but only in a battle.
    if (const CC* knockBack = GetCC(CrowdControl::KnockBack, 0); knockBack && MapManager::battle())
        way = knockBack->vKnock;
    else if (!path.corners.empty() && !IsLock() && !IsNotMoveAble())
        way = FollowPath(speed);
    // Only the direction of the way counts, for a knockback as well: its pace is the unit's own
    // move speed, and a unit with speed 0 isn't pushed.
    rg->SetVelocity(way.Normalized() * speed);
}

float Unit::GetMoveSpeed() const
{
    return BattleEntity::GetMoveSpeed() * (GetState() == State::Move_Force ? kRecallHaste : 1);
}

void Unit::RecallToHero()
{
    if (!IsNavAgentEnabled() || GetMoveSpeed() <= 0 || IsStationary())
        return; // it would never arrive, and a recalled unit doesn't fight
    const Vec2 hero = UnitManager::GetHeroPosition(team), way = hero - GetPos();
    // The small margin keeps a unit that already stands at the recall point from being sent there
    // again.
    if (way.Length() <= kRecallDistance + 0.01f)
        return;
    // With the hero at (10, 0) and the unit at (0, 0) this is (8.5, 0).
    vReCall = hero - way.Normalized() * kRecallDistance;
    if (!CalcPath(GetPos(), vReCall))
        return;
    vReCall = path.corners.back(); // the way may end short of the hero
    SetState(State::Move_Force);
}

int Unit::CountStops(float least)
{
    // Looks twice a second; calls in between return the last count. A single look with enough
    // progress sets it back to 0.
    if ((progressLook -= Time::Delta()) <= 0) {
        progressLook = kProgressLook;
        stops = Distance(std::exchange(progressFrom, GetPos()), GetPos()) < least ? stops + 1 : 0;
    }
    return stops;
}

// In a crowd a recalled unit may not get through, and it doesn't fight until it has arrived.
bool Unit::IsRecallStuck()
{
    constexpr float kLeast = 0.5f;
    // One look with less than 0.5 units covered is enough to give up. While the unit is locked the
    // count rests, since it can't walk then, but a speed of 0 ends the recall at once.
    return GetMoveSpeed() <= 0 || (!IsLock() && CountStops(kLeast) > 0);
}

// Paths avoid walls, but not fighters. A unit that others hold up steps aside and then looks for a new path. If that
// has led nowhere, it tries the other side the next time.
void Unit::GetRoundOthers()
{
    constexpr int kPatience = 4;   // looks
    constexpr float kLeast = 0.2f; // of the way that it could have gone
    constexpr float kAside = 2;    // past the largest of them
    const float speed = GetMoveSpeed();
    // At speed 2 a look counts as a stop below 0.2 units, a fifth of what the unit could have
    // walked. Four in a row take about two seconds.
    if (speed <= 0 || path.corners.empty() || CountStops(kLeast * kProgressLook * speed) < kPatience)
        return;
    stops = 0;
    const Vec2 from = GetPos(), way = path.corners[cornerIndex] - from;
    if (Distance(from, path.corners.back()) < 1) // it has arrived, and waits there
        return;
    // Still within 1 unit of the last sidestep means that it didn't help.
    if (Distance(std::exchange(asideFrom, from), from) < 1)
        isLeft = !isLeft;
    // The way turned by a quarter: for a way along (1, 0) left is (0, 2) and right is (0, -2).
    const Vec2 aside = Vec2{-way.y, way.x}.Normalized() * (isLeft ? kAside : -kAside);
    if (CalcPath(from, from + aside))
        directionChangeInterval = kAside / speed;
}

void Unit::RecallToHeroEnd()
{
    // SetState would refuse to leave Move_Force, so the state is cleared first.
    StateChanged(State::None);
    ToIdle();
}

// ---- Looks and sounds

void Unit::UpdateMove()
{
    const bool isWalking = target || !path.corners.empty(); // a recalled unit has a path, but no target
    // Asks first what is playing, so that the animation isn't started over in each frame.
    if (isWalking && !IsAnimationPlaying(GetMoveAnimation()))
        PlayAnimation("Move");
}

void Unit::PlayAnimation(const std::string& state, bool force)
{
    if (animator && (force || !DoNotPlayAnimation()))
        animator->Play(state);
}

bool Unit::IsAnimationPlaying(const std::string& state) const
{
    return animator && animator->Current() == state;
}

void Unit::SetMaterial(bool low)
{
    const UnitRow& row = UnitManager::GetData(unitType);
    // Other sorts get no rim, whatever the option says.
    if (row.Sort == UnitSort::Unit)
        spr->outline = low ? std::nullopt : std::optional(row.InGrade);
}

void Unit::Activate_UnitRange(bool active)
{
    unitRange->SetActive(active);
}

void Unit::EnableCollider(bool enable)
{
    circleCollider2D->SetEnabled(enable);
}

float Unit::GetVolume() const
{
    constexpr float kLoud = 10, kSilent = 30; // units from the camera
    // Full volume up to 10 units, half at 20, silent from 30 on.
    return std::clamp((kSilent - Distance(MainCamera::GetPos(), GetPos())) / (kSilent - kLoud), 0.0f, 1.0f);
}

void Unit::PlaySound(int which)
{
    // An empty name in the chart means that this kind has no such sound.
    if (const std::string& sound = UnitManager::GetData(unitType).sounds[which]; !sound.empty())
        Sound_Manager::Play_Sound(sound, GetVolume());
}

void Unit::SetPreview()
{
    Walker::SetPreview();
    if (object->ActiveInHierarchy())
        PlayAnimation("Idle");
    if (FollowHero* follow = object->GetBelow<FollowHero>())
        follow->SetEnabled(false);
}

// ---- Pointer

void Unit::OnClick()
{
    ShowRange(false);
    const bool isOpen = Application::isTest || (!MapManager::battle() && !IsDead());
    if (!isOpen || PopUpManager::IsPopupShowing(PopUpState::Popup_UnitInfo))
        return;
    showFighterInfo(*this);
    UiButton::Play_Sound(Sound_UI::Click);
}

void Unit::OnBeginDrag()
{
    const bool isAnytime = GameManager::mode().placing == ModeRules::Placing::Anytime;
    const auto card = UnitManager::GetMyCard(GetId());
    // Units without a card of the player's can't be dragged. Where placing is possible at any
    // time, the card must not be on stage yet; elsewhere the placing phase decides.
    if (card && (isAnytime ? !card->onStage : MapManager::IsPlacing()))
        UnitDragger::BeginDrag(*this);
}
