// Blows that the side's stats add to an attack of the hero. They go for his best target, in range or not.
#include "battle/effects/ef_chain_lightning.h"
#include "battle/effects/ef_tr.h"
#include "battle/effects/effect_manager.h"
#include "battle/effects/signs.h"
#include "battle/heroes/hero.h"
#include "battle/projectiles/contact_areas.h"
#include "battle/projectiles/flying_shots.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "core/sound/sound_manager.h"
#include "rules/main_ui_helper.h"

namespace {

// A bolt that may leap on from whom it strikes. The number of leaps has an end, for some enemies can't die.
struct Chain
{
    // `kReach` limits each bolt from its start to its target; `kLeap` is the radius in which the
    // next target is sought around the one just struck.
    static constexpr float kReach = 5, kLeap = 2;

    Team enemies;
    float leapPercent;
    std::function<void(BattleEntity*)> onHit;
    // The first bolt carries 30 and each leap passes on one less, so the 31st carries 0 and can't
    // leap, even at a leap chance that always wins.
    int leapsLeft = 30;

    void Send(Vec2 from, BattleEntity& to) const
    {
        if (Distance(from, to.GetPos()) > kReach)
            return;
        auto* bolt = EffectManager::Create<Ef_ChainLightning>(Ef_Type::Ef_ChainLightning, EfTr::GetTr(EfTrType::World));
        // The chain is captured by value because `Send` is called on temporaries, which are gone
        // by the time the bolt strikes.
        if (bolt)
            bolt->SetTarget(&to, from, [chain = *this](BattleEntity* struck) { chain.Strike(*struck); });
    }

    void Strike(BattleEntity& struck) const
    {
        // The leap is sent before `onHit` runs, so whatever that does to the struck one can't
        // change the search for the next.
        if (leapsLeft > 0 && MainUiHelper::Is_Lotto(leapPercent)) {
            const auto near = UnitManager::GetRangeUnits(enemies, struck.GetPos(), kLeap);
            if (near.size() >= 2) // the first one is mostly whom it has just struck
                Chain{enemies, leapPercent, onHit, leapsLeft - 1}.Send(struck.GetPos(), *near[1]);
        }
        if (onHit)
            onHit(&struck);
    }
};

} // namespace

void Hero::StaticField(float chainPer, std::function<void(BattleEntity*)> onHit)
{
    // The target may be farther away than `kReach`; `Send` then creates no bolt and `onHit` is
    // never called.
    BattleEntity* enemy = FindNearest();
    if (!enemy)
        return;
    Chain{EnemyTeam(), chainPer, std::move(onHit)}.Send(GetPos(), *enemy);
    Sound_Manager::Play_Sound("ChainLightning");
}

void Hero::Meteor()
{
    constexpr float kSplash = 2;
    BattleEntity* enemy = FindNearest();
    auto* meteor =
        enemy ? EffectManager::Create<EffectSpecialCallBack>(Ef_Type::Weapon_131_6_Ef2, EfTr::GetTr(EfTrType::World))
              : nullptr;
    if (!meteor)
        return;
    // The meteor is set down where the enemy stands now and isn't told of his later steps. Whoever
    // is within 2 of it when the callback runs is struck, which may no longer include him.
    meteor->SetPos(enemy->GetPos());
    meteor->SetSpecialCallBack([this, self = FighterRef(this), meteor] {
        // The hero may be gone before the callback runs, so `self` is tested before anything is
        // reached through `this`.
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
    // The stat's values are read at the hit, not at the launch: 2 is the chance of the slowdown, 3
    // and 4 shape it, and 1 goes to the blow. The fourth is negated, so a stat of 20 arrives as
    // -20.
    fist->SetTrigger2D(OnEnemy([this](BattleEntity& struck) {
                           if (MainUiHelper::Is_Lotto(TeamStat(kStat, 2)))
                               struck.AddCC(CC::Of(CrowdControl::Aspd, CrowdControl::AspdDown_ByHeroJellyPunch,
                                                   TeamStat(kStat, 3), -TeamStat(kStat, 4)));
                           Strike(struck, TeamStat(kStat, 1));
                       }),
                       {});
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
    // The time is reckoned from the distance to the enemy alone, though the arrow flies 15
    // farther. At a distance of 5 it covers 20 in 0.45 seconds; at a distance of 2 the 0.18 is
    // raised to 0.3 and it covers 17.
    arrow->Shoot(enemy->GetPos() + way.Normalized() * kBeyond, std::max(way.Length() * kSecondsPerUnit, kShortest),
                 Ease::Linear, OnEnemy([this](BattleEntity& struck) {
                     // The stun is added before the blow, so it is already in place when `Strike`
                     // runs.
                     if (MainUiHelper::Is_Lotto(TeamStat(kStat, 2)))
                         struck.AddCC(CC::Stun(TeamStat(kStat, 3)));
                     Strike(struck, TeamStat(kStat, 1));
                 }));
}
