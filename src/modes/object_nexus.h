// Object_Nexus: the tower that the player defends. Enemies that reach it die and take some of its hit points with them.
#pragma once

#include "engine/drawing/sprite.h"
#include "engine/objects/component.h"
#include "engine/time/event.h"

#include <functional>

class Animator;
class HpBar;
class Label;

class Object_Nexus final : public Component
{
public:
    static constexpr int MAX_HP = 15;
    static constexpr int DAMAGE_NORMAL = 1;
    static constexpr int DAMAGE_BOSS = 5;

    static void Describe(TypeBuilder<Object_Nexus>& type);

    void Init(std::function<void()> destroyed); // called once, when it falls
    int Hp() const { return hp; }
    bool IsDead() const { return isDead; }
    void TakeDamage(int damage);

    Event<> OnHpChanged;

    void OnTriggerEnter(Collider& own, Collider& other) override;

private:
    void UpdateHp();

    // From the template; each may be missing.
    Ref<HpBar> hpBar;
    Ref<Label> tHp;
    Ref<Animator> anim;

    int hp = 0;
    bool isDead = false;
    std::function<void()> onDestroyed;
};
