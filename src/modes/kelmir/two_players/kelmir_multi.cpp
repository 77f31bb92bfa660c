/*
 * Gives Kelmir_TwoPlayers the table of factors for this run, which it multiplies together: three
 * rooms make 1.2 * 1.3 * 1.4 = 2.184.
 */
#include "modes/kelmir/two_players/kelmir_multi.h"

const AtStart kelmirMulti{[] { Types::Add<Kelmir_Multi>(); }};

std::span<const float> Kelmir_Multi::GetRoomUps() const
{
    static constexpr float kUps[] = {1.2f, 1.3f, 1.4f, 1.5f, 1.6f, 1.7f, 1.8f, 2,    2.2f, 2.4f, 2.6f, 2.8f,
                                     3,    3.5f, 4,    4.5f, 5,    5.5f, 6,    6.5f, 7,    7.5f, 8,    9,
                                     10,   11,   12,   13,   14,   15,   16,   17,   18,   19,   20,   21};
    return kUps;
}
