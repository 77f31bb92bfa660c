// Ef_Hero_314_Web: a web on the ground. Enemies in it are slow, and each may be poisoned once when it enters.
#pragma once

#include "battle/fighters/battle_entity.h"
#include "battle/objects/map_obj.h"

class Animator;

class Ef_Hero_314_Web final : public MapObj
{
public:
    struct Strength
    {
        float lifeTime = 6;
        float slowPercent = 30;
        float poisonChance = 100; // percent
        float poisonDuration = 5;
        float poisonDmgAmpPercent = 250;
    };

    static void Describe(TypeBuilder<Ef_Hero_314_Web>& type);

    void Lay(BattleEntity& hero, const Strength& newStrength); // right after it is created; without a hero it vanishes

    void Show(MapObjType type, const Appearance& appearance) override;
    void OnFrame() override;
    void OnTriggerEnter(Collider& own, Collider& other) override;
    void OnTriggerStay(Collider& own, Collider& other) override;

private:
    BattleEntity* FindEnemy(const Collider& other) const;

    Ref<Animator> animator;

    FighterRef owner;
    Strength strength;
    float lifeRemaining = 0;
    bool offTriggered = false;        // it is closing
    std::vector<FighterRef> poisoned; // and those that luck has spared
};
