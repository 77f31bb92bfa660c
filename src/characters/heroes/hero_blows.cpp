// Blows that the side's stats add to an attack of the hero. They go for his best target, in range or not.
#include "battle/projectiles/chain.h"
#include "battle/projectiles/contact_areas.h"
#include "battle/projectiles/flying_shots.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "characters/heroes/hero.h"
#include "field/effects/effect_manager.h"
#include "field/effects/signs.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_type.h"

void Hero::StaticField(float chainPer, std::function<void(BattleEntity*)> onHit)
{
    constexpr float kReach = 5;
    // The chain sets out from the hero towards the nearest enemy; without one nothing starts and
    // `onHit` is dropped.
    if (BattleEntity* enemy = FindNearest())
        Chain{EnemyTeam(), chainPer, kReach, std::move(onHit)}.Start(GetPos(), *enemy);
}

void Hero::Meteor()
{
    constexpr float kSplash = 2;
    BattleEntity* enemy = FindNearest();
    auto* meteor =
        enemy ? EffectManager::CreateAt<EffectSpecialCallBack>(Ef_Type::Weapon_131_6_Ef2, enemy->GetPos()) : nullptr;
    if (!meteor)
        return;
    // Runs later, when the effect calls back, so `self` is tested before anything of the hero is
    // touched. The splash is measured around the meteor, and whoever stands there by then is
    // struck, even if the first target has moved away.
    meteor->SetSpecialCallBack([this, self = FighterRef(this), meteor] {
        if (!self)
            return;
        for (BattleEntity* struck : UnitManager::GetRangeUnits(EnemyTeam(), meteor->GetPos(), kSplash))
            Strike(*struck, TeamStat(StatType::Hero_MeteorWhenAttack, 1));
    });
}

void Hero::JellyPunch()
{
    constexpr StatType kStat = StatType::Hero_JellyPunch;
    const BattleEntity* enemy = FindNearest();
    auto* fist = enemy ? ProjectTileManager::Create<ProjectTile_Collider2D>(ProjectTileType::Sub_1_8_Ef, GetPos(),
                                                                            enemy->GetPos() - GetPos())
                       : nullptr;
    if (!fist)
        return;
    fist->SetTrigger2D(OnEnemy([this](BattleEntity& struck) {
        // Value 2 is the chance, 3 the duration and 4 the slowdown, negated because it lowers
        // attack speed. The draw is made for each enemy struck, and the damage follows whether it
        // succeeds or not.
        if (MainUiHelper::Is_Lotto(TeamStat(kStat, 2)))
            struck.AddCC(CC::Of(CrowdControl::Aspd, CrowdControl::AspdDown_ByHeroJellyPunch, TeamStat(kStat, 3),
                                -TeamStat(kStat, 4)));
        Strike(struck, TeamStat(kStat, 1));
    }));
}

void Hero::PierceGiantArrow()
{
    constexpr StatType kStat = StatType::Hero_Pierce_GiantArrow;
    constexpr float kBeyond = 15, kSecondsPerUnit = 0.09f;
    constexpr float kShortest = 0.3f; // faster, it would jump over some on its way
    const BattleEntity* enemy = FindNearest();
    if (!enemy)
        return;
    const Vec2 way = enemy->GetPos() - GetPos();
    auto* arrow = ProjectTileManager::Create<ProjectTile_Shoot>(ProjectTileType::Weapon_141_5_Ef_2, GetPos(), way);
    if (!arrow)
        return;
    // The time depends on the distance to the enemy, though the arrow flies 15 units further. At
    // 10 units it covers 25 in 0.9 seconds; at 2 units the product is 0.18, so it is raised to 0.3
    // for a way of 17.
    arrow->Shoot(enemy->GetPos() + way.Normalized() * kBeyond, std::max(way.Length() * kSecondsPerUnit, kShortest),
                 Ease::Linear, OnEnemy([this](BattleEntity& struck) {
                     if (MainUiHelper::Is_Lotto(TeamStat(kStat, 2)))
                         struck.AddCC(CC::Stun(TeamStat(kStat, 3)));
                     Strike(struck, TeamStat(kStat, 1));
                 }));
}
