// Kelmir_RoomBosses: a run whose rooms each have waves of their own; the boss that the last one brings opens the doors.
// Its variants say how strong a room's enemies are and what else comes.
#pragma once

#include "modes/kelmir/kelmir_complexity.h"

class Kelmir_RoomBosses : public Kelmir_Complexity
{
public:
    void ChangeRoom(int roomID, bool alreadyClear) override;
    void StartWave(bool alreadyClear, RoomType roomType) override;
    void UnitReturned(const BattleEntity* fallen) override;

protected:
    virtual float GetRoomStrength() const = 0; // what hit points and attack of enemies are multiplied by
};
