// The monthly bingo: a drawn reward fills a cell, complete lines pay when the board is changed for a new one.
#include "rules/charts/chart_manager.h"
#include "service/actions/month.h"
#include "service/remote_config.h"

namespace {

using Quests::Bingo;

// ResetBingo and EndMonth use the same bound as DrawBingo, so a board stops taking draws exactly
// when it may be changed for a new one.
constexpr size_t kLines = 3; // that make a board complete

// The functions that claim rewards read the board from the save directly and so skip this check.
Bingo& Open(Player& player) // only for playing: rewards can still be claimed after the end
{
    player.Require(!ServiceConfig::HasEnded("EvEventEndV4", player.now));
    return player.save.QuestData.bingo_26_10;
}

void DrawBingo(Player& player, int tickets)
{
    Bingo& bingo = Open(player);
    player.Require(tickets > 0 && tickets <= bingo.ticket && bingo.CheckBingo().size() < kLines);
    // The lines are counted again before each draw, as any draw may complete the third. If 10
    // tickets are asked for and the fourth draw completes the board, the loop ends after 4 draws.
    for (int i = 0; i < tickets && bingo.CheckBingo().size() < kLines; ++i) {
        const auto [cell, value] = bingo.DrawBingo();
        player.Require(cell >= 0);
        // Each draw overwrites this, so after several draws it holds the last cell.
        player.etc = cell;
        player.Grant(Bingo::GetReward(value));
        player.Count(Act::DrawBingo);
    }
}
const Action drawBingo{"drawbingo", &DrawBingo, "ticket"};

void ResetBingo(Player& player)
{
    Bingo& bingo = player.save.QuestData.bingo_26_10;
    player.Require(bingo.CheckBingo().size() >= kLines);
    // The rewards are read from the lines on the board, so this has to come before the reset.
    player.Grant(bingo.GetBingoRewards());
    bingo.AddResetCnt(1);
    bingo.ResetBingo();
}
const Action resetBingo{"resetbingo", &ResetBingo};

constexpr std::array<ItemGrade, Bingo::EXTRA.size()> kStepGrades = {ItemGrade{5}, ItemGrade{6}};

// The length of `l_r` picks the grade: 5 while it is empty, 6 once it has one entry. The index
// isn't checked here, so callers must ask IsAbleToGetExtraBox first.
Reward TakeStepBox(Bingo& bingo)
{
    const int grade = static_cast<int>(kStepGrades[bingo.l_r.size()]);
    bingo.l_r.push_back(grade);
    return {.t = RewardType::RandItem, .id = grade, .c = 1};
}

void GetStepReward(Player& player, ItemGrade grade)
{
    Bingo& bingo = player.save.QuestData.bingo_26_10;
    // The grade must be that of the next box. Once the box of grade 5 is taken, a repeated request
    // for 5 no longer matches and is refused.
    player.Require(bingo.IsAbleToGetExtraBox() && grade == kStepGrades[bingo.l_r.size()]);
    player.Grant(TakeStepBox(bingo));
}
const Action getStepReward{"getbingostepreward", &GetStepReward, "grade"};

void BuyTickets(Player& player, int count)
{
    int& bought = Open(player).mission.buyTicket;
    // Subtracting on the right keeps a huge count from overflowing, which `bought + count` could
    // do.
    player.Require(count > 0 && count <= Bingo::MAX_TICKET - bought);
    player.Charge(RewardType::Dia, int64_t{Bingo::TICKET_COST} * count);
    bought += count;
    player.Grant({.t = RewardType::BingoTicket, .c = count});
}
const Action buyTickets{"buybingoticket", &BuyTickets, "cnt"};

void ExchangeFlowers(Player& player, int product)
{
    constexpr int kProducts = 2; // the `Sort` of their rows
    player.CheckPrices();
    Bingo& bingo = Open(player);
    const ChartRow* row = ChartManager::GetChart(Chart::Chart_Bingo).Find(product);
    // The chart also has rows of other sorts, and the id comes from the client.
    player.Require(row && row->Int("Sort") == kProducts);
    player.Require(bingo.shop.GetBuyCount(product) < row->Int("Max"));
    player.Require(!player.save.HeroData.HasAll(Bingo::GetReward(product)));
    if (bingo.seed < row->Int("Price"))
        throw Refusal{Shared::OVErrors::NotEnoughItem};
    bingo.seed -= row->Int("Price");
    bingo.shop.Buy(product);
    player.Grant(Bingo::GetReward(product));
}
const Action exchangeFlowers{"bingoshopexchange", &ExchangeFlowers, "id"};

// Tickets and flowers stay, as they were bought or earned.
std::vector<Reward> EndMonth(ServerData& save)
{
    Bingo& bingo = save.QuestData.bingo_26_10;
    std::vector<Reward> owed = bingo.GetBingoRewards();
    // A complete board that was not changed in time still counts, and must do so before the loop
    // asks which boxes are due.
    if (bingo.CheckBingo().size() >= kLines)
        bingo.AddResetCnt(1);
    // TakeStepBox appends to `l_r`, which moves each round on to the next grade.
    while (bingo.IsAbleToGetExtraBox())
        owed.push_back(TakeStepBox(bingo));
    // A fresh board also clears the counts of tickets bought and products exchanged, so their
    // limits begin anew.
    Bingo next;
    next.ticket = bingo.ticket;
    next.seed = bingo.seed;
    bingo = next;
    return owed;
}
const Monthly month{"Str_MonthEnd_Bingo", &EndMonth};

} // namespace
