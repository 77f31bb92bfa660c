// The monthly dice board. Its cells and the way through them stand in Chart_BoardCell.
#include "engine/json/json.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "service/actions/month.h"
#include "service/remote_config.h"

namespace {

using Quests::Board;

Board& Open(Player& player)
{
    player.Require(!ServiceConfig::HasEnded("EvEventEndV4", player.now));
    return player.save.QuestData.board_26_10;
}

struct Count
{
    int cnt = 0;
    RECORD(cnt);
};

struct Rolled
{
    std::vector<Reward> rewards;
    std::vector<int> path; // cells entered
    std::vector<int> dice;
    int boardIdx = 0;
    RECORD(rewards, path, dice, boardIdx);
};

void RollDice(Player& player, const Count& body)
{
    Board& board = Open(player);
    player.Require(body.cnt > 0);
    if (board.d < body.cnt)
        throw Refusal{Shared::OVErrors::NotEnoughItem};
    board.d -= body.cnt; // before the gifts, which may be dice
    const ChartTable& cells = ChartManager::GetChart(Chart::Chart_BoardCell);
    Rolled rolled;
    const auto enter = [&](int cell) {
        board.idx = cell;
        rolled.path.push_back(cell);
    };
    for (int i = 0; i < body.cnt; ++i) {
        const int value = MainUiHelper::GetRandom(1, 7);
        rolled.dice.push_back(value);
        for (int step = 0; step < value; ++step)
            enter(cells.Row(board.idx).Int("Next"));
        if (cells.Row(board.idx).HasValue("Jump"))
            enter(cells.Row(board.idx).Int("Jump"));
        if (const ChartRow& cell = cells.Row(board.idx); cell.HasValue("Reward"))
            player.Grant(Reward::GetReward(cell.Text("Reward")));
        player.Count(Act::RollDice);
    }
    rolled.rewards = player.granted;
    rolled.boardIdx = board.idx;
    player.result = Json::Write(rolled);
}
const Action rollDice{"rolldice", &RollDice};

struct Milestone
{
    int id = 0;
    std::vector<Reward> rewards; // as the player chose them
    RECORD(id, rewards);
};

void GetStackReward(Player& player, const Milestone& body)
{
    Board& board = player.save.QuestData.board_26_10;
    const ChartRow* row = ChartManager::GetChart(Chart::Chart_Board).Find(body.id);
    player.Require(row && board.s >= row->Int("Etc") && !board.IsAlreadyGet(body.id));
    board.GetReward(body.id);
    player.GrantChosen({Reward::GetReward(row->Text("Reward"))}, body.rewards);
}
const Action getStackReward{"getboardstackreward", &GetStackReward};

void BuyDice(Player& player, const Count& body)
{
    int& bought = Open(player).mission.buyTicket;
    player.Require(body.cnt > 0 && body.cnt <= Board::MAX_TICKET - bought);
    player.Charge(RewardType::Dia, int64_t{Board::TICKET_COST} * body.cnt);
    bought += body.cnt;
    player.Grant({.t = RewardType::BoardDice, .c = body.cnt});
}
const Action buyDice{"buyboardticket", &BuyDice};

std::vector<Reward> EndMonth(ServerData& save, DateTime now)
{
    Board& board = save.QuestData.board_26_10;
    std::vector<Reward> owed;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Board))
        if (board.s >= row.Int("Etc") && !board.IsAlreadyGet(row.id))
            owed.push_back(Reward::GetReward(row.Text("Reward")));
    Board next;
    next.CheckInit(now);
    next.d += board.d; // dice are sold, too
    board = next;
    return owed;
}
const Monthly month{"Str_MonthEnd_Board", &EndMonth};

} // namespace
