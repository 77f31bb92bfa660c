// Heroes 201 to 206: crimson knight, plague doctor, summoner, grove healer, mercenary captain, venom hunter.
#include "battle/fighters/periodic.h"
#include "battle/fighters/unit.h"
#include "battle/game/game_manager.h"
#include "battle/objects/map_obj.h"
#include "battle/projectiles/contact_areas.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "characters/heroes/hero.h"
#include "core/events/event_manager.h"
#include "engine/text/label.h"
#include "field/effects/effect_areas.h"
#include "field/effects/hp_bar.h"
#include "field/records/team.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_type.h"

#include <set>

namespace {

// Crimson knight: when he should fall he fights on for a while, and nothing can hurt him. A potion may do the same.
class Hero_201 final : public Hero
{
public:
    static void Describe(TypeBuilder<Hero_201>& type)
    {
        type.Base<Hero>();
        FIELDS(type, oTimer, tTimer);
    }

    void OnCreated() override
    {
        Hero::OnCreated();
        EventManager::Add_Event(UEventType::EatMapObj, this, &Hero_201::EatMapObj);
    }

    void BeginLife() override
    {
        // Clears the flag directly. SetDead would also set hit points, remove effects and start a
        // clip, which a fresh life doesn't need.
        isDead = false;
        oTimer->SetActive(false);
        hpBar->Show(true);
    }

    // Takes the place of the base's death, which only PassTime calls, and only in a duel.
    // Elsewhere the life is paid at the start of the extra time, not at its end.
    void MyDestroy() override
    {
        // Filled before the extra time begins. As damage is set to 0 during it, these are also the
        // hit points with which he goes on afterwards.
        SetHp(GetFullHp());
        SetDead(true, Value(1));
        if (IsWithoutLives())
            return;
        // Taken before the event, so that listeners read the new number.
        --GameManager::Indata().life;
        EventManager::Invoke_Event(UEventType::LifeChanged);
        UnitManager::CheckHeroDead([] {}); // no revival needed: he fights on
    }

    void PassTime() override
    {
        Hero::PassTime();
        if (!isDead)
            return;
        reviveTimer -= Time::Delta();
        // In a duel the end of the time brings the real death, elsewhere his return to normal.
        // Until then the label shows whole seconds plus one: 2.3 left reads 3, and 0.4 reads 1, so
        // it doesn't show 0 while he still fights.
        if (reviveTimer <= 0)
            IsWithoutLives() ? Hero::MyDestroy() : SetDead(false, 0);
        else
            tTimer->text = std::to_string(static_cast<int>(reviveTimer) + 1);
    }

    // During the extra time he counts as dead for others and can't be chosen as a target, though
    // he goes on acting.
    bool IsDead() const override { return isDead || Hero::IsDead(); }
    bool IsNotTargetAble() const override { return isDead || Hero::IsNotTargetAble(); }
    bool IsNeedToRevive() const override { return false; }
    // Doesn't ask about isDead, so the player can still steer him during the extra time.
    bool IsPadNotMoveAble() const override { return team != kPlayer; }

    void DamageChanged(SetDamageInfo& info) override
    {
        // Set before the base call, so that the base already works with no damage.
        if (isDead)
            info.dmg = 0;
        Hero::DamageChanged(info);
    }

    std::string GetMoveAnimation() const override { return isDead ? "Move_Red" : Hero::GetMoveAnimation(); }
    void PlayAnimation(const std::string& state) override { Hero::PlayAnimation(isDead ? state + "_Red" : state); }

private:
    // The arena has no lives that could pay for his return: when his extra time is over, he falls like everybody else.
    static bool IsWithoutLives() { return GameManager::mode().isDuel; }

    void SetDead(bool dead, float duration)
    {
        // Must come first: the hit points and the clip are set again below, and PlayAnimation
        // reads this flag to choose the red clips.
        isDead = dead;
        reviveTimer = duration;
        hpBar->Show(!dead);
        SetHp(GetHp()); // tells the partner, who sees the dead without hit points
        oTimer->SetActive(dead);
        // His state hasn't changed, but the clip that belongs to it has, so it is started again by
        // hand.
        PlayAnimation(GetState() == State::Move ? "Move" : "Idle");
        constexpr StatType kMore = StatType::Hero_201_3;
        if (dead) {
            // Given with a time of 0 and so not limited by a clock. The other branch takes it back
            // when the extra time is over.
            AddCC(CC::Of(CrowdControl::Aspd, CrowdControl::Aspd_ByHero204_Dead, 0, Value(2)));
            if (!HasTeamStat(kMore))
                return;
            AddCC(CC::Of(CrowdControl::ProjectTileUp, CrowdControl::ProjectTileUp_ByHero201_3, 0, TeamStat(kMore)));
            GiveStat(StatType::Drop_Portion_Per, {TeamStat(kMore, 1)});
        } else {
            RemoveCC(CrowdControl::Aspd, static_cast<int>(CrowdControl::Aspd_ByHero204_Dead));
            RemoveCC(CrowdControl::ProjectTileUp, static_cast<int>(CrowdControl::ProjectTileUp_ByHero201_3));
        }
    }

    void EatMapObj(const MapObj* eaten, const BattleEntity* eater)
    {
        // The event tells of whatever anybody has eaten, so the eater has to be compared with him.
        if (!eaten || eater != this || !HasTeamStat(StatType::Hero_201_1))
            return;
        const MapObjType type = eaten->GetMapObjType();
        // The longer time wins, so a potion can't shorten what is running: with 4.5 seconds left,
        // a potion of 3 leaves him 4.5. No life is paid here.
        if (type == MapObjType::Object_Potion_1 || type == MapObjType::Object_Potion_2)
            SetDead(true, std::max(TeamStat(StatType::Hero_201_1), reviveTimer));
    }

    Ref<Object> oTimer; // the countdown above him
    Ref<Label> tTimer;
    bool isDead = false; // should be, but fights on for a while and can't be hurt
    float reviveTimer = 0;
};

// Plague doctor: a breaking barrel wraps him in poison, and fighters that fall may leave some on the ground.
class Hero_202 final : public Hero
{
public:
    void OnCreated() override
    {
        Hero::OnCreated();
        EventManager::Add_Event(UEventType::OakBarrel_Broken, this, &Hero_202::OakBarrelBroken);
    }

    void HasFallen(BattleEntity& fighter) override
    {
        // The side isn't asked for: fallen units of friend and foe can both leave poison. Fighters
        // that aren't a Unit leave none.
        if (dynamic_cast<Unit*>(&fighter) && IsActive() && !IsLock())
            CreateDeadBody(fighter.GetPos());
    }

private:
    void OakBarrelBroken(const OakBarrel* barrel)
    {
        if (!IsActive() || IsLock())
            return;
        // A cloud that is still there is used again, so a second barrel sets its time anew instead
        // of wrapping him in two clouds. If none can be had, the cast gives null and only the
        // poison on the ground is tried.
        EffectBase* shown = ef.GetEf(Ef_Type::Ef_Hero_202_Ability);
        auto* cloud = dynamic_cast<Ef_Collider2D_PerSecond*>(shown ? shown : ShowEf(Ef_Type::Ef_Hero_202_Ability));
        if (cloud) {
            cloud->SetDuration(Value(1));
            cloud->SetTick(1);
            cloud->SetCallBack(OnEnemyCollider([this](BattleEntity& enemy) { Strike(enemy, Value(2)); }));
        }
        if (barrel)
            CreateDeadBody(barrel->GetPos());
    }

    void CreateDeadBody(Vec2 point)
    {
        constexpr StatType kStat = StatType::Hero_202_3;
        // Hero_202_3 holds three numbers: the chance in percent, the seconds that the puddle
        // lasts, and the strength of its strike at each tick.
        if (!MainUiHelper::Is_Lotto(TeamStat(kStat)))
            return;
        auto* body = ProjectTileManager::Create<ProjectTile_Collider2D_PerSecond>(ProjectTileType::Object_Hero_202);
        if (!body)
            return;
        body->SetPos(point);
        body->SetDuration(TeamStat(kStat, 1));
        body->SetTick(1);
        body->SetTrigger(OnEnemyCollider([this](BattleEntity& enemy) { Strike(enemy, TeamStat(kStat, 2)); }));
    }
};

// Summoner and grove healer: each only gives his side a stat, which takes effect when units are merged.
template <StatType stat>
class Hero_WhenMerged final : public Hero
{
public:
    // The heroes made from this template differ in nothing but the stat. Both numbers travel in
    // it, Value(1) at index 0 and Value(2) at index 1.
    void BeginLife() override { GiveStat(stat, {Value(1), Value(2)}); }
};
using Hero_203 = Hero_WhenMerged<StatType::Add_Unit_When_Merged>;
using Hero_204 = Hero_WhenMerged<StatType::Heal_When_Merge_Unit_2>;

// Mercenary captain: the more kinds of units fight on his side, the harder he hits.
class Hero_205 final : public Hero
{
public:
    void OnCreated() override
    {
        Hero::OnCreated();
        EventManager::Add_Event(UEventType::UnitCountChanged, this, &Hero_205::UnitCountChanged);
    }
    // The percentage becomes a factor: 3 kinds at 4 percent make up 12, and the factor 1.12.
    float GetAttMultiply() const override { return Hero::GetAttMultiply() * (1 + up / 100); }

private:
    void UnitCountChanged(UnitType, Team side)
    {
        if (!IsActive() || side != team || !HasTeamStat(StatType::Hero_205_3))
            return;
        // A set, so that several units of one kind count once. He leaves himself out, or his own
        // type would add a kind.
        std::set<UnitType> kinds;
        for (const BattleEntity* own : UnitManager::GetUnits(team))
            if (own != this)
                kinds.insert(own->unitType);
        up = TeamStat(StatType::Hero_205_3) * static_cast<float>(kinds.size());
        // GetAttMultiply now gives another result, so the stats have to be worked out again.
        SetStats();
    }

    float up = 0; // percent
};

// Venom hunter: leaves puddles of poison where he walks, and comes back stronger.
class Hero_206 final : public Hero
{
public:
    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override
    {
        Hero::SetUnit(newType, newTeam, extra);
        constexpr StatType kStat = StatType::Hero_206_3;
        if (!HasTeamStat(kStat))
            return;
        // Hero_206_3 works in two ways. On his first arrival its first number gives the player
        // lives, and on a revival the other two raise hit points and attack by percent.
        if (!extra.revived) {
            if (team == kPlayer)
                GameManager::AddLife(static_cast<int>(TeamStat(kStat)));
            return;
        }
        const auto grow = [this](StatType type, float percent) {
            StatManager::AddStat(type, team, Stat(type, static_cast<int>(kStat), {percent}));
        };
        grow(StatType::InGame_Hero_Hp, TeamStat(kStat, 1));
        grow(StatType::InGame_Hero_Atk, TeamStat(kStat, 2));
        // The base's SetUnit ran before these bonuses existed, so without this call he would start
        // the new life without them.
        SetStats();
    }

    void UpdateHero() override
    {
        Hero::UpdateHero();
        // The state is tested first, so Flow isn't asked at all while he stands.
        if (GetState() == State::Move && puddles.Flow(1))
            LeavePuddle();
    }

private:
    // Serves the puddle and also the two effects on its victims: an enemy struck just before the
    // puddle dries up stays slowed for up to 4 seconds after that.
    static constexpr float kPuddleLife = 4;

    void LeavePuddle()
    {
        auto* puddle =
            ProjectTileManager::Create<ProjectTile_Collider2D_PerSecond>(ProjectTileType::Ef_Hero_202_Poison);
        if (!puddle)
            return;
        puddle->SetPos(GetPos());
        puddle->SetDuration(kPuddleLife);
        puddle->SetTick(1);
        puddle->SetTrigger(OnEnemyCollider([this](BattleEntity& enemy) {
            // The ability adds to the skill's own percentage: 40 and 10 strike with 50 percent.
            Strike(enemy, Value(1) + TeamStat(StatType::Hero_206_1));
            enemy.AddCC(CC::Of(CrowdControl::Aspd, CrowdControl::AspdDown_ByHero206, kPuddleLife, -Value(2)));
            enemy.AddCC(CC::Of(CrowdControl::Slow, CrowdControl::Slow_ByHero206, kPuddleLife, -Value(2)));
        }));
    }

    Periodic puddles;
};

} // namespace

const AtStart heroes_201_206{[] {
    Types::Add<Hero_201, Hero_202, Hero_205, Hero_206>();
    // Hero_203 and Hero_204 are aliases of template instances, not classes with names of their
    // own, so their names are passed along.
    Types::Add<Hero_203>("Hero_203");
    Types::Add<Hero_204>("Hero_204");
}};
