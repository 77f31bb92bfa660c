/*
 * Runs the bingo board and sets up the dice board. Bingo cells hold 0 until DrawBingo spends a
 * ticket to put a random chart row into a random empty one. CheckBingo numbers the completed
 * lines, and those numbers index the shuffled reward list that ResetBingo laid out. Each CheckInit
 * gives a one-time starting ticket or die and then prepares the event's missions.
 */
#include "rules/save/monthly_events.h"

#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/pick.h"

namespace Quests {

namespace {

constexpr int kCellValues = 0; // sorts of the bingo chart
constexpr int kLineRewards = 1;

} // namespace

void EventMission::ResetQuest(DateTime now)
{
    Quest::ResetQuest(now);
    buyTicket = 0;
}

void Bingo::CheckInit(DateTime now)
{
    // MAX is stored with the record, so it is set again here before ResetBingo sizes the board by
    // it.
    MAX = kWidth * kWidth;
    if (i == 0) {
        i = 1;
        ++ticket;
        ResetBingo();
    }
    mission.CheckInit(now);
}

void Bingo::ResetBingo()
{
    l_b.assign(static_cast<size_t>(MAX), 0);
    std::vector<int> rewards = GetParserIdsWithMax(kLineRewards);
    l_p = MainUiHelper::Shuffle(rewards);
}

std::pair<int, int> Bingo::DrawBingo()
{
    std::vector<int> pool = GetParserIdsWithMax(kCellValues);
    std::vector<int> cells;
    for (size_t cell = 0; cell < l_b.size(); ++cell) {
        if (l_b[cell] == 0)
            cells.push_back(static_cast<int>(cell));
        else if (const auto used = std::ranges::find(pool, l_b[cell]); used != pool.end())
            pool.erase(used);
    }
    // Checked before anything is spent, so a failed draw costs no ticket.
    if (ticket < 1 || pool.empty() || cells.empty())
        return {-1, -1};
    --ticket;
    const int value = PickOne(pool);
    const int cell = PickOne(cells);
    l_b[cell] = value;
    return {cell, value};
}

std::vector<int> Bingo::CheckBingo() const
{
    std::vector<int> lines;
    int line = 0;
    const auto check = [&](int first, int step) {
        bool complete = true;
        for (int n = 0; n < kWidth; ++n) {
            const auto cell = static_cast<size_t>(first + n * step);
            complete &= cell < l_b.size() && l_b[cell] != 0;
        }
        if (complete)
            lines.push_back(line);
        // Counts incomplete lines too, which keeps the numbers fixed to their places on the board.
        ++line;
    };
    for (int row = 0; row < kWidth; ++row)
        check(row * kWidth, 1);
    for (int column = 0; column < kWidth; ++column)
        check(column, kWidth);
    // The steps of 6 and 4 follow the diagonals: cells 0, 6, 12, 18, 24 and then 4, 8, 12, 16, 20.
    check(0, kWidth + 1);
    check(kWidth - 1, kWidth - 1);
    return lines;
}

std::vector<Reward> Bingo::GetBingoRewards() const
{
    std::vector<Reward> rewards;
    // l_p needs an entry for each of the 12 lines, as at() throws on a missing one.
    for (const int line : CheckBingo())
        rewards.push_back(GetReward(l_p.at(line)));
    return rewards;
}

bool Bingo::IsAbleToGetExtraBox() const
{
    // The size test comes first and guards the index. With one box taken, the next needs 25
    // completed boards.
    return l_r.size() < EXTRA.size() && r_cnt >= EXTRA[l_r.size()];
}

std::vector<int> Bingo::GetParserIdsWithMax(int sort)
{
    std::vector<int> ids;
    // A negative "Max" is treated as 0, which leaves the row out.
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Bingo))
        if (row.Int("Sort") == sort)
            ids.insert(ids.end(), static_cast<size_t>(std::max(row.Int("Max"), 0)), row.id);
    return ids;
}

Reward Bingo::GetReward(int id)
{
    const ChartTable& rows = ChartManager::GetChart(Chart::Chart_Bingo);
    const ChartRow* row = rows.Find(id);
    if (!row) // newer tables lack it
        row = &rows.Row(GetParserIdsWithMax(kLineRewards).at(0));
    return Reward::GetReward(row->Text("Reward"));
}

void Board::CheckInit(DateTime now)
{
    // Has to precede the next step, which replaces the negative cell; that way the free die is
    // given once.
    if (idx < 0)
        ++d;
    if (!ChartManager::IsIDExist(Chart::Chart_BoardCell, idx)) // none yet, or newer tables lack it
        idx = STRAT;
    mission.CheckInit(now);
}

} // namespace Quests
