// Kelmir_ScoreAttack: a run that ends with 100 seconds of scoring. The last wave of each room before brings a mid-boss,
// whose death opens the doors; that of the boss room starts the countdown, whose end wins the battle.
#pragma once

#include "engine/text/label.h"
#include "modes/kelmir/kelmir_room_bosses.h"

class Kelmir_ScoreAttack : public Kelmir_RoomBosses
{
public:
    static void Describe(TypeBuilder<Kelmir_ScoreAttack>& type);

    void UnitReturned(const BattleEntity* fallen) override;
    void WaveChanged() override;

    void OnCreated() override;
    void OnFrame() override;

protected:
    virtual void SummonMidBoss() = 0;
    virtual void BeginScoring() = 0;
    bool IsScoring() const { return isScoring; }

private:
    float GetRoomStrength() const override;
    void ShowTime();

    Ref<Object> oScore; // time and score; hidden until they count
    Ref<Label> tTimer;
    bool isScoring = false;
    float leftTime = 0;
};
