// The monthly bingo: a drawn reward fills a cell, complete lines pay when the board is changed for a new one.
#include "rules/charts/chart_manager.h"
#include "service/actions/month.h"
#include "service/remote_config.h"

namespace {

using Quests::Bingo;

constexpr size_t kLines = 3; // that make a board complete

Bingo& Open(Player& player) // what was earned can still be claimed after the end
{
    player.Require(!ServiceConfig::HasEnded("EvEventEndV4", player.now));
    return player.save.QuestData.bingo_26_10;
}

struct Tickets
{
    int ticket = 0;
    RECORD(ticket);
};

void DrawBingo(Player& player, const Tickets& body)
{
    Bingo& bingo = Open(player);
    player.Require(body.ticket > 0 && body.ticket <= bingo.ticket && bingo.CheckBingo().size() < kLines);
    for (int i = 0; i < body.ticket && bingo.CheckBingo().size() < kLines; ++i) {
        const auto [cell, value] = bingo.DrawBingo();
        player.Require(cell >= 0);
        player.etc = cell;
        player.Grant(Bingo::GetReward(value));
        player.Count(Act::DrawBingo);
    }
}
const Action drawBingo{"drawbingo", &DrawBingo};

void ResetBingo(Player& player, const NoBody&)
{
    Bingo& bingo = player.save.QuestData.bingo_26_10;
    player.Require(bingo.CheckBingo().size() >= kLines);
    player.Grant(bingo.GetBingoRewards());
    bingo.AddResetCnt(1);
    bingo.ResetBingo();
}
const Action resetBingo{"resetbingo", &ResetBingo};

struct StepBox
{
    ItemGrade grade{};
    RECORD(grade);
};

constexpr std::array<ItemGrade, Bingo::EXTRA.size()> kStepGrades = {ItemGrade{5}, ItemGrade{6}};

Reward TakeStepBox(Bingo& bingo)
{
    const int grade = static_cast<int>(kStepGrades[bingo.l_r.size()]);
    bingo.l_r.push_back(grade);
    return {.t = RewardType::RandItem, .id = grade, .c = 1};
}

void GetStepReward(Player& player, const StepBox& body)
{
    Bingo& bingo = player.save.QuestData.bingo_26_10;
    player.Require(bingo.IsAbleToGetExtraBox() && body.grade == kStepGrades[bingo.l_r.size()]);
    player.Grant(TakeStepBox(bingo));
}
const Action getStepReward{"getbingostepreward", &GetStepReward};

struct Count
{
    int cnt = 0;
    RECORD(cnt);
};

void BuyTicket(Player& player, const Count& body)
{
    int& bought = Open(player).mission.buyTicket;
    player.Require(body.cnt > 0 && body.cnt <= Bingo::MAX_TICKET - bought);
    player.Charge(RewardType::Dia, int64_t{Bingo::TICKET_COST} * body.cnt);
    bought += body.cnt;
    player.Grant({.t = RewardType::BingoTicket, .c = body.cnt});
}
const Action buyTicket{"buybingoticket", &BuyTicket};

struct Product
{
    int id = 0;
    RECORD(id);
};

void ExchangeFlowers(Player& player, const Product& body)
{
    constexpr int kProducts = 2; // sort of their rows
    player.CheckPrices();
    Bingo& bingo = Open(player);
    const ChartRow* row = ChartManager::GetChart(Chart::Chart_Bingo).Find(body.id);
    player.Require(row && row->Int("Sort") == kProducts);
    player.Require(bingo.shop.GetBuyCount(body.id) < row->Int("Max"));
    player.Require(!player.save.HeroData.HasAll(Bingo::GetReward(body.id)));
    if (bingo.seed < row->Int("Price"))
        throw Refusal{Shared::OVErrors::NotEnoughItem};
    bingo.seed -= row->Int("Price");
    bingo.shop.Buy(body.id);
    player.Grant(Bingo::GetReward(body.id));
}
const Action exchangeFlowers{"bingoshopexchange", &ExchangeFlowers};

// What is sold or was earned to play with stays: tickets and flowers.
std::vector<Reward> EndMonth(ServerData& save, DateTime now)
{
    Bingo& bingo = save.QuestData.bingo_26_10;
    std::vector<Reward> owed = bingo.GetBingoRewards();
    if (bingo.CheckBingo().size() >= kLines)
        bingo.AddResetCnt(1);
    while (bingo.IsAbleToGetExtraBox())
        owed.push_back(TakeStepBox(bingo));
    Bingo next;
    next.CheckInit(now);
    next.ticket += bingo.ticket;
    next.seed = bingo.seed;
    bingo = next;
    return owed;
}
const Monthly month{"Str_MonthEnd_Bingo", &EndMonth};

} // namespace
