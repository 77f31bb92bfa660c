// The endless run: each room is harder than the one before, and the record is how far the player comes.
#pragma once

#include "modes/kelmir/kelmir_room_bosses.h"

class Kelmir_Infinity final : public Kelmir_RoomBosses
{
public:
    int64_t GetMapRecord(EndResult result) override; // room, then the seconds in it
    std::vector<int> GetEvents() const override { return {1, 4, 6}; }
    void UnitReturned(const BattleEntity* fallen) override;
    void WaveChanged() override;

private:
    float GetRoomStrength() const override;
};
