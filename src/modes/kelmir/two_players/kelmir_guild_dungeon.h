// The run for two members of one guild: full of red rooms, and what counts are points for the guild. Each player
// gathers his own: for rooms that he is the first to clear, and from the ground.
#pragma once

#include "modes/kelmir/two_players/kelmir_two_players.h"

class MapObj;

class Kelmir_GuildDungeon final : public Kelmir_TwoPlayers
{
public:
    static void Describe(TypeBuilder<Kelmir_GuildDungeon>& type) { type.Base<Kelmir_TwoPlayers>(); }

    int64_t GetMapRecord(EndResult) override { return guildPoint; }
    void ChangeRoom(int roomID, bool alreadyClear) override;
    void UnitReturned(const BattleEntity* fallen) override;

    void OnCreated() override;

private:
    std::span<const float> GetRoomUps() const override;
    void RoomOpened() override;
    void SpawnGuildPoints();
    void OnEatMapObj(const MapObj* eaten);

    int guildPoint = 0;
};
