// Whom the hero strikes, what a blow of his does, and what happens when he is struck.
#include "battle/fighters/battle_helper.h"
#include "battle/fighters/figure.h"
#include "battle/projectiles/flying_shots.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "characters/heroes/hero.h"
#include "characters/heroes/main_weapon.h"
#include "engine/lists.h"
#include "field/effects/effect_areas.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_type.h"

namespace {

constexpr float kMostDoubleAttack = 90; // percent
constexpr float kSecondBlow = 0.1f;
constexpr int kIceWeapons[] = {133, 142}; // whoever they slow turns blue

} // namespace

// ---- Enemies in range

std::vector<BattleEntity*> Hero::GetValidRangeUnits()
{
    std::vector<BattleEntity*> enemies;
    // Keeps the order of rangeUnits, on which the choice of targets for thorns in GetDamage rests.
    for (BattleEntity* enemy : rangeUnits)
        if (enemy && !enemy->IsNotTargetAble() && !enemy->IsNotAttackableBySort(UnitSort::Hero))
            enemies.push_back(enemy);
    return enemies;
}

void Hero::EnemyCame()
{
    // While the pad moves him or he plays by himself, his state is left as it is.
    if (!_isMovingByPad && !IsAuto())
        SetState(State::Idle);
}

// ---- The blow

void Hero::AttackEnemy()
{
    const BattleEntity* enemy = BattleHelper::FindBestTargetSingle(this, GetValidRangeUnits(), GetPos());
    if (!enemy && GetState() == State::Atk) // those left in range are hidden: others may be within reach
        SetState(State::Idle);
    if (!enemy || !mainWeapon)
        return;
    // The full cooldown is set before the weapon strikes, because the callback below may replace
    // it with the short one.
    ResetCoolTime();
    Look(enemy->GetPos() - GetPos());
    // On the move by pad he strikes without the attack animation.
    if (!_isMovingByPad)
        PlayAnimation("Atk");
    SetState(State::Atk);

    mainWeapon->HeroAttack(this, MainWeapon::BlowOf(*this), [this] {
        // The cap keeps a second blow from ever being certain: 120 percent counts as 90. A weapon
        // that is reloading gets none.
        if (!mainWeapon->IsReloading() && MainUiHelper::Is_Lotto(std::min(GetDoubleAttPer(), kMostDoubleAttack)))
            SetCoolTime(kSecondBlow);
    });
}

// Adds the hero's own factors to the basic attack; they multiply. A blow of 100 on a stunned
// monster, with 50 percent more against the stunned and a curse of 20, becomes 100 * 1.5 * 0.8 =
// 120. Without an enemy the basic values come back unchanged.
SetDamageInfo Hero::GetAttInfo(BattleEntity* enemy)
{
    SetDamageInfo info = BattleEntity::GetAttInfo(enemy);
    if (!enemy)
        return info;
    if (enemy->IsCC(CrowdControl::Stun))
        info.dmg *= 1 + TeamStat(StatType::Hero_Stun_Target_Dmg_Up) / 100;
    const UnitSort sort = enemy->GetSort();
    if (sort == UnitSort::Monster || sort == UnitSort::Boss || sort == UnitSort::EnemyObject)
        info.dmg *= 1 - StatManager::GetStatValue(StatType::Curse_Hero_Atk_To_Monster_Down, kPlayer) / 100;
    return info;
}

bool Hero::IsAiming() const
{
    return !object->GetBelow<Weapon_Collider>(); // as some axes have it
}

GetDamageInfo Hero::Hit(BattleEntity& enemy, SetDamageInfo info)
{
    const GetDamageInfo result = BattleEntity::Hit(enemy, info);
    // Stun and slow are drawn apart from each other and after the damage, so one hit may bring
    // both.
    if (MainUiHelper::Is_Lotto(TeamStat(StatType::Hero_Stun)))
        enemy.AddCC(CC::Stun(TeamStat(StatType::Hero_Stun, 1)));
    if (MainUiHelper::Is_Lotto(TeamStat(StatType::Hero_AspdDown))) {
        // Without a weapon 0 stands in, which is not in the list, so the slow is the ordinary one.
        const int weapon = mainWeapon ? static_cast<int>(mainWeapon->weaponType) : 0;
        const bool isIce = Contains(kIceWeapons, weapon);
        enemy.AddCC(CC::Of(CrowdControl::Aspd,
                           isIce ? CrowdControl::AspdDown_ByHero_Ice : CrowdControl::AspdDown_ByHero,
                           TeamStat(StatType::Hero_AspdDown, 1), -TeamStat(StatType::Hero_AspdDown, 2)));
    }
    return result;
}

GetDamageInfo Hero::Strike(BattleEntity& enemy, float percent)
{
    SetDamageInfo info = GetAttInfo(&enemy);
    info.dmg *= percent / 100;
    // Goes straight to the enemy's GetDamage and past Hit, where the stun and slow are drawn. The
    // factors of GetAttInfo still count: 200 at 50 percent gives 100.
    return enemy.GetDamage(info);
}

GetDamageInfo Hero::GetDamage(SetDamageInfo info)
{
    const GetDamageInfo result = BattleEntity::GetDamage(info);
    if (result.dmg > 0)
        spr->Strike(info.attacker, 1, result.isCri);
    // Asked only after the damage is taken, since that blow may have ended him.
    if (!IsActive() || !MainUiHelper::Is_Lotto(TeamStat(StatType::Hero_Thorns_On_Damaged)))
        return result;
    constexpr float kBeyond = 5, kFlight = 1.5f;
    auto enemies = GetValidRangeUnits();
    // A negative count would turn into a huge one in the cast, so it is raised to 0 first.
    const auto most = static_cast<size_t>(std::max(TeamStat(StatType::Hero_Thorns_On_Damaged, 1), 0.0f));
    // Takes the first ones in range order: with five enemies and a limit of three, the last two
    // get no thorn.
    enemies.resize(std::min(enemies.size(), most));
    for (const BattleEntity* enemy : enemies) {
        const Vec2 way = (enemy->GetPos() - GetPos()).Normalized();
        auto* thorn = ProjectTileManager::Create<ProjectTile_Shoot>(ProjectTileType::Ef_Atk_SUnit_19_2, GetPos(), way);
        if (!thorn)
            break;
        // Every thorn flies for 1.5 seconds, so it is faster the further its target stands. It
        // strikes through Hit and can therefore stun or slow as well.
        thorn->Shoot(enemy->GetPos() + way * kBeyond, kFlight, Ease::Linear,
                     OnEnemy([this](BattleEntity& struck) { Hit(struck, GetAttInfo(&struck)); }));
    }
    return result;
}

std::function<void(BattleEntity*)> Hero::OnEnemy(OnFighter call)
{
    return [this, self = FighterRef(this), call = std::move(call)](BattleEntity* fighter) {
        // `self` has to come first: the call may arrive after this life of the hero, when `team`
        // must not be read. The fighter must not be null; OnEnemyCollider makes sure of that
        // before it reports.
        if (self && fighter->team != team)
            call(*fighter);
    };
}

std::function<void(Collider&)> Hero::OnEnemyCollider(OnFighter call)
{
    return [report = OnEnemy(std::move(call))](Collider& touched) {
        if (BattleEntity* fighter = UnitManager::GetUnitByCollider(touched))
            report(fighter);
    };
}

void Hero::SpreadAura(Ef_Collider2D& area, std::function<std::optional<CC>(const BattleEntity&)> gift)
{
    const auto enter = [this, id = area.Id(), gift = std::move(gift)](Collider& other) {
        BattleEntity* fighter = UnitManager::GetUnitByCollider(other);
        const auto cc = fighter ? gift(*fighter) : std::nullopt;
        // Only an effect that AddCC accepted is noted, so leaving the area takes back nothing that
        // this aura didn't give.
        if (cc && fighter->AddCC(*cc))
            given.push_back({id, fighter, cc->type, cc->id});
    };
    const auto exit = [this, id = area.Id()](Collider& other) {
        const BattleEntity* fighter = UnitManager::GetUnitByCollider(other);
        std::erase_if(given, [&](const Given& gone) {
            // Entries of fighters that no longer exist are dropped on the way, whichever area they
            // belong to. This test also has to precede the use of the reference below.
            if (!gone.fighter)
                return true;
            // Compares the area too, as one fighter may stand in several auras and leaves only
            // this one.
            if (gone.area != id || gone.fighter != fighter)
                return false;
            gone.fighter->RemoveCC(gone.type, gone.source);
            return true;
        });
    };
    area.SetTrigger(enter, exit);
}

void Hero::TakeAurasBack()
{
    // The list is emptied before the loop, so a fighter that leaves an area afterwards finds no
    // entry and nothing is taken back twice.
    for (const Given& gone : std::exchange(given, {}))
        if (gone.fighter)
            gone.fighter->RemoveCC(gone.type, gone.source);
}
