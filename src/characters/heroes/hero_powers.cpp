/*
 * Turns the stats of the hero's side into timed actions and into effects that stay around him.
 * Begin and StatChanged decide which powers have a timer; Update lets these timers run and calls
 * the action of each one that is due. A table row and its timer share one index, and that is all
 * that links them. The actions look up their numbers in the side's stats when they run, and what
 * happens later, on a hit or a landing, is left to callbacks that carry the values or references
 * they need.
 */
#include "characters/heroes/hero_powers.h"

#include "battle/maps/map_manager.h"
#include "battle/projectiles/contact_areas.h"
#include "battle/projectiles/flying_shots.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "battle/synergies/synergy_manager.h"
#include "characters/heroes/hero.h"
#include "characters/heroes/hero_shots.h"
#include "core/sound/sound_manager.h"
#include "field/effects/effect_areas.h"
#include "field/effects/effect_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_type.h"

// Interval, seconds and firstAfter follow the action in each row. Necromancy finds its interval at
// index 2 of its stat, since the values before it are damage and healing. HealOthers has fixed
// seconds because its value at index 0 is a percentage.
const std::array<HeroPowers::Power, HeroPowers::kPowerCount> HeroPowers::kPowers = {{
    {StatType::Synergy_Necromancy, &HeroPowers::Necromancy, 2},
    {StatType::Hero_Earthquake, &HeroPowers::Earthquake},
    {StatType::Hero_Heal_OtherUnit, &HeroPowers::HealOthers, 0, 3},
    {StatType::Hero_BlackHole, &HeroPowers::BlackHole},
    {StatType::Hero_GiantPunch_Timer, &HeroPowers::GiantPunch},
    {StatType::Curse_Shoot_Hero_Every_2_Second, &HeroPowers::BeShot, 0, 0, 2},
    {StatType::SummonMonster_Every_Second, &HeroPowers::SummonMonster},
}};

float HeroPowers::Value(StatType type, int index) const
{
    return StatManager::GetStatValue(type, hero.team, index);
}

bool HeroPowers::Has(StatType type) const
{
    return StatManager::IsStat(type, hero.team);
}

// Effects are put up again for the new life, while Refresh only adds timers that are missing and
// drops those whose stat is gone.
void HeroPowers::Begin()
{
    ShowAuras();
    TurnClockHands();
    for (size_t i = 0; i < kPowerCount; ++i)
        Refresh(i);
}

void HeroPowers::StatChanged(StatType type)
{
    // The clock hands have no timer and so no row in the table; they are brought up to date here.
    if (type == StatType::Synergy_ClockHand)
        TurnClockHands();
    for (size_t i = 0; i < kPowerCount; ++i)
        if (kPowers[i].stat == type)
            Refresh(i);
}

// Of several sources the fastest one sets the pace: added up, two would act more rarely than one.
float HeroPowers::Interval(StatType type, int index) const
{
    // With sources of 5 and 3 seconds the result is 3, where a sum would give 8. Without a source
    // it stays at the largest float, so callers check first that the side has the stat.
    float shortest = std::numeric_limits<float>::max();
    for (const Stat& stat : StatManager::GetStats(type, hero.team))
        shortest = std::min(shortest, stat.l_value.at(static_cast<size_t>(index)));
    return shortest;
}

float HeroPowers::Interval(const Power& power) const
{
    return power.seconds > 0 ? power.seconds : Interval(power.stat, power.interval);
}

// A power that runs already keeps its countdown.
void HeroPowers::Refresh(size_t power)
{
    const Power& row = kPowers[power];
    // A lost stat ends the timer, so a power that is gained again starts with a new countdown.
    if (!Has(row.stat))
        timers[power].reset();
    else if (!timers[power])
        timers[power].emplace(Interval(row) * static_cast<float>(row.firstAfter));
}

void HeroPowers::Update()
{
    // The interval is worked out anew on each call, so a faster source counts without a new timer.
    // The check for a timer must come first: a power without one may have no source to take an
    // interval from.
    for (size_t i = 0; i < kPowerCount; ++i)
        if (timers[i] && timers[i]->Flow(Interval(kPowers[i])))
            (this->*kPowers[i].act)();
}

// ---- Powers with a timer

// Ghosts fly out and back in all directions, first along the axes, then between them.
void HeroPowers::Necromancy() const
{
    constexpr float kStart = 2, kReach = 6;
    // The pause is the way out plus the way back, 0.7 + 0.5, so the second wave leaves when the
    // first has returned.
    constexpr float kOut = 0.7f, kBack = 0.5f, kPause = 1.2f;
    constexpr size_t kAtOnce = 4;
    const auto send = [this](Vec2 direction) {
        // Read at each launch: the second wave starts around the place where the hero is by then.
        const Vec2 start = hero.GetPos() + direction * kStart;
        auto* ghost =
            ProjectTileManager::Create<Ef_Synergy_17_Shoot>(ProjectTileType::Ef_Synergy_17_Shoot, start, direction);
        if (ghost)
            ghost->Shoot(hero.GetPos() + direction * kReach, kOut, kBack, Ease::Linear, start,
                         hero.OnEnemy([this](BattleEntity& enemy) {
                             // Value 0 is the damage, value 1 the percentage of his hit points
                             // that the hero regains for a kill.
                             if (hero.Strike(enemy, Value(StatType::Synergy_Necromancy)).isKillCnt)
                                 hero.HealRatio(Value(StatType::Synergy_Necromancy, 1) / 100);
                         }));
    };
    for (size_t i = 0; i < kAtOnce; ++i)
        send(Constant::V_Dirs8[i].Normalized());
    // The hero may be gone before the pause is over; the reference tells, and then no second wave
    // is sent.
    After(&hero, kPause, [send, self = FighterRef(&hero)] {
        for (size_t i = kAtOnce; self && i < Constant::V_Dirs8.size(); ++i)
            send(Constant::V_Dirs8[i].Normalized());
    });
}

void HeroPowers::Earthquake() const
{
    // The stun's length is copied into the callback, so a quake that is already out keeps it when
    // the stat changes.
    if (auto* quake = EffectManager::CreateAt<Ef_Collider2D>(Ef_Type::Ef_HeroEarthquake, hero.GetPos())) {
        quake->SetTrigger(hero.OnEnemyCollider(
            [seconds = Value(StatType::Hero_Earthquake, 1)](BattleEntity& enemy) { enemy.AddCC(CC::Stun(seconds)); }));
    }
    hero.ShowBuff(BuffIconType::HeroEarthquake, Interval(StatType::Hero_Earthquake));
}

// If only one fighter was wounded, the hero is healed, too.
void HeroPowers::HealOthers() const
{
    constexpr float kReach = 3;
    int wounded = 0;
    for (BattleEntity* own : UnitManager::GetRangeUnits(hero.team, hero.GetPos(), kReach)) {
        // Counted before the healing, which could otherwise make a wounded fighter look unhurt.
        wounded += own->GetHpRatio() < 1;
        own->HealRatio(Value(StatType::Hero_Heal_OtherUnit) / 100);
    }
    if (const float forHero = Value(StatType::Hero_Heal_OtherUnit, 1); forHero > 0 && wounded == 1)
        hero.HealRatio(forHero / 100);
    // The same 3 seconds as in this power's table row; change both together.
    hero.ShowBuff(BuffIconType::HeroHealOtherUnit, 3.0f);
}

void HeroPowers::BlackHole() const
{
    constexpr float kPull = 0.5f;
    if (auto* hole = ProjectTileManager::Create<ProjectTile_Collider2D_PerSecond>(ProjectTileType::Ef_BlackHole,
                                                                                  hero.GetPos(), {})) {
        hole->SetDuration(Value(StatType::Hero_BlackHole, 1));
        hole->SetScale(SynergyManager::GetSynergyLv(SynergyType::DarkEnergy) == SynergyLevel::_1 ? 1.0f : 2.0f);
        hole->SetTrigger(hero.OnEnemyCollider([hole, bleed = Value(StatType::Hero_BlackHole, 2)](BattleEntity& enemy) {
            // The direction runs from the enemy to the hole, which turns the knock-back into a
            // pull: with the hole at x = 1 and the enemy at x = 3 it is -1.
            enemy.AddCC(CC::KnockBack((hole->GetPos() - enemy.GetPos()).Normalized(), kPull));
            enemy.AddCC(CC::Of(CrowdControl::Bleed, CrowdControl::Bleed_ByHeroBlackHole, kPull, bleed));
        }));
    }
    Sound_Manager::Play_Sound("Ef_Blackhole");
    hero.ShowBuff(BuffIconType::HeroBlackHole, Value(StatType::Hero_BlackHole));
}

void HeroPowers::GiantPunch() const
{
    constexpr float kSecondsPerUnit = 0.05f, kSplash = 2;
    // Without an enemy in range this action passes with no effect.
    BattleEntity* enemy = hero.rangeUnits.empty() ? nullptr : hero.FindNearest();
    if (!enemy)
        return;
    const Vec2 way = enemy->GetPos() - hero.GetPos();
    auto* fist = ProjectTileManager::Create<ProjectTile_Target>(ProjectTileType::Sub_1_9_Ef, hero.GetPos(), way);
    if (!fist)
        return;
    // The flight time grows with the distance, so the speed is the same for near and far enemies:
    // 8 units take 0.4 seconds. The hero may be gone when the fist lands, so the reference is
    // checked before anything of his is used.
    fist->SetTarget(enemy, hero.GetPos(), way.Length() * kSecondsPerUnit, [this, fist, self = FighterRef(&hero)] {
        if (!self)
            return;
        // The blow lands where the fist is by then and strikes everyone of the enemy's side within
        // 2 units, with a separate draw for each stun.
        for (BattleEntity* struck : UnitManager::GetRangeUnits(hero.EnemyTeam(), fist->GetPos(), kSplash)) {
            hero.Strike(*struck, Value(StatType::Hero_GiantPunch_Timer, 1));
            if (MainUiHelper::Is_Lotto(Value(StatType::Hero_GiantPunch_Timer, 2)))
                struck->AddCC(CC::Stun(Value(StatType::Hero_GiantPunch_Timer, 3)));
        }
    });
}

void HeroPowers::BeShot() const
{
    constexpr float kReach = 20, kFlight = 5;
    Map* map = MapManager::GetMap();
    const Vec2 start = map ? map->GetSummonPosition() : Vec2{};
    // The aim is fixed at the start: the shot flies 20 units in 5 seconds towards where the hero
    // stood, so he can step aside.
    const Vec2 way = (hero.GetPos() - start).Normalized();
    auto* shot = ProjectTileManager::Create<ProjectTile_Shoot>(ProjectTileType::Ef_Atk_Token_RedRoom_5, start, way);
    if (!shot)
        return;
    const float percent = Value(StatType::Curse_Shoot_Hero_Every_2_Second, 1);
    shot->Shoot(start + way * kReach, kFlight, Ease::Linear, [shot, percent](BattleEntity* struck) {
        // Other fighters let the shot pass; it hurts and disappears only at an object tagged as
        // the hero.
        if (struck->object->tag != "Hero")
            return;
        // A share of the full hit points, however wounded he is: 10 percent of 500 is 50.
        struck->GetDamage({nullptr, struck->GetFullHp() * percent / 100});
        shot->Hide();
    });
}

void HeroPowers::SummonMonster() const
{
    constexpr StatType kStat = StatType::SummonMonster_Every_Second;
    Map* map = MapManager::GetMap();
    if (!map)
        return;
    // Stat values are floats, so the unit's type is stored as a number and cut to an integer here.
    const auto type = static_cast<UnitType>(static_cast<int>(Value(kStat, 1)));
    UnitManager::SummonMonster(type, hero.EnemyTeam(), map->GetSummonPosition(),
                               UnitManager::GetExtraData(type, Value(kStat, 2), Value(kStat, 3), false));
}

// ---- Powers that surround him

void HeroPowers::TurnClockHands() const
{
    // May be called repeatedly: an effect that is already shown is used again and only set anew.
    constexpr StatType kStat = StatType::Synergy_ClockHand;
    if (!Has(kStat)) {
        hero.HideEf(Ef_Type::Ef_Synergy_16);
        return;
    }
    EffectBase* shown = hero.ef.GetEf(Ef_Type::Ef_Synergy_16);
    auto* clock = dynamic_cast<Ef_Synergy_16*>(shown ? shown : hero.ShowEf(Ef_Type::Ef_Synergy_16));
    if (!clock)
        return;
    const int hands = static_cast<int>(Value(kStat, 3));
    // One hand switches on the first, two switch on both. Damage and stun are read at each hit and
    // follow the stat by themselves, but the number of hands changes only through this call.
    clock->SetEnable(hands > 0, hands > 1, hero.OnEnemyCollider([this](BattleEntity& enemy) {
        if (enemy.IsNotTargetAble() || !MapManager::battle())
            return;
        hero.Strike(enemy, Value(kStat));
        if (MainUiHelper::Is_Lotto(Value(kStat, 1)))
            enemy.AddCC(CC::Stun(Value(kStat, 2)));
    }));
}

// Auras stay as strong as the stat is when his life begins.
void HeroPowers::ShowAuras() const
{
    struct Aura
    {
        StatType stat;
        Ef_Type effect;
        bool forEnemies;
        CrowdControl type, source;
    };
    constexpr Aura kAuras[] = {
        {StatType::Hero_Near_Bleed, Ef_Type::Ef_Item_215, true, CrowdControl::Bleed, CrowdControl::Bleed_ByItem215},
        {StatType::Hero_Near_Unit_Atk_Up, Ef_Type::Ef_Item_215_2, false, CrowdControl::Att,
         CrowdControl::AttUpByItem215}};
    for (const Aura& aura : kAuras) {
        auto* area = Has(aura.stat) ? dynamic_cast<Ef_Collider2D*>(hero.ShowEf(aura.effect)) : nullptr;
        if (!area)
            continue;
        const Team team = aura.forEnemies ? hero.EnemyTeam() : hero.team;
        const CC cc = CC::Of(aura.type, aura.source, 0, Value(aura.stat));
        // The area asks this for each fighter inside: the bleeding goes to enemies, the attack
        // bonus to his own side, and the others get nothing.
        hero.SpreadAura(*area, [team, cc](const BattleEntity& inside) {
            return inside.team == team ? std::optional(cc) : std::nullopt;
        });
    }
}
