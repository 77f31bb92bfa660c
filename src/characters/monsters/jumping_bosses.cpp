// Bosses that leap on the hero. Some jump by the clock, others in place of every so many attacks; most of them send
// shots around them when they land.
#include "battle/maps/map_manager.h"
#include "battle/roster/unit_manager.h"
#include "characters/monsters/bosses.h"
#include "core/platform/constant.h"

namespace {

constexpr Vec2 kAround[] = {{0, 1}, {1, 0}, {0, -1}, {-1, 0}};
constexpr Vec2 kThreeWays[] = {{0, 1}, {0.866f, -0.5f}, {-0.866f, -0.5f}};

// Jumps every Value_1 seconds.
class ClockJumper : public Boss_Jump
{
public:
    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override
    {
        Boss_Jump::SetUnit(newType, newTeam, extra);
        clock = Periodic(Value(1));
    }
    void UpdateUnit() override
    {
        Boss_Jump::UpdateUnit();
        if (clock.Flow(GetPeriod()))
            Jump();
    }

protected:
    virtual float GetPeriod() const { return Value(1); }

private:
    Periodic clock;
};

// Jumps in place of every Value_1-th attack. The cool time goes on meanwhile, so it attacks as soon as it has landed.
class CountJumper : public Boss_Jump
{
public:
    void AttackEnemy() override
    {
        if (++attackCnt % Count(1) == 0)
            Jump();
        else
            Boss_Jump::AttackEnemy();
    }
};

// Bosses whose landing only shakes the ground.
class Boss_B_5 final : public ClockJumper
{
};
class Boss_B_8 final : public CountJumper
{
};

constexpr Bosses::Star kStones{ProjectTileType::Boss_01_ProjectTile, 2, 10, 2, Shots::At::Stops};

class Boss_03 : public ClockJumper
{
public:
    void Impact() override
    {
        ClockJumper::Impact();
        Bosses::Shoot(*this, kStones, Constant::V_Dirs4);
    }
};
class EventMonster_08 final : public Boss_03
{
};

class Boss_04 final : public ClockJumper
{
public:
    void Impact() override
    {
        ClockJumper::Impact();
        Bosses::Shoot(*this, kStones, Constant::V_Dirs8); // the slanting ones reach farther
    }
};

// Brings slimelings when it lands, more of them when it has lost many hit points.
class Boss_06 final : public ClockJumper
{
public:
    void Impact() override
    {
        ClockJumper::Impact();
        const int tokens = Count(GetHpRatio() <= Value(3) / 100 ? 4 : 2);
        for (int i = 0; i < tokens; ++i)
            Bosses::Summon(*this, UnitType::Boss_6_Token, 2, [hp = GetFullHp() * Value(5) / 100](BattleEntity& token) {
                dynamic_cast<Monster&>(token).GrowTo(hp);
            });
    }
};

class Boss_A_1 final : public CountJumper
{
public:
    void Impact() override
    {
        CountJumper::Impact();
        Bosses::Shoot(*this, {ProjectTileType::EfSkill_Boss_A_1, 0, 15, 2.5f, Shots::At::Stops}, kThreeWays,
                      Bosses::StrikeShare);
    }
};

class Boss_A_2 final : public CountJumper
{
public:
    void Impact() override
    {
        CountJumper::Impact();
        Bosses::Shoot(*this, {ProjectTileType::EfSkill_Boss_A_2, 0, 15, 2.5f, Shots::At::Passes}, kThreeWays,
                      Bosses::StrikeShare);
    }
};

class Boss_B_10 final : public CountJumper
{
public:
    void Impact() override
    {
        CountJumper::Impact();
        Bosses::Shoot(*this, {ProjectTileType::EfSkill_Boss_B_10, 0, 10, 2, Shots::At::Stops}, kAround);
    }
};

// Jumps more often while it rages, and brings helpers then.
class Boss_A_7 final : public Raging<ClockJumper>
{
public:
    void Impact() override
    {
        ClockJumper::Impact();
        constexpr int kShots = 6, kHelpers = 2;
        std::array<Vec2, kShots> ways;
        for (int i = 0; i < kShots; ++i)
            ways[i] = Vec2::FromAngle(static_cast<float>(i * 360 / kShots));
        Bosses::Shoot(*this, {ProjectTileType::EfSkill_Boss_A_7, 0, 12, 2.5f, Shots::At::Stops}, ways);
        if (isRagePhase)
            for (int i = 0; i < kHelpers; ++i)
                Bosses::Summon(*this, Kind(3), 1.5f);
    }

protected:
    float GetPeriod() const override { return Value(isRagePhase ? 2 : 1); }
};

// Strikes all around it. Each quarter of its hit points that is gone brings a shower of helpers at the next landing.
class Boss_A_3 final : public CountJumper
{
public:
    void BeginLife() override
    {
        ragePhase = 0;
        isRagePhase = false;
    }

    void SetHp(float hp) override
    {
        CountJumper::SetHp(hp);
        constexpr std::array kPhases{0.75f, 0.5f, 0.25f};
        if (ragePhase < kPhases.size() && GetHp() <= GetFullHp() * kPhases[ragePhase])
            isRagePhase = true;
    }

    void AnimationCallBack_Attack() override
    {
        const auto enemies = GetValidRangeUnits();
        if (enemies.empty())
            return;
        Look(enemies[0]->GetPos() - GetPos());
        for (BattleEntity* enemy : enemies)
            Shots::Strike(*this, *enemy);
        PlaySound_Attack();
    }

    void Impact() override
    {
        CountJumper::Impact();
        Bosses::Shoot(*this, {ProjectTileType::EfSkill_Boss_A_3, 0, 15, 2.5f, Shots::At::Passes}, kAround,
                      Bosses::StrikeShare);
    }

    void EndAnimation_Down() override
    {
        CountJumper::EndAnimation_Down();
        Map* map = MapManager::GetMap();
        if (!isRagePhase || !map)
            return;
        isRagePhase = false;
        ++ragePhase;
        if (UnitManager::GetHero())
            Shower(UnitManager::GetHeroPosition());
        constexpr int kHelpers = 20;
        for (int i = 0; i < kHelpers; ++i)
            Shower(map->GetSummonPosition());
    }

private:
    void Shower(Vec2 at)
    {
        Bosses::Warn(*this, Ef_Type::EfSkill_Boss_A_3_Sign, at, [at](Unit& boss) {
            UnitManager::SummonMonster(boss.Kind(3), boss.team, at);
            for (BattleEntity* enemy : UnitManager::GetRangeUnits(boss.EnemyTeam(), at, 1))
                Shots::Strike(boss, *enemy);
        });
    }

    size_t ragePhase = 0;
    bool isRagePhase = false;
};

} // namespace

const AtStart jumpingBosses{[] {
    Types::Add<Boss_03, Boss_04, Boss_06, Boss_A_1, Boss_A_2, Boss_A_3, Boss_A_7, Boss_B_5, Boss_B_8, Boss_B_10,
               EventMonster_08>();
}};
