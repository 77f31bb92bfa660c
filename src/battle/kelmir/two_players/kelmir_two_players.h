// Kelmir_TwoPlayers: a run through rooms that two players clear side by side, each in a battle of his own.
//
// Both games build the same rooms. Each decides alone where its player goes and what he clears, and tells the other one
// afterwards. What either has cleared is cleared for both, and makes the rooms of both harder. Nobody may walk into the
// room in which his partner fights; should both walk into one at the same moment, both stay.
//
// A variant says how much harder each room becomes, and what else it counts.
#pragma once

#include "battle/kelmir/kelmir_room_bosses.h"

#include <span>

class Kelmir_TwoPlayers : public Kelmir_RoomBosses
{
public:
    int64_t GetMapRecord(EndResult) override { return std::ssize(kelmir.l_clearRooms); }
    void UnitReturned(const EventArgs& args) override;
    void KelmirEnter(const EventArgs& args) override;
    void WaveChanged(const EventArgs& args) override;
    void Play_BGM() override;

    void OnCreated() override;
    void OnFirstFrame() override;

protected:
    // What the first, second … cleared room multiplies enemies by. Each adds to all before it.
    virtual std::span<const float> GetRoomUps() const = 0;
    void RoomOpened() override;

private:
    float GetRoomStrength() const final;

    std::string bgm;
};
