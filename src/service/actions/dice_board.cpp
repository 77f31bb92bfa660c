// The monthly dice board. Its cells and the way through them stand in Chart_BoardCell.
#include "engine/json/json.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "service/actions/month.h"
#include "service/remote_config.h"

namespace {

using Quests::Board;

// Needed for rolling and buying. GetStackReward reads the board without it, so milestones can
// still be claimed after the event's end.
Board& Open(Player& player)
{
    player.Require(!ServiceConfig::HasEnded("EvEventEndV4", player.now));
    return player.save.QuestData.board_26_10;
}

struct Rolled
{
    std::vector<Reward> rewards;
    std::vector<int> path; // cells entered
    std::vector<int> dice;
    int boardIdx = 0;
    RECORD(rewards, path, dice, boardIdx);
};

void RollDice(Player& player, int count)
{
    Board& board = Open(player);
    player.Require(count > 0);
    if (board.d < count)
        throw Refusal{Shared::OVErrors::NotEnoughItem};
    board.d -= count; // before the gifts, which may be dice
    const ChartTable& cells = ChartManager::GetChart(Chart::Chart_BoardCell);
    Rolled rolled;
    // Moves the piece and records the cell together, so that the path sent to the client always
    // ends where the saved board stands.
    const auto enter = [&](int cell) {
        board.idx = cell;
        rolled.path.push_back(cell);
    };
    for (int i = 0; i < count; ++i) {
        const int value = MainUiHelper::GetRandom(1, 7);
        rolled.dice.push_back(value);
        // Walks cell by cell along Next, so a throw of 4 adds four cells to the path.
        for (int step = 0; step < value; ++step)
            enter(cells.Row(board.idx).Int("Next"));
        // Only the cell where the throw ends can jump, not those passed on the way. A jump adds
        // one more cell to the path, and a Jump on the cell it leads to isn't followed.
        if (cells.Row(board.idx).HasValue("Jump"))
            enter(cells.Row(board.idx).Int("Jump"));
        // The row is looked up again after the jump, so the reward is that of the final cell.
        if (const ChartRow& cell = cells.Row(board.idx); cell.HasValue("Reward"))
            player.Grant(Reward::GetReward(cell.Text("Reward")));
        player.Count(Act::RollDice);
    }
    // Taken after the loop, so that it covers the gifts of all throws.
    rolled.rewards = player.granted;
    rolled.boardIdx = board.idx;
    player.result = Json::Write(rolled);
}
const Action rollDice{"rolldice", &RollDice, "cnt"};

void GetStackReward(Player& player, int milestone, const std::vector<Reward>& chosen)
{
    Board& board = player.save.QuestData.board_26_10;
    const ChartRow* row = ChartManager::GetChart(Chart::Chart_Board).Find(milestone);
    // The milestone needs a row in the chart, a high enough `s`, and no earlier claim. Marking it
    // as claimed in the next step makes a repeated request fail here.
    player.Require(row && board.s >= row->Int("Etc") && !board.IsAlreadyGet(milestone));
    board.GetReward(milestone);
    player.GrantChosen({Reward::GetReward(row->Text("Reward"))}, chosen);
}
const Action getStackReward{"getboardstackreward", &GetStackReward, "id", "rewards"};

void BuyDice(Player& player, int count)
{
    // A reference into the saved board, so the addition below is what keeps the limit across
    // requests.
    int& bought = Open(player).mission.buyTicket;
    player.Require(count > 0 && count <= Board::MAX_TICKET - bought);
    // Widened before multiplying, so that the price is computed in 64 bits.
    player.Charge(RewardType::Dia, int64_t{Board::TICKET_COST} * count);
    bought += count;
    player.Grant({.t = RewardType::BoardDice, .c = count});
}
const Action buyDice{"buyboardticket", &BuyDice, "cnt"};

std::vector<Reward> EndMonth(ServerData& save)
{
    Board& board = save.QuestData.board_26_10;
    std::vector<Reward> owed;
    // Collects milestones that were reached but not claimed, by the same test as GetStackReward.
    // This must happen before the board is replaced, which forgets both the progress and the
    // claims.
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Board))
        if (board.s >= row.Int("Etc") && !board.IsAlreadyGet(row.id))
            owed.push_back(Reward::GetReward(row.Text("Reward")));
    // The position and the count of dice bought start afresh as well, so the full number can be
    // bought again.
    Board next;
    next.d = board.d; // unused dice stay, as some were bought
    board = next;
    return owed;
}
const Monthly month{"Str_MonthEnd_Board", &EndMonth};

} // namespace
