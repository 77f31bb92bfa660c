// The bosses of the jelly runs. They call jelly drops, which are weaker than other monsters.
#include "characters/monsters/bosses.h"
#include "characters/monsters/monster_ways.h"
#include "core/events/event_manager.h"
#include "core/popups/popup_manager.h"
#include "core/popups/popup_state.h"
#include "engine/time/task.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_type.h"

namespace {

void SummonDrop(Unit& boss)
{
    constexpr float kRadius = 5, kStrength = 0.4f;
    Bosses::Summon(boss, UnitType::Mon_R2_Token, kRadius,
                   UnitManager::GetExtraData(UnitType::Mon_R2_Token, kStrength, kStrength, false));
}

// While it fails to hit the hero its gauge fills up, and then it calls Value_2 drops.
class Mon_R2_Boss final : public ScoreBoss<HeroHunter<Monster>>
{
public:
    static void Describe(TypeBuilder<Mon_R2_Boss>& type)
    {
        type.Base<Monster>();
        FIELDS(type, bar);
    }

    void OnCreated() override
    {
        ScoreBoss::OnCreated();
        fInitialScale = bar->LocalScale().x;
    }
    void BeginLife() override
    {
        attackTimer = 0;
        constexpr float kShrugsOff = 50; // percent of all stuns fail
        GiveStat(StatType::Stun_Per_Down, {kShrugsOff});
    }

    GetDamageInfo Hit(BattleEntity& enemy, SetDamageInfo info) override
    {
        if (enemy.GetSort() == UnitSort::Hero)
            attackTimer = 0;
        return ScoreBoss::Hit(enemy, info);
    }
    void DamageChanged(SetDamageInfo& info) override
    {
        ScoreBoss::DamageChanged(info);
        Score(info, UEventType::JellyBossDamaged);
    }

    void PassTime() override
    {
        ScoreBoss::PassTime();
        attackTimer += Time::Delta();
        if (attackTimer >= Value(1)) {
            attackTimer = 0;
            Run(SummonDrops());
        }
        bar->SetLocalScale({fInitialScale * attackTimer / Value(1), bar->LocalScale().y});
    }

private:
    Task<> SummonDrops()
    {
        constexpr float kPause = 0.1f;
        for (int i = 0; i < Count(2); ++i) {
            if (i > 0)
                co_await Delay(kPause);
            SummonDrop(*this);
        }
    }

    Ref<Object> bar;
    float fInitialScale = 1;
    float attackTimer = 0; // since it hit the hero or called drops
};

// With a chance of Value_5, it calls jelly drops when half its hit points are gone.
template <class Pattern, int DropsValue>
class Splitting : public Pattern
{
public:
    void SetUnit(UnitType newType, Team newTeam, const ExtraData& extra) override
    {
        isEventPhase = false;
        Pattern::SetUnit(newType, newTeam, extra);
        isEventPhase = MainUiHelper::Is_Lotto(this->Value(5));
    }
    void SetHp(float hp) override
    {
        Pattern::SetHp(hp);
        constexpr float kHalf = 0.5f;
        if (!isEventPhase || this->GetHp() <= 0 || this->GetHpRatio() > kHalf)
            return;
        isEventPhase = false;
        for (int i = 0; i < this->Count(DropsValue); ++i)
            SummonDrop(*this);
        PopUpManager::ShowPopUp(PopUpState::Popup_Warning);
    }

private:
    bool isEventPhase = false; // it will still call drops
};

// By chance it shakes: that hurts more and may stun everybody around it.
class Mon_R2_MBoss1 final : public Splitting<Boss_Area, 6>
{
public:
    void OnTriggerEnter2DWithUnitBySkill(BattleEntity& enemy) override
    {
        HitWith(enemy, Value(2));
        if (MainUiHelper::Is_Lotto(Value(3)))
            enemy.AddCC(CC::Stun(Value(4)));
    }

protected:
    std::string ChooseAttack() override { return MainUiHelper::Is_Lotto(Value(1)) ? "On" : "Attack"; }
};

// Strikes everybody around it.
class Mon_R2_MBoss2 final : public Boss_Area
{
};

// Spits at several enemies. Every Value_3-th attack also sends a shot through the hero.
class Mon_R2_MBoss3 final : public Splitting<Monster, 5>
{
public:
    void Animation_Attack() override
    {
        Splitting::Animation_Attack();
        if (++attackCnt % Count(3) == 0)
            Bosses::ShootAtHero(*this, {ProjectTileType::Ef_Atk_Mon_R2_MBoss3, GetPos(), 10, 2});
    }
    int GetProjectTileCnt() override
    {
        return Splitting::GetProjectTileCnt() - 1 + MainUiHelper::GetRandom(Count(1), Count(2));
    }
};

} // namespace

const AtStart jellyMonsters{[] { Types::Add<Mon_R2_Boss, Mon_R2_MBoss1, Mon_R2_MBoss2, Mon_R2_MBoss3>(); }};
