// The ghost slime: it never falls, and the damage that units do to it is the record. While a furnace burns they hardly
// hurt it, so the hero puts the furnaces out and keeps away from the ghost that haunts him.
#pragma once

#include "engine/text/label.h"
#include "modes/timed_field.h"
#include "rules/text/big_integer.h"

class BattleEntity;
class MapObj;
class Mon_R6_Boss;
class Object_R6;

class Map_GhostSlime final : public TimedField
{
public:
    static void Describe(TypeBuilder<Map_GhostSlime>& type);

    Map_GhostSlime() : TimedField("Map_GhostSlime_Tip") {}
    int64_t GetRecord(EndResult) override { return totalDamage.ToLong(); }
    int GetActiveFurnaceCount() const override;
    // Where the hero goes in automatic play: to a burning furnace, else to an orb or a barrel.
    std::optional<Vec2> GetErrand(Vec2 from, bool isLedOnly) const override;

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnRemoved() override;

private:
    void Open() override;
    void SecondPassed() override;

    void PlaceFurnaces();
    void LightFurnaces();
    void OnFurnaceCollected(Object_R6& furnace);
    void ShowAdvice();
    void SummonGhost();
    void LayOrb();
    void Strengthen();

    void UnitReturned(const BattleEntity* fallen);
    void GhostBossDamaged(const BigInteger& damage);
    void GhostTouchHero();
    void EatMapObj(const MapObj* eaten);

    Ref<Label> tDamage, tAdvice;
    std::vector<Ref<Object>> tr_spawnPoints; // the children of one of them are the furnaces' places

    BigInteger totalDamage;
    std::vector<Ref<Object_R6>> allFurnaces;
    Ref<Mon_R6_Boss> bossInstance;
    float untilLighting = 1; // counts while none burns
    int elapsedSeconds = 0;
    int strength = 0;                     // steps taken
    static constexpr float kScaling = 10; // seconds
    Periodic scaling{kScaling};
};
