/*
 * Gives the enemy's stationary objects their behaviour. For the timed ones AttackEnemy restarts
 * the cool time, plays the clip "On" and calls Act, which each kind fills in: summoning, aiming,
 * shooting or healing. Some work outside that path: Object_Enemy3 reacts to the event of a
 * returned unit, and Object_Enemy7 runs a second clock in UpdateUnit. Summoner shares the choice
 * of the monster and of a random place among the kinds that bring monsters.
 */
#include "characters/monsters/enemy_objects.h"

#include "battle/maps/map_manager.h"
#include "battle/roster/unit_manager.h"
#include "characters/monsters/bosses.h"
#include "characters/weapons/shots.h"
#include "core/events/event_manager.h"
#include "core/sound/sound_manager.h"
#include "engine/lists.h"
#include "engine/physics/body.h"
#include "engine/time/timer.h"
#include "field/effects/effect_manager.h"
#include "rules/main_ui_helper.h"

// Once the object is in Atk, requests for other states are ignored; only death gets through.
void Mon_Tower_Object::SetState(State newState)
{
    if (GetState() != State::Atk || newState == State::Dead)
        Monster_Rooted::SetState(newState);
}

// Does nothing while the object lives. For a dead one, Dead() and the breaking sound wait for this
// call.
void Mon_Tower_Object::EndDamaged()
{
    if (!IsDead())
        return;
    Dead();
    Sound_Manager::Play_Sound("BreakObsturction");
}

void Mon_Timed_Object::AttackEnemy()
{
    ResetCoolTime();
    PlayAnimation("On");
    // Act runs at once, together with the start of the clip. A kind that must wait for a certain
    // frame does its work in an operation, as Object_Enemy2 does.
    Act();
}

namespace {

// Brings monsters of the type that its spawn record names.
class Summoner : public Mon_Timed_Object
{
public:
    static void Describe(TypeBuilder<Summoner>& type)
    {
        type.Base<Monster>();
        FIELDS(type, summonUnitType);
    }
    int GetEtc() const override { return summonUnitType; }

protected:
    // The type is taken from the spawn record, not from summonUnitType, which is only reported
    // through GetEtc. Changing that field alone doesn't change what is summoned.
    void Summon(Vec2 at) { UnitManager::SummonMonster(static_cast<UnitType>(extraData.monEtc), team, at); }
    void SummonAnywhere()
    {
        // Without a map there is no place to choose, and nothing is summoned.
        if (Map* map = MapManager::GetMap())
            Summon(map->GetMapRandPositionWithOutNavObstacle());
    }

private:
    int summonUnitType = 0; // the type that it brings, for map layouts
};

class Object_Enemy1 final : public Summoner
{
public:
    static void Describe(TypeBuilder<Object_Enemy1>& type)
    {
        type.Base<Summoner>();
        FIELDS(type, trSummon);
    }

protected:
    void Act() override { Summon(trSummon->Position()); }

private:
    Ref<Object> trSummon;
};

// Throws at the hero, wherever he is.
class Object_Enemy2 final : public Mon_Timed_Object
{
public:
    static void Describe(TypeBuilder<Object_Enemy2>& type)
    {
        type.Base<Monster>();
        OPERATIONS(type, AnimationAttack);
    }

    void AnimationAttack()
    {
        // Act only turned the object towards the hero. He may have gone since then, so he is
        // looked up again, and the throw lands where he is now.
        if (!UnitManager::GetHero())
            return;
        Shots::Area(*this, ProjectTileType::Atk_Object_Enemy2, UnitManager::GetHeroPosition());
        PlaySound_Attack();
    }

protected:
    void Act() override
    {
        if (UnitManager::GetHero())
            Look(UnitManager::GetHeroPosition() - GetPos());
    }
};

// Now and then brings back a monster that has fallen.
class Object_Enemy3 final : public Mon_Tower_Object
{
public:
    static void Describe(TypeBuilder<Object_Enemy3>& type)
    {
        type.Base<Monster>();
        FIELDS(type, trSummon);
    }

    void OnEnabled() override { EventManager::Listen(UEventType::UnitReturned, this, &Object_Enemy3::OnUnitReturned); }

private:
    void OnUnitReturned(const BattleEntity* fallen)
    {
        // Only monsters of its own side count, and Value_1 is the chance. A locked totem doesn't
        // even roll.
        if (IsLock() || fallen->team != team || !MainUiHelper::Is_Lotto(Value(1)) ||
            fallen->GetSort() != UnitSort::Monster)
            return;
        // Not at once: when all enemies are removed together, the totem is gone by then and revives nobody.
        After(this, 0, [this, self = FighterRef(this), type = fallen->unitType] {
            if (self)
                Revive(type);
        });
    }

    // The monster is created anew with the hit points and attack of its chart row, whatever the
    // fallen one had, and at the totem's summoning point, not where it fell. The effect shows only
    // if the creation succeeded.
    void Revive(UnitType type)
    {
        const UnitRow& row = UnitManager::GetData(type);
        const Vec2 at = trSummon->Position();
        if (UnitManager::Create({.t = type, .m = team, .p = at}, {.hp = row.Hp, .att = row.Atk}))
            EffectManager::CreateAt(Ef_Type::Ef_Resurrection, at);
    }

    Ref<Object> trSummon;
};

// Shoots in four directions; the hero is stunned by it.
class Object_Enemy4 final : public Mon_Timed_Object
{
public:
    static void Describe(TypeBuilder<Object_Enemy4>& type)
    {
        type.Base<Monster>();
        FIELDS(type, trShoot);
    }

protected:
    void Act() override
    {
        constexpr float kReach = 10, kSeconds = 2;
        // Each shot leaves from trShoot, but its goal is measured from the object's position: at
        // (0, 0), the direction (1, 0) ends at (10, 0). It covers about 5 units per second and
        // passes through those it strikes.
        for (const Vec2 way : Constant::V_Dirs4)
            Shots::Straight(*this,
                            {ProjectTileType::Atk_Object_Enemy4, trShoot->Position(), GetPos() + way * kReach, kSeconds,
                             Shots::At::Passes},
                            [](Unit& self, BattleEntity& enemy) {
                                // Every enemy is struck, but only the hero is stunned, for Value_2
                                // seconds.
                                Shots::Strike(self, enemy);
                                if (enemy.GetSort() == UnitSort::Hero)
                                    enemy.AddCC(CC::Stun(self.Value(2)));
                            });
        // Outside the loop, so the four shots share one sound.
        PlaySound_Attack();
    }

private:
    Ref<Object> trShoot;
};

// Brings Count(2) monsters in one go, each at a random place of its own.
class Object_Enemy5 final : public Summoner
{
protected:
    void Act() override
    {
        for (int i = 0; i < Count(2); ++i)
            SummonAnywhere();
    }
};

// Heals those of its own side around it. With nobody there it waits for the first one.
class Object_Enemy6 final : public Mon_Timed_Object
{
public:
    // Fills rangeUnits with friends instead of enemies. The check for duplicates keeps a friend
    // with several contacts from being healed twice in one go.
    void OnTriggerEnter2DWithUnit(Collider& other) override
    {
        BattleEntity* friendly = UnitManager::GetUnitByCollider(other);
        if (friendly && friendly->team == team && !Contains(rangeUnits, friendly, &FighterRef::Get))
            rangeUnits.emplace_back(friendly);
    }
    void AttackEnemy() override
    {
        // Fallen friends leave empty references, which would make the list look occupied. With
        // nobody left the base method isn't called, so the cool time isn't restarted.
        std::erase_if(rangeUnits, [](const BattleEntity* friendly) { return !friendly; });
        if (!rangeUnits.empty())
            Mon_Timed_Object::AttackEnemy();
    }

protected:
    void Act() override
    {
        // The loop runs over a copy, so that a change to rangeUnits during the healing can't upset
        // it. A Value_2 of 20 heals a ratio of 0.2.
        for (BattleEntity* friendly : std::vector(rangeUnits))
            if (friendly)
                friendly->HealRatio(Value(2) / 100);
    }
};

// Its thorns hurt units around it every second, and it brings monsters.
class Object_Enemy7 final : public Summoner
{
public:
    void BeginLife() override { thorns = Periodic(0); }
    void UpdateUnit() override
    {
        // The thorns come on top of the ordinary update, which still runs; their clock is separate
        // from the cool time that AttackEnemy restarts.
        Summoner::UpdateUnit();
        if (thorns.Flow(1))
            for (BattleEntity* enemy : GetValidRangeUnits())
                Shots::Strike(*this, *enemy);
    }

protected:
    void Act() override { SummonAnywhere(); }

private:
    Periodic thorns;
};

// A guard who shoots at whoever comes near.
class Object_Enemy8 final : public Mon_Tower_Object
{
};

} // namespace

// The kinds stand in an unnamed namespace and can't be named from other source files, so a new
// kind must be added to this list to be found.
const AtStart enemyObjects{[] {
    Types::Add<Object_Enemy1, Object_Enemy2, Object_Enemy3, Object_Enemy4, Object_Enemy5, Object_Enemy6, Object_Enemy7,
               Object_Enemy8>();
}};
