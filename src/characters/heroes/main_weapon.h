// MainWeapon: what a hero strikes with. It is a component of the model in his hand; tokens may wield a copy.
//
//     weapon->HeroAttack(this, [this](BattleEntity* struck) { … }, [this] { … });
//
// An order plays the weapon's "Attack". At that clip's hit frame the weapon chooses whom it strikes, sends its shots
// and reports each fighter that is struck; the damage is the wielder's affair. A newer order replaces one whose hit
// frame has not come.
#pragma once

#include "battle/fighters/unit.h"
#include "battle/projectiles/project_tile_type.h"
#include "characters/heroes/hero.h"
#include "engine/time/tween.h"

#include <array>

class MainWeapon : public Component
{
public:
    using Fighters = std::vector<BattleEntity*>;
    using OnHit = std::function<void(BattleEntity*)>;
    using Action = std::function<void()>;

    static void Describe(TypeBuilder<MainWeapon>& type);

    virtual void SetWeaponType(ItemType type, Team newTeam);
    virtual void HeroAttack(Hero* newHero, OnHit newOnHit, Action onAnimEnd); // onAnimEnd: the blow is done
    void AnimationAttack();                                                   // the hit frame
    // What a hero's or token's weapon does to each fighter that it strikes: nothing, once its wielder has fallen.
    static OnHit BlowOf(BattleEntity& wielder);

    void SetOwner(Unit& token) { AttackOwner = token; } // a token that wields it in the hero's place
    void SetSpeed(float speed);                         // 1 plays the attack as drawn
    float GetOriginSpeed() const { return originApsd; } // seconds between attacks, by its chart
    bool IsReloading() const { return reload.Running(); }

    void OnCreated() override;

    ItemType weaponType{};

protected:
    virtual Fighters FindEnemies(Vec2 position, const Fighters& from, int count);
    void Sound() const;
    int GetProjectTileCnt() const; // targets of one attack
    float GetProjectTileSize() const;
    float GetWeaponEffectValue(int index) const { return weaponEffectValues.at(static_cast<size_t>(index)); }

    // The wielder can't attack while it reloads. The gauge above the hero goes from one value to the other; a token has
    // none.
    void StartReload(float seconds, float gaugeFrom, float gaugeTo);
    void ShowGauge(float value);
    Tween reload;

    ProjectTileType projectTileType{};
    Team team{};
    Ref<Hero> hero;
    Ref<Unit> AttackOwner;
    OnHit onHit;
    Action onAnim; // what the hit frame does

private:
    void HeroExtras();

    Ref<Animator> animator;
    float originApsd = 1;
    std::array<float, 4> weaponEffectValues{};
};

// Strikes everybody whom its own collider touches while "Attack" swings it.
class Weapon_Collider final : public MainWeapon
{
public:
    void HeroAttack(Hero* newHero, OnHit newOnHit, Action onAnimEnd) override;
    void OnTriggerEnter(Collider& own, Collider& other) override;
};
