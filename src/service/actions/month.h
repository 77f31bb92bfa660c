// What lasts a month and then begins anew: passes, events and what was sold with them. What a player had reached by
// then and not claimed comes to him by mail. It is not simply granted: the month's first action may be one whose answer
// nobody looks at, and some of the gifts are for him to choose. The tables of that month count for it, whatever he
// comes back to.
//
//     std::vector<Reward> EndBingo(ServerData& save);   // gives what it owes, and empties it
//     const Monthly bingo{"Str_MonthEnd_Bingo", &EndBingo};
#pragma once

#include "rules/charts/chart_manager.h"
#include "service/actions/action.h"

class Monthly
{
public:
    using End = std::vector<Reward> (*)(ServerData& save);
    Monthly(const char* title, End end); // `title`: of the mail, a text key

    static void Check(Call& call, ServerData& save); // before the player does something

    static void KeepTables(Database& database); // when the service starts
    static ChartManager::Instead TablesOf(Database& database, int month);
};
