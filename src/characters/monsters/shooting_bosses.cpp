// Bosses that stay on the ground: most of them shoot something special every so many attacks.
#include "battle/fighters/battle_helper.h"
#include "battle/roster/unit_manager.h"
#include "characters/monsters/bosses.h"
#include "engine/random/random.h"
#include "engine/time/task.h"
#include "rules/main_ui_helper.h"

namespace {

// Every Value_1-th volley is a fan of shots towards the hero and to both sides of him.
class Boss_01 final : public Monster
{
public:
    static void Describe(TypeBuilder<Boss_01>& type)
    {
        type.Base<Monster>();
        FIELDS(type, trTarget);
    }

    void AttackEnemy() override
    {
        if (GetValidRangeUnits().empty()) {
            FindEnemy();
            return;
        }
        PlayAnimation("Attack");
        ResetCoolTime();
        ++attackCnt;
    }

    void AnimationCallBack_Attack() override
    {
        BattleEntity* hero = UnitManager::GetHero();
        // attackCnt was raised in AttackEnemy when the clip began, so with Count(1) at 3 the 3rd,
        // 6th and 9th volleys are fans. Without a hero that turn becomes an ordinary volley.
        if (attackCnt % Count(1) != 0 || !hero) {
            AttackEnemy_Dist();
            return;
        }
        constexpr int kShots = 8;
        constexpr float kSpread = 120, kAroundHero = 6, kSeconds = 2;
        const Vec2 center = hero->GetPos(), way = center - GetTargetPos();
        Look(way);
        // Worked out once and copied, so all eight shots deal what was reckoned for the hero,
        // whomever they strike.
        const auto strike = [info = GetAttInfo(hero)](Unit& boss, BattleEntity& enemy) { boss.Hit(enemy, info); };
        for (int i = 0; i < kShots; ++i) {
            // Eight shots leave seven gaps of 120 / 7, about 17 degrees: the first is turned by
            // -60, the last by +60. The angle is laid off from the hero, not from the boss, so the
            // shots aim at an arc 6 units away from him.
            const float angle = way.Angle() - kSpread / 2 + static_cast<float>(i) * kSpread / (kShots - 1);
            Shots::Straight(*this,
                            {ProjectTileType::Boss_01_ProjectTile, trTarget->Position(),
                             center + Vec2::FromAngle(angle) * kAroundHero, kSeconds, Shots::At::Stops},
                            strike);
        }
    }

private:
    Ref<Object> trTarget; // where the fan starts
};

// Lets arrows rain on those who stand farthest away, and shoots at the hero while it rages.
class Boss_A_8 final : public Raging<Monster>
{
public:
    void BeginLife() override { rain = Periodic(Value(1)); }

    void UpdateUnit() override
    {
        Raging::UpdateUnit();
        if (!rain.Flow(Value(1)))
            return;
        // Anyone on the other side can be chosen, also beyond its range; the dead are taken out
        // first so that they use up none of the Count(2) places.
        auto enemies = UnitManager::GetUnits(EnemyTeam());
        std::erase_if(enemies, [](const BattleEntity* enemy) { return enemy->IsDead(); });
        // The place is copied when the sign appears, so the arrows fall there even if the enemy
        // has walked on or is gone by then.
        for (const BattleEntity* enemy : BattleHelper::GetFarthestUnit(enemies, GetPos(), Count(2)))
            Bosses::Warn(*this, Ef_Type::EfSkill_Boss_A_8_Sign, enemy->GetPos(), [at = enemy->GetPos()](Unit& boss) {
                Bosses::Bombard(boss, ProjectTileType::EfSkill_Boss_A_8, at);
            });
    }

    void AttackEnemy() override
    {
        Raging::AttackEnemy();
        // The count rises only during the rage, because the first test ends the condition
        // otherwise. With Count(3) at 3, two raging attacks return here and the third adds a
        // volley.
        if (!isRagePhase || ++attackCnt < Count(3))
            return;
        attackCnt = 0;
        Run(Volley());
        PlayAnimation("Skill");
    }

private:
    Task<> Volley()
    {
        constexpr float kPause = 0.7f;
        for (int i = 0; i < Count(4); ++i) {
            if (i > 0)
                co_await Delay(kPause);
            Bosses::ShootAtHero(*this, {ProjectTileType::EfSkill_Boss_A_8_2, GetPos(), 12, 2.5f});
        }
    }

    Periodic rain;
};

// Sends something through the hero with every Value_1-th attack.
class Boss_B_4 final : public Monster
{
public:
    void AttackEnemy() override
    {
        Monster::AttackEnemy();
        if (++attackCnt % Count(1) != 0 || !UnitManager::GetHero())
            return;
        constexpr float kSecondsPerUnit = 0.2f;
        const Vec2 from = GetPos(), to = UnitManager::GetHeroPosition();
        // The time grows with the distance to keep the speed the same: 10 units take 2 seconds, 5
        // units take 1.
        Shots::Straight(*this, {ProjectTileType::EfSkill_Boss_B_4, from, to, Distance(from, to) * kSecondsPerUnit,
                                Shots::At::Passes});
    }
};

// Monsters fall out of it when it is hit.
class Boss_B_9 final : public Monster
{
public:
    GetDamageInfo GetDamage(SetDamageInfo info) override
    {
        // Drawn before the damage is taken, so even the blow that kills it can bring a monster.
        if (!IsNotTargetAble() && MainUiHelper::Is_Lotto(Value(1)))
            Bosses::Summon(*this, Kind(2), 1);
        return Monster::GetDamage(info);
    }
};

// Its lights go out one by one; when none is left, it bursts in all directions.
class Boss_B_11 final : public Monster
{
public:
    static void Describe(TypeBuilder<Boss_B_11>& type)
    {
        type.Base<Monster>();
        FIELDS(type, l_marks);
    }

    void BeginLife() override { ShowMarks(); }

    void AttackEnemy() override
    {
        // With Count(1) at 5 and four marks, attacks 1 to 4 put out one each, the last in the list
        // first; the 5th lights them again and bursts in place of the ordinary attack.
        if (++attackCnt % Count(1) == 0) {
            ShowMarks();
            Run(Burst());
            return;
        }
        Monster::AttackEnemy();
        const auto last =
            std::find_if(l_marks.rbegin(), l_marks.rend(), [](Object* mark) { return mark->ActiveSelf(); });
        if (last != l_marks.rend())
            (*last)->SetActive(false);
    }

private:
    // Count and lights start again together; if only one were reset, the burst would no longer
    // come when the last light is out.
    void ShowMarks()
    {
        attackCnt = 0;
        for (Object* mark : l_marks)
            mark->SetActive(true);
    }

    Task<> Burst()
    {
        constexpr Bosses::Star kSparks{ProjectTileType::EfSkill_Boss_B_11, 0, 10, 2, Shots::At::Passes};
        constexpr Vec2 kStraight[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}};
        // About half the square root of 2, which gives the slanting ways length 1 like the
        // straight ones.
        constexpr float k = 0.7071f;
        constexpr Vec2 kSlanting[] = {{k, k}, {-k, k}, {k, -k}, {-k, -k}};
        Bosses::Shoot(*this, kSparks, kStraight);
        co_await Delay(1);
        Bosses::Shoot(*this, kSparks, kSlanting);
    }

    std::vector<Ref<Object>> l_marks; // Value_1 - 1 of them
};

// Throws at several enemies at once. Every Value_3-th attack also sends a shot through the hero.
class Boss_R3_4 final : public Monster
{
public:
    static void Describe(TypeBuilder<Boss_R3_4>& type)
    {
        type.Base<Monster>();
        FIELDS(type, trShoot);
    }

    void AttackEnemy() override
    {
        // Counted before the clip is chosen, so that Animation_Attack later gets the same answer
        // from IsSpecial. A turn without enemies counts too.
        ++attackCnt;
        const auto enemies = GetValidRangeUnits();
        if (enemies.empty()) {
            FindEnemy();
            return;
        }
        PlayAnimation(IsSpecial() ? "Skill" : "Attack");
        ResetCoolTime();
        Look(enemies[0]->GetPos() - GetPos());
    }

    void Animation_Attack() override
    {
        // The special shot takes the place of the ordinary throw; if ShootAtHero returns false,
        // the throw is made after all.
        if (!IsSpecial() ||
            !Bosses::ShootAtHero(*this, {ProjectTileType::EfSkill_Boss_R3_4, trShoot->Position(), 12, 1.5f}))
            Monster::Animation_Attack();
    }

    int GetProjectTileCnt() override
    {
        // The cast cuts off the fraction: between 1 and 4, a draw of 2.7 adds 2.
        return Monster::GetProjectTileCnt() + static_cast<int>(Random::Float(Value(1), Value(2)));
    }

private:
    bool IsSpecial() const { return attackCnt % Count(3) == 0; }

    Ref<Object> trShoot;
};

class EventMonster_07 final : public Boss_Rush
{
};

} // namespace

const AtStart shootingBosses{
    [] { Types::Add<Boss_01, Boss_A_8, Boss_B_4, Boss_B_9, Boss_B_11, Boss_R3_4, EventMonster_07>(); }};
