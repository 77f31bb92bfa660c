// Heroes 101 to 105: berserker, frost mage, earthshaker, standard bearer, marksman.
#include "battle/roster/unit_manager.h"
#include "characters/heroes/hero.h"
#include "core/events/event_manager.h"
#include "engine/drawing/trail.h"
#include "field/camera/main_camera.h"
#include "field/effects/effect_areas.h"
#include "rules/stats/stat_type.h"

namespace {

// Berserker: faster, and more often deadly, while he is badly hurt.
class Hero_101 final : public Hero
{
public:
    static void Describe(TypeBuilder<Hero_101>& type)
    {
        type.Base<Hero>();
        FIELDS(type, oEf, trailRenderer);
    }

    void BeginLife() override
    {
        // Leftovers of an earlier life: the glow is put out and the old trail is wiped.
        oEf->SetActive(false);
        trailRenderer->Clear();
    }

    void SetHp(float hp) override
    {
        // The base goes first, because the ratio below must already be that of the new hit points.
        Hero::SetHp(hp);
        const bool isHurt = GetHpRatio() <= Value(1) / 100;
        // The effect itself is the memory of his state, so bonuses change only when he crosses the
        // limit and not at each hit. With a Value(1) of 30 the limit is a ratio of 0.3. The source
        // must be the same here, in AddCC and in RemoveCC.
        if (isHurt == IsCC(CrowdControl::Aspd, CrowdControl::Aspd_ByHero201))
            return;
        oEf->SetActive(isHurt);
        if (isHurt) {
            AddCC(CC::Of(CrowdControl::Aspd, CrowdControl::Aspd_ByHero201, 0, Value(2)));
            if (HasTeamStat(StatType::Hero_101_3))
                AddCC(CC::Of(CrowdControl::Cri, CrowdControl::Cri_ByHero101_3, 0, TeamStat(StatType::Hero_101_3)));
            ShowEf(Ef_Type::Ef_SkillHero);
        } else {
            RemoveCC(CrowdControl::Aspd, static_cast<int>(CrowdControl::Aspd_ByHero201));
            // Needs no check of the ability: the removal is asked for whether or not the bonus was
            // given.
            RemoveCC(CrowdControl::Cri, static_cast<int>(CrowdControl::Cri_ByHero101_3));
            HideEf(Ef_Type::Ef_SkillHero);
        }
    }

private:
    Ref<Object> oEf; // shown while he is badly hurt
    Ref<Trail> trailRenderer;
};

// Frost mage: enemies around him attack more slowly; later on, his own side hits harder there.
class Hero_102 final : public Hero
{
public:
    static void Describe(TypeBuilder<Hero_102>& type)
    {
        type.Base<Hero>();
        FIELDS(type, ef_Collider2D);
    }

    void OnCreated() override
    {
        Hero::OnCreated();
        // Set up once for the object. Gift reads the side and the values when it is asked, so they
        // may change later.
        SpreadAura(*ef_Collider2D, [this](const BattleEntity& inside) { return Gift(inside); });
    }

    void BeginLife() override
    {
        // Of Hero_102_3 the first number is the size of the aura, and the second is the attack
        // bonus in Gift.
        ef_Collider2D->MultiplyScale(HasTeamStat(StatType::Hero_102_3) ? TeamStat(StatType::Hero_102_3) : 1);
    }

private:
    std::optional<CC> Gift(const BattleEntity& inside) const
    {
        // Comes before the question of sides, so heroes of both sides get nothing from the aura.
        if (inside.GetSort() == UnitSort::Hero)
            return {};
        // The minus turns a bonus into a loss: a Value(1) of 20 is passed as -20.
        if (inside.team != team)
            return CC::Of(CrowdControl::Aspd, CrowdControl::AspdDown_ByHero102, 0, -Value(1));
        if (HasTeamStat(StatType::Hero_102_3))
            return CC::Of(CrowdControl::Att, CrowdControl::AttUpByHero102, 0, TeamStat(StatType::Hero_102_3, 1));
        return {};
    }

    Ref<Ef_Collider2D> ef_Collider2D;
};

// Earthshaker: a breaking barrel stuns every enemy.
class Hero_103 final : public Hero
{
public:
    void OnCreated() override
    {
        Hero::OnCreated();
        EventManager::Add_Event(UEventType::OakBarrel_Broken, this, &Hero_103::OakBarrelBroken);
    }

private:
    void OakBarrelBroken()
    {
        // He listens from his creation on and not just for one life, so a barrel may break while
        // he is out of play.
        if (!IsActive())
            return;
        for (BattleEntity* enemy : UnitManager::GetUnits(EnemyTeam()))
            enemy->AddCC(CC::Stun(Value(1)));
        MainCamera::Shake(0.4f, 0.8f, 16, 50);
    }
};

// Standard bearer: the mercenaries around him hit harder.
class Hero_104 final : public Hero
{
public:
    static void Describe(TypeBuilder<Hero_104>& type)
    {
        type.Base<Hero>();
        FIELDS(type, ef_Collider2D);
    }

    void OnCreated() override
    {
        Hero::OnCreated();
        SpreadAura(*ef_Collider2D, [this](const BattleEntity& inside) {
            const bool isMercenary = inside.GetSort() == UnitSort::Unit;
            // Heroes and other sorts go without the bonus, even on his own side. The explicit
            // std::optional gives both branches of the choice a common type.
            return inside.team == team && isMercenary
                       ? std::optional(CC::Of(CrowdControl::Att, CrowdControl::AttUpByHero104, 0, Value(1)))
                       : std::nullopt;
        });
    }

private:
    Ref<Ef_Collider2D> ef_Collider2D;
};

// Marksman: sees far and aims well, best of all after a barrel.
class Hero_105 final : public Hero
{
public:
    // Adds to the base's number, so that range from other sources still counts. The same goes for
    // the critical chance below.
    float GetRangeUp() const override { return Hero::GetRangeUp() + Value(1); }
    float GetCriUp() const override { return Hero::GetCriUp() + Value(2); }

    void OnCreated() override
    {
        Hero::OnCreated();
        EventManager::Add_Event(UEventType::OakBarrel_Broken, this, &Hero_105::OakBarrelBroken);
    }

private:
    void OakBarrelBroken()
    {
        // The first number is how many seconds the bonus lasts and the second how big it is: 5 and
        // 30 mean 30 for 5 seconds.
        if (IsActive() && HasTeamStat(StatType::Hero_105_3))
            AddCC(CC::Of(CrowdControl::Cri, CrowdControl::Cri_ByHero105_3, TeamStat(StatType::Hero_105_3),
                         TeamStat(StatType::Hero_105_3, 1)));
    }
};

} // namespace

// The classes are hidden in the unnamed namespace, so this list is what makes them known outside.
// A new hero of this group has to be added to it.
const AtStart heroes_101_105{[] { Types::Add<Hero_101, Hero_102, Hero_103, Hero_104, Hero_105>(); }};
