// The run for two who met at random or by a room's code. Its record is how many rooms they have cleared.
#pragma once

#include "modes/kelmir/two_players/kelmir_two_players.h"

class Kelmir_Multi final : public Kelmir_TwoPlayers
{
public:
    static void Describe(TypeBuilder<Kelmir_Multi>& type) { type.Base<Kelmir_TwoPlayers>(); }

private:
    std::span<const float> GetRoomUps() const override;
};
