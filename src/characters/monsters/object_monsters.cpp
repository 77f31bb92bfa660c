// Monsters that are plants, bombs and other things. Most of them appear in the rooms of runs.
#include "battle/fighters/battle_helper.h"
#include "battle/synergies/synergy_manager.h"
#include "characters/monsters/bosses.h"
#include "characters/monsters/enemy_objects.h"
#include "characters/monsters/monster_ways.h"
#include "core/platform/constant.h"
#include "engine/lists.h"

namespace {

// Sends winged seeds after the hero.
class ObjectMon_1 final : public Mon_Timed_Object
{
protected:
    void Act() override
    {
        UnitManager::SummonMonster(UnitType::ObjectMon_1_Token, team, GetPos(),
                                   UnitManager::GetExtraData(UnitType::ObjectMon_1_Token, 0.4f, 0.4f, false));
    }
};
class ObjectMon_1_Token final : public HeroHunter<Monster_Fly>
{
};

// Shoots a cross whose arm points at the hero. One volley hits nobody twice.
class ObjectMon_2 final : public Mon_Tower_Object
{
public:
    void Animation_Attack() override
    {
        const auto enemies = GetValidRangeUnits();
        if (enemies.empty())
            return;
        const auto* hero = FindEntry(enemies, UnitSort::Hero, &BattleEntity::GetSort);
        const Vec2 aim = hero ? (*hero)->GetPos() - GetPos() : Vec2{1, 0};
        Look(aim);

        const auto touched = [struck = std::make_shared<std::vector<FighterRef>>()](Unit& self, BattleEntity& enemy) {
            if (Contains(*struck, &enemy, &FighterRef::Get))
                return;
            struck->emplace_back(&enemy);
            Shots::Strike(self, enemy);
        };
        constexpr float kReach = 10, kSeconds = 2;
        for (const Vec2 way : Constant::V_Dirs4)
            Shots::Straight(*this,
                            {ProjectTileType::Ef_Atk_ObjectMon_2, GetPos(),
                             GetPos() + Rotate(way, aim.Angle()) * kReach, kSeconds, Shots::At::Passes},
                            touched);
        PlaySound_Attack();
    }
};

// Walks after the hero and throws bombs where he stands.
class ObjectMon_3 final : public HeroHunter<Monster>
{
public:
    void Animation_Attack() override
    {
        const BattleEntity* hero = UnitManager::GetHero();
        if (!IsAttackTargetInRange(hero))
            return;
        Look(hero->GetPos() - GetPos());
        Bosses::Bombard(*this, ProjectTileType::Ef_Atk_ObjectMon_3, hero->GetPos());
        PlaySound_Attack();
    }
};

// Blows up at the first enemy it meets. An enemy with a shield takes all the damage, otherwise everybody near is hurt.
class ObjectMon_4 final : public Monster
{
public:
    void BeginLife() override { _deathTimer = 0; }

    void Animation_Attack() override
    {
        const auto targets = BattleHelper::FindBestTarget(this, GetValidRangeUnits(), GetPos(), 1);
        if (targets.empty() || _deathTimer > 0)
            return;
        BattleEntity& enemy = *targets[0];
        Look(enemy.GetPos() - GetPos());
        if (UnitManager::GetData(enemy.unitType).ShieldType != 0)
            HitWith(enemy, Value(1));
        else
            Bosses::StrikeNear(*this, GetPos());
        PlaySound_Attack();
        constexpr float kExplosion = 0.8f;
        _deathTimer = kExplosion;
    }

    void PassTime() override
    {
        Monster::PassTime();
        if (_deathTimer > 0 && (_deathTimer -= Time::Delta()) <= 0)
            Dead();
    }
    float GetMoveSpeed() const override { return _deathTimer > 0 ? 0 : Monster::GetMoveSpeed(); }
    bool DoNotPlayAnimation() const override { return _deathTimer > 0 || Monster::DoNotPlayAnimation(); }

private:
    float _deathTimer = 0; // until the explosion is over; 0 before it
};

// Each hit takes one hit point, however strong it is. Only executions do more.
class MonGet1Dmg : public Monster
{
public:
    void DamageChanged(SetDamageInfo& info) override
    {
        if (!info.execution)
            info.dmg = 1;
    }
};

// The player's birds gain attack by fighting. One that destroys this is stunned, and all birds lose some of that gain.
class Mon_Scarecrow final : public MonGet1Dmg
{
public:
    void SetFullHp(float) override
    {
        constexpr float kHits = 5;
        MonGet1Dmg::SetFullHp(kHits);
    }
    float GetMoveSpeedMultiply() const override { return 0; }
    void FindMonster() override { SetState(State::Idle); }
    void AttackEnemy() override {}

    GetDamageInfo GetDamage(SetDamageInfo info) override
    {
        lastAttacker = info.attacker.Get();
        return MonGet1Dmg::GetDamage(info);
    }

    void EndDamaged() override
    {
        if (!IsDead()) {
            PlayAnimation("Damage");
            return;
        }
        if (IsFooledBird(lastAttacker)) {
            constexpr float kStun = 1, kLoss = 5;
            lastAttacker->AddCC(CC::Stun(kStun));
            SynergyManager::AddBirdAtkStack(-kLoss, std::numeric_limits<float>::max());
        }
        Dead();
    }

private:
    static bool IsFooledBird(const BattleEntity* attacker)
    {
        return attacker && !attacker->IsDead() && SynergyManager::dictActiveSynergy().contains(SynergyType::Bird) &&
               Contains(SynergyManager::GetNeedUnits(SynergyType::Bird), attacker->unitType);
    }

    FighterRef lastAttacker;
};

} // namespace

const AtStart objectMonsters{[] {
    Types::Add<ObjectMon_1, ObjectMon_1_Token, ObjectMon_2, ObjectMon_3, ObjectMon_4, MonGet1Dmg, Mon_Scarecrow>();
}};
