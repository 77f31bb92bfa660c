/*
 * Gives enemies their strength, their way and their death. FindEnemy picks a fighter or, on a map
 * with a nexus, a path to it; Animation_Attack then strikes or hands over to a volley. Hit points
 * and attack are the numbers of the spawn record times factors from the map and from the player's
 * stats. In a fight, dying takes two steps: EndDamaged starts the clip, and Dead waits for the
 * clip's callback.
 */
#include "characters/monsters/monster.h"

#include "battle/fighters/battle_helper.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "characters/weapons/shots.h"
#include "core/assets/asset_manager.h"
#include "core/sound/sound_manager.h"
#include "engine/device/log.h"
#include "engine/physics/body.h"
#include "field/camera/main_camera.h"
#include "field/effects/effect_manager.h"
#include "field/effects/hp_bar.h"
#include "rules/stats/stat_type.h"
#include "rules/units/unit_helper.h"

const AtStart monsters{[] { Types::Add<Monster>(); }};

namespace {

// The player's stats weaken and curse monsters, whatever side they are on.

float Weakened(StatType stat)
{
    constexpr float kMost = 90;
    // The stat is a percentage: 30 leaves a factor of 0.7, while 95 counts as 90 and leaves 0.1,
    // so the factor never reaches zero.
    return 1 - std::min(StatManager::GetStatValue(stat, kPlayer), kMost) / 100;
}

float Cursed(StatType stat)
{
    // The value itself is the factor, not a percentage. Without the stat it must be 1, as it is
    // multiplied in.
    return StatManager::IsStat(stat, kPlayer) ? StatManager::GetStatValue(stat, kPlayer) : 1; // curses add up
}

std::optional<Vec2> GetNexusPos()
{
    const Map* map = MapManager::GetMap();
    return map ? map->GetNexusPos() : std::nullopt;
}

} // namespace

void Monster::Describe(TypeBuilder<Monster>& type)
{
    type.Base<Unit>();
    OPERATIONS(type, AnimationCallBack_Attack, AnimationCallBack_Die, Landed);
}

// ---- Life

void Monster::SetUnit(UnitType newType, Team newTeam, const ExtraData& extra)
{
    Unit::SetUnit(newType, newTeam, extra);
    hpBar->Show(!AssetManager::Get().recording);
    ResetCoolTime();
    constexpr float kArrivingBoss = 1000; // nobody pushes it aside
    if (GetSort() == UnitSort::Boss)
        rg->SetMass(kArrivingBoss);
}

void Monster::EndDamaged()
{
    // Further hits on a falling monster end here, so that clip, dust and sound don't start again.
    if (!IsDead() || GetState() == State::Dead)
        return;
    hpBar->Show(false);
    PlayAnimation("Die", true);
    SetState(State::Dead);
    ThrowUpDust(Ef_Type::Ef_Death);
    Sound_Manager::Play_Sound("MonsterDead", GetVolume());
}

// The dust belongs to the ground, so it stays when a fallen monster has disappeared.
void Monster::ThrowUpDust(Ef_Type kind)
{
    constexpr float kBoss = 3; // times that of others
    if (EffectBase* dust = EffectManager::CreateAt(kind, GetPos()))
        dust->MultiplyScale(GetSort() == UnitSort::Boss ? kBoss : 1);
}

void Monster::Landed()
{
    ThrowUpDust(Ef_Type::Ef_Landing);
    MainCamera::Shake(0.4f, 0.8f, 16, 50);
    Sound_Manager::Play_Sound("MonJumpDown");
}

// ---- Numbers

void Monster::GrowTo(float fullHp)
{
    // Scaling by the ratio keeps the other factors: a record of 200 that gives 400 in full becomes
    // 300 for GrowTo(600). The present full hit points must not be 0.
    extraData.hp *= fullHp / GetFullHp();
    SetStats();
}

float Monster::GetHpMultiply() const
{
    const bool isBoss = GetSort() == UnitSort::Boss;
    // A boss reads its own stat instead of the one for other monsters. With a map factor of 2, 25
    // percent down and a curse of 1.5, the result is 2.25 times that of Unit.
    return Unit::GetHpMultiply() * MapManager::GetMapHpUp() *
           Weakened(isBoss ? StatType::Boss_Hp_Down : StatType::Monster_Hp_Down) * Cursed(StatType::Curse_Mon_Hp_Up);
}

float Monster::GetAttMultiply() const
{
    return Unit::GetAttMultiply() * MapManager::GetMapAttUp() * Weakened(StatType::Monster_Atk_Down) *
           Cursed(StatType::Curse_Mon_Atk_Up);
}

float Monster::GetMoveSpeedMultiply() const
{
    return Weakened(StatType::Monster_MoveSpeed_Down);
}

float Monster::GetBaseHp(UnitType type)
{
    return UnitHelper::GetUnitHp(type, GameManager::outData().GetUnitLv(type)) * MapManager::GetMapHpUp();
}

float Monster::GetBaseAtt(UnitType type)
{
    return UnitHelper::GetUnitAtk(type, GameManager::outData().GetUnitLv(type)) * MapManager::GetMapAttUp();
}

// ---- The blow

void Monster::Animation_Attack()
{
    if (distType == DistType::Near)
        Unit::Animation_Attack();
    else
        AttackEnemy_Dist();
}

std::vector<BattleEntity*> Monster::GetUnitsToAttack(int prjCnt)
{
    return BattleHelper::FindBestTarget(this, GetValidRangeUnits(), GetPos(), prjCnt);
}

void Monster::AttackEnemy_Dist()
{
    // Leaving before the reset means that no cool time is spent when nobody is in range.
    if (GetValidRangeUnits().empty())
        return;
    ResetCoolTime(); // the next one is timed from the shot
    const UnitRow& row = UnitManager::GetData(unitType);
    // Both counts include the basic shot, hence the -1: 3 in the row and 2 from the unit ask for 4
    // targets.
    const auto targets = GetUnitsToAttack(row.MonProjectTileCnt + GetProjectTileCnt() - 1);
    if (targets.empty())
        return;
    Look(targets[0]->GetTargetPos() - GetTargetPos());
    ProjectTileType shot{};
    ValueText<ProjectTileType>::Read(row.MonProjectTile, shot);
    // The first shot that can't be made ends the volley.
    for (BattleEntity* enemy : targets)
        if (!Shots::Chase(*this, *enemy, shot, GetPos()))
            return;
}

// ---- The way. Where there is a nexus to defend, monsters go for it unless somebody is nearer.

BattleEntity* Monster::FindNearest()
{
    BattleEntity* nearest = Unit::FindNearest();
    const auto nexus = GetNexusPos();
    // At equal distance the fighter wins. A fighter at 6 with the nexus at 4 is passed over, which
    // gives null.
    const bool isNexusNearer = nearest && nexus && Distance(GetPos(), nearest->GetPos()) > Distance(GetPos(), *nexus);
    return isNexusNearer ? nullptr : nearest;
}

void Monster::FindEnemy()
{
    const auto nexus = GetNexusPos();
    if (!nexus || FindNearest()) {
        Unit::FindEnemy();
        return;
    }
    target = {};
    // If no path is found although it stands on the mesh, it keeps its state.
    if (CalcPath(GetPos(), *nexus))
        SetState(State::Move);
    else if (!IsOnNavMesh(0.1f)) {
        Log::Warning("{} is NOT on NavMesh while moving to Defense Nexus!", object->name);
        RecoverFromNavMeshMiss();
    }
}

void Monster::RecoverFromNavMeshMiss()
{
    if (const Map* map = MapManager::GetMap(); !map || !map->GetNexusPos())
        Unit::RecoverFromNavMeshMiss();
    else if (TryTeleportToNearestNavMesh(DefenseNavMeshRecoveryDistance))
        SetState(State::Idle);
    else {
        Log::Warning("[Map_Defense] {} removed after NavMesh recovery failed at ({}, {}).", object->name, GetPos().x,
                     GetPos().y);
        // Dead is called at once here, without the clip or the dust of a fall.
        Dead();
    }
}
