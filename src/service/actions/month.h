// What lasts a month and then begins anew: passes, events and what was sold with them. What a player had reached by
// then and not claimed comes to him by mail. It is not simply granted: the month's first action may be one whose answer
// nobody looks at, and some of the gifts are for him to choose.
//
//     std::vector<Reward> EndBingo(ServerData& save, DateTime now);   // gives what it owes, and begins it anew
//     const Monthly bingo{"Str_MonthEnd_Bingo", &EndBingo};
#pragma once

#include "service/actions/action.h"

class Monthly
{
public:
    using End = std::vector<Reward> (*)(ServerData& save, DateTime now);
    Monthly(const char* title, End end); // `title`: of the mail, a text key

    static void Check(Call& call, ServerData& save); // before the player does something
};
