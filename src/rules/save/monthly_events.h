// The monthly events: the bingo board with its shop, and the dice board.
#pragma once

#include "engine/lists.h"
#include "rules/save/event_shop.h"
#include "rules/save/quest_lists.h"

#include <array>
#include <utility>

namespace Quests {

// Daily missions that also count the tickets or dice bought on the day.
struct EventMission : DailyQuest
{
    using DailyQuest::DailyQuest;

    int buyTicket = 0;

    void Describe(Members& m)
    {
        Quest::Describe(m);
        m("buyTicket", buyTicket);
    }
    void ResetQuest(DateTime now) override;
};

struct Bingo
{
    static constexpr int kWidth = 5;
    static constexpr int MAX_TICKET = 10;         // to buy on a day,
    static constexpr int TICKET_COST = 150;       // diamonds each
    static constexpr std::array EXTRA = {10, 25}; // completed boards that unlock the step boxes

    int MAX = kWidth * kWidth; // cells
    int ticket = 0;
    int seed = 0;         // the shop's currency
    std::vector<int> l_p; // reward row of each line
    std::vector<int> l_b; // cells row by row: 0 or the row drawn into it
    int r_cnt = 0;        // boards completed
    std::vector<int> l_r; // grades of the step boxes taken
    int i = 0;            // 1 once the first board was laid out
    EventMission mission{QuestSort::BingoMission};
    EventShop shop;
    RECORD(MAX, ticket, seed, l_p, l_b, r_cnt, l_r, i, mission, shop);

    void CheckInit(DateTime now);
    void CheckTimer(DateTime now) { mission.CheckTimer(now); }
    void ResetBingo();                   // a new board
    std::pair<int, int> DrawBingo();     // cell and value, -1 for both when nothing can be drawn
    std::vector<int> CheckBingo() const; // completed lines: 0-4 rows, 5-9 columns, 10 and 11 diagonals
    std::vector<Reward> GetBingoRewards() const;
    bool IsAbleToGetExtraBox() const;
    void AddResetCnt(int cnt) { r_cnt += cnt; }

    static std::vector<int> GetParserIdsWithMax(int sort); // each row of the sort as often as its "Max"
    static Reward GetReward(int id);
};

struct Board
{
    static constexpr int STRAT = 48; // the cell to start from
    static constexpr int MAX_TICKET = 10;
    static constexpr int TICKET_COST = 100;

    int d = 0;            // dice
    int s = 0;            // stars
    int idx = -1;         // the player's cell
    std::vector<int> l_g; // star milestones claimed, from 0
    EventMission mission{QuestSort::BoardMission};
    RECORD(d, s, idx, l_g, mission);

    void CheckInit(DateTime now);
    void CheckTimer(DateTime now) { mission.CheckTimer(now); }
    void GetReward(int milestone) { l_g.push_back(milestone); }
    bool IsAlreadyGet(int milestone) const { return Contains(l_g, milestone); }
};

} // namespace Quests
