// The bosses of the pigeon runs.
#include "battle/fighters/battle_helper.h"
#include "battle/maps/map_manager.h"
#include "battle/projectiles/contact_areas.h"
#include "battle/projectiles/project_tile_manager.h"
#include "characters/monsters/bosses.h"
#include "characters/monsters/monster_ways.h"
#include "core/events/event_manager.h"
#include "engine/time/task.h"
#include "rules/main_ui_helper.h"

namespace {

// Strolls about and hurts nobody, until it goes mad: for the rest of its life it hunts, faster than it walked. While
// it is mad all its clips are those that end in "_Crazy".
class Mon_R3_Boss final : public Monster
{
public:
    static void Describe(TypeBuilder<Mon_R3_Boss>& type)
    {
        type.Base<Monster>();
        OPERATIONS(type, EndAnimation_On);
    }

    // The flag has to change first: Activate_UnitRange in this class lets the range go on only
    // while isMad is true, so in the other order going mad would leave it off.
    void SetMad(bool mad)
    {
        isMad = mad;
        Activate_UnitRange(mad);
        if (mad)
            SetCoolTime(0);
    }
    void EndAnimation_On() { _isChangingToMad = false; }

    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override
    {
        constexpr int kAlwaysCalm = 1;
        const UnitRow& row = UnitManager::GetData(newType);
        // With monEtc at 1 no draw is made here and it arrives calm. Otherwise the draw decides
        // its mood before Monster::SetUnit runs, so whatever that call starts already sees it.
        isMad = extra.monEtc != kAlwaysCalm && MainUiHelper::Is_Lotto(row.GetValue(2)); // before its entry is played
        _isChangingToMad = false;
        madTime = row.GetValue(0);
        Monster::SetUnit(newType, newTeam, extra);
        if (isMad)
            SetCoolTime(0);
    }

    void PassTime() override
    {
        Monster::PassTime();
        // Short-circuiting keeps the clock still while it is mad or dead. The first wait is the
        // one SetUnit took from the row; after a draw that fails, Value(1) seconds pass before the
        // next.
        if (isMad || IsDead() || (madTime -= Time::Delta()) > 0)
            return;
        madTime = Value(1);
        if (MainUiHelper::Is_Lotto(Value(2)))
            GoMad();
    }

    void Activate_UnitRange(bool active) override { Monster::Activate_UnitRange(active && isMad); }
    void FindEnemy() override
    {
        if (isMad)
            return Monster::FindEnemy();
        // Calm, it picks a random spot on the map and sets out only if a path is found; without a
        // map or a path its state stays as it was.
        Map* map = MapManager::GetMap();
        if (map && CalcPath(GetPos(), map->GetMapRandPositionWithOutNavObstacle()))
            SetState(State::Move);
    }
    float GetDirectionChangeInterval() const override
    {
        constexpr float kStroll = 3;
        return isMad ? Monster::GetDirectionChangeInterval() : kStroll;
    }
    float GetMoveSpeed() const override
    {
        constexpr float kHaste = 1.6f;
        return Monster::GetMoveSpeed() * (isMad ? kHaste : 1);
    }

    // From GoMad until EndAnimation_On is called it is locked and DoNotPlayAnimation answers true;
    // a new SetUnit ends this as well.
    bool IsLock() const override { return _isChangingToMad || Monster::IsLock(); }
    bool DoNotPlayAnimation() const override { return _isChangingToMad || Monster::DoNotPlayAnimation(); }
    void PlayAnimation(const std::string& state, bool force) override { Monster::PlayAnimation(Mood(state), force); }
    std::string GetMoveAnimation() const override { return Mood("Move"); }
    std::string GetIdleAnimation() const override { return Mood("Idle"); }

private:
    std::string Mood(const std::string& state) const { return isMad ? state + "_Crazy" : state; }

    void GoMad()
    {
        ResetPath();
        // The clip is asked for before _isChangingToMad is set, since from then on
        // DoNotPlayAnimation answers true.
        Monster::PlayAnimation("On", false);
        _isChangingToMad = true;
        SetMad(true);
    }

    bool isMad = false;
    bool _isChangingToMad = false; // its clip "On" plays
    float madTime = 0;             // until it may go mad
};

// Comes in a group of Value_1, and attacks faster the more of them are missing. Strikes those farthest away; every
// Value_3-th attack also sends shots through the hero.
class Mon_R3_MBoss1 final : public Monster
{
public:
    static void Describe(TypeBuilder<Mon_R3_MBoss1>& type)
    {
        type.Base<Monster>();
        FIELDS(type, trShoot);
    }

    void OnEnabled() override
    {
        EventManager::Listen(UEventType::UnitCountChanged, this, &Mon_R3_MBoss1::UnitCountChanged);
    }

    // With Value_1 at 4 and three of them standing, 4 - 3 = 1 is missing and Value_2 is added
    // once. The maximum keeps a larger group from making the number negative and slowing it.
    float GetAspdUp() const override
    {
        const int missing = std::max(Count(1) - UnitManager::GetUnitCnt(unitType, team), 0);
        return Monster::GetAspdUp() + Value(2) * static_cast<float>(missing);
    }
    std::vector<BattleEntity*> GetUnitsToAttack(int prjCnt) override
    {
        return BattleHelper::GetFarthestUnit(GetValidRangeUnits(), GetPos(), prjCnt);
    }
    void Animation_Attack() override
    {
        Monster::Animation_Attack();
        // With Count(3) at 3 the 3rd, 6th and 9th attacks bring the shots. Count(3) must not be 0,
        // as it divides.
        if (++attackCnt % Count(3) == 0)
            Run(Skill_Attack());
    }

private:
    // GetAspdUp depends on how many of its kind stand on its side, so its stats are worked out
    // again when that number changes. Other kinds and the other side do not matter.
    void UnitCountChanged(UnitType type, Team side)
    {
        if (type == unitType && side == team && !IsDead())
            SetStats();
    }

    Task<> Skill_Attack()
    {
        constexpr float kPause = 0.8f;
        for (int i = 0; i < Count(4); ++i) {
            // The pause lies between shots, not before the first: three shots leave at 0, 0.8 and
            // 1.6 seconds, each from where trShoot then is.
            if (i > 0)
                co_await Delay(kPause);
            Bosses::ShootAtHero(*this, {ProjectTileType::EfAtk_Mon_R3_MBoss, trShoot->Position(), 10, 2});
        }
    }

    Ref<Object> trShoot;
};

// Strikes everybody around it.
class Mon_R3_MBoss2 final : public Boss_Area
{
};

// Goes for the hero and burns whoever stands near. By chance it spreads its tail: that strikes everybody around it.
class Mon_R3_MBoss3 final : public HeroHunter<Boss_Area>
{
public:
    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override
    {
        HeroHunter::SetUnit(newType, newTeam, extra);
        PutOut();
        passive = ProjectTileManager::Create<ProjectTile_Collider2D_PerSecond>(ProjectTileType::Mon_R3_MBoss3_Passive);
        if (!passive)
            return;
        passive->object->SetParent(object);
        passive->object->SetLocalPosition({});
        passive->SetTrigger(Shots::EnemiesAmong(*this));
    }
    void SetState(State newState) override
    {
        HeroHunter::SetState(newState);
        if (newState == State::Dead)
            PutOut();
    }
    void Dead() override
    {
        PutOut();
        HeroHunter::Dead();
    }

protected:
    std::string ChooseAttack() override { return MainUiHelper::Is_Lotto(Value(1)) ? "On" : "Attack"; }

private:
    // Hides the area only if it is still this boss's child; otherwise just the reference is
    // dropped. As that is emptied each time, SetState and Dead may both call this for one death.
    void PutOut()
    {
        if (passive && passive->object->Parent() == object)
            passive->Hide();
        passive = {};
    }

    Ref<ProjectTile_Collider2D_PerSecond> passive;
};

} // namespace

const AtStart pigeonMonsters{[] { Types::Add<Mon_R3_Boss, Mon_R3_MBoss1, Mon_R3_MBoss2, Mon_R3_MBoss3>(); }};
